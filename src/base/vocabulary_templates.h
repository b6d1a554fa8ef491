// The statements, elements and scene nodes that the node input dialog offers for scripts, pages and worlds.
#pragma once

#include "base/vocabulary.h"

// clang-format off
inline constexpr StatementTemplate kPerlTemplates[] = {
    {"=&back"}, {"=&begin // "}, {"=&cut"}, {"=&end"}, {"=&for // "}, {"=&head1 // "},
    {"=head1 // &ARGUMENTS"}, {"=head1 // &AUTHOR"}, {"=head1 // &BUGS"}, {"=head1 // &COPYRIGHT"},
    {"=head1 // &DESCRIPTION"}, {"=head1 // &NAME"}, {"=head1 // &SEE ALSO"}, {"=head1 // &SYNOPSIS"},
    {"=&head2 // "}, {"=&item // "}, {"=&item // *"}, {"=&over // 4"}, {"=&pod"}, {"&break"}, {"&continue"},
    {"&do", true}, {"&else"}, {"&elsif", true}, {"&for", true}, {"&for // $i = 0; $i < ; $i++", true},
    {"&for // $j = 0; $j < ; $j++", true}, {"&foreach", true}, {"&if", true}, {"&last", true}, {"&next"},
    {"&print", true}, {"&unless", true}, {"&use", true}, {"&while", true},
};
inline constexpr StatementTemplate kRubyTemplates[] = {
    {"&begin"}, {"&break"}, {"&case", true}, {"&catch", true}, {"&else"}, {"&elsif", true}, {"&ensure", true},
    {"&for", true}, {"&for i //  in 0.. - 1", true}, {"&for j //  in 0.. - 1", true}, {"&if", true}, {"&next"},
    {"&print", true}, {"&puts", true}, {"&require", true}, {"&rescue", true}, {"&return", true},
    {"&sleep", true}, {"&switch", true}, {"&unless", true}, {"&until", true}, {"&while", true},
};
inline constexpr StatementTemplate kPythonTemplates[] = {
    {"break"}, {"continue"}, {"else"}, {"elif", true}, {"for", true}, {"from", true}, {"if", true},
    {"import", true}, {"print", true}, {"return", true}, {"while", true},
};
inline constexpr StatementTemplate kHtmlTemplates[] = {
    {"&a", true}, {"&body"}, {"&center"}, {"&div", true}, {"&form"},
    {"&form // action=\".cgi\" method=\"post\""}, {"&frame", true}, {"&frameset"}, {"&html"}, {"&img", true},
    {"&img // src=\".gif\"", true}, {"&img // src=\".jpg\"", true}, {"&input", true}, {"&li"}, {"&meta", true},
    {"&ol"}, {"&p"}, {"&script", true}, {"&style"}, {"&table"}, {"&title"}, {"&ul"}, {"-"}, {"&button"},
    {"&checkbox"}, {"&option"}, {"&password"}, {"&radio"}, {"&reset"}, {"&select"}, {"&submit"}, {"&text"},
    {"&textarea"},
};
inline constexpr StatementTemplate kPhpTemplates[] = {
    {"&?php"}, {"&break"}, {"&case", true}, {"&continue"}, {"&default"}, {"&die", true}, {"&do", true},
    {"&echo", true}, {"&else"}, {"&elseif", true}, {"&for", true}, {"&for // $i = 0; $i < ; $i++", true},
    {"&for // $j = 0; $j < ; $j++", true}, {"&header", true}, {"&if", true}, {"&include", true}, {"&require", true},
    {"&require_once", true}, {"&return", true}, {"&session_register", true}, {"&session_start"},
    {"&switch", true}, {"&while", true},
};
inline constexpr StatementTemplate kSmilTemplates[] = {
    {"_part // .rp"}, {"_part // .rt"}, {"&body"}, {"&fadein start=\"0\" duration=\"1000\" target=\"1\"", true},
    {"&fill start=\"0\" color=\"#000000\"", true}, {"&font // charset=\"x-sjis\" color=\"#ffffff\"", true},
    {"&head"}, {"&head // title=\"\" author=\"\" britrate=\"\" height=\"\" width=\"\" url=\"\"", true},
    {"&image // handle=\"1\" name=\".jpg\"", true}, {"&imfl"},
    {"&img // src=\".rp\" region=\"img\" fill=\"freeze\"", true}, {"&layout"}, {"&meta", true},
    {"&meta // name=\"title\" content=\"SMIL2.0_Test\"", true}, {"&meta // name=\"author\" content=\"\"", true},
    {"&par", true}, {"&region // id=\"txt\" left=\"0\" top=\"0\" height=\"50\" width=\"200\"", true},
    {"&region // id=\"img\" left=\"0\" top=\"0\" height=\"50\" width=\"200\"", true},
    {"&root-layout // height=\"50\" width=\"200\"  background-color=\"#000000\"", true}, {"&smil"},
    {"&textstream // src=\".rt\" region=\"txt\" fill=\"freeze\"", true}, {"&window"},
    {"&window // type=\"marquee\" width=\"200\" height=\"50\" crawlrate=\"60\" duration=\"40\" bgcolor=\"#000000\"", true},
};
inline constexpr StatementTemplate kSvgTemplates[] = {
    {"&?xml // version=\"1.0\" encoding=\"Shift_JIS\" standalone=\"yes\"", true},
    {"&?xml-stylesheet // type=\"text/xsl\" href=\".xsl\"", true}, {"&a", true}, {"&animate", true},
    {"&animateColor", true}, {"&animateMotion", true}, {"&animateTransform", true}, {"&circle", true},
    {"&clipPath", true}, {"&defs"}, {"&desc"}, {"&ellipse", true}, {"&filter", true}, {"&g", true},
    {"&linearGradient", true}, {"&line", true}, {"&marker", true}, {"&mask", true}, {"&path", true},
    {"&pattern", true}, {"&polygon", true}, {"&polyline", true}, {"&radialGradient", true}, {"&rect", true},
    {"&script", true}, {"&set", true}, {"&stop", true}, {"&svg", true}, {"&text", true}, {"&textPath", true},
    {"&title"}, {"&tref", true}, {"&tspan", true}, {"&use", true},
};
inline constexpr StatementTemplate kWshTemplates[] = {
    {"&?job // debug=\"true\"", true}, {"&?xml // version=\"1.0\" encoding=\"Shift_JIS\" standalone=\"yes\""},
    {"&job // id=\"\"", true}, {"&object // id=\"\" progid=\"\"", true}, {"&package"},
    {"&script // language=\"\"", true}, {"&script // language=\"JavaScript\"", true},
    {"&script // language=\"VBScript\"", true},
};
inline constexpr StatementTemplate kXmlTemplates[] = {
    {"&?xml // version=\"1.0\" encoding=\"Shift_JIS\" standalone=\"yes\"", true},
    {"&?xml-stylesheet // type=\"text/xsl\" href=\".xsl\"", true},
    {"&link // rel=\"stylesheet\" type=\"text/css\" href=\".css\"", true},
};
inline constexpr StatementTemplate kXslTemplates[] = {
    {"&?xml // version=\"1.0\" encoding=\"Shift_JIS\" standalone=\"yes\"", true},
    {"&?xml-stylesheet // type=\"text/xsl\" href=\".xsl\"", true}, {"xsl:apply-templates // select=\"\"", true},
    {"xsl:attribute // name=\"\"", true}, {"xsl:attribute-set // name=\"\"", true}, {"xsl:choose"},
    {"xsl:element // name=\"\"", true}, {"xsl:for-each // select=\"\"", true}, {"xsl:include // href=\"\"", true},
    {"xsl:otherwise"}, {"xsl:output // method=\"html\" version=\"4.0\" encoding=\"Shift_JIS\"", true},
    {"xsl:sort // select=\"\" order=\"descending\"", true},
    {"xsl:stylesheet // xmlns:xsl=\"http://www.w3.org/TR/WD-xsl\"", true},
    {"xsl:stylesheet // xmlns:xsl=\"http://www.w3.org/1999/XSL/Transform\" version=\"1.0\"", true},
    {"xsl:template // match=\"\"", true}, {"xsl:text"}, {"xsl:text // disable-output-escaping=\"no\"", true},
    {"xsl:value-of // select=\"\"", true}, {"xsl:variable // name=\"\"", true}, {"xsl:when // test=\"\"", true},
};
inline constexpr StatementTemplate kVrmlTemplates[] = {
    {"Anchor(&A)"}, {"Appearance"}, {"Background(&B)"}, {"Billboard(&B)"}, {"Box(&B)"}, {"children(&C)"},
    {"Collision(&C)"}, {"Cone(&C)"}, {"Cylinder(&C)"}, {"DirectionalLight(&D)"}, {"Extrusion(&E)"}, {"Fog(&F)"},
    {"FontStyle(&F)"}, {"Group(&G)"}, {"ImageTexture(&I)"}, {"IndexedFaceSet(&I)"}, {"IndexedLineSet(&I)"},
    {"LOD(&L)"}, {"Material(&M)"}, {"MovieTexture(&M)"}, {"NavigationInfo(&N)"}, {"PixelTexture(&P)"},
    {"PointLight(&P)"}, {"PROTO(&P)"}, {"Script(&S)"}, {"Shape"}, {"Sound(&S)"}, {"Sphere(&S)"},
    {"SpotLight(&S)"}, {"Switch(&S)"}, {"Text(&T)"}, {"Transform"}, {"USE(&U)"}, {"Viewpoint(&V)"},
    {"WorldInfo(&W)"},
};
// clang-format on
