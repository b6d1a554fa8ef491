#include "web/parts_index.h"

#include "base/dates.h"
#include "base/html_text.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/document.h"
#include "outline/file_names.h"
#include "outline/text_scan.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "srcgen/output_files.h"
#include "web/pages/page.h"

namespace {

std::string SiteName(std::string_view folder) {
  const std::string name(SplitAt(FileNameOf(folder), "~").before);
  return name.empty() ? "dummy" : name;
}

// "*" marks an outline with a page of its own name, "+" one whose page goes by a longer one.
std::string EntryOf(const std::string& folder, const std::string& file, std::string_view layout) {
  const std::string base = BaseNameOf(file);
  const auto exists = [&](const std::string& name) { return FileExists(CombinePath(folder, name)); };
  const std::string mark = exists(ChangeExtension(base, ".html")) ? "*" : exists(base + ".html") ? "+" : "";
  const std::string caption = EscapeMarkup(UnderscoreFirstBlank(base + mark));
  const std::string parts = base + "Parts" + std::string(layout) + "2.html";
  return exists(parts) ? "<a href=\"" + EncodeLink(parts) + "\" target=\"contents\">" + caption + "</a><br>"
                       : caption + "<br/>";
}

std::string IndexEntries(const std::string& folder, std::string_view layout) {
  std::string entries;
  for (const FolderEntry& each : ListFolder(folder)) {
    if (!each.isFolder && IsPatFileName(each.name)) entries += EntryOf(folder, each.name, layout) + "\n";
  }
  return entries;
}

struct IndexPage {
  std::string_view name;  // before the layout's letter
  std::string_view suffix;
  std::string_view text;  // with places for %s (the site), %l (the layout), %e (the entries), %b (the body), %a, %d
};
constexpr IndexPage kPages[] = {
    {"index", ".html",
     R"(<html>
<head>
<title>%s Page</title>
</head>
<frameset cols="120, *" border=0>
<frame src="Index%l2.html" name="index" />
<frame src="Contents%l.html" name="contents" />
</frameset>
</html>
)"},
    {"Index", "2.html",
     R"(<html>
  <head>
    <title>%s Index</title>
  </head>
  <body bgcolor="235796" text="ffffff" link="ffffff" vlink="ffffff">
    <h6>
%e    </h6>
  </body>
</html>
)"},
    {"Contents", ".html",
     R"(<html>
  <frameset rows="10%, *" border=0>
    <frame src="Title%l.html" name="title" />
    <frame src="Description%l.html" name="description" />
  </frameset>
</html>
)"},
    {"Description", ".html",
     R"(<html>
%b
    <h5>
    <ul>
      Author<br/>
      <ul>
        %a - Updated (%d)<br/>
      </ul>
    </ul>
    </h5>
  </body>
</html>
)"},
    {"Title", ".html",
     R"(<html>
%b
    <center>
      <H4>%s Page</H4>
    </center>
  </body>
</html>
)"},
};

bool WriteLayout(const Document& main, std::string_view layout) {
  const std::string folder(FolderOf(main.fileName));
  const std::string background = layout == "L" ? "ffffff" : "000000";
  const std::pair<std::string_view, std::string> values[] = {
      {"%l", std::string(layout)},
      {"%b", "  <body bgcolor=\"" + background + "\" text=\"235796\" link=\"235796\" vlink=\"235796\">"},
      {"%a", MainDocument().settings.author},
      {"%d", FormatDate(Now(), "yyyy/m/d")},
      {"%e", IndexEntries(folder, layout)},
      {"%s", SiteName(folder)},
  };
  std::string documentType;
  for (const std::string& line : DocumentTypeLines(main, FindPageCharset(main.tree.Root())))
    documentType += line + "\n";
  for (const IndexPage& page : kPages) {
    std::string text = documentType + std::string(page.text);
    for (const auto& [place, value] : values) text = ReplaceAll(text, place, value);
    const std::string name = std::string(page.name).append(layout).append(page.suffix);
    if (!WriteSource(main, CombinePath(folder, name), text)) return false;
  }
  return true;
}

}  // namespace

void WritePartsIndex() { WriteLayout(MainDocument(), "V") && WriteLayout(MainDocument(), "L"); }
