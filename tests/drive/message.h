// What the driver and the program under test tell each other over their socket: lists of texts.
#pragma once

#include <optional>
#include <string>
#include <vector>

using Message = std::vector<std::string>;

bool Send(int socket, const Message& message);
// Nothing when the other side has ended, or did not answer within the seconds (0: no limit).
std::optional<Message> Receive(int socket, int seconds = 0);
