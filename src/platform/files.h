// Files and folders. Names are UTF-8; both "/" and "\" are accepted where a stored name is resolved.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

std::optional<std::string> ReadFile(const std::string& path);     // the bytes; nothing when it can't be read
bool FileHolds(const std::string& path, std::string_view bytes);  // these and no others

// "a.png", or "a2.png" and so on where other bytes have that name already. So do those of "A.PNG" on many disks.
std::string NameAmongOthers(const std::string& folder, const std::string& name, std::string_view bytes);

std::string TextFromOutside(std::string_view bytes);  // of a file that is no outline: other programs write such, too

std::string ReadPiece(const std::string& path, uint64_t from, size_t length);  // shorter at its end

// Writes the bytes whole: to a temporary file beside it, flushed, then renamed over the old one. Follows links and
// keeps the mode. Nobody can read it who can't read the original that it is a copy of, if there is one. Returns what
// went wrong, empty when nothing did.
std::string WriteFile(const std::string& path, std::string_view bytes, const std::string& original = {});
std::string AppendToFile(const std::string& path, std::string_view bytes);
// Files and folders where writing fails as on a full disk. Empty, except in a scenario.
std::vector<std::string>& FullDisks();

bool FileExists(const std::string& path);
bool FolderExists(const std::string& path);
bool IsWritable(const std::string& path);                  // an existing file, or a folder where a new one can be made
std::optional<int64_t> FileTime(const std::string& path);  // nanoseconds
// The same, but none that is later than its arrival here: it may come from a machine whose clock is ahead. Or 0.
int64_t TimeOfChange(const std::string& path);
std::optional<uint64_t> FileSize(const std::string& path);
void TouchFile(const std::string& path);
void MakeNewerThan(const std::string& other, const std::string& path);  // by its time
void MakeOld(const std::string& path);                                  // by its time: older than anything else
bool IsOld(const std::string& path);                                    // so it was made
// A word that a file bears beside its bytes, also when they are written anew. A copy of it hasn't got that, nor what a
// checkout puts in its place, and not every disk can keep it.
void MarkFile(const std::string& path, const std::string& mark);
std::string MarkOf(const std::string& path);
bool DeleteFile(const std::string& path);
bool RenameFile(const std::string& from, const std::string& to);
std::string CopyFile(const std::string& from, const std::string& to);  // what went wrong, or empty; as private as that
bool CopyWhole(const std::string& from, const std::string& to);        // with its time and rights
bool MakeFolders(const std::string& path);
void MakeExecutable(const std::string& path);
void MakeReadOnly(const std::string& path);
std::string Fingerprint(std::string_view bytes);  // nobody can make other bytes that have the same one

struct FolderEntry {
  std::string name;
  bool isFolder = false;
};
// Without links, also those that lead to something which doesn't exist yet: where a file of this name would be written.
std::string RealPath(const std::string& path);
std::vector<FolderEntry> ListFolder(const std::string& path);  // by name, ignoring case
bool IsLink(const std::string& path);
std::vector<std::string> LinksIn(const std::string& folder, bool andBelow);  // their paths, wherever they lead
std::string FindInFolder(const std::string& folder, std::string_view name);  // ignoring case; empty when it isn't there

// A name as outlines store it ("..\lib\Part.PAT", also with a drive letter), searched from a folder without regard to
// case when the exact one is missing. Gives the path where it would be when nothing is found.
std::string ResolveFile(const std::string& folder, std::string_view name);

std::string PlaceOfTemporaryFiles();  // of all programs
// A private folder of this run, removed at its end.
std::string TemporaryFolder();
std::string TemporaryFile(std::string_view prefix, std::string_view extension);

// Where the program keeps things. The test driver sets the two folders through the environment.
std::string SettingsFolder();     // $XDG_CONFIG_HOME/qz
std::string TemplatesFolder();    // $XDG_DATA_HOME/qz/templates, filled from the shipped ones at first start
std::string ShippedDataFolder();  // menus, templates, pictures
std::string HomeFolder();
std::string DocumentsFolder();
std::string DesktopFolder();
std::string FindOpticalDisc();  // the folder that shows what is on the disc in the drive; empty without one
const std::vector<std::string>& UserFolders();  // home and where the desktop puts documents, downloads, pictures...
std::string UserSettingsFolder();               // $XDG_CONFIG_HOME
std::string UserDataFolder();                   // $XDG_DATA_HOME
std::string ProgramPath();

// While one lives, other copies that want the same wait.
class FolderLock {
 public:
  explicit FolderLock(const std::string& folder);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;

 private:
  int descriptor_;
};

// One running copy holds it; the system frees it when the process dies.
bool TakeInstanceLock();   // false: another copy runs
int TakeInstanceNumber();  // 1 for the only copy; each further one has a number that no other has
