#include "platform/files.h"

#include <fcntl.h>
#include <glib.h>
#include <mntent.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <memory>
#include <mutex>
#include <set>
#include <unordered_map>

#include "base/japanese.h"
#include "base/paths.h"
#include "base/text.h"

namespace fs = std::filesystem;

namespace {

constexpr time_t kLongAgo = 1;
constexpr int kMostLinks = 40;
constexpr char kMarkName[] = "user.qz.written";

class File {
 public:
  File(const std::string& path, int flags) : descriptor_(open(path.c_str(), flags | O_CLOEXEC, 0666)) {}
  ~File() { Close(); }
  File(const File&) = delete;
  File& operator=(const File&) = delete;

  int Descriptor() const { return descriptor_; }
  explicit operator bool() const { return descriptor_ >= 0; }
  bool Write(std::string_view bytes) const {
    while (!bytes.empty()) {
      const ssize_t written = write(descriptor_, bytes.data(), bytes.size());
      if (written < 0 && errno == EINTR) continue;
      if (written <= 0) return false;
      bytes.remove_prefix(static_cast<size_t>(written));
    }
    return true;
  }
  bool Close() {
    const int descriptor = descriptor_;
    descriptor_ = -1;
    return descriptor < 0 || close(descriptor) == 0;
  }

 private:
  int descriptor_;
};

std::string WhatWentWrong(int error = errno) { return strerror(error); }

std::optional<struct stat> Status(const std::string& path) {
  struct stat status;
  if (stat(path.c_str(), &status) != 0) return std::nullopt;
  return status;
}

int64_t Nanoseconds(const timespec& time) { return time.tv_sec * 1'000'000'000 + time.tv_nsec; }

// The file that a link stands for, also when that file does not exist yet.
std::string BehindLinks(std::string path) {
  for (int links = 0; links < kMostLinks; ++links) {
    std::error_code error;
    const fs::path target = fs::read_symlink(path, error);
    if (error) break;
    path = (fs::path(path).parent_path() / target).string();
  }
  return path;
}

bool IsFull(const std::string& path) {
  if (path.empty() || FullDisks().empty()) return false;
  std::error_code error;
  const std::string place = fs::weakly_canonical(fs::absolute(path), error).string();
  return std::any_of(FullDisks().begin(), FullDisks().end(), [&](const std::string& each) {
    const std::string full = fs::weakly_canonical(fs::absolute(each), error).string();
    return place == full || place.starts_with(full + "/");
  });
}

// The new name is on the disk as well.
void FlushFolder(const std::string& folder) {
  const File place(folder, O_RDONLY | O_DIRECTORY);
  if (place) fsync(place.Descriptor());
}

// What runs left behind that were killed between writing a file and naming it; looked for once in each folder.
void ClearLeftovers(const std::string& folder) {
  static std::mutex mutex;
  static std::set<std::string> seen;
  {
    const std::lock_guard lock(mutex);
    if (!seen.insert(folder).second) return;
  }
  std::error_code error;
  for (fs::directory_iterator each(folder, error), end; !error && each != end; each.increment(error)) {
    const std::string name = each->path().filename().string();
    if (!name.starts_with(".qz-") || !name.ends_with(".tmp")) continue;
    const int process = atoi(name.c_str() + 4);
    if (process > 0 && kill(process, 0) != 0 && errno == ESRCH) unlink(each->path().c_str());
  }
}

std::string FromEnvironment(const char* name, std::string_view missing) {
  const char* value = getenv(name);
  return value && *value == '/' ? value : std::string(missing);
}

void RemoveTemporaryFolder() {
  std::error_code error;
  if (!TemporaryFolder().empty()) fs::remove_all(TemporaryFolder(), error);
}

std::string MakeTemporaryFolder() {
  std::string path = PlaceOfTemporaryFiles() + "/qz-XXXXXX";
  if (!mkdtemp(path.data())) return {};
  std::atexit(RemoveTemporaryFolder);
  std::at_quick_exit(RemoveTemporaryFolder);
  return path;
}

}  // namespace

std::vector<std::string>& FullDisks() {
  static std::vector<std::string> paths;
  return paths;
}

std::optional<std::string> ReadFile(const std::string& path) {
  const File file(path, O_RDONLY | O_NONBLOCK);
  struct stat status;
  // A pipe or a device might never end.
  if (!file || fstat(file.Descriptor(), &status) != 0 || !S_ISREG(status.st_mode)) return std::nullopt;
  constexpr off_t kMost = off_t{4} << 30;  // a file of holes can claim any size
  if (status.st_size > kMost) return errno = EFBIG, std::nullopt;
  std::string bytes;
  size_t size = 0;
  for (;;) {
    // One byte more than the file is said to have, so that its end shows without another round.
    if (size == bytes.size()) bytes.resize(std::max<size_t>({size * 2, static_cast<size_t>(status.st_size) + 1, 4096}));
    const ssize_t count = read(file.Descriptor(), bytes.data() + size, bytes.size() - size);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) return std::nullopt;
    if (count == 0) break;
    size += static_cast<size_t>(count);
  }
  bytes.resize(size);
  return bytes;
}

bool FileHolds(const std::string& path, std::string_view bytes) {
  return FileSize(path) == bytes.size() && ReadFile(path) == bytes;
}

std::string NameAmongOthers(const std::string& folder, const std::string& name, std::string_view bytes) {
  std::string free = name;
  for (int number = 2; !FileHolds(CombinePath(folder, free), bytes); ++number) {
    const std::string other = FindInFolder(CombinePath(folder, FolderOf(name)), FileNameOf(free));
    if (other.empty()) break;
    if (FileHolds(other, bytes)) return CombinePath(FolderOf(name), FileNameOf(other));
    free = std::string(WithoutExtension(name)) + std::to_string(number) + std::string(ExtensionOf(name));
  }
  return free;
}

std::string ReadPiece(const std::string& path, uint64_t from, size_t length) {
  const File file(path, O_RDONLY | O_NONBLOCK);
  struct stat status;
  if (!file || fstat(file.Descriptor(), &status) != 0 || !S_ISREG(status.st_mode)) return {};
  std::string bytes(length, '\0');
  const ssize_t count = pread(file.Descriptor(), bytes.data(), length, static_cast<off_t>(from));
  bytes.resize(static_cast<size_t>(std::max<ssize_t>(count, 0)));
  return bytes;
}

std::string WriteFile(const std::string& path, std::string_view bytes, const std::string& original) {
  if (path.empty()) return WhatWentWrong(ENOENT);
  if (IsFull(path)) return WhatWentWrong(ENOSPC);
  const std::string target = BehindLinks(path);
  const auto old = Status(target);
  if (old && S_ISDIR(old->st_mode)) return WhatWentWrong(EISDIR);
  if (old && access(target.c_str(), W_OK) != 0) return WhatWentWrong();
  if (old && !S_ISREG(old->st_mode)) {               // a device or a pipe can't be replaced
    const File file(target, O_WRONLY | O_NONBLOCK);  // nobody may be at the other end
    return file && fcntl(file.Descriptor(), F_SETFL, 0) == 0 && file.Write(bytes) ? "" : WhatWentWrong();
  }

  const auto copied = Status(original);
  const mode_t may = copied ? copied->st_mode | ~mode_t{077} : ~mode_t{0};
  static std::atomic<int> number = 0;
  const std::string temporary =
      (fs::path(target).parent_path() / (".qz-" + std::to_string(getpid()) + "-" + std::to_string(++number) + ".tmp"))
          .string();
  unlink(temporary.c_str());  // left by a run that was killed and had our number
  const std::string folder = fs::path(target).parent_path().string();
  ClearLeftovers(folder.empty() ? "." : folder);
  // At best the new file gets its name when it is whole, and a run that is killed leaves nothing behind. Not every file
  // system can do that.
  for (const bool isNamed : {false, true}) {
    File file = isNamed ? File(temporary, O_WRONLY | O_CREAT | O_EXCL)
                        : File(folder.empty() ? "." : folder, O_WRONLY | O_TMPFILE);
    if (!file && !isNamed) continue;
    if (!file) break;
    struct stat own = {};
    bool good = fstat(file.Descriptor(), &own) == 0;
    const mode_t mode = (old ? old->st_mode : own.st_mode) & 07777 & may;
    // The owner can be kept by root alone; a mode belongs to an owner, so it comes second.
    if (old && fchown(file.Descriptor(), old->st_uid, old->st_gid) != 0) errno = 0;
    // A shared disk may keep no modes, and refuses even the one that all of its files have.
    if (mode != (own.st_mode & 07777)) good = good && fchmod(file.Descriptor(), mode) == 0;
    if (old) {
      if (const std::string mark = MarkOf(target); !mark.empty()) {
        fsetxattr(file.Descriptor(), kMarkName, mark.data(), mark.size(), 0);
      }
    }
    good = good && file.Write(bytes) && fsync(file.Descriptor()) == 0;
    const std::string open = "/proc/self/fd/" + std::to_string(file.Descriptor());
    if (good && !isNamed && linkat(AT_FDCWD, open.c_str(), AT_FDCWD, temporary.c_str(), AT_SYMLINK_FOLLOW) != 0) {
      continue;
    }
    if (good && file.Close() && rename(temporary.c_str(), target.c_str()) == 0) {
      FlushFolder(folder.empty() ? "." : folder);
      return {};
    }
    break;
  }
  const std::string error = WhatWentWrong();
  unlink(temporary.c_str());
  return error;
}

std::string AppendToFile(const std::string& path, std::string_view bytes) {
  if (path.empty()) return WhatWentWrong(ENOENT);
  if (IsFull(path)) return WhatWentWrong(ENOSPC);
  File file(path, O_WRONLY | O_CREAT | O_APPEND);
  struct stat before;
  if (!file || fstat(file.Descriptor(), &before) != 0) return WhatWentWrong();
  if (file.Write(bytes) && file.Close()) return {};
  const std::string error = WhatWentWrong();
  if (file && S_ISREG(before.st_mode) && ftruncate(file.Descriptor(), before.st_size) != 0) return WhatWentWrong();
  return error;
}

std::string TextFromOutside(std::string_view bytes) { return TextOfAnyCode(bytes, UserIsInJapan()); }

bool FileExists(const std::string& path) {
  const auto status = Status(path);
  return status && !S_ISDIR(status->st_mode);
}

bool FolderExists(const std::string& path) {
  const auto status = Status(path);
  return status && S_ISDIR(status->st_mode);
}

bool IsWritable(const std::string& path) {
  const auto status = Status(path);
  // A protected file is meant to stay as it is, also when root is at work.
  return status && (status->st_mode & 0222) && access(path.c_str(), W_OK) == 0;
}

std::optional<int64_t> FileTime(const std::string& path) {
  const auto status = Status(path);
  return status ? std::optional(Nanoseconds(status->st_mtim)) : std::nullopt;
}

int64_t TimeOfChange(const std::string& path) {
  const auto status = Status(path);
  return status ? std::min(Nanoseconds(status->st_mtim), Nanoseconds(status->st_ctim)) : 0;
}

std::optional<uint64_t> FileSize(const std::string& path) {
  const auto status = Status(path);
  return status ? std::optional<uint64_t>(status->st_size) : std::nullopt;
}

void TouchFile(const std::string& path) { utimensat(AT_FDCWD, path.c_str(), nullptr, 0); }

void MakeNewerThan(const std::string& other, const std::string& path) {
  const auto time = FileTime(other);
  if (!time) return;
  const int64_t newer = *time + 1'000'000;
  const timespec stamps[2] = {{0, UTIME_OMIT}, {newer / 1'000'000'000, newer % 1'000'000'000}};
  utimensat(AT_FDCWD, path.c_str(), stamps, 0);
}

void MakeOld(const std::string& path) {
  const timespec stamps[2] = {{0, UTIME_OMIT}, {kLongAgo, 0}};
  utimensat(AT_FDCWD, path.c_str(), stamps, 0);
}

bool IsOld(const std::string& path) { return FileTime(path) == kLongAgo * int64_t{1'000'000'000}; }

void MarkFile(const std::string& path, const std::string& mark) {
  setxattr(path.c_str(), kMarkName, mark.data(), mark.size(), 0);
}

std::string MarkOf(const std::string& path) {
  std::array<char, 100> mark;
  const ssize_t size = getxattr(path.c_str(), kMarkName, mark.data(), mark.size());
  return {mark.data(), static_cast<size_t>(std::max<ssize_t>(size, 0))};
}

bool DeleteFile(const std::string& path) { return unlink(path.c_str()) == 0; }

bool RenameFile(const std::string& from, const std::string& to) { return rename(from.c_str(), to.c_str()) == 0; }

std::string CopyFile(const std::string& from, const std::string& to) {
  const auto bytes = ReadFile(from);
  if (!bytes) return WhatWentWrong(errno ? errno : ENOENT);
  return WriteFile(to, *bytes, from);
}

bool CopyWhole(const std::string& from, const std::string& to) {
  std::error_code error;
  const auto time = fs::last_write_time(from, error);
  if (error || !fs::copy_file(from, to, fs::copy_options::overwrite_existing, error)) return false;
  fs::last_write_time(to, time, error);
  return !error;
}

void MakeExecutable(const std::string& path) {
  std::error_code error;
  fs::permissions(path, fs::perms::owner_exec, fs::perm_options::add, error);
}

void MakeReadOnly(const std::string& path) {
  std::error_code error;
  fs::permissions(path, fs::perms::owner_write | fs::perms::group_write | fs::perms::others_write,
                  fs::perm_options::remove, error);
}

bool MakeFolders(const std::string& path) {
  if (FolderExists(path)) return true;
  if (IsFull(path)) return false;
  std::error_code error;
  fs::create_directories(path, error);
  return FolderExists(path);
}

std::vector<FolderEntry> ListFolder(const std::string& path) {
  std::vector<FolderEntry> entries;
  std::error_code error;
  for (fs::directory_iterator each(path, fs::directory_options::skip_permission_denied, error), end;
       !error && each != end; each.increment(error)) {
    std::error_code ignored;
    entries.push_back({each->path().filename().string(), each->is_directory(ignored)});
  }
  std::sort(entries.begin(), entries.end(), [](const FolderEntry& a, const FolderEntry& b) {
    const std::string x = LowerCase(a.name), y = LowerCase(b.name);
    return x != y ? x < y : a.name < b.name;
  });
  return entries;
}

namespace {

using Names = std::unordered_map<std::string, std::string>;  // as they are written, by their lower-case form

// One listing serves all searches until the folder changes, which its time tells. The clock of a file system is coarse:
// a listing made right after a change may miss the next one.
const Names& NamesIn(const std::string& folder) {
  constexpr int64_t kCoarsest = 100'000'000;
  constexpr size_t kMostFolders = 100;
  struct Listing {
    Names names;
    std::optional<int64_t> time;
  };
  thread_local std::unordered_map<std::string, Listing> listings;
  const auto time = FileTime(folder);
  if (const auto known = listings.find(folder); known != listings.end() && time && known->second.time == time) {
    return known->second.names;
  }
  if (listings.size() > kMostFolders) listings.clear();
  Listing& listing = listings[folder];
  const int64_t now = std::chrono::nanoseconds(std::chrono::system_clock::now().time_since_epoch()).count();
  listing = {.time = time && *time < now - kCoarsest ? time : std::nullopt};
  std::error_code error;
  for (fs::directory_iterator each(folder, error), end; !error && each != end; each.increment(error)) {
    const std::string name = each->path().filename().string();
    const auto [entry, isNew] = listing.names.try_emplace(LowerCase(name), name);
    if (!isNew) entry->second = std::min(entry->second, name);
  }
  return listing.names;
}

}  // namespace

std::string FindInFolder(const std::string& folder, std::string_view name) {
  const Names& names = NamesIn(folder.empty() ? "." : folder);
  const auto found = names.find(LowerCase(name));
  return found == names.end() ? std::string() : CombinePath(folder, found->second);
}

std::string RealPath(const std::string& path) {
  if (char* known = realpath(path.empty() ? "." : path.c_str(), nullptr)) {
    const std::string real = known;
    free(known);
    return real;
  }
  if (path.size() > PATH_MAX) {
    const std::string plain = fs::path(path).lexically_normal().string();
    if (plain.size() > PATH_MAX) return plain;  // no file can have this name
  }
  // It doesn't exist yet.
  std::error_code error;
  fs::path real, rest = fs::absolute(path.empty() ? "." : path, error);
  // One part after the other, each behind its links. A link's own text comes before what followed it.
  for (int links = 0; !rest.empty();) {
    const fs::path part = *rest.begin();
    fs::path after;
    for (auto each = std::next(rest.begin()); each != rest.end(); ++each) after /= *each;
    rest = after;
    if (part == "..") {
      real = real.parent_path();
      continue;
    }
    if (part.empty() || part == ".") continue;
    const fs::path place = real / part;
    const fs::path target = fs::read_symlink(place, error);
    if (error || ++links > kMostLinks) {
      real = place;
    } else {
      if (target.is_absolute()) real = "/";
      rest = target.relative_path() / rest;
    }
  }
  return real.string();
}

std::string Fingerprint(std::string_view bytes) {
  const auto* data = reinterpret_cast<const guchar*>(bytes.data());
  char* sum = g_compute_checksum_for_data(G_CHECKSUM_SHA256, data, bytes.size());
  const std::string text = sum;
  g_free(sum);
  return text;
}

namespace {

// The path itself, or one that differs from it in case only. Empty when there is none.
std::string FindPath(const fs::path& path) {
  if (Status(path.string())) return path.string();
  if (path.filename().empty()) return {};
  fs::path found;
  for (const fs::path& part : path) {
    const fs::path exact = found / part;
    found = Status(exact.string()) ? exact : fs::path(FindInFolder(found.string(), part.string()));
    if (found.empty()) return {};
  }
  return found.string();
}

}  // namespace

std::string ResolveFile(const std::string& folder, std::string_view storedName) {
  // Any text may be asked for its file. Most can name none, and looking for a long one takes longer than anybody waits.
  storedName = Trim(storedName);
  if (storedName.size() > PATH_MAX || Contains(storedName, "\n") || Contains(storedName, kLineMark)) {
    return CombinePath(folder, storedName);
  }
  std::string name = ReplaceAll(storedName, "\\", "/");
  if (name.empty()) return folder;
  const auto below = [&](std::string_view part) { return fs::path(CombinePath(folder, part)).lexically_normal(); };
  if (HasDrive(name)) {
    // Written on another machine. The outline may have moved together with its neighbours, so the longest end of the
    // name that exists below the folder is meant.
    name.erase(0, 2);
    if (std::string found = FindPath(name); !found.empty()) return found;
    std::string_view rest = name;
    while (rest.starts_with('/')) rest.remove_prefix(1);
    for (size_t slash; (slash = rest.find('/')) != std::string_view::npos; rest.remove_prefix(slash + 1)) {
      if (FindPath(below(rest.substr(0, slash))).empty()) continue;
      if (std::string found = FindPath(below(rest)); !found.empty()) return found;
    }
    name = rest;
  }
  const fs::path place = below(name);
  if (std::string found = FindPath(place); !found.empty()) return found;
  const std::string around = FindPath(place.parent_path());  // "SRC\new.c" comes into "src"
  return around.empty() ? place.string() : CombinePath(around, place.filename().string());
}

bool IsLink(const std::string& path) {
  std::error_code error;
  return fs::is_symlink(path, error);
}

std::vector<std::string> LinksIn(const std::string& folder, bool andBelow) {
  std::vector<std::string> links;
  std::error_code error;
  fs::recursive_directory_iterator each(folder, fs::directory_options::skip_permission_denied, error), end;
  for (; !error && each != end; each.increment(error)) {
    if (each->is_symlink(error)) links.push_back(each->path().string());
    if (!andBelow) each.disable_recursion_pending();
  }
  return links;
}

std::string PlaceOfTemporaryFiles() { return FromEnvironment("TMPDIR", "/tmp"); }

std::string TemporaryFolder() {
  static const auto& folder = *new std::string(MakeTemporaryFolder());
  mkdir(folder.c_str(), S_IRWXU);  // the system cleans up there, also while a window stays open for days
  return folder;
}

std::string TemporaryFile(std::string_view prefix, std::string_view extension) {
  static std::atomic<int> number = 0;
  std::string path;
  do {
    path = TemporaryFolder() + "/" + std::string(prefix) + std::to_string(++number) + std::string(extension);
  } while (Status(path));
  return path;
}

std::string HomeFolder() { return FromEnvironment("HOME", "/"); }
std::string UserSettingsFolder() { return FromEnvironment("XDG_CONFIG_HOME", HomeFolder() + "/.config"); }
std::string UserDataFolder() { return FromEnvironment("XDG_DATA_HOME", HomeFolder() + "/.local/share"); }

namespace {
// They hold copies of what the user keeps in folders of his own.
void MakePrivate(const std::string& folder) {
  std::error_code error;
  fs::permissions(folder, fs::perms::owner_all, error);
}
}  // namespace

std::string SettingsFolder() {
  const std::string folder = UserSettingsFolder() + "/qz";
  if (!FolderExists(folder) && MakeFolders(folder)) MakePrivate(folder);
  return folder;
}

std::string TemplatesFolder() {
  const std::string folder = UserDataFolder() + "/qz/templates";
  if (FolderExists(folder)) return folder;
  // Filled under another name first, so that a start that is cut short leaves no half of them.
  const std::string filling = folder + "." + std::to_string(getpid());
  std::error_code error;
  fs::create_directories(filling, error);
  const std::string shipped = ShippedDataFolder() + "/templates";
  for (const FolderEntry& each : ListFolder(shipped)) {
    const std::string copy = filling + "/" + each.name;
    fs::copy_file(shipped + "/" + each.name, copy, error);
    fs::permissions(copy, fs::perms::owner_write, fs::perm_options::add, error);  // what is shipped may be protected
  }
  MakePrivate(filling);
  fs::rename(filling, folder, error);
  if (error) fs::remove_all(filling, error);  // another copy was faster
  return folder;
}

std::string ShippedDataFolder() { return QZ_DATA_DIR; }

namespace {

// Where the desktop puts the user's own files of a kind.
struct UserPlace {
  GUserDirectory kind;
  const char* usual;
};
constexpr UserPlace kDesktop{G_USER_DIRECTORY_DESKTOP, "Desktop"}, kDocuments{G_USER_DIRECTORY_DOCUMENTS, "Documents"};
constexpr UserPlace kUserPlaces[] = {kDesktop,
                                     kDocuments,
                                     {G_USER_DIRECTORY_DOWNLOAD, "Downloads"},
                                     {G_USER_DIRECTORY_VIDEOS, "Videos"},
                                     {G_USER_DIRECTORY_MUSIC, "Music"},
                                     {G_USER_DIRECTORY_PICTURES, "Pictures"},
                                     {G_USER_DIRECTORY_PUBLIC_SHARE, "Public"},
                                     {G_USER_DIRECTORY_TEMPLATES, "Templates"}};

std::string FolderAt(const UserPlace& place) {
  const char* chosen = g_get_user_special_dir(place.kind);
  return chosen ? chosen : HomeFolder() + "/" + place.usual;
}

}  // namespace

std::string DocumentsFolder() {
  const std::string documents = FolderAt(kDocuments);
  return FolderExists(documents) ? documents : HomeFolder();  // a fresh home may have none
}

std::string DesktopFolder() { return FolderAt(kDesktop); }

const std::vector<std::string>& UserFolders() {
  static const std::vector<std::string> folders = [] {
    std::vector<std::string> found = {RealPath(HomeFolder())};
    for (const UserPlace& place : kUserPlaces) found.push_back(RealPath(FolderAt(place)));
    return found;
  }();
  return folders;
}

std::string ProgramPath() {
  constexpr std::string_view kReplaced = " (deleted)";  // the system's remark when another file took its place
  std::error_code error;
  std::string path = fs::read_symlink("/proc/self/exe", error).string();
  if (path.ends_with(kReplaced) && !FileExists(path)) path.resize(path.size() - kReplaced.size());
  return path;
}

FolderLock::FolderLock(const std::string& folder) : descriptor_(open(folder.c_str(), O_RDONLY | O_CLOEXEC)) {
  if (descriptor_ >= 0) flock(descriptor_, LOCK_EX);
}
FolderLock::~FolderLock() {
  if (descriptor_ >= 0) close(descriptor_);
}

bool TakeInstanceLock() {
  // Every copy keeps a shared lock for its life, so only the first can have it alone for the moment of asking.
  static const bool isFirst = [] {
    const int descriptor = open((SettingsFolder() + "/running").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    if (descriptor < 0) return true;
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    const bool alone = fcntl(descriptor, F_OFD_SETLK, &lock) == 0;
    lock.l_type = F_RDLCK;
    fcntl(descriptor, F_OFD_SETLKW, &lock);
    return alone;
  }();
  return isFirst;
}

int TakeInstanceNumber() {
  if (TakeInstanceLock()) return 1;
  for (int number = 2;; ++number) {
    const std::string path = SettingsFolder() + "/running" + std::to_string(number);
    const int descriptor = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    struct flock lock = {};
    lock.l_type = F_WRLCK;
    if (descriptor < 0 || fcntl(descriptor, F_OFD_SETLK, &lock) == 0) return number;  // kept until the process ends
    close(descriptor);
  }
}

std::string FindOpticalDisc() {
  const std::unique_ptr<FILE, int (*)(FILE*)> mounts(setmntent("/proc/self/mounts", "r"), endmntent);
  if (!mounts) return {};
  while (const mntent* mount = getmntent(mounts.get())) {
    const std::string_view type = mount->mnt_type, device = mount->mnt_fsname;
    if (type == "iso9660" || type == "udf" || (type.ends_with("cdda") && device.starts_with("/dev/"))) {
      return mount->mnt_dir;
    }
  }
  return {};
}
