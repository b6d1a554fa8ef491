#include "web/pages/book_files.h"

#include <algorithm>
#include <iterator>

#include "base/html_source.h"
#include "base/paths.h"
#include "base/text.h"
#include "base/url.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/trust.h"
#include "outline/written_files.h"
#include "platform/files.h"
#include "settings/caption.h"
#include "settings/settings.h"

namespace {

// A project is read as a file of settings. The compiler finds such a page by its place in the contents.
bool IsMisread(std::string_view name) {
  return name.starts_with(' ') || name.starts_with(';') || Contains(name, " =") || Contains(name, "= ");
}

std::vector<std::string> LinksOf(const std::string& file) {
  const bool isPage = IsHtmlFileName(file);
  const auto bytes = isPage || HasExtension(file, ".css") ? ReadFile(file) : std::nullopt;
  if (!bytes) return {};
  const std::string text = DecodePage(*bytes).text;
  std::vector<std::string> links = isPage ? std::vector<std::string>() : LinksOfStyles(text);
  for (const HtmlElement& element : isPage ? ReadElements(text) : std::vector<HtmlElement>()) {
    for (const std::string_view name : {"href", "src", "background", "data"}) links.push_back(element.Value(name));
    std::ranges::move(OtherPicturesOf(element), std::back_inserter(links));
    std::ranges::move(LinksOfStyles(StylesOf(element)), std::back_inserter(links));
  }
  return links;
}

}  // namespace

BookFiles::BookFiles(const Document& document, const std::vector<std::string>& pages)
    : document_(document),
      folder_(RealPath(std::string(FolderOf(document.fileName)))),
      copies_(Settings.currentDirToMakeClone.empty() ? "" : RealPath(Settings.currentDirToMakeClone)) {
  std::vector<std::string> found;
  for (const std::string& page : pages) {
    if (page.empty() || IsUrl(page)) continue;
    const std::string file = RealPath(PlaceOfLink(document.fileName, page).file);
    if (FileExists(file)) {
      found.push_back(file);
      isElsewhere_ |= !IsWithin(folder_, file);
    } else if (nameOf_.try_emplace(page).second) {
      missing_.push_back(page);
    }
  }
  for (const std::string& file : found) Add(file);
  for (size_t i = 0; i < files_.size(); ++i) {
    ShowProgress({.done = i, .count = files_.size(), .japanese = "ﾂﾘｰ -> .hhp... ", .english = "tree -> .hhp... "});
    AddLinksOf(std::string(files_[i]));
  }
  Gather();
}

std::string BookFiles::NameOf(const std::string& page) const {
  if (IsUrl(page)) return page;
  const LinkedPlace place = PlaceOfLink(document_.fileName, page);
  const auto known = nameOf_.find(RealPath(place.file));
  if (known == nameOf_.end() || known->second.empty()) {
    return IsWithin(FolderOf(document_.fileName), page) ? RelativePath(document_.fileName, page) : page;
  }
  return known->second + (place.anchor.empty() ? "" : "#" + place.anchor);
}

void BookFiles::Add(const std::string& file) {
  if (HasExtension(file, ".chm") || !nameOf_.try_emplace(file).second) return;  // no book holds itself
  if (!isElsewhere_ && !IsWithin(folder_, file)) return;
  if (HasWritten(document_, file) || MayRead(document_, file)) files_.push_back(file);
}

void BookFiles::AddLinksOf(const std::string& page) {
  for (const std::string& link : LinksOf(page)) {
    const std::string file = link.empty() || !LeadsToFile(link) ? "" : RealPath(PlaceOfLink(page, link).file);
    if (FileExists(file) && (IsCopy(file) || !IsCopy(page))) Add(file);
  }
}

// From where on all of them keep their places: copied sites stay apart by the names of their servers.
std::string BookFiles::Top() const {
  if (!isElsewhere_) return folder_;
  if (std::ranges::all_of(files_, [&](const std::string& file) { return IsCopy(file); })) return copies_;
  std::string top(files_.empty() ? "/" : FolderOf(files_.front()));
  for (const std::string& file : files_) {
    while (!IsWithin(top, file)) top = FolderOf(top);
  }
  return top;
}

void BookFiles::Gather() {
  const std::string top = Top();
  for (const std::string& file : files_) {
    std::string name = RelativePath(top + "/", file);
    if (isElsewhere_) {
      const std::string copy = CombinePath(folder_, name);
      if (!WriteGenerated(document_, copy, ReadFile(file).value_or(""), true)) continue;
      NoteCopied(document_, file, copy);
    }
    nameOf_[file] = name;
    if (!IsMisread(name)) names_.push_back(std::move(name));
  }
}
