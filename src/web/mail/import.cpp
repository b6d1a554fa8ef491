// Mails from the user's mail folder as nodes: in one line each, or with their fields below them, as they can be
// answered from there.
#include <algorithm>

#include "base/at_start.h"
#include "base/languages.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "document/load.h"
#include "document/open.h"
#include "editing/comments.h"
#include "editing/edit.h"
#include "outline/file_names.h"
#include "outline/linked_files.h"
#include "outline/node_setters.h"
#include "outline/node_text.h"
#include "outline/outside_text.h"
#include "outline/panes.h"
#include "outline/parts.h"
#include "outline/trust.h"
#include "platform/clock.h"
#include "platform/dialogs.h"
#include "platform/files.h"
#include "platform/image_size.h"
#include "platform/messages.h"
#include "settings/caption.h"
#include "settings/command.h"
#include "settings/lists.h"
#include "settings/own_files.h"
#include "settings/panels.h"
#include "settings/prompt_box.h"
#include "settings/settings.h"
#include "text/filters.h"
#include "web/mail/message.h"

namespace {

constexpr std::string_view kContacts = "連絡先";

std::string OwnFolder() { return Say("QZ へ", "to QZ"); }
std::string AllFolders() { return Say("全フォルダ", "All folders"); }
std::string MailPlace() { return SettingsFolder() + "/Mail"; }

enum class Form {
  Summary,
  Fields,
  FieldsInNote,
  Addresses,  // into the selected node
};

struct ImportRequest {
  std::string folder;
  Form form = Form::Fields;
  std::string search;
  std::optional<DateTime> start, end;
  TextFilter filter = {};
};

std::string DayText(const DateTime& time) { return time.year ? FormatDate(time, "yyyy/mm/dd") : ""; }
std::string Body(std::string_view text) { return std::string(kHeadBodySeparator) + OutsideText(text); }
std::string WordsBody(std::string_view text) { return std::string(kHeadBodySeparator) + OutsideWords(text); }

// --- Which mails

// One phrase in quotes, or two words that both have to be there.
std::vector<std::string> WordsOf(std::string_view search) {
  search = TrimLeft(search);
  if (const std::string_view phrase = StripQuotes(search); phrase != search) return {std::string(phrase)};
  const TextPair words = SplitAt(search, " ");
  std::vector<std::string> result = {std::string(words.before)};
  if (const std::string_view second = TrimLeft(words.after); !second.empty()) result.emplace_back(second);
  return result;
}

bool Matches(const MailMessage& mail, const std::vector<std::string>& words) {
  const std::string text = mail.subject + "\n" + mail.sender + "\n" + DayText(mail.received);
  const bool exact = Settings.caseSensitiveToGenTreeFromFolder;
  return std::ranges::all_of(words, [&](const std::string& word) {
    return exact ? Contains(text, word) : FindNoCase(text, word) != text.npos;
  });
}

std::vector<MailMessage> Choose(std::vector<MailMessage> mails, const ImportRequest& request) {
  const std::vector<std::string> words = WordsOf(request.search);
  if (request.start && !request.end) std::ranges::reverse(mails);  // the newest first
  std::erase_if(mails, [&](const MailMessage& mail) {
    return (request.start && mail.received < *request.start) || (request.end && mail.received > *request.end) ||
           !Matches(mail, words);
  });
  return mails;
}

struct FoundFolder {
  const MailFolder* folder;
  int level;
};
void FindFolders(const std::vector<MailFolder>& folders, const std::string& name, int level,
                 std::vector<FoundFolder>& found) {
  constexpr int kLevels = 3;
  for (const MailFolder& folder : folders) {
    const bool isWanted = name.empty() || folder.name == name;
    if (isWanted && !folder.files.empty() && !(level == 2 && folder.name == kContacts))
      found.push_back({&folder, level});
    if (level < kLevels) FindFolders(folder.folders, name, level + 1, found);
  }
}

// --- Attachments

// Compilers, scripts and outlines take in what has the right name beside them: only what is there to be read, looked at
// or listened to has a place among them.
constexpr ExtensionSet IsForPeople{".avi",  ".bmp",  ".csv",  ".doc", ".docx", ".eml",  ".epub", ".flac", ".gif",
                                   ".heic", ".ics",  ".jpeg", ".jpg", ".m4a",  ".mkv",  ".mov",  ".mp3",  ".mp4",
                                   ".odp",  ".ods",  ".odt",  ".ogg", ".pdf",  ".png",  ".ppt",  ".pptx", ".rtf",
                                   ".tif",  ".tiff", ".vcf",  ".wav", ".webm", ".webp", ".xls",  ".xlsx", ".zip"};

// Beside the document, under its own name without folders. Other bytes that have this name already keep it. The
// program's own outlines lie among scripts that it runs: theirs go to the user's documents.
std::string AttachmentFolder(const Document& document) {
  const std::string folder = RealPath(std::string(FolderOf(document.fileName)));
  const bool isOwn = IsWithin(RealPath(TemplatesFolder()), folder) || IsWithin(RealPath(SettingsFolder()), folder);
  return isOwn ? DocumentsFolder() : std::string(FolderOf(document.fileName));
}

// The name by which the document knows it.
std::string StoreAttachment(const Document& document, const MailAttachment& attachment) {
  static const Regex kCount("\\[[^\\]]*\\]\\.");
  std::string name(FileNameOf(attachment.name));
  if (IsBmpOrJpegFileName(name)) name = kCount.ReplaceFirst(name, ".");
  name = ReplaceAll(OutsideHead(name), ":", "_");
  name.erase(0, std::min(name.find_first_not_of(".-@ "), name.size()));  // no hidden file and no option
  constexpr size_t kLongest = 200;                                       // of what a file system takes
  if (name.size() > kLongest) {
    const std::string extension(CutToWidth(ExtensionOf(name), 20));
    name = std::string(CutToWidth(WithoutExtension(name), kLongest / 3)) + extension;
  }
  if (name.empty()) name = "attachment";
  if (!IsForPeople(name)) name = std::string(kMailedFolder) + "/" + name;
  const std::string folder = AttachmentFolder(document);
  const auto known = [&](const std::string& file) {
    return folder == FolderOf(document.fileName) ? file : CombinePath(folder, file);
  };
  const std::string free = NameAmongOthers(folder, name, attachment.bytes), file = CombinePath(folder, free);
  if (FileExists(file)) return known(free);
  if (!IsWithin(RealPath(folder), RealPath(file))) return {};  // a link out of it
  MakeFolders(std::string(FolderOf(file)));
  return WriteFile(file, attachment.bytes).empty() ? known(free) : std::string();
}

Node* AddAttachments(const MailMessage& mail, Node* parent) {
  constexpr ExtensionSet IsText{".msg", ".txt"};
  Node* last = nullptr;
  for (const MailAttachment& attachment : mail.attachments) {
    if (IsText(attachment.name)) {
      const std::string text = TextFromOutside(attachment.bytes);
      NoteWordsTakenIn(MainDocument(), text);
      last = CreateNode(Place::LastChild, parent, "_attached ()", Body(text));
      if (NodeBodyFileExists(last)) SetNodeHead(last, kPlainText);  // the name of one that didn't come with it
      continue;
    }
    const std::string file = StoreAttachment(MainDocument(), attachment);
    if (file.empty()) continue;
    if (!HasExtension(file, ".jpg")) {
      last = CreateNode(Place::LastChild, parent, "_attached ()", Body(file));
      continue;
    }
    last = CreateNode(Place::LastChild, parent, "_part ()", file);
    const auto size = GetImageFileSize(CombinePath(FolderOf(MainDocument().fileName), file));
    if (size) SetImageSizeAttributes(last, size->width, size->height);
  }
  return last;
}

// --- Nodes

class Importer {
 public:
  Importer(Document& document, const ImportRequest& request, bool ctrl, bool shift)
      : document_(document), request_(request), ctrl_(ctrl), shift_(shift) {}

  void Add(const MailMessage& mail, const std::string& folder) {
    switch (request_.form) {
      case Form::Summary:
        // What stands behind "//" are the attributes of an element.
        last_ = NewNode(
            mail.subject + " [[" + folder + "]] - " + DayText(mail.received),
            IsMarkupLanguage(document_.language) ? WordsBody(mail.sender) : OutsideHead(OutsideWords(mail.sender)));
        break;
      case Form::Addresses:
        last_ = AddAddresses(mail, last_ ? last_ : document_.tree.Selected());
        break;
      default:
        last_ = NewNode(mail.subject, "");
        AddFields(mail, last_);
    }
    if (last_) document_.tree.Select(last_);
  }

 private:
  // The first one as a new node is placed for these keys, each other one behind it.
  Node* NewNode(const std::string& name, const std::string& text) {
    const std::string title = OutsideTitleIn(document_, name, "mail") + " ()";
    if (last_) return CreateNode(Place::After, last_, title, text);
    if (request_.form != Form::FieldsInNote) return PlaceFirst(title, text);
    return CreateNode(Place::LastChild, PlaceFirst("_note ()", CommentedOutToday()), title, text);
  }

  Node* PlaceFirst(const std::string& title, const std::string& text) {
    Node* selected = document_.tree.Selected();
    const Place place = !selected->Parent() || ctrl_ != shift_ ? Place::LastChild
                        : ctrl_                                ? Place::Before
                                                               : Place::After;
    return CreateNode(place, selected, title, text);
  }

  static Node* AddAddresses(const MailMessage& mail, Node* parent) {
    const auto first = [&](const char* title, const std::string& value) {
      return CreateNode(Place::FirstChild, parent, title, Body(value));
    };
    if (mail.to.empty()) return first("_cc ()", mail.cc);
    Node* to = first("_to ()", mail.to);
    if (!mail.cc.empty()) CreateNode(Place::After, to, "_cc ()", Body(mail.cc));
    return to;
  }

  // What a filter made of a body: a node a line, indented by tabs.
  static void AddLines(const std::string& text, Node* mail) {
    std::vector<Node*> parents = {mail};
    for (const std::string& line : Lines(text)) {
      if (Trim(line).empty()) continue;
      const size_t level = std::min(line.find_first_not_of('\t'), parents.size() - 1);
      const TextPair node = SplitAt(TrimLeft(line), " ()");
      const TextPair parts = SplitAt(node.after, kHeadBodySeparator);
      parents.resize(level + 1);
      parents.push_back(CreateNode(Place::LastChild, parents.back(),
                                   OutsideTitleIn(DocumentOf(mail), node.before, "line") + " ()",
                                   parts.found ? WordsBody(parts.after) : ""));
    }
  }

  void AddFields(const MailMessage& mail, Node* node) const {
    NoteWordsTakenIn(document_, mail.body);
    const std::pair<const char*, std::string> fields[] = {
        {"_date ()", DayText(mail.received)}, {"_to ()", mail.to}, {"_cc ()", mail.cc}, {"_from ()", mail.from}};
    for (const auto& [title, value] : fields) {
      if (!value.empty()) CreateNode(Place::LastChild, node, title, Body(value));
    }
    AddAttachments(mail, node);
    if (const auto lines = request_.filter ? request_.filter(mail.body) : std::nullopt) return AddLines(*lines, node);
    const std::string text = ReplaceAll(mail.body, "\n-- \n", "\n--\n");  // no item of a list: what follows is a name
    const std::string_view body = TrimBlankLines(text);
    const bool isPlain = OutsideWords(body) != OutsideText(body);
    if (!body.empty())
      CreateNode(Place::LastChild, node, "_text ()", std::string(isPlain ? kPlainText : "") + Body(body));
  }

  Document& document_;
  const ImportRequest& request_;
  bool ctrl_, shift_;
  Node* last_ = nullptr;
};

void ImportMails(Document& document, const ImportRequest& request, bool ctrl = false, bool shift = false) {
  const bool takesAll = request.folder == AllFolders();
  const std::vector<MailFolder> place = ListMailFolders(MailPlace());
  std::vector<FoundFolder> folders;
  FindFolders(place, takesAll ? "" : request.folder, 1, folders);
  if (!takesAll && folders.size() > 1) folders.erase(folders.begin() + 1, folders.end());
  if (&document != &MainDocument()) SetTreeFileName(document, MainDocument().fileName);
  const NodeRef selected = document.tree.Selected();
  const TreeEdit edit(document, Reason::MailImport);
  Importer importer(document, request, ctrl, shift);
  for (const auto& [folder, level] : folders) {
    const std::vector<MailMessage> mails = Choose(ReadFolder(*folder), request);
    for (size_t i = 0; i < mails.size(); ++i) {
      ShowProgress({.done = i,
                    .count = mails.size(),
                    .japanese = "ﾂﾘｰ生成中... ",
                    .english = "Generating tree... ",
                    .file = folder->name});
      if (ctrl && level == 2) {
        if (Node* last = AddAttachments(mails[i], document.tree.Selected())) document.tree.Select(last);
      } else {
        importer.Add(mails[i], folder->name);
      }
    }
  }
  if (!takesAll && selected) document.tree.Select(selected);
  if (folders.empty()) ShowStatus(Say("ﾒｰﾙﾌｫﾙﾀﾞがありません: ", "There is no mail folder: ") + MailPlace());
}

// --- Commands

std::optional<DateTime> AskDay(std::string_view japanese, std::string_view english) {
  Prompt prompt{.caption = Say(japanese, english), .fields = {{.text = DayText(Now())}}, .width = 300};
  return AskText(prompt) ? ParseDate(prompt.fields[0].text) : std::nullopt;
}

void AskFolderAndImport(bool asksStart, bool asksEnd) {
  std::vector<FoundFolder> folders;
  const std::vector<MailFolder> place = ListMailFolders(MailPlace());
  FindFolders(place, "", 1, folders);
  std::vector<std::string> names, searches;
  std::string proposed = AllFolders();
  for (const auto& [folder, level] : folders) {
    names.push_back(folder->name);
    if (folder->name == "QZ へ" || folder->name == "to QZ") proposed = folder->name;
  }
  std::ranges::sort(names);
  names.push_back(AllFolders());
  for (const StoredEntry& entry : Lists.folderSearchStr.entries) searches.push_back(entry.key);
  Prompt prompt{.caption = Say("ﾌｫﾙﾀﾞ選択", "Select folder"),
                .fields = {{.text = proposed, .history = names}, {.history = searches}},
                .width = 300,
                .matchesCase = Settings.caseSensitiveToGenTreeFromFolder};
  if (!AskText(prompt)) return;
  Settings.caseSensitiveToGenTreeFromFolder = *prompt.matchesCase;
  ImportRequest request{prompt.fields[0].text, Form::Summary, prompt.fields[1].text};
  if (asksStart && !(request.start = AskDay("開始日付", "Start Date"))) return;
  if (asksEnd && !(request.end = AskDay("終了日付", "End Date"))) return;
  ImportMails(FocusedDocument(), request);
  if (!request.search.empty()) Lists.folderSearchStr.Add({.key = request.search, .stamp = NextMySeq()});
}

// The outline that other programs have their mails put into.
void ImportIntoMailOutline(Command&) {
  Document& main = MainDocument();
  const std::string file = TemplatePath("FromOutlook.pat");
  if (main.fileName != file && !OpenFileIntoTree(main, file)) return;
  main.tree.Select(main.tree.Root());
  ImportMails(main, {OwnFolder()});
}

void AddMailInfoToTree(Command& command) { ImportMails(FocusedDocument(), {OwnFolder()}, command.ctrl, command.shift); }

void ImportMailItems(Command& command) {
  AskFolderAndImport(command.value == "222" || command.value == "224",
                     command.value == "223" || command.value == "224");
}

void ImportMailsFromFolder(Command& command) {
  ImportMails(FocusedDocument(), {OwnFolder(), command.value == "229" ? Form::Addresses : Form::FieldsInNote});
}

const CommandEntry commands[] = {
    {"AddMailInfoToTree", AddMailInfoToTree},
    {"ImportMailItems", ImportMailItems},
    {"ImportIntoMailOutline", ImportIntoMailOutline},
    {"ImportMailsFromFolder", ImportMailsFromFolder},
};

const AtStart filtered{[] {
  MailImport() = [](const TextFilter& filter) {
    ImportMails(FocusedDocument(), {.folder = OwnFolder(), .filter = filter});
  };
}};

}  // namespace
