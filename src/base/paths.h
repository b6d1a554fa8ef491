// Parts of file names. Both "/" and "\" separate folders, since stored outlines hold either.
#pragma once

#include <string>
#include <string_view>

std::string_view FileNameOf(std::string_view path);
std::string_view FolderOf(std::string_view path);     // without the last separator, but "/" for the top; empty: none
std::string_view ExtensionOf(std::string_view path);  // with its dot, as written; empty when there is none
std::string_view WithoutExtension(std::string_view path);
bool LacksExtension(std::string_view path);     // "lib", which may be "lib.pat", but not "Makefile"
bool HasKnownExtension(std::string_view path);  // "a.c", but not "St.Gallen" or "my.app"

// Every file gets its ending here. It takes the place of nothing but a known one, and "a.c.pat" becomes "a.c", not
// "a.c.c".
std::string ChangeExtension(std::string_view path, std::string_view extension);
bool IsExtensionAlone(std::string_view name);                          // ".c" in the place of a file; "./a.c" names one
std::string BaseNameOf(std::string_view path);                         // the file name without its extension
bool HasExtension(std::string_view path, std::string_view extension);  // ignores case

// Leading "..\" and ".\" of the name are resolved against the folder; an absolute name stays itself.
std::string CombinePath(std::string_view folder, std::string_view name);
std::string WithoutWaysBack(std::string_view path);             // "a/../b" is "b"
bool HasDrive(std::string_view path);                           // "C:...", but not "Q: who.html"
bool IsAbsolutePath(std::string_view path);                     // "/...", "\...", "C:..."
bool IsWithin(std::string_view folder, std::string_view path);  // as they are written; the folder itself, too

// Web addresses.
bool IsUrl(std::string_view text);                      // begins with one: "http://" or "https://" and more
std::string_view GetSiteRootUrl(std::string_view url);  // "https://host" when a "/" follows; else empty
std::string DecodeUrl(std::string_view url);            // "a%20b" to "a b"
std::string FileUrlToPath(std::string_view url);        // "file:///a%20b" to "/a b"; other texts as they are

// A link or file name written in the base file: an address or absolute name stays itself, ".html" is the base file with
// this extension, everything else is beside it.
std::string ResolvePathRelativeTo(std::string_view baseFile, std::string_view link);
