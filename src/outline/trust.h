// What an outline may do.
//
// An outline that you trust does whatever it says, together with the parts that it takes in. You trust
// - what you began here yourself, what came with this program and what lies among your templates,
// - what you said yes to, and all that lies in a folder that you said yes to, apart from what has a ".git" of its own
//   and what mails brought,
// - what you give to "qz /S", as you trust the Makefile that you give to make.
//
// Any other outline may read what lies in its folder or below it, and write new files there. In your home folder, among
// your documents or downloads, on a disk and wherever else many things lie together, that is the folder alone. It asks
// - before it runs something, or tells a compiler more than what to compile,
// - before it reads or writes anywhere else,
// - before it replaces a file that it didn't write itself, or adds one to another project below its folder,
// - before it touches what other programs obey: hidden files, folders of the system, the search path, and launchers
//   where many things lie together.
//
// It asks once, and the yes is one to its whole project: the checkout that it lies in, or its folder. Where many things
// lie together the yes is one to this outline, and below the folder for temporary files, where names come again, to
// what it held. After a no, what it wanted is left out, the rest is done, and the status line says what is missing.
//
// What took somebody else's nodes in, from a file or the clipboard, writes its own text, page and source as before. For
// all that it wants besides, you are asked about him.
//
// Nothing writes into the folders of this program but the outlines that lie there. Your own scripts among the templates
// run for every outline. What somebody else wrote is never replaced without a word: see written_files.h.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/toolkit.h"

struct DocumentFile;

bool MayRead(const DocumentFile& document, const std::string& file);
// Nothing, if it isn't there. A run without a window says so when it is there and can't be read.
std::optional<std::string> ReadFor(const DocumentFile& document, const std::string& file);
bool MayWrite(const DocumentFile& document, const std::string& file, bool* wasAsked = nullptr,  // about this very file
              std::string_view text = {});
bool MayRun(const DocumentFile& document, std::string_view command);  // as the question calls it
// By the desktop, which runs some files. False: it wasn't opened.
bool OpenFor(const DocumentFile& document, const std::string& file);
// Before a program starts that writes under names of its own, beside a source or all over a folder: links that lie
// there could lead it out.
bool MayFill(const DocumentFile& document, const std::string& folder, std::string_view source = {});
// What they refuse is left out, as is whatever else can't be done while the rest can. Says why, and counts.
void LeaveOut(const std::string& japanese, const std::string& english);
void LeaveOutFile(const std::string& file);  // that isn't there
// In a run without a window each message is about something that was left out, apart from remarks on what was done.
int LeftOut();
void Remark(const std::string& text);
// In the status line, also behind what the command says there at its end. A run without a window remarks it.
void SayBesides(const std::string& text);

inline constexpr std::string_view kMailedFolder = "attached";  // beside an outline that mails were put into

bool IsTrusted(const DocumentFile& document);   // without a question
bool IsCheckout(const std::string& folder);     // the top of a project
bool HoldsAllSorts(const std::string& folder);  // as the user's home does, and where the desktop keeps his files
// An open document that isn't trusted and that a file belongs to: it wrote that, or came with it. Null: it's the
// user's.
const DocumentFile* StrangerBehind(const std::string& file);
// An outline is as trusted as the one that wrote it, and as what was put into it.
void PassTrust(const DocumentFile& writer, const std::string& outline);
void NoteTakenIn(DocumentFile& document, const std::string& outline);
// The same for rows that a text becomes: from outlines that StrangersIn told of or, without them, from another program.
// Most of what that copies can't want anything, as no row is a setting or has a text that names a file.
void NoteTextTakenIn(DocumentFile& document, std::string_view text, const TextOrigins& strangers = {});
// For words, which want something when they name a row of the program's own: a command may make rows of them one day.
void NoteWordsTakenIn(DocumentFile& document, std::string_view words, const TextOrigins& strangers = {});
// For what is pasted into a line that the user types: only the rows that come of it tell what it wants. They are judged
// after each step, until no line is typed any more.
void NoteTyped(std::string_view text, const TextOrigins& strangers);
void JudgeRows();
void ForgetTyped();
std::vector<std::string> StrangersIn(const DocumentFile& document);

// The rule itself.
enum class Deed : uint8_t { Read, Write, Run };
void SayRefused(Deed deed, const std::string& target);  // in the status line, after a no
struct Wish {
  Deed deed = Deed::Run;
  std::string folder = {}, target = {};  // of the outline, and what it wants to touch: where links lead to
  bool isTrusted = false;
  bool isShared = false;    // many things lie together in the folder
  bool isObeyed = false;    // other programs obey the target
  bool isForeign = false;   // the target is a file that somebody else wrote
  bool isOthers = false;    // the target lies in another project, maybe below the folder
  bool isPrograms = false;  // the target lies in a folder of this program, and the outline doesn't
};
enum class Verdict : uint8_t { Yes, Ask, Never };
Verdict Judge(const Wish& wish);

// While one lives, nobody is asked again what they said no to: after each change of a tree the question would come
// again and again.
class KeepsRefusals {
 public:
  KeepsRefusals() { ++depth_; }
  ~KeepsRefusals() { --depth_; }
  KeepsRefusals(const KeepsRefusals&) = delete;
  static bool Now() { return depth_ > 0; }

 private:
  static inline int depth_ = 0;
};
