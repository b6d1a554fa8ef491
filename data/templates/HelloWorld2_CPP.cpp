#include <iostream>
#include <string>

// Greets whom the command line names.
int main(int count, char** arguments) {
  const std::string name = count > 1 ? arguments[1] : "world";
  std::cout << "Hello, " << name << "\n";
}
