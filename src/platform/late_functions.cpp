#include "platform/late_functions.h"

#include <dlfcn.h>

#include <cstdio>
#include <cstdlib>
#include <mutex>

#include "base/paths.h"
#include "platform/files.h"

void* OpenModule(std::string_view name) {
  std::string file = CombinePath(FolderOf(ProgramPath()), name);
  if (!FileExists(file)) file = CombinePath(QZ_MODULE_DIR, name);
  return dlopen(file.c_str(), RTLD_LAZY | RTLD_GLOBAL);
}

#ifdef __x86_64__  // on other processors the system loads the modules at the start

namespace {

struct LateFunction {
  const char* module;
  const char* name;
};
constexpr LateFunction kLateFunctions[] = {
#define LATE(number, module, name) {module, #name},
#include "late_functions.inc"
#undef LATE
};

}  // namespace

// Where each door leads: to its function, and until that is loaded to LoadLateFunction.
extern "C" void LoadLateFunction();
extern "C" {
[[gnu::visibility("hidden"), gnu::used]] void* lateFunctions[] = {
#define LATE(number, module, name) reinterpret_cast<void*>(LoadLateFunction),
#include "late_functions.inc"
#undef LATE
};
}

#define LATE(number, module, name)                                                                \
  asm(".pushsection .text; .globl " #name "; .type " #name ", @function;" #name ": mov $" #number \
      ", %r11d; jmp *lateFunctions+8*" #number "(%rip); .size " #name ", .-" #name "; .popsection");
#include "late_functions.inc"
#undef LATE

// Keeps what the caller passes, in the registers of the System V ABI, until the function is there to take it.
asm(R"(
.pushsection .text
.globl LoadLateFunction
.hidden LoadLateFunction
.type LoadLateFunction, @function
LoadLateFunction:
  push %rbp
  mov %rsp, %rbp
  push %rdi
  push %rsi
  push %rdx
  push %rcx
  push %r8
  push %r9
  push %rax
  push %r11
  sub $128, %rsp
  movups %xmm0, (%rsp)
  movups %xmm1, 16(%rsp)
  movups %xmm2, 32(%rsp)
  movups %xmm3, 48(%rsp)
  movups %xmm4, 64(%rsp)
  movups %xmm5, 80(%rsp)
  movups %xmm6, 96(%rsp)
  movups %xmm7, 112(%rsp)
  mov %r11, %rdi
  call LoadModuleOf
  movups (%rsp), %xmm0
  movups 16(%rsp), %xmm1
  movups 32(%rsp), %xmm2
  movups 48(%rsp), %xmm3
  movups 64(%rsp), %xmm4
  movups 80(%rsp), %xmm5
  movups 96(%rsp), %xmm6
  movups 112(%rsp), %xmm7
  add $128, %rsp
  pop %r11
  mov %rax, %r10
  pop %rax
  pop %r9
  pop %r8
  pop %rcx
  pop %rdx
  pop %rsi
  pop %rdi
  pop %rbp
  jmp *%r10
.size LoadLateFunction, .-LoadLateFunction
.popsection
)");

extern "C" [[gnu::visibility("hidden"), gnu::used]] void* LoadModuleOf(size_t number) {
  static std::recursive_mutex mutex;  // a module's own start may call through a door
  const std::lock_guard lock(mutex);
  const std::string_view module = kLateFunctions[number].module;
  void* library = OpenModule(module);
  if (!library) {
    std::fprintf(stderr, "qz: %s\n", dlerror());
    std::_Exit(1);
  }
  for (size_t i = 0; i < std::size(kLateFunctions); ++i) {
    if (kLateFunctions[i].module == module) {
      __atomic_store_n(&lateFunctions[i], dlsym(library, kLateFunctions[i].name), __ATOMIC_RELEASE);
    }
  }
  return lateFunctions[number];
}

#endif
