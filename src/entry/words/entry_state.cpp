#include "entry/words/entry_state.h"

#include "base/languages.h"

// Of a class these say how it relates to its owner.
constexpr uint32_t kClassRelations = nsSync | nsFinal | nsNative | nsConst | nsTemplate;
constexpr uint32_t kRelations = nsFinal | nsNative | nsTemplate;

static uint32_t ExcludedBy(const EntryState& state, TNodeSigns sign, int language) {
  uint32_t excluded = 0;
  if (state.Kind() == nkClass && (sign & kClassRelations)) excluded |= kClassRelations;
  if ((sign & kAccess) && !IsTextLanguage(language)) excluded |= kAccess;
  if ((sign & kRelations) && state.Has(nsInterface)) excluded |= kRelations;
  if (sign & (nsArgument | nsTemplate)) excluded |= nsArgument | nsTemplate;
  return excluded & ~uint32_t{sign};
}

void EntryState::SetSign(TNodeSigns sign, bool on, int language) {
  if (Has(sign) == on) return;
  signs ^= sign;
  if (on) signs &= ~ExcludedBy(*this, sign, language);
  if (sign == nsTemplate) {
    kindLocked = on && leaf && !Has(nsInterface);
    if (kindLocked) direction = nkIn;
  } else if (sign == nsArgument && !(IsTextLanguage(language) && Has(nsSync))) {
    kindLocked = on && leaf;
    direction = kindLocked ? nkIn : nkOut;
  }
}

void EntryState::ClearSigns(int language) {
  for (const TNodeSigns sign : {nsArgument, nsTemplate}) SetSign(sign, false, language);
  signs = 0;
}
