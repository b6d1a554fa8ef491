#include "base/encoding.h"
#include "outline/node_language.h"
#include "platform/messages.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/settings.h"

namespace {

void SetCharset(Command& command) {
  Settings.charset = command.variant == "usual" ? (JapaneseUI() ? 1 : 2) : GetCharsetIndex(command.value);
}
const CommandEntry setCharset{"SetCharset", SetCharset};

void ShowCharset(const MenuItem&) { CheckValue("SetCharSet", Charsets[static_cast<size_t>(Settings.charset)]); }
const MenuRuleEntry showCharset{"SetCharSet", ShowCharset};

}  // namespace
