// A web server for scenarios, in a process of its own.
#pragma once

#include <sys/types.h>

#include <string>

class Server {
 public:
  ~Server();
  // At http://127.0.0.1:8000/. Waits while another scenario has the port.
  void Start(const std::string& folder);

 private:
  pid_t process_ = 0;
};
