#include "platform/delay_loading.h"

#include <dlfcn.h>

#include <algorithm>
#include <map>
#include <mutex>
#include <string>

#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"

namespace {

struct DelayLoaded {
  std::string_view module;
  const char* function;
};
constexpr DelayLoaded kDelayLoaded[] = {
#ifdef __x86_64__  // on other processors the system loads these modules at the start
#define DELAYED(number, module, name) {module, #name},
#include "delay_loaded.inc"
#undef DELAYED
#endif
    {"libqz_browser_engine.so", "MakePageView"},  // the largest comes last
};

struct Module {
  void* library = nullptr;
  std::string error = {};
};
std::recursive_mutex mutex;  // a module's own start may call a stub
std::map<std::string_view, Module>& Modules() {
  static auto& modules = *new std::map<std::string_view, Module>;
  return modules;
}

const Module& Load(std::string_view name) {
  const std::lock_guard lock(mutex);
  Module& module = Modules()[name];
  if (module.library || !module.error.empty()) return module;
  std::string file = CombinePath(FolderOf(ProgramPath()), name);
  if (!FileExists(file)) file = CombinePath(QZ_MODULE_DIR, name);
  module.library = dlopen(file.c_str(), RTLD_LAZY | RTLD_GLOBAL);
  if (!module.library) module.error = ReplaceAll(dlerror(), file, name);
  return module;
}

}  // namespace

void* FindInModule(std::string_view name, const char* function) {
  const Module& module = Load(name);
  if (void* found = module.library ? dlsym(module.library, function) : nullptr) return found;
  throw MissingModule(Say("QZ の一部を読み込めません。QZ が更新されたときは、保存してから起動し直してください。\n",
                          "A part of QZ can't be loaded. If QZ was updated, save your work and start it again.\n") +
                      (module.library ? std::string(name) : module.error));
}

bool LoadNextModule() {
  const std::lock_guard lock(mutex);
  const auto next =
      std::ranges::find_if(kDelayLoaded, [](const DelayLoaded& each) { return !Modules().contains(each.module); });
  if (next == std::end(kDelayLoaded)) return false;
  Load(next->module);
  return true;
}

#ifdef __x86_64__

// Where each stub leads: to its function, and until that is found to FindDelayLoaded.
extern "C" void FindDelayLoaded();
extern "C" {
[[gnu::visibility("hidden"), gnu::used]] void* delayLoaded[] = {
#define DELAYED(number, module, name) reinterpret_cast<void*>(FindDelayLoaded),
#include "delay_loaded.inc"
#undef DELAYED
};
}

#define DELAYED(number, module, name)                                                             \
  asm(".pushsection .text; .globl " #name "; .type " #name ", @function;" #name ": mov $" #number \
      ", %r11d; jmp *delayLoaded+8*" #number "(%rip); .size " #name ", .-" #name "; .popsection");
#include "delay_loaded.inc"
#undef DELAYED

// Keeps what the caller passes, in the registers of the System V ABI, until the function is there to take it. The
// remarks on the frame are for an exception on its way through.
asm(R"(
.pushsection .text
.globl FindDelayLoaded
.hidden FindDelayLoaded
.type FindDelayLoaded, @function
FindDelayLoaded:
  .cfi_startproc
  push %rbp
  .cfi_def_cfa_offset 16
  .cfi_offset %rbp, -16
  mov %rsp, %rbp
  .cfi_def_cfa_register %rbp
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
  call FindDelayLoadedFunction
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
  .cfi_def_cfa %rsp, 8
  jmp *%r10
  .cfi_endproc
.size FindDelayLoaded, .-FindDelayLoaded
.popsection
)");

extern "C" [[gnu::visibility("hidden"), gnu::used]] void* FindDelayLoadedFunction(size_t number) {
  void* function = FindInModule(kDelayLoaded[number].module, kDelayLoaded[number].function);
  __atomic_store_n(&delayLoaded[number], function, __ATOMIC_RELEASE);
  return function;
}

#endif
