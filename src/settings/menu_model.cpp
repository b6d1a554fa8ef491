#include "settings/menu_model.h"

#include <algorithm>
#include <cassert>
#include <unordered_map>
#include <utility>

#include "base/regex.h"
#include "base/text.h"
#include "platform/files.h"
#include "platform/messages.h"
#include "settings/command.h"

namespace {

constexpr std::string_view kTopMenuFiles[] = {"file",    "tree",     "generate", "edit",
                                              "display", "language", "settings", "window_menu"};
constexpr std::string_view kPopupFiles[] = {
    "tree_popup", "file_popup",    "attribute_popup", "text_popup",   "side_text_popup", "page_popup",
    "link_popup", "address_popup", "image_popup",     "status_popup", "dialog_popups",   "buttons",
};

void ReadFlags(std::string_view flags, MenuItem& item) {
  for (const std::string& flag : Split(flags, " ")) {
    const TextPair pair = SplitAt(flag, ":");
    if (pair.before == "hidden") item.hidden = true;
    if (pair.before == "disabled") item.disabled = true;
    if (pair.before == "check") item.check = true;
    if (pair.before == "radio") item.radioGroup = pair.after;
    if (pair.before == "choice") item.choiceGroup = pair.after;
    if (pair.before == "as") item.actsAs = pair.after;
    if (pair.before == "variant") item.variant = pair.after;
    if (pair.before == "value") item.value = pair.after;
    if (pair.before == "list") item.list = pair.after;
    if (pair.before == "key") item.key = pair.after;
  }
}

struct Menus {
  std::deque<MenuItem> items;
  std::vector<MenuItem*> top;
  std::unordered_map<std::string_view, MenuItem*> byName;

  Menus() {
    for (const std::string_view file : kTopMenuFiles) top.push_back(Read(file));
    for (const std::string_view file : kPopupFiles) Read(file);
    std::erase(top, nullptr);
  }

  // Gives the first item of the file, the menu itself.
  MenuItem* Read(std::string_view file) {
    const auto text = ReadFile(ShippedDataFolder() + "/menus/" + std::string(file) + ".txt");
    if (!text) return nullptr;
    const size_t first = items.size();
    std::vector<MenuItem*> ancestors;
    std::string_view rest = *text;
    while (!rest.empty()) {
      const TextPair pair = SplitAt(rest, "\n");
      rest = pair.after;
      if (!Trim(pair.before).empty()) AddLine(pair.before, ancestors);
    }
    return items.size() > first ? &items[first] : nullptr;
  }

  void AddLine(std::string_view line, std::vector<MenuItem*>& ancestors) {
    const size_t depth = std::min(line.find_first_not_of('\t'), ancestors.size());
    MenuItem& item = items.emplace_back();
    ancestors.resize(depth);
    if (depth > 0) {
      item.parent = ancestors.back();
      item.parent->children.push_back(&item);
    }
    ancestors.push_back(&item);
    line = Trim(line);
    if (line == "---") return;

    std::string flags;
    for (std::string* cell : {&item.name, &item.japanese, &item.english, &item.command, &item.keyCommand, &flags}) {
      const TextPair pair = SplitAt(line, " | ");
      *cell = Trim(pair.before);
      line = pair.after;
    }
    ReadFlags(flags, item);
    if (!item.check) item.option = FindOption(item.name);
    byName.emplace(item.name, &item);
  }
};

Menus& Data() {
  static auto& menus = *new Menus;
  return menus;
}

struct RuleEntry {
  std::string menuName;
  MenuRule rule;
};
std::vector<RuleEntry>& Rules() {
  static std::vector<RuleEntry> rules;
  return rules;
}

std::unordered_map<std::string, ListSource>& Lists() {
  static std::unordered_map<std::string, ListSource> lists;
  return lists;
}

const MenuItem& MenuOf(const MenuItem& item) {
  const MenuItem* menu = &item;
  while (menu->parent) menu = menu->parent;
  return *menu;
}

bool IsShown(const MenuItem& item) {
  if (item.IsSeparator()) return true;
  if (!item.state.visible || !IsBuilt(item)) return false;
  if (!item.list.empty()) return !EntriesOfList(item).empty();
  return item.children.empty() || !VisibleItems(item).empty();
}

// An item has its letter for good: it is dealt out among all that the menu ever shows, first to those it mostly does.
std::unordered_map<const MenuItem*, char> LettersOf(const MenuItem& menu) {
  std::vector<const MenuItem*> items;
  std::vector<MenuEntry> entries;
  for (const bool hidden : {false, true}) {
    for (const MenuItem* item : menu.children) {
      if (item->IsSeparator() || item->hidden != hidden || !item->list.empty() || !IsBuilt(*item)) continue;
      items.push_back(item);
      entries.push_back({.caption = item->english, .verbatim = item->japanese == item->english});
    }
  }
  DealLetters(entries);
  std::unordered_map<const MenuItem*, char> letters;
  for (size_t i = 0; i < items.size(); ++i) letters[items[i]] = *entries[i].letter;
  return letters;
}

void Choose(const MenuItem& item, std::string_view value, int index) {
  const Modifiers keys = HeldKeys();
  RunItem(item, keys.ctrl, keys.shift, value, index);
}

}  // namespace

std::string MenuItem::Caption() const {
  if (!state.caption.empty()) return state.caption;
  if (!caption.empty()) return caption;
  return english.empty() ? japanese : Say(japanese, english);
}

const std::vector<MenuItem*>& TopMenus() { return Data().top; }
const std::deque<MenuItem>& AllMenuItems() { return Data().items; }

namespace {
std::string dialogMenu;
}  // namespace

DialogMenu::DialogMenu(std::string_view popup) : before_(std::exchange(dialogMenu, std::string(popup) + ".")) {}
DialogMenu::~DialogMenu() { dialogMenu = before_; }

MenuItem* FindItem(std::string_view name) {
  if (!dialogMenu.empty()) {
    const auto found = Data().byName.find(dialogMenu + std::string(name));
    if (found != Data().byName.end()) return found->second;
  }
  const auto found = Data().byName.find(name);
  return found == Data().byName.end() ? nullptr : found->second;
}

MenuItem* FindPopup(std::string_view name) {
  MenuItem* item = FindItem(name);
  return item && !item->parent ? item : nullptr;
}

MenuItem* ActingItem(const MenuItem& chosen) {
  const MenuItem* item = &chosen;
  for (int hops = 0; hops < 4 && !item->actsAs.empty(); ++hops) {
    const MenuItem* next = FindItem(item->actsAs);
    if (!next) break;
    item = next;
  }
  return const_cast<MenuItem*>(item);  // all of them are ours
}

bool IsBuilt(const MenuItem& item) {
  if (!item.children.empty()) {
    return std::ranges::any_of(item.children,
                               [](const MenuItem* child) { return !child->IsSeparator() && IsBuilt(*child); });
  }
  const MenuItem& acting = *ActingItem(item);
  if (!acting.command.empty()) return FindCommand(acting.command) != nullptr;
  return acting.option && acting.option->isRead;
}

MenuRuleEntry::MenuRuleEntry(std::string_view menuName, MenuRule rule) {
  Rules().push_back({std::string(menuName), rule});
}

void ShowItem(std::string_view name, bool visible) {
  if (MenuItem* item = FindItem(name)) item->state.visible = visible;
}
void EnableItem(std::string_view name, bool enabled) {
  if (MenuItem* item = FindItem(name)) item->state.enabled = enabled;
}
void CaptionItem(std::string_view name, std::string_view caption) {
  if (MenuItem* item = FindItem(name)) item->state.caption = caption;
}

void CheckItem(std::string_view name, bool checked) {
  if (MenuItem* item = FindItem(name)) item->checked = checked;
}

void CheckValue(std::string_view menu, std::string_view value) {
  const MenuItem* choices = FindItem(menu);
  if (!choices) return;
  for (MenuItem* each : choices->children) each->checked = each->value == value;
}

std::string ForMenu(std::string_view text, size_t width) {
  const std::string_view cut = CutToWidth(text, width);
  return ReplaceAll(cut, "&", "&&") + (cut.size() < text.size() ? "..." : "");
}

std::string WithoutLetter(std::string_view caption) {
  std::string text(caption.substr(0, caption.find("(&")));
  if (const size_t mark = text.find('&'); mark != std::string::npos) text.erase(mark, 1);
  return text;
}

std::string CaptionWith(const MenuItem& item, std::string_view value) {
  static const Regex valueWord(R"((suffix|添字)\d?|format|ﾌｫｰﾏｯﾄ)");
  std::string caption = Say(item.japanese, item.english);
  const RegexMatch word = valueWord.Find(caption);
  return caption.insert(word ? word.End() : std::min(caption.find("(&"), caption.size()), value);
}

MenuListEntry::MenuListEntry(std::string_view listName, ListSource source) {
  [[maybe_unused]] const bool isNew = Lists().emplace(listName, source).second;
  assert(isNew);  // one list would hide the other
}

std::string WithLetter(const std::string& caption) {
  if (caption.empty() || !std::isalnum(static_cast<unsigned char>(caption[0]))) return caption;
  return caption + "(&" + UpperCase(caption.substr(0, 1)) + ")";
}

std::vector<MenuChoice> EntriesOfList(const MenuItem& item) {
  const auto source = Lists().find(item.list);
  return source == Lists().end() ? std::vector<MenuChoice>() : source->second(item);
}

NumberedEntry FindNumberedEntry(std::string_view name) {
  const std::string_view stem = name.substr(0, name.find_last_not_of("0123456789") + 1);
  const auto number = ToNumber(name.substr(stem.size()));
  const MenuItem* item = number && *number > 0 ? FindItem(std::string(stem) + "1") : nullptr;
  if (!item || item->list.empty()) return {};
  return {item, static_cast<size_t>(*number)};
}

void ResetMenu(const MenuItem& menu) {
  for (MenuItem* child : menu.children) {
    child->state = {!child->hidden, !child->disabled, {}};
    ResetMenu(*child);
  }
}

void PrepareMenu(const MenuItem& menu) {
  ResetMenu(menu);
  for (const RuleEntry& each : Rules()) {
    const MenuItem* place = each.menuName.empty() ? &menu : FindItem(each.menuName);
    if (place && &MenuOf(*place) == &menu) each.rule(*place);
  }
}

std::vector<const MenuItem*> VisibleItems(const MenuItem& menu) {
  std::vector<const MenuItem*> items;
  for (const MenuItem* child : menu.children) {
    if (child->IsSeparator() ? !items.empty() && !items.back()->IsSeparator() : IsShown(*child)) items.push_back(child);
  }
  if (!items.empty() && items.back()->IsSeparator()) items.pop_back();
  return items;
}

std::vector<MenuEntry> MenuEntries(const MenuItem& menu) {
  std::vector<MenuEntry> entries;
  const auto letters = LettersOf(menu);
  for (const MenuItem* item : VisibleItems(menu)) {
    if (!item->list.empty()) {
      int place = 0;
      for (MenuChoice& each : EntriesOfList(*item)) {
        ++place;
        const int index = each.index ? each.index : place;
        entries.push_back({.caption = std::move(each.caption),
                           .hint = std::move(each.hint),
                           .verbatim = true,
                           .checked = each.checked,
                           .enabled = item->state.enabled,
                           .run = [item, value = std::move(each.value), index] { Choose(*item, value, index); }});
      }
      continue;
    }
    MenuEntry& entry = entries.emplace_back();
    if (item->IsSeparator()) continue;
    const MenuItem* acting = ActingItem(*item);
    entry.caption = item->Caption();
    entry.key = item->key.empty() ? acting->key : item->key;
    entry.letter = letters.at(item);
    entry.verbatim = item->japanese == item->english;
    entry.checked = acting->Checked();
    entry.enabled = item->state.enabled;
    if (item->children.empty()) {
      entry.run = [item] { Choose(*item, {}, 0); };
    } else {
      entry.open = [item] { return MenuEntries(*item); };
    }
  }
  return entries;
}

void OpenPopup(std::string_view name, Point screenPoint) {
  const MenuItem* popup = FindPopup(name);
  if (!popup) return;
  PrepareMenu(*popup);
  ShowPopupMenu(MenuEntries(*popup), screenPoint);
}

void BuildMenuBar() {
  std::vector<TopMenu> menus;
  for (const MenuItem* menu : TopMenus()) {
    if (!menu->state.visible) continue;
    menus.push_back({menu->Caption(), [menu] {
                       PrepareMenu(*menu);
                       return MenuEntries(*menu);
                     }});
  }
  SetMenuBar(std::move(menus));
}
