#include "web/mail/message.h"

#include <glib.h>
#include <gmime/gmime.h>

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "base/html_source.h"
#include "base/html_text.h"
#include "base/page_source.h"
#include "base/paths.h"
#include "base/regex.h"
#include "base/text.h"
#include "base/text_fields.h"
#include "platform/clock.h"
#include "platform/files.h"

namespace {

// --- Subjects and names in the headers of mails

std::string DecodeBase64(std::string text) {
  text += "==";  // some leave it out
  gsize length = 0;
  guchar* bytes = g_base64_decode(text.c_str(), &length);
  std::string result(reinterpret_cast<const char*>(bytes), length);
  g_free(bytes);
  return result;
}

// "_" is a blank, "=E9" a byte.
std::string DecodeQuoted(std::string_view text) {
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    const int high = text[i] == '=' && i + 2 < text.size() ? g_ascii_xdigit_value(text[i + 1]) : -1;
    const int low = high >= 0 ? g_ascii_xdigit_value(text[i + 2]) : -1;
    if (low >= 0) i += 2;
    result += low >= 0 ? static_cast<char>(high << 4 | low) : text[i] == '_' ? ' ' : text[i];
  }
  return result;
}

// "=?utf-8?B?...?=" with the language that may follow the character set.
struct Word {
  std::string charset, bytes;
};
Word Decode(std::string_view word) {
  const std::vector<std::string> parts = Split(word.substr(2, word.size() - 4), "?");
  const bool isBase64 = EqualsNoCase(parts[1], "B");
  return {LowerCase(SplitAt(parts[0], "*").before), isBase64 ? DecodeBase64(parts[2]) : DecodeQuoted(parts[2])};
}

std::string Encoded(std::string_view text) {
  char* base64 = g_base64_encode(reinterpret_cast<const guchar*>(text.data()), text.size());
  std::string word = "=?utf-8?B?" + std::string(base64) + "?=";
  g_free(base64);
  return word;
}

// A long text is divided into several encoded words, also within a character. Here each run of them becomes one.
std::string JoinEncodedWords(std::string_view header) {
  static const Regex kWord(R"(=\?[^?= \t\r\n]+\?[BbQq]\?[^? \t\r\n]*\?=)");
  std::string result, text;
  Word run;  // of one character set: a word can end within a character
  size_t from = 0;
  const auto decode = [&] {
    text += DecodePage(run.bytes, run.charset).text;
    run = {};
  };
  const auto finish = [&] {
    decode();
    if (!text.empty()) result += Encoded(text);
    text.clear();
  };
  for (RegexMatch match = kWord.Find(header); match; match = kWord.Find(header, from)) {
    const std::string_view between = header.substr(from, match.start - from);
    Word word = Decode(match.In(header));
    if (from == 0 || !Trim(between).empty()) {  // blanks between two words mean nothing
      finish();
      result += between;
    } else if (word.charset != run.charset) {
      decode();
    }
    run = {std::move(word.charset), run.bytes + word.bytes};
    from = match.End();
  }
  finish();
  return result.append(header.substr(from));
}

// --- Mails as they are read

struct Unref {
  void operator()(void* object) const { g_object_unref(object); }
};
template <class T>
using Ref = std::unique_ptr<T, Unref>;

std::string TextOf(const char* text) { return text ? text : ""; }

// As it was sent, with all headers of the name, each in one line.
std::string RawHeader(GMimeObject* object, std::string_view name) {
  std::string text;
  GMimeHeaderList* headers = g_mime_object_get_header_list(object);
  for (int i = 0; i < g_mime_header_list_get_count(headers); ++i) {
    GMimeHeader* header = g_mime_header_list_get_header_at(headers, i);
    if (!EqualsNoCase(TextOf(g_mime_header_get_name(header)), name)) continue;
    char* line = g_mime_utils_header_unfold(g_mime_header_get_raw_value(header));
    text.append(text.empty() ? "" : ",").append(TextOf(line));
    g_free(line);
  }
  return JoinEncodedWords(IsValidUtf8(text) ? text : DecodePage(text).text);
}

std::string SubjectOf(GMimeMessage* message) {
  char* text = g_mime_utils_header_decode_text(nullptr, RawHeader(GMIME_OBJECT(message), "Subject").c_str());
  std::string subject(Trim(TextOf(text)));
  g_free(text);
  return subject;
}

Ref<InternetAddressList> AddressesOf(GMimeMessage* message, std::string_view name) {
  return Ref<InternetAddressList>(internet_address_list_parse(nullptr, RawHeader(GMIME_OBJECT(message), name).c_str()));
}

std::string Joined(InternetAddressList* list) {
  std::string text;
  const int count = list ? internet_address_list_length(list) : 0;
  for (int i = 0; i < count; ++i) {
    char* address = internet_address_to_string(internet_address_list_get_address(list, i), nullptr, FALSE);
    text.append(text.empty() ? "" : kLineMark).append(WithoutApostrophes(TextOf(address)));
    g_free(address);
  }
  return text;
}

DateTime ReceivedTime(GMimeMessage* message) {
  // Each server on the way puts its line before those of the others.
  const std::string received = TextOf(g_mime_object_get_header(GMIME_OBJECT(message), "Received"));
  const size_t mark = received.rfind(';');
  GDateTime* date = nullptr;
  if (mark != received.npos) date = g_mime_utils_header_decode_date(received.c_str() + mark + 1);
  if (date) {
    const int64_t seconds = g_date_time_to_unix(date);
    g_date_time_unref(date);
    return LocalTime(seconds);
  }
  date = g_mime_message_get_date(message);
  return date ? LocalTime(g_date_time_to_unix(date)) : DateTime{};
}

std::string FileNameOfPart(GMimeObject* part) {
  const Ref<GMimeContentDisposition> disposition(
      g_mime_content_disposition_parse(nullptr, RawHeader(part, "Content-Disposition").c_str()));
  const Ref<GMimeContentType> type(g_mime_content_type_parse(nullptr, RawHeader(part, "Content-Type").c_str()));
  const char* name = g_mime_content_disposition_get_parameter(disposition.get(), "filename");
  return TextOfPage(TextOf(name ? name : g_mime_content_type_get_parameter(type.get(), "name")));
}

std::string BytesOf(GMimePart* part) {
  GMimeDataWrapper* content = g_mime_part_get_content(part);
  if (!content) return {};
  const Ref<GMimeStream> stream(g_mime_stream_mem_new());
  g_mime_data_wrapper_write_to_stream(content, stream.get());
  const GByteArray* bytes = g_mime_stream_mem_get_byte_array(GMIME_STREAM_MEM(stream.get()));
  return {reinterpret_cast<const char*>(bytes->data), bytes->len};
}

std::string Decoded(GMimePart* part) {
  const std::string bytes = BytesOf(part);
  std::string charset = TextOf(g_mime_object_get_content_type_parameter(GMIME_OBJECT(part), "charset"));
  if (EqualsNoCase(charset, "us-ascii")) charset.clear();  // which says nothing about other letters
  return ReplaceAll(DecodePage(bytes, charset).text, "\r\n", "\n");
}

// A link is written as in plain mails, "our page <https://example.org>", unless its text says where it leads.
std::string TextOfHtml(std::string_view html) {
  static const Regex kLeadsOut("^(https?|ftp|mailto|tel):(//)?", Case::Ignore);
  std::vector<TextEdit> addresses;
  for (const HtmlElement& element : ReadElements(html)) {
    const std::string address(Trim(element.name == "a" ? element.Value("href") : std::string()));
    const RegexMatch scheme = kLeadsOut.Find(address);
    if (!scheme) continue;
    std::string_view place = SplitAt(std::string_view(address).substr(scheme.End()), "?").before;
    if (place.ends_with('/')) place.remove_suffix(1);
    if (Contains(element.text, place)) continue;
    const size_t end = element.close.IsEmpty() ? element.open.end : element.close.start;
    addresses.push_back({{end, end}, " &lt;" + EscapeMarkup(address) + "&gt;"});
  }
  const std::vector<HtmlElement> elements = ReadElements(ApplyEdits(html, std::move(addresses)));
  return elements.empty() ? std::string() : elements.front().text;
}

std::string AsText(const MailMessage& mail) {
  const std::pair<std::string_view, std::string> headers[] = {
      {"Subject: ", mail.subject},
      {"Date: ", mail.received.year ? FormatDate(mail.received, "yyyy/mm/dd hh:nn") : ""},
      {"From: ", mail.from},
      {"To: ", ReplaceAll(mail.to, kLineMark, ", ")},
      {"Cc: ", ReplaceAll(mail.cc, kLineMark, ", ")},
  };
  std::string text;
  for (const auto& [name, value] : headers) {
    if (!value.empty()) text.append(name).append(value).append("\n");
  }
  return text.append("\n").append(TrimBlankLines(mail.body));
}

std::string ReadParts(GMimeObject* object, MailMessage& mail);
MailMessage Read(GMimeMessage* message);

// One of the alternatives, the plainest comes first; else each part begins on a new line.
std::string ReadMultipart(GMimeObject* object, MailMessage& mail) {
  const bool hasAlternatives =
      g_mime_content_type_is_type(g_mime_object_get_content_type(object), "multipart", "alternative");
  const int count = g_mime_multipart_get_count(GMIME_MULTIPART(object));
  if (count == 0) return TextOfPage(TextOf(g_mime_multipart_get_prologue(GMIME_MULTIPART(object))));  // a plain text
  std::string text;
  for (int i = 0; i < count; ++i) {
    const std::string part = ReadParts(g_mime_multipart_get_part(GMIME_MULTIPART(object), i), mail);
    if (Trim(part).empty() || (hasAlternatives && !text.empty())) continue;
    text.append(text.empty() || text.ends_with('\n') ? "" : "\n").append(part);
  }
  return text;
}

// The text to read; what is attached goes to the mail.
std::string ReadParts(GMimeObject* object, MailMessage& mail) {
  if (GMIME_IS_MULTIPART(object)) return ReadMultipart(object, mail);
  if (GMIME_IS_MESSAGE_PART(object)) {  // a mail that was sent on
    GMimeMessage* message = g_mime_message_part_get_message(GMIME_MESSAGE_PART(object));
    if (!message) return {};
    MailMessage inner = Read(message);
    mail.attachments.push_back({"mail.msg", "\xEF\xBB\xBF" + AsText(inner)});
    std::ranges::move(inner.attachments, std::back_inserter(mail.attachments));
    return {};
  }
  if (!GMIME_IS_PART(object)) return {};
  auto* part = GMIME_PART(object);
  GMimeContentType* type = g_mime_object_get_content_type(object);
  const std::string name = FileNameOfPart(object);
  const bool isAttached = g_mime_part_is_attachment(part) || !name.empty();
  const bool isPlain = g_mime_content_type_is_type(type, "text", "plain") ||
                       !Contains(RawHeader(object, "Content-Type"), "/");  // "text", as old programs say
  if (!isAttached && isPlain) return Decoded(part);
  if (!isAttached && g_mime_content_type_is_type(type, "text", "html")) return TextOfHtml(Decoded(part));
  mail.attachments.push_back({name.empty() ? "attachment" : name, BytesOf(part)});
  return {};
}

MailMessage Read(GMimeMessage* message) {
  MailMessage mail;
  mail.received = ReceivedTime(message);
  mail.subject = SubjectOf(message);
  const Ref<InternetAddressList> from = AddressesOf(message, "From");
  mail.from = Joined(from.get());
  if (from && internet_address_list_length(from.get()) > 0) {
    mail.sender = TextOf(internet_address_get_name(internet_address_list_get_address(from.get(), 0)));
  }
  if (mail.sender.empty()) mail.sender = mail.from;
  mail.to = Joined(AddressesOf(message, "To").get());
  mail.cc = Joined(AddressesOf(message, "Cc").get());
  if (GMimeObject* body = g_mime_message_get_mime_part(message)) mail.body = ReadParts(body, mail);
  return mail;
}

}  // namespace

std::string WithoutApostrophes(std::string_view address) {
  std::string text;
  size_t opened = text.npos;
  for (size_t i = 0; i < address.size(); ++i) {
    const auto isEdge = [&](size_t at) { return at >= address.size() || Contains(" <>\",;", address.substr(at, 1)); };
    if (address[i] == '\'' && opened != text.npos && isEdge(i + 1)) {
      text.erase(std::exchange(opened, text.npos), 1);
      continue;
    }
    if (address[i] == '\'' && isEdge(i - 1)) opened = text.size();
    text += address[i];
  }
  return text;
}

std::vector<MailMessage> ReadMails(std::string_view bytes) {
  static const bool started = (g_mime_init(), true);
  (void)started;
  std::vector<MailMessage> mails;
  const Ref<GMimeStream> stream(g_mime_stream_mem_new_with_buffer(bytes.data(), bytes.size()));
  const Ref<GMimeParser> parser(g_mime_parser_new_with_stream(stream.get()));
  const bool isBox = bytes.starts_with("From ");
  if (isBox) g_mime_parser_set_format(parser.get(), GMIME_FORMAT_MBOX);
  do {
    const Ref<GMimeMessage> message(g_mime_parser_construct_message(parser.get(), nullptr));
    if (!message) break;
    mails.push_back(Read(message.get()));
  } while (isBox && !g_mime_parser_eos(parser.get()));
  return mails;
}

std::vector<MailFolder> ListMailFolders(const std::string& place) {
  std::vector<MailFolder> folders;
  for (const FolderEntry& entry : ListFolder(place)) {
    const std::string path = place + "/" + entry.name;
    if (!entry.isFolder) {
      if (HasExtension(entry.name, ".eml") || entry.name.starts_with('.')) continue;
      const auto bytes = ReadFile(path);
      if (bytes && bytes->starts_with("From ")) folders.push_back({BaseNameOf(entry.name), {path}, {}});
      continue;
    }
    if (entry.name == "cur" || entry.name == "new" || entry.name == "tmp") continue;
    MailFolder folder{entry.name.starts_with('.') ? entry.name.substr(1) : entry.name, {}, ListMailFolders(path)};
    for (const char* inner : {"", "/cur", "/new"}) {
      for (const FolderEntry& file : ListFolder(path + inner)) {
        if (!file.isFolder && (*inner || HasExtension(file.name, ".eml"))) {
          folder.files.push_back(path + inner + "/" + file.name);
        }
      }
    }
    folders.push_back(std::move(folder));
  }
  return folders;
}

std::vector<MailMessage> ReadFolder(const MailFolder& folder) {
  std::vector<MailMessage> mails;
  for (const std::string& file : folder.files) {
    const auto bytes = ReadFile(file);
    if (!bytes) continue;
    for (MailMessage& mail : ReadMails(*bytes)) mails.push_back(std::move(mail));
  }
  std::ranges::stable_sort(mails, {}, &MailMessage::received);
  return mails;
}
