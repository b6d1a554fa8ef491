// Modules of the program: files beside it, with what most runs don't need, or not at once. The toolkit, the network,
// printing and mails take the system longer to load than QZ to write a source.
//
// Nobody has to ask for one. Each of its functions has a door of the same name in the program, through which the rest
// calls it like any other, and the first call of any loads the module. The build lists the functions and makes the
// doors (src/CMakeLists.txt). Only functions have doors: a variable or a class with virtual functions that both sides
// use stands in the program (platform/control.cpp).
#pragma once

#include <string_view>

void* OpenModule(std::string_view name);  // null when it can't be loaded, and dlerror says why
