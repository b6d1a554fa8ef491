// What a file connects before the program begins:
//
//   const AtStart showsMedia{[] { Higher().showMedia = ShowMedia; }};
#pragma once

struct AtStart {
  explicit AtStart(void (*connect)()) { connect(); }
};
