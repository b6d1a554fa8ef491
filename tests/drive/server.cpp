#include "server.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <thread>

#include "base/text.h"
#include "line.h"
#include "platform/files.h"

namespace {

constexpr int kPort = 8000;

struct ContentType {
  const char* ending;
  const char* type;
};
constexpr ContentType kContentTypes[] = {
    {".html", "text/html"},      {".htm", "text/html"},  {".css", "text/css"},   {".js", "text/javascript"},
    {".xml", "application/xml"}, {".png", "image/png"},  {".gif", "image/gif"},  {".jpg", "image/jpeg"},
    {".svg", "image/svg+xml"},   {".txt", "text/plain"}, {".pat", "text/plain"}, {".pdf", "application/pdf"},
    {".zip", "application/zip"},
};

std::string TypeOf(const std::string& file) {
  for (const ContentType& row : kContentTypes) {
    if (file.ends_with(row.ending)) return row.type;
  }
  return "application/octet-stream";
}

std::string Decoded(const std::string& path) {
  std::string plain;
  for (size_t i = 0; i < path.size(); ++i) {
    if (path[i] == '%' && i + 2 < path.size()) {
      plain += static_cast<char>(std::strtol(path.substr(i + 1, 2).c_str(), nullptr, 16));
      i += 2;
    } else {
      plain += path[i];
    }
  }
  return plain;
}

std::string ResponseTo(const std::string& request, const std::string& folder) {
  const std::vector<std::string> words = Split(request.substr(0, request.find('\r')), " ");
  const std::string path = words.size() > 1 ? Decoded(words[1].substr(0, words[1].find_first_of("?#"))) : "";
  std::string status = "200 OK", extra, file = folder + path;
  std::optional<std::string> body;
  if (path.starts_with("/locked/") && !Contains(request, "Authorization: Basic bWU6c2VjcmV0\r\n")) {  // me:secret
    status = "401 Unauthorized";
    extra = "WWW-Authenticate: Basic realm=\"the cellar\"\r\n";
    body = "<title>401</title>";
    file = ".html";
  } else if (FolderExists(file) && !path.ends_with('/')) {
    status = "301 Moved Permanently";
    extra = "Location: " + path + "/\r\n";
    body = "";
  } else if (words[0] == "POST") {  // tells what was sent
    body = "<title>" + request.substr(request.find("\r\n\r\n") + 4) + "</title>";
    file = ".html";
  } else if (!Contains(path, "/..")) {
    if (file.ends_with('/')) file += "index.html";
    body = ReadFile(file);
  }
  if (!body) {
    status = "404 Not Found";
    body = "<title>404</title>not found";
    file = ".html";
  }
  return "HTTP/1.1 " + status + "\r\nContent-Type: " + TypeOf(file) + "\r\n" + extra +
         "Content-Length: " + std::to_string(body->size()) + "\r\nConnection: close\r\n\r\n" +
         (words[0] == "HEAD" ? "" : *body);
}

bool IsWhole(const std::string& request) {
  constexpr std::string_view kLength = "Content-Length: ";
  const size_t end = request.find("\r\n\r\n"), length = request.find(kLength);
  return end != request.npos &&
         (length > end || request.size() >= end + 4 + std::strtoul(&request[length + kLength.size()], nullptr, 10));
}

void Answer(int connection, const std::string& folder) {
  std::string request;
  char buffer[4096];
  while (!IsWhole(request)) {
    const ssize_t count = recv(connection, buffer, sizeof buffer, 0);
    if (count <= 0) break;
    request.append(buffer, static_cast<size_t>(count));
  }
  const std::string response = request.empty() ? "" : ResponseTo(request, folder);
  for (size_t sent = 0; sent < response.size();) {
    const ssize_t count = send(connection, response.data() + sent, response.size() - sent, MSG_NOSIGNAL);
    if (count <= 0) break;
    sent += static_cast<size_t>(count);
  }
  close(connection);
}

// Each try has a socket of its own: one whose bind held while its listen failed can't be bound again.
template <class Place>
int ListenAt(const Place& place, int family, int seconds) {
  for (int tries = 0; tries < seconds * 20; ++tries) {
    const int listener = socket(family, SOCK_STREAM | SOCK_CLOEXEC, 0);
    const int on = 1;
    setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    if (bind(listener, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0 && listen(listener, 50) == 0) {
      return listener;
    }
    close(listener);
    usleep(50'000);
  }
  throw ScenarioError("port " + std::to_string(kPort) + " is taken by " +
                      (family == AF_UNIX ? "other tests" : "another program"));
}

}  // namespace

Server::~Server() {
  if (process_ <= 0) return;
  kill(process_, SIGKILL);
  waitpid(process_, nullptr, 0);
}

void Server::Start(const std::string& folder) {
  if (process_ > 0) throw ScenarioError("a folder is served already");
  // Scenarios of all checkouts serve at one port, so they take turns: whose turn it is has this name.
  const int turn = ListenAt(sockaddr_un{AF_UNIX, "\0qz scenario with a server"}, AF_UNIX, 180);
  const int listener = ListenAt(sockaddr_in{AF_INET, htons(kPort), {htonl(INADDR_LOOPBACK)}, {}}, AF_INET, 5);
  process_ = fork();
  if (process_ == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    for (;;) {
      const int connection = accept(listener, nullptr, nullptr);
      if (connection >= 0) std::thread(Answer, connection, folder).detach();
    }
  }
  close(listener);
  close(turn);
}
