// Delay loading: what most runs don't need, or not at once, are modules, files beside the program. The toolkit, the
// network, printing, mails and the browser engine take the system longer to load than QZ to write a source.
//
// Nobody has to ask for a module. For each of its functions the program has a stub of the same name, through which the
// rest calls it like any other, and the first call of any loads the module. The build lists the functions and makes the
// stubs (src/CMakeLists.txt). Only functions have them: a variable or a class with virtual functions that both sides
// use stands in the program (platform/control.cpp).
//
// An update or a build may put other files there while a window is open. So the window loads all modules as soon as its
// user rests (app/application.cpp), and none is looked for twice. A call into one that can't be loaded throws what
// follows. RunItem tells the user, whose command has ended there.
#pragma once

#include <stdexcept>
#include <string_view>

struct MissingModule : std::runtime_error {
  using runtime_error::runtime_error;  // says to the user what is missing, and what to do
};

void* FindInModule(std::string_view module, const char* function);  // never null
bool LoadNextModule();                                              // false: each has been looked for
