#include "outline/file_text.h"

#include "base/encoding.h"
#include "base/japanese.h"
#include "base/paths.h"
#include "base/text.h"
#include "outline/file_names.h"
#include "outline/node_language.h"
#include "platform/files.h"

namespace {

// Compilers and shells stumble over it.
bool MayHaveMark(const std::string& file) { return IsOutlineFileName(file) || HasExtension(file, ".txt"); }

bool DeclaresOtherThanUtf8(const std::string& file, std::string_view bytes) {
  const std::string charset(DeclaredCharset(bytes, GetFileLanguage(file)));
  std::string again;
  return !charset.empty() && !(EncodeAs(bytes, charset, again) && again == bytes);
}

}  // namespace

std::string TextOfFile(const std::string& file, std::string_view bytes) {
  if (IsOutlineFileName(file)) return TextFromFile(bytes);
  const bool isUtf8 = !MayHaveMark(file) && !IsAscii(bytes) && !bytes.starts_with("\xEF\xBB\xBF") &&
                      IsValidUtf8(bytes) && !DeclaresOtherThanUtf8(file, bytes);
  return isUtf8 ? ConvertLineBreaks(bytes, LineBreak::Lf) : TextFromOutside(bytes);
}

bool HoldsText(std::string_view bytes) {
  const bool isDocument = bytes.starts_with("%PDF-") || bytes.starts_with("{\\rtf");
  return !isDocument && (DecodeWide(bytes) || bytes.find('\0') == bytes.npos);
}

bool BeginsAsText(std::string_view bytes) {
  const std::string_view start = bytes.substr(0, kBeginning);
  return HoldsText(start) || HoldsText(start.substr(0, kBeginning - 2));  // between the halves of a wide character
}

// All of it is read where the beginning is none of a film or an archive.
bool IsTextFile(const std::string& file) {
  return BeginsAsText(ReadPiece(file, 0, kBeginning)) && HoldsText(ReadFile(file).value_or(""));
}

std::string WithMark(const std::string& file, std::string_view text, std::string bytes) {
  const bool isUtf8 = MayHaveMark(file) && ConvertLineBreaks(bytes, LineBreak::Lf) == text;
  return isUtf8 && TextOfFile(file, bytes) != text ? "\xEF\xBB\xBF" + bytes : bytes;
}
