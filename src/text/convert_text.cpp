// Letter case, widths and character codes of the selected text, or of all of it.
#include <string>

#include "base/encoding.h"
#include "base/japanese.h"
#include "base/letter_case.h"
#include "base/regex.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "text/panel_edit.h"

namespace {

std::string Capitalized(std::string_view text) {
  const size_t first = CharLength(text, 0);
  return UpperLatin(text.substr(0, first)) + LowerLatin(text.substr(first));
}

std::string LowerCaseMatches(std::string_view text, const Regex& pattern) {
  std::string result;
  size_t at = 0;
  for (RegexMatch match = pattern.Find(text); match; match = pattern.Find(text, at)) {
    result.append(text.substr(at, match.start - at)).append(LowerCase(match.In(text)));
    at = match.End();
  }
  return result.append(text.substr(at));
}

std::string LowerCaseTags(std::string_view text) {
  static const Regex tag("<[^>< ]*>");  // none with attributes
  return LowerCaseMatches(text, tag);
}

std::string LowerCaseTagNames(std::string_view text) {
  static const Regex name("<[^>< ]*( |>)");
  return LowerCaseMatches(text, name);
}

std::string DecodeBase64(std::string_view text) {
  constexpr std::string_view kDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string bytes;
  unsigned bits = 0, count = 0;
  for (const char c : text) {
    if (c == '=') break;
    const size_t digit = kDigits.find(c);
    if (digit == kDigits.npos) {
      if (static_cast<unsigned char>(c) <= ' ') continue;
      return std::string(text);  // something else
    }
    bits = bits << 6 | static_cast<unsigned>(digit);
    if (++count % 4 != 1) bytes += static_cast<char>(bits >> (6 - 2 * ((count - 1) % 4)) & 0xFF);
  }
  return TextFromOutside(bytes);
}

// A text has no code of its own, only the file that it is saved to.
struct CodeRow {
  std::string_view variant;
  const char* charset;
};
constexpr CodeRow kCodes[] = {{"euc", "EUC-JP"}, {"jis", "ISO-2022-JP"}, {"sjis", "CP932"}};

void ChooseCode(TabPage& slot, std::string_view text, const char* chosen) {
  std::string charset = chosen, bytes;
  if (!EncodeAs(text, charset, bytes) && !EncodeAs(ToFullWidth(text), charset, bytes)) {
    if (!ConfirmYesNo(charset + " にない文字があります UTF-8 で保存しますか?",
                      "The text has characters that " + charset + " lacks. Save it as UTF-8?")) {
      return;
    }
    charset = chosen = "UTF-8";
  }
  slot.charset = chosen;
  ShowTitleMessage(charset + " で保存します", "will be saved as " + charset);
}

struct ConversionRow {
  std::string_view variant;
  std::string (*convert)(std::string_view text);
};
constexpr ConversionRow kConversions[] = {
    {"capitalised", Capitalized},
    {"lower-case", LowerLetters},
    {"upper-case", UpperLetters},
    {"lower-case-tags", LowerCaseTagNames},
    {"lower-case-attributes", LowerCaseTags},
    {"from-base64", DecodeBase64},
    {"half-width", ToHalfWidth},
    {"full-width", ToFullWidth},
};

bool ConvertMemoText(PanelText& panel, Command& command) {
  if (const auto* code = RowOf(kCodes, command)) {
    ChooseCode(*panel.slot, panel.text, code->charset);
    return false;
  }
  const auto* row = RowOf(kConversions, command);
  if (!row) return false;
  const bool all = panel.length == 0;
  const size_t caret = CountChars(std::string_view(panel.text).substr(0, panel.start));
  const std::string converted = row->convert(all ? std::string_view(panel.text) : panel.Selected());
  if (all) {
    panel.text = converted;
    panel.PlaceCaret(CharToByte(panel.text, caret));
  } else {
    panel.text.replace(panel.start, panel.length, converted);
    panel.length = converted.size();
  }
  return true;
}
const CommandEntry convertMemoText{"ConvertMemoText", Edits<ConvertMemoText>};

}  // namespace
