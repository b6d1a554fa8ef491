// What outlines and pages do only with the user's yes, since they may be a stranger's.
#pragma once

#include <string>

struct Request {
  std::string matter;   // all that the yes is given to: whoever changes any of it asks anew
  std::string subject;  // how it is called when it is left out
  std::string japanese, english;
};

// Asks once for each matter and keeps the yes for good. A no holds until the user's command has ended. A batch run asks
// nobody: it leaves out what isn't allowed yet, and says so.
bool MayDo(const Request& request);
bool IsAllowed(const Request& request);                                // without a question
void Allow(const Request& request);                                    // what a yes to another one means, too
bool Refuse(const std::string& japanese, const std::string& english);  // what nobody can allow: says so, gives false
bool HasLeftOut();                                                     // something, in a batch run

// To the program that the desktop has for the file. Asks before one that runs then.
bool OpenOutside(const std::string& file);

// Options can make a compiler write anywhere and run whatever it is told. Those that only choose how it works are
// plain.
bool MayPassOptions(const std::string& options);
