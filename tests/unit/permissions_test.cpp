#include "settings/permissions.h"

#include <gtest/gtest.h>

#include "platform/dialogs.h"

// The options that only choose how a compiler works pass without a question, as nearly all do.
TEST(Permissions, LetPlainOptionsPass) {
  Script().on = true;  // a question that nobody answers gets a no
  for (const char* options : {"", "-O2 -Wall -std=c++20 -lm", "-fPIC -march=native -DNAME=\"a\" -I.", "-g -c -x c",
                              "-encoding UTF-8 -Xlint:all", "-r:System.Drawing -unsafe", "-author -version"}) {
    EXPECT_TRUE(MayPassOptions(options)) << options;
  }
  for (const char* options :
       {"-fplugin=x.so", "-wrapper ./x", "-B.", "-o x", "-Wl,-rpath,.", "-specs=x", "@file", "-run", "-processor X",
        "-cp lib.jar", "-J-agentlib:x", "-doclet X", "-mllvm -load=x", "-I ../x", "-FD.", "-d ..", "-e."}) {
    EXPECT_FALSE(MayPassOptions(options)) << options;
  }
}

TEST(Permissions, AskOnceForTheOptionsThatAreNotPlain) {
  Script().on = true;
  Allow({.matter = "compile\n-I../include", .subject = {}, .japanese = {}, .english = {}});
  EXPECT_TRUE(MayPassOptions("-I../include -g -O2"));
  EXPECT_FALSE(MayPassOptions("-I../include -g -o x"));
}
