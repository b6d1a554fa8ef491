#include "app/application.h"

#include <cstdio>
#include <cstdlib>

int main(int argc, char** argv) {
  const int status = RunApplication(argc, argv);
  std::fflush(nullptr);
  std::quick_exit(status);  // all files are written, and the system takes back the memory faster than we could
}
