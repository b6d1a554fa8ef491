#include "base/languages.h"

constexpr LanguageRow Languages[kLanguageCount + 1] = {
    {"ASP", "ASP", ".asp", "<!--", "-->", 2, 'W'},
    {"Basic", "Basic", ".bas", "'", "'", 4, 'V'},
    {"Basic2", "Basic", ".cls", "'", "'", 4, 'V'},
    {"C", "C", ".c", "/*", "*/", 4, 'C'},
    {"CH", "CH", ".h", "/*", "*/", 4, 'C'},
    {"CKR", "CKR", ".c", "/*", "*/", 4, 'C'},
    {"CKRH", "CKRH", ".h", "/*", "*/", 4, 'C'},
    {"CPP", "CPP", ".cpp", "//", "//", 4, 'C'},
    {"CPPH", "CPPH", ".h", "//", "//", 4, 'C'},
    {"CS", "CS", ".cs", "//", "//", 4, 'S'},
    {"NQC", "NQC", ".nqc", "//", "//", 4, 'C'},
    {"NQCH", "NQCH", ".nqh", "//", "//", 4, 'C'},
    {"SpecC", "SpecC", ".sc", "//", "//", 4, 'C'},
    {"Delphi", "Delphi", ".pas", "{", "}", 4},
    {"DTD", "DTD", ".dtd", "<!--", "-->", 2, 'W'},
    {"HTML", "HTML", ".html", "<!--", "-->", 2, 'W'},
    {"Java", "Java", ".java", "//", "//", 4, 'J'},
    {"JavaScript", "JavaScript", ".html", "<!--", "-->", 4, 'W'},
    {"JavaScript2", "JavaScript", ".js", "<!--", "-->", 4, 'W'},
    {"JavaScript3", "JavaScript", ".js", "<!--", "-->", 4, 'W'},
    {"JavaScript4", "JavaScript", ".jsp", "<!--", "-->", 4, 'W'},
    {"Lex", "Lex", ".l", "(*", "*)", 4},
    {"Lisp", "Lisp", ".el", ";", ";", 4},
    {"LSL", "LSL", ".lsl", "//", "//", 4, 'L'},
    {"Perl", "Perl", ".pl", "#", "#", 4, 'P'},
    {"PHP", "PHP", ".php", "<!--", "-->", 2, 'W'},
    {"PHP2", "PHP", ".php", "//", "//", 4, 'W'},
    {"PHP3", "PHP", ".inc", "<!--", "-->", 4, 'W'},
    {"Python", "Python", ".py", "#", "#", 4, 'Y'},
    {"Rascal", "Rascal", ".pas", "{", "}", 4},
    {"Ruby", "Ruby", ".rb", "#", "#", 4, 'R'},
    {"Ruby2", "RubyTk", ".rbw", "#", "#", 4, 'R'},
    {"SmartDoc", "SmartDoc", ".sdoc", "<!--", "-->", 2, 'W'},
    {"SMIL", "SMIL", ".smil", "<!--", "-->", 2, 'W'},
    {"SQL", "SQL", ".sql", "--", "--", 4, 'B'},
    {"StyleSheet", "StyleSheet", ".css", "/*", "*/", 4, 'B'},
    {"SVG", "SVG", ".svg", "<!--", "-->", 2, 'W'},
    {"VBScript", "VBScript", ".html", "<!--", "-->", 4, 'V'},
    {"VRML", "VRML", ".wrl", "#", "#", 2, 'B'},
    {"WSH", "WSH", ".vbs", "<!--", "-->", 2, 'W'},
    {"WSH", "WSH", ".vbs", "//", "//", 4, 'J'},
    {"WSH", "WSH", ".vbs", "'", "'", 4, 'V'},
    {"XML", "XML", ".xml", "<!--", "-->", 2, 'W'},
    {"XSL", "XSL", ".xsl", "<!--", "-->", 2, 'W'},
    {"Yacc", "Yacc", ".y", "/*", "*/", 4},
    {"Text", "Text", ".txt", "#", "#", 0, 'B'},
    {"None", "None", "", "", "", 0, 'J'},
    {},
};
static_assert(Languages[kText].name == "Text" && !Languages[kLanguageCount - 1].name.empty(), "a row for each code");

int GetLanguageOfExt(std::string_view extension, int missing) {
  for (int code = 0; code <= kLanguageCount; ++code) {
    const std::string_view entry = Languages[code].extension;
    const bool shortForm = entry.size() > 4 && extension.size() == 4 && entry.starts_with(extension);
    if (entry == extension || shortForm) return code == kWSH || code == kWSH2 ? kWSH3 : code;
  }
  return missing;
}

int LangCodeFromName(std::string_view name) {
  for (int code = 0; code <= kLanguageCount; ++code) {
    if (Languages[code].name == name) return code == kWSH ? kWSH3 : code;
  }
  return kNone;
}

std::optional<int> HasLanguageSuffix(std::string_view name) {
  if (name.ends_with("_Filter")) return kText;
  for (int code = 0; code <= kLanguageCount; ++code) {
    const std::string_view language = Languages[code].displayName;
    if (name.ends_with(language) && name.substr(0, name.size() - language.size()).ends_with('_')) return code;
  }
  return std::nullopt;
}
