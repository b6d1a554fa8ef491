// What a file's name tells of it, and the names of the files that belong to a document.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/paths.h"
#include "base/text.h"
#include "outline/document.h"

// A set of extensions, asked like a function with a file name or an extension alone; case doesn't matter.
template <size_t N>
struct ExtensionSet {
  std::array<std::string_view, N> extensions;
  bool operator()(std::string_view name) const {
    const std::string_view extension = ExtensionOf(name);
    for (std::string_view each : extensions) {
      if (EqualsNoCase(each, extension)) return true;
    }
    return false;
  }
};
template <class... Texts>
ExtensionSet(Texts...) -> ExtensionSet<sizeof...(Texts)>;

inline constexpr ExtensionSet IsImageFileName{".bmp", ".jpeg", ".jpg", ".gif", ".png"};
inline constexpr ExtensionSet IsBmpOrJpegFileName{".bmp", ".jpeg", ".jpg"};
inline constexpr ExtensionSet IsCssFileName{".css"};
inline constexpr ExtensionSet IsMovieFileName{".asf", ".avi", ".mov", ".ra", ".ram", ".rm"};
inline constexpr ExtensionSet IsRealMediaFileName{".ra", ".ram", ".rm"};
inline constexpr ExtensionSet IsMediaFileName{".aif",  ".asf", ".au",  ".avi", ".cda", ".m1v", ".mid", ".midi", ".mp3",
                                              ".mpeg", ".mpg", ".rmi", ".snd", ".wav", ".wm",  ".wma", ".wmv"};
inline bool IsPictureOrMediaFileName(std::string_view name) {
  return IsImageFileName(name) || IsMediaFileName(name) || IsRealMediaFileName(name);
}
inline constexpr ExtensionSet IsMovFileName{".mov"};
inline constexpr ExtensionSet IsHtmlFileName{".htm", ".html", ".shtml"};
inline constexpr ExtensionSet IsVrmlFileName{".wrl", ".wrz"};
inline constexpr ExtensionSet IsVrmlOrSvgFileName{".svg", ".wrl", ".wrz"};
inline constexpr ExtensionSet IsPatFileName{".pat"};
inline bool IsOutlineFileName(std::string_view name) {  // what we open as a document; a web page is none
  return !IsUrl(name) && ExtensionSet{".pat", ".dfl"}(name);
}
std::string OutlineFileName(std::string_view name);  // under which one is saved: "tea.pat" for "tea.html"
// What an outline was before it was saved or copied.
inline constexpr ExtensionSet IsEarlierCopy{".bak", ".bk2", ".bk3", ".bk4", ".bk5", ".bk6", ".bk7", ".bk8", ".bk9"};

bool IsBrowsableFileName(std::string_view name);  // a browser shows it
bool IsBrowsableLanguage(int language);
bool IsSourceExtension(std::string_view extension);             // that of a language, exactly
bool IsScriptTemplateFileName(std::string_view name);           // "..._Perl.pat", "..._Python.pat", "..._Ruby.pat"
std::optional<size_t> FindDatedPatName(std::string_view path);  // where "/2026....pat" begins at its end
bool IsMemoPatFile(std::string_view path);
bool IsWordTree(std::string_view file);        // the word list, or one of a document
bool IsReadOnlyFile(const std::string& path);  // tells the user so

// The name up to its first character that a file name can't hold.
std::string_view ValidFileNamePart(std::string_view name);

// "img012x.jpg": the first run of digits in the file name.
struct NumberedFileName {
  std::string prefix, suffix;  // the prefix with the folder
  int number = -1;             // -1: the name has no digits
  size_t digits = 0;
};
NumberedFileName SplitNumberedFileName(std::string_view path);

// The file that the document generates: the extension that its "_to" node or its role asks for, else its language's.
std::string GetSrcFileName(const Document& document, bool testProgram = false);
struct ToTarget {
  Node* node = nullptr;
  std::string extension;  // with its dot
};
ToTarget FindToNode(const Document& document);  // its "_to" node
// Of its sources, with the dot; a text document's is that of its "_to" node, if any.
std::string GetSrcExtension(const Document& document);

// A stored name, looked for from the folder of the document on (ResolveFile).
std::string ResolveBeside(const Document& document, std::string_view name);
const std::string& PlaceOf(const Document& document);  // its file, or that which it is a copy of: names lead on from it
std::string GetDocumentBaseName(const Document& document);  // the file name alone
std::string GetHtmlFileName(std::string_view file);

bool IsDataFlowDocument();  // "x.dfl", which is drawn and generated in its own way
bool IsUnnamed(const Document& document);
std::string NewFileNameFor(const Document& document);  // in the folder of its document
// "a_b.pat" for the document that these outlines make together; none where a file of that name would be overwritten.
std::string NameOfMerged(const Document& document, std::string_view folder, const std::vector<std::string>& names);
