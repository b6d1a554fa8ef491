#include "document/data_file.h"
#include "outline/shown_rows.h"

#include <algorithm>
#include <vector>

#include "base/encoding.h"
#include "base/japanese.h"
#include "base/paths.h"
#include "base/text.h"
#include "platform/files.h"
#include "settings/app_info.h"
#include "settings/option.h"

namespace {

constexpr int32_t kVersion = 10;
constexpr uint32_t kStoredOnlySigns = 0x2000 | nsSpare;  // no title can carry them

// Of a longer name the record holds the beginning.
constexpr size_t kWidestName = 250;
std::string_view InRecord(std::string_view name) {
  return name.size() > kWidestName ? CutToWidth(name, kWidestName) : name;
}

// The byte behind each text means nothing to other programs, and may hold anything in their files. What a row awaits
// stands behind its name, where these two say so.
constexpr char kAwaitsBehindQualifier = 0x1E, kAwaitsBehindMember = 0x1F;

class Writer {
 public:
  explicit Writer(std::string_view charset) : charset_(charset) {}

  template <class Number>
  void Put(Number value) {
    for (size_t i = 0; i < sizeof value; ++i) bytes_ += static_cast<char>(static_cast<uint64_t>(value) >> (8 * i));
  }
  void PutText(std::string_view text, char behind) {
    const size_t start = bytes_.size();
    Put(int32_t{0});
    Put(uint8_t{0});
    const std::string_view name = InRecord(text);
    std::string western;
    if (!charset_.empty() && !IsAscii(name) && EncodeAsBrowser(name, charset_, western))
      bytes_ += western;
    else if (!EncodeCp932(name, bytes_) || bytes_.size() - start - 5 > kWidestName)  // "3 €", which stands as it is
      bytes_.replace(start + 5, bytes_.npos, name.substr(0, kWidestName));
    const size_t length = bytes_.size() - start - 5;
    bytes_[start] = bytes_[start + 4] = static_cast<char>(length);
    bytes_ += behind;
  }
  void PutAll(std::string_view text) {
    Put(static_cast<uint32_t>(text.size()));
    bytes_ += text;
  }
  void PutSum(uint64_t outline) { Put(HashOf(bytes_) + outline); }  // of all before it, too
  std::string Take() { return std::move(bytes_); }

 private:
  const std::string charset_;
  std::string bytes_;
};

class Reader {
 public:
  explicit Reader(std::string_view bytes) : rest_(bytes) {}

  template <class Number>
  Number Get() {
    uint64_t value = 0;
    if (!Have(sizeof(Number))) return 0;
    for (size_t i = 0; i < sizeof(Number); ++i) value |= uint64_t{static_cast<unsigned char>(rest_[i])} << (8 * i);
    rest_.remove_prefix(sizeof(Number));
    return static_cast<Number>(value);
  }
  std::string_view GetText(char& behind) {
    const auto length = Get<uint32_t>();
    if (length > kWidestName || Get<uint8_t>() != length || !Have(length + 1)) {
      good_ = false;
      return {};
    }
    const std::string_view text = rest_.substr(0, length);
    behind = rest_[length];
    rest_.remove_prefix(length + 1);
    return text;
  }
  std::string GetAll() {
    const auto length = Get<uint32_t>();
    if (!Have(length)) return {};
    const std::string text(rest_.substr(0, length));
    rest_.remove_prefix(length);
    return text;
  }
  bool Good() const { return good_; }

 private:
  bool Have(size_t count) { return good_ = good_ && rest_.size() >= count; }

  std::string_view rest_;
  bool good_ = true;
};

// Behind the records stood over which rows lines were typed. Returns what stands behind that.
uint32_t PassTypedOver(Reader& reader) {
  constexpr uint32_t kTypedOver = 0x7265764F;
  uint32_t mark = 0;
  while ((mark = reader.Get<uint32_t>()) == kTypedOver) {
    for (int number = 0; number < 5; ++number) reader.Get<uint32_t>();
    for (int text = 0; text < 4; ++text) reader.GetAll();
  }
  return mark;
}

// What was typed, with a sum of the whole file and of the outline's: nobody wants rows that come of damaged lines, or
// of those of another day, when an older outline comes back with its date. Other programs don't read so far.
constexpr uint32_t kTyped = 0x64707955, kTypedWithoutParts = kTyped - 1;

void PutTyped(Writer& writer, const Document& document, uint64_t outline) {
  const auto put = [&](const Node* row) {
    writer.Put(static_cast<uint32_t>(row ? document.tree.IndexOf(row) + 1 : 0));
  };
  bool hasBefore = false;  // with which the next one goes on
  for (const TypedLines& each : document.typed) {
    const bool goesOn = each.goesOn && hasBefore;
    hasBefore = each.block && each.next;
    if (!hasBefore) continue;
    writer.Put(kTyped);
    for (const Node* row : {each.block.Get(), each.before.Get(), each.next.Get()}) put(row);
    writer.PutAll(each.awaited);
    writer.Put(static_cast<uint8_t>(goesOn));
    writer.Put(static_cast<uint32_t>(each.lines.size()));
    for (const LineAsTyped& line : each.lines) {
      writer.PutAll(line.text);
      writer.PutAll(line.over);
      writer.PutAll(line.parts);
      writer.Put(static_cast<uint8_t>(line.kind));
      writer.Put(line.signs);
      writer.Put(line.out);
      writer.Put(static_cast<uint8_t>(line.isPart));
      put(line.row);
    }
  }
  if (!document.typed.empty()) writer.PutSum(outline);
}
// Backups have the sum of their records alone, as all files of earlier versions.
bool HasSum(std::string_view bytes, uint64_t outline) {
  const size_t end = bytes.size() - std::min(bytes.size(), sizeof(uint64_t));
  const uint64_t rest = Reader(bytes.substr(end)).Get<uint64_t>() - HashOf(bytes.substr(0, end));
  return rest == 0 || rest == outline;
}

void GetTyped(Reader& reader, Document& document, uint32_t mark) {
  document.typed.clear();
  const auto get = [&] {
    const auto place = reader.Get<uint32_t>();
    return NodeRef(place > 0 ? document.tree.At(place - 1) : nullptr);
  };
  for (; (mark == kTyped || mark == kTypedWithoutParts) && reader.Good(); mark = reader.Get<uint32_t>()) {
    TypedLines typed{.block = get(), .before = get(), .next = get()};
    typed.awaited = reader.GetAll();
    typed.goesOn = reader.Get<uint8_t>() != 0;
    for (auto count = reader.Get<uint32_t>(); count > 0 && reader.Good(); --count) {
      LineAsTyped line{.text = reader.GetAll(), .over = reader.GetAll()};
      if (mark == kTyped) line.parts = reader.GetAll();
      line.kind = TNodeKind(reader.Get<uint8_t>() % (nkFunc + 1));
      line.signs = reader.Get<uint32_t>();
      line.out = reader.Get<int32_t>();
      line.isPart = reader.Get<uint8_t>() != 0;
      line.row = get();
      typed.lines.push_back(std::move(line));
    }
    const Node *const block = typed.block, *const next = typed.next, *const before = typed.before;
    const bool fits = block && next && (next == block || next->IsInside(block)) &&
                      (!before || before->Parent() == block) && !typed.lines.empty();
    if (reader.Good() && fits) document.typed.push_back(std::move(typed));
  }
}

struct Record {
  uint8_t kind = 0;
  uint32_t signs = 0;
  std::string_view name;
  TKeywordCode keywordCode = kNotClassified;
  int32_t srcFirstLine = -1, srcLastLine = -1;
  bool visible = false;
  Awaits awaits = Awaits::Nothing;
};

Record GetRecord(Reader& reader, int version) {
  Record record;
  record.kind = reader.Get<uint8_t>();
  record.signs = reader.Get<uint32_t>();
  if (version > 6) reader.Get<int32_t>();  // reserved
  reader.Get<uint8_t>();                   // unqualified
  char awaits = 0, behindQualifier = 0, behindMember = 0;
  record.name = reader.GetText(awaits);
  reader.GetText(behindQualifier);
  reader.GetText(behindMember);
  const bool isKnown = behindQualifier == kAwaitsBehindQualifier && behindMember == kAwaitsBehindMember;
  if (isKnown && awaits > 0 && awaits <= char(Awaits::Ended)) record.awaits = Awaits(awaits);
  reader.Get<uint8_t>();  // had children
  if (version > 9) record.keywordCode = reader.Get<uint8_t>();
  if (version > 7) {
    record.srcFirstLine = reader.Get<int32_t>();
    record.srcLastLine = reader.Get<int32_t>();
  }
  if (version > 8) record.visible = reader.Get<uint8_t>() != 0;
  return record;
}

bool Fits(const Record& record, const TNodeRec& rec) {
  if (record.kind != rec.kind || ((record.signs ^ rec.signs) & ~kStoredOnlySigns) != 0) return false;
  const std::string_view name = InRecord(rec.name);
  std::string western;
  return record.name == name.substr(0, kWidestName) || DecodeCp932(record.name) == name ||
         (DecodeAsBrowser(record.name, "windows-1252", western) && western == name);
}

}  // namespace

std::string GetDataFileName(std::string_view name) {
  const std::string_view extension = HasExtension(name, ".pat") ? ".qzp" : ".qzd";
  return std::string(name.substr(0, name.size() - std::min<size_t>(name.size(), 4))).append(extension);
}

std::string DataFileBytes(const Tree& tree, std::string_view outline) {
  Writer writer(WesternCharsetOfOwn(outline));
  writer.Put(kVersion);
  writer.Put(static_cast<int32_t>(tree.Count()));
  const Node* folded = nullptr;  // the visible one whose descendants are not
  const Node* behindFolded = nullptr;
  for (const Node* node = tree.Root(); node; node = node->Next()) {
    if (node == behindFolded) folded = nullptr;
    const bool visible = !folded;
    if (visible && !node->expanded && node->HasChildren()) {
      folded = node;
      behindFolded = node->NextOutside();
    }
    const TNodeRec& rec = node->rec;
    writer.Put(static_cast<uint8_t>(rec.kind));
    writer.Put(rec.signs);
    writer.Put(int32_t{-1});  // reserved
    writer.Put(static_cast<uint8_t>(rec.Unqualified()));
    const bool awaits = node->awaits != Awaits::Nothing;
    writer.PutText(rec.name, static_cast<char>(node->awaits));
    writer.PutText(rec.Qualifier(), awaits ? kAwaitsBehindQualifier : '\0');
    writer.PutText(rec.Member(), awaits ? kAwaitsBehindMember : '\0');
    writer.Put(static_cast<uint8_t>(node->HasChildren()));
    writer.Put(rec.keywordCode);
    writer.Put(rec.srcFirstLine);
    writer.Put(rec.srcLastLine);
    writer.Put(static_cast<uint8_t>(visible));
  }
  if (const Document* const document = tree.OwnDocument(); document && &document->tree == &tree) {
    PutTyped(writer, *document, outline.empty() ? 0 : HashOf(outline));
  }
  return writer.Take();
}

bool ReadDataFile(Tree& tree, std::string_view bytes) {
  Reader reader(bytes);
  const auto version = reader.Get<int32_t>();
  const auto count = static_cast<size_t>(reader.Get<int32_t>());
  if (count != tree.Count() && count != tree.Count() + 1) return false;

  std::vector<Record> records;
  records.reserve(tree.Count());
  for (Node* node = tree.Root(); node; node = node->Next()) {
    records.push_back(GetRecord(reader, version));
    if (!reader.Good() || !Fits(records.back(), node->rec)) return false;
  }
  const Record* record = records.data();
  for (Node* node = tree.Root(); node; node = node->Next(), ++record) {
    TNodeRec& rec = node->rec;
    rec.signs = record->signs;
    if (version > 9 && (rec.kind == nkFunc || rec.kind == nkVirtual)) rec.keywordCode = record->keywordCode;
    rec.srcFirstLine = record->srcFirstLine;
    rec.srcLastLine = record->srcLastLine;
    node->awaits = record->awaits;
    if (record->visible && node->Parent()) SetExpanded(node->Parent(), true);
  }
  if (Document* const document = tree.OwnDocument()) {
    const uint32_t mark = PassTypedOver(reader);
    GetTyped(reader, *document, mark && HasSum(bytes, document->savedBytes) ? mark : 0);
  }
  return true;
}

void WriteDataFile(const std::string& documentName, const std::string& bytes) {
  const std::string name = GetDataFileName(documentName);
  DeleteFile(name);  // it may be a link; and yesterday's records beside today's document would be worse than none
  if (!bytes.empty()) WriteFile(name, bytes, documentName);
}

void SaveDataFile(const Document& document) {
  if (!option::UseDataFile || FileNameOf(document.fileName) == kNewFileName) return;
  WriteDataFile(document.fileName, DataFileBytes(document.tree, ReadFile(document.fileName).value_or("")));
}
