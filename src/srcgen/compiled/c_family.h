// The words and forms that the relatives of C share.
#pragma once

#include "srcgen/block_forms.h"
#include "srcgen/language_table.h"

inline constexpr BlockForm kCBlocks[] = {
    {{kwIf, kwSwitch, kwWhile, kwFor, kwExcept}, "", "%n (%c) {"},
    {{kwElse}, "", "else {"},
    {{kwElseIf}, "", "else if%w (%c) {"},
    {{kwDo, kwDoWhile, kwRepeat}, "", "do {", "} %p;"},
    {{kwCase}, "", "%n %h:", ""},
    {{kwDefault}, "", "%n:", ""},
    {{kwPlaceholder, kwBegin}, "", "{"},
    {{kwTry, kwAsm}, "", "%n {"},
    {{kwCatch}, "", "%n (%a) {"},
    {{kwFinally}, "", "finally {"},
    {{kwHashIf}, "", "#if %c", "#endif", false, true},
    {{kwHashIfDef}, "", "#ifdef %c", "#endif", false, true},
    {{kwHashIfNDef}, "", "#ifndef %c", "#endif", false, true},
    {{kwHashElif}, "", "#elif %c", "#endif", false, true},
    {{kwHashElse}, "", "#else", "#endif", false, true},
    {{kwContinued}, "", "", "", false},
    {{kwExtern, kwNamespace}, "", "%n%H {"},
    {{kwStruct, kwUnion}, "", "%n%H {", "};"},
};
inline constexpr LineForm kCLines[] = {
    {{kwBreak, kwContinue}, "", "%n;"},
    {{kwCase, kwDefault}, "", "%n%H:"},
    {{kwReturn, kwThrow}, "", "%n%C;"},
    {{kwClass, kwEnum, kwExtern, kwFriend, kwGoto, kwRecord, kwStatic, kwStruct, kwTypeDef, kwUnion, kwUsing},
     " packed record ",
     "%n%H;"},
};
inline constexpr CommentForm kCComment = {"/**", "   ", "*/"};
inline constexpr std::string_view kCMain = "main () // int\n\targc (in) & // int\n\targv (in) & // char**";
