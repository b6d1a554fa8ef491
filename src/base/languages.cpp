#include "base/languages.h"

const LanguageRow Languages[kLanguageCount + 1] = {
    {"ASP", "ASP", ".asp", "<!--", "-->", 2},
    {"Basic", "Basic", ".bas", "'", "'", 4},
    {"Basic2", "Basic", ".cls", "'", "'", 4},
    {"C", "C", ".c", "/*", "*/", 4},
    {"CH", "CH", ".h", "/*", "*/", 4},
    {"CKR", "CKR", ".c", "/*", "*/", 4},
    {"CKRH", "CKRH", ".h", "/*", "*/", 4},
    {"CPP", "CPP", ".cpp", "//", "//", 4},
    {"CPPH", "CPPH", ".h", "//", "//", 4},
    {"CS", "CS", ".cs", "//", "//", 4},
    {"NQC", "NQC", ".nqc", "//", "//", 4},
    {"NQCH", "NQCH", ".nqh", "//", "//", 4},
    {"SpecC", "SpecC", ".sc", "//", "//", 4},
    {"Delphi", "Delphi", ".pas", "{", "}", 4},
    {"DTD", "DTD", ".dtd", "<!--", "-->", 2},
    {"HTML", "HTML", ".html", "<!--", "-->", 2},
    {"Java", "Java", ".java", "//", "//", 4},
    {"JavaScript", "JavaScript", ".html", "<!--", "-->", 4},
    {"JavaScript2", "JavaScript", ".js", "<!--", "-->", 4},
    {"JavaScript3", "JavaScript", ".js", "<!--", "-->", 4},
    {"JavaScript4", "JavaScript", ".jsp", "<!--", "-->", 4},
    {"Lex", "Lex", ".l", "(*", "*)", 4},
    {"Lisp", "Lisp", ".el", ";", ";", 4},
    {"LSL", "LSL", ".lsl", "//", "//", 4},
    {"Perl", "Perl", ".pl", "#", "#", 4},
    {"PHP", "PHP", ".php", "<!--", "-->", 2},
    {"PHP2", "PHP", ".php", "//", "//", 4},
    {"PHP3", "PHP", ".inc", "<!--", "-->", 4},
    {"Python", "Python", ".py", "#", "#", 4},
    {"Rascal", "Rascal", ".pas", "{", "}", 4},
    {"Ruby", "Ruby", ".rb", "#", "#", 4},
    {"Ruby2", "RubyTk", ".rbw", "#", "#", 4},
    {"SmartDoc", "SmartDoc", ".sdoc", "<!--", "-->", 2},
    {"SMIL", "SMIL", ".smil", "<!--", "-->", 2},
    {"SQL", "SQL", ".sql", "--", "--", 4},
    {"StyleSheet", "StyleSheet", ".css", "/*", "*/", 4},
    {"SVG", "SVG", ".svg", "<!--", "-->", 2},
    {"VBScript", "VBScript", ".html", "<!--", "-->", 4},
    {"VRML", "VRML", ".wrl", "#", "#", 2},
    {"WSH", "WSH", ".vbs", "<!--", "-->", 2},
    {"WSH", "WSH", ".vbs", "//", "//", 4},
    {"WSH", "WSH", ".vbs", "'", "'", 4},
    {"XML", "XML", ".xml", "<!--", "-->", 2},
    {"XSL", "XSL", ".xsl", "<!--", "-->", 2},
    {"Yacc", "Yacc", ".y", "/*", "*/", 4},
    {"Text", "Text", ".txt", "#", "#", 0},
    {"None", "None", "", "", "", 0},
    {},
};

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
