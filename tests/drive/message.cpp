#include "message.h"

#include <poll.h>
#include <sys/socket.h>

#include <cerrno>
#include <cstdint>

namespace {

bool ReceiveBytes(int socket, char* to, size_t count, int seconds) {
  while (count > 0) {
    pollfd waiting{socket, POLLIN, 0};
    const int ready = poll(&waiting, 1, seconds > 0 ? seconds * 1000 : -1);
    if (ready < 0 && errno == EINTR) continue;
    if (ready <= 0) return false;
    const ssize_t received = recv(socket, to, count, 0);
    if (received < 0 && errno == EINTR) continue;
    if (received <= 0) return false;
    to += received;
    count -= static_cast<size_t>(received);
  }
  return true;
}

void Append(std::string& bytes, size_t number) {
  const auto size = static_cast<uint32_t>(number);
  bytes.append(reinterpret_cast<const char*>(&size), sizeof size);
}

}  // namespace

bool Send(int socket, const Message& message) {
  std::string bytes;
  Append(bytes, message.size());
  for (const std::string& text : message) {
    Append(bytes, text.size());
    bytes += text;
  }
  for (size_t sent = 0; sent < bytes.size();) {
    const ssize_t count = send(socket, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) return false;
    sent += static_cast<size_t>(count);
  }
  return true;
}

std::optional<Message> Receive(int socket, int seconds) {
  uint32_t count = 0, size = 0;
  if (!ReceiveBytes(socket, reinterpret_cast<char*>(&count), sizeof count, seconds)) return std::nullopt;
  Message message;
  while (message.size() < count) {
    if (!ReceiveBytes(socket, reinterpret_cast<char*>(&size), sizeof size, seconds)) return std::nullopt;
    std::string& text = message.emplace_back(size, '\0');
    if (!ReceiveBytes(socket, text.data(), size, seconds)) return std::nullopt;
  }
  return message;
}
