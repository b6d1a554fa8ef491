// The outlines that commands write about a class are programs: generated with the settings as they come, they compile
// and do what they say.
#include "base/languages.h"
#include "base/paths.h"
#include "document_fixture.h"
#include "platform/process.h"
#include "settings/command.h"
#include "settings/menu_model.h"
#include "settings/settings_store.h"
#include "srcgen/driver.h"
#include "tools.h"

namespace {

// "%" is the folder.
struct Compiler {
  int language;
  const char *suffix, *outline;
  std::vector<std::vector<std::string>> commands;
};
constexpr char kJavaClass[] = R"(root ()
	Stack () +
		count (out) ` // int
		Stack ()
			size (in) & // int
			name (in) & // String
			count (out) //   size
		push () // int
			x (in) & // int
			y (in) & // int
			count (inout) // += x * y
			return () // count
		clear () // void
			count (out) //   0
		hidden () `
		none () /
)";
constexpr char kCppClass[] = R"(root ()
	Stack () +
		count (out) // int
		Stack () $
			size (in) & // int
			name (in) & // const char *
			count (out) //   size
		~Stack () - $
			_ ()
		push () - $ // int
			x (in) & // int
			y (in) & // int
			count (inout) // += x * y
			return () // count
		clear () $ // void
			count (out) //   0
		hidden () // void
)";
constexpr char kCsClass[] = R"(root ()
	Stack () +
		count (out) ` // int
		Stack ()
			size (in) & // int
			name (in) & // string
			count (out) //   size
		push () - // int
			x (in) & // int
			y (in) & // int
			count (inout) // += x * y
			return () // count
		clear () // void
			count (out) //   0
		hidden () `
)";

const Compiler kJavaCompiler{
    kJava,
    ".java",
    kJavaClass,
    {{"javac", "-d", "%", "%/Main.java", "%/Stack.java", "%/Made.java"}, {"java", "-cp", "%", "Main"}}};
const Compiler kCppCompiler{
    kCPP, ".cpp", kCppClass, {{"g++", "-Wall", "-Werror", "-o", "%/main", "%/Main.cpp"}, {"%/main"}}};
const Compiler kCsCompiler{
    kCS, ".cs", kCsClass, {{"mcs", "-out:%/main.exe", "%/Main.cs", "%/Stack.cs", "%/Made.cs"}, {"mono", "%/main.exe"}}};

struct Row {
  const Compiler& compiler;
  const char *item, *part, *main;
};

class WrittenPrograms : public DocumentTest {
 protected:
  void Generate(std::string_view outline, std::string_view source) {
    ASSERT_TRUE(LoadDocument(document_, Path(outline)));
    ASSERT_TRUE(GenerateSourceFile(document_, {.fileName = Path(source)}).done);
  }
  std::string Run(std::vector<std::string> command) const {
    for (std::string& argument : command) argument = ReplaceAll(argument, "%", folder_);
    const ProcessResult ran = RunProcess({.arguments = command});
    return ran.status == 0 ? ran.output : "failed: " + ran.errors + ran.output;
  }
};

TEST_F(WrittenPrograms, AreDerivedFromAClass) {
  const std::string java = "class Main {\npublic static void main(String[] a) {\nStack s = ";
  const std::string cpp = "#include <cstdio>\n#include \"Made.cpp\"\nint main() {\nStack *s = ";
  const std::string cs = "class Main1 {\nstatic void Main() {\nStack s = ";
  for (const Row& row : {
           Row{kJavaCompiler, "MenuGenDerived", "Made.pat", "new Made(1, \"\")"},
           {kJavaCompiler, "MenuGenDecorator", "DecoratedStack.pat", "new DecoratedStack(new Stack(1, \"\"), 9, \"\")"},
           {kJavaCompiler, "MenuGenFactory", "StackFactory.pat", "new StackFactory().buildStack(1, \"\")"},
           {kCppCompiler, "MenuGenDerived", "Made.pat", "new Made(1, \"\")"},
           {kCppCompiler, "MenuGenDecorator", "DecoratedStack.pat", "new DecoratedStack(new Stack(1, \"\"), 9, \"\")"},
           {kCppCompiler, "MenuGenFactory", "StackFactory.pat", "StackFactory().buildStack(1, \"\")"},
           {kCsCompiler, "MenuGenDerived", "Made.pat", "new Made(1, \"\")"},
           {kCsCompiler, "MenuGenDecorator", "DecoratedStack.pat", "new DecoratedStack(new Stack(1, \"\"), 9, \"\")"},
           {kCsCompiler, "MenuGenFactory", "StackFactory.pat", "new StackFactory().buildStack(1, \"\")"},
       }) {
    const Compiler& compiler = row.compiler;
    SCOPED_TRACE(std::string(row.item) + compiler.suffix);
    if (!IsInstalled(compiler.commands[0][0])) continue;
    LoadSettings();
    Put("Stack.pat", compiler.outline);
    document_.language = compiler.language;
    Generate("Stack.pat", std::string("Stack") + compiler.suffix);
    AnswerWith({Path("Made.pat"), "yes"});
    ASSERT_TRUE(RunItem(*FindItem(row.item), false, false));
    Generate(row.part, std::string("Made") + compiler.suffix);
    const bool isCpp = compiler.language == kCPP, isJava = compiler.language == kJava;
    const std::string call = isCpp ? "s->push(2, 3)" : "s.push(2, 3)";
    Put(std::string("Main") + compiler.suffix, (isCpp    ? cpp
                                                : isJava ? java
                                                         : cs) +
                                                   row.main + ";\n" +
                                                   (isCpp    ? "std::printf(\"%d\", " + call + ");\n"
                                                    : isJava ? "System.out.print(" + call + ");\n"
                                                             : "System.Console.Write(" + call + ");\n") +
                                                   (isCpp ? "}\n" : "}\n}\n"));
    for (const auto& command : compiler.commands) {
      const bool isLast = &command == &compiler.commands.back();
      const std::string output = Run(command);
      EXPECT_TRUE(isLast ? output == "7" : !output.starts_with("failed")) << output << Get(row.part);
    }
  }
}

// The factory of a derived class does for that of its base.
TEST_F(WrittenPrograms, BuildWhatIsDerived) {
  const std::string java = "class Main {\npublic static void main(String[] a) {\n";
  const std::string cs = "class Main1 {\nstatic void Main() {\n";
  const std::string use = "StackFactory f = new HeapFactory();\nStack s = f.buildStack(1, \"\");\n";
  struct FactoryRow {
    const Compiler& compiler;
    std::string main;
    std::vector<std::string> compile;
  };
  for (const FactoryRow& row : {
           FactoryRow{kCppCompiler,
                      "#include <cstdio>\n#include \"HeapFactory.cpp\"\nint main() {\nStackFactory *f = new "
                      "HeapFactory;\nStack *s = f->buildStack(1, \"\");\nstd::printf(\"%d%d\", s->push(2, 3), "
                      "dynamic_cast<Heap *>(s) != nullptr);\n}\n",
                      kCppCompiler.commands[0]},
           {kJavaCompiler,
            java + use + "System.out.print(s.push(2, 3) + (s instanceof Heap ? \"1\" : \"0\"));\n}\n}\n",
            {"javac", "-d", "%", "-sourcepath", "%", "%/Main.java"}},
           {kCsCompiler,
            cs + use + "System.Console.Write(s.push(2, 3) + (s is Heap ? \"1\" : \"0\"));\n}\n}\n",
            {"mcs", "-nowarn:0108", "-out:%/main.exe", "-recurse:%/*.cs"}},
       }) {
    const std::string suffix = row.compiler.suffix;
    SCOPED_TRACE(suffix);
    if (!IsInstalled(row.compile[0])) continue;
    LoadSettings();
    Put("Stack.pat", row.compiler.outline);
    document_.language = row.compiler.language;
    Generate("Stack.pat", "Stack" + suffix);
    ASSERT_TRUE(RunItem(*FindItem("MenuGenFactory"), false, false));
    AnswerWith({Path("Heap.pat"), "yes"});
    ASSERT_TRUE(RunItem(*FindItem("MenuGenDerived"), false, false));
    Generate("Heap.pat", "Heap" + suffix);
    ASSERT_TRUE(RunItem(*FindItem("MenuGenFactory"), false, false));
    Generate("StackFactory.pat", "StackFactory" + suffix);
    Generate("HeapFactory.pat", "HeapFactory" + suffix);
    Put("Main" + suffix, row.main);
    const std::string compiled = Run(row.compile);
    EXPECT_FALSE(compiled.starts_with("failed")) << compiled << Get("HeapFactory.pat") << Get("HeapFactory" + suffix);
    EXPECT_EQ(Run(row.compiler.commands.back()), "71");
  }
}

// Templates and interfaces are derived from as well.
TEST_F(WrittenPrograms, FollowTheKindOfTheirClass) {
  constexpr char kTemplate[] = R"(root ()
	Stack () +
		T (in) =
		count (out) // T
		Stack () $
			size (in) & // T
			count (out) //   size
		push () - ^ $ // T
			x (in) & // T
			return () // count + x
)";
  constexpr char kInterface[] = R"(root ()
	Stack () + |
		push () // int
			x (in) & // int
)";
  // In a namespace or package, with types, constructors and names of its own.
  constexpr char kInSpace[] = R"(root ()
	#ifndef () // STACK_H
		#define () // STACK_H
		namespace () // shop
			Stack () +
			Stack () +
				Mode () + & $ // enum
					Fast (out)
					Slow (out)
				count (out) // int
				public: ()
					Stack ()
						size (in) & // int
						mode (in) & // Mode  Slow
						count (out) //   size + mode
					push () - // int
						stack (in) & // int
						return () // count + stack
				Stack ()
)";
  constexpr char kInPackage[] = R"(root ()
	shop () + ^
		import () // java.util.*
		Stack<T extends Number> () +
			list (out) ` // List<T>  new ArrayList<>()
			Stack ()
				size (in) & // T
				Full () + ~
				list.add () // size
			_comment () //  %% Members follow.
			push () // int
				x (in) & // int
				return () // x + list.get(0).intValue()
		Full () + //  extends Exception
)";
  constexpr char kGeneric[] = R"(root ()
	Shop () + // namespace
		using () // System.Collections.Generic
		Stack<T> () + //   where T : struct
			list (out) ` // List<T>  new List<T>()
			Stack ()
				size (in) & // T
				list.Add () // size
			push () - // int
				x (in) & // int
				return () // x + list.Count
)";
  const Compiler package{kJava, ".java", "", {{"java", "-cp", "%", "shop.Main"}}};
  const std::string java =
      "class Mine extends Heap {\npublic int push(int x) { return x + 1; }\n}\nclass Main {\npublic static void "
      "main(String[] a) {\nSystem.out.print(new DecoratedStack(new Mine()).push(3));\n}\n}\n";
  const std::string cs =
      "class Mine : Heap {\npublic override int push(int x) { return x + 1; }\n}\nclass Main1 {\nstatic void Main() "
      "{\nSystem.Console.Write(new DecoratedStack(new Mine()).push(3));\n}\n}\n";
  struct KindRow {
    const Compiler& compiler;
    const char* outline;
    std::vector<std::string> parts;
    std::string main;
    std::vector<std::string> compile;
  };
  for (const KindRow& row : {
           KindRow{kCppCompiler,
                   kTemplate,
                   {"DecoratedStack.pat"},
                   "#include <cstdio>\n#include \"DecoratedStack.cpp\"\nint main() { Stack<int> s(1); "
                   "std::printf(\"%d\", DecoratedStack<int>(&s, 9).push(3)); }\n",
                   kCppCompiler.commands[0]},
           {kCppCompiler,
            kTemplate,
            {"Heap.pat"},
            "#include <cstdio>\n#include \"Heap.cpp\"\nint main() { std::printf(\"%d\", Heap<int>(1).push(3)); }\n",
            kCppCompiler.commands[0]},
           {kCppCompiler,
            kTemplate,
            {"StackFactory.pat"},
            "#include <cstdio>\n#include \"StackFactory.cpp\"\nint main() { std::printf(\"%d\", "
            "StackFactory<int>().buildStack(1)->push(3)); }\n",
            kCppCompiler.commands[0]},
           {kJavaCompiler,
            kInterface,
            {"Heap.pat", "DecoratedStack.pat", "StackFactory.pat"},
            java,
            {"javac", "-d", "%", "-sourcepath", "%", "%/Main.java"}},
           {kCsCompiler,
            kInterface,
            {"Heap.pat", "DecoratedStack.pat", "StackFactory.pat"},
            cs,
            {"mcs", "-out:%/main.exe", "-recurse:%/*.cs"}},
           {kCppCompiler,
            kInSpace,
            {"Heap.pat", "DecoratedStack.pat", "StackFactory.pat"},
            "#include <cstdio>\n#include \"Heap.cpp\"\n#include \"DecoratedStack.cpp\"\n#include \"StackFactory.cpp\"\n"
            "int main() { shop::Heap h(0, shop::Stack::Fast); std::printf(\"%d\", h.push(0) + "
            "shop::DecoratedStack(shop::StackFactory().buildStack(0), 9).push(3)); }\n",
            kCppCompiler.commands[0]},
           {package,
            kInPackage,
            {"Heap.pat", "DecoratedStack.pat", "StackFactory.pat"},
            "package shop;\nclass Main {\npublic static void main(String[] a) throws Exception {\n"
            "Stack<Integer> s = new DecoratedStack<>(new StackFactory<Integer>().buildStack(1), 9);\n"
            "System.out.print(s.push(2) + new Heap<Integer>(0).push(1));\n}\n}\n",
            {"javac", "-d", "%", "%/Main.java", "%/Stack.java", "%/Heap.java", "%/DecoratedStack.java",
             "%/StackFactory.java"}},
           {kCsCompiler,
            kGeneric,
            {"Heap.pat", "DecoratedStack.pat", "StackFactory.pat"},
            "class Main1 {\nstatic void Main() {\nvar s = new Shop.StackFactory<int>().buildStack(5);\n"
            "System.Console.Write(new Shop.DecoratedStack<int>(s, 5).push(1) + new Shop.Heap<int>(5).push(1));\n}\n}\n",
            {"mcs", "-out:%/main.exe", "-recurse:%/*.cs"}},
       }) {
    const std::string suffix = row.compiler.suffix;
    SCOPED_TRACE(row.parts[0] + suffix);
    if (!IsInstalled(row.compile[0])) continue;
    LoadSettings();
    Put("Stack.pat", row.outline);
    document_.language = row.compiler.language;
    Generate("Stack.pat", "Stack" + suffix);
    AnswerWith({Path("Heap.pat"), "yes"});
    for (const char* item : {"MenuGenDerived", "MenuGenDecorator", "MenuGenFactory"}) {
      ASSERT_TRUE(RunItem(*FindItem(item), false, false));
    }
    std::string sources;
    for (const std::string& part : row.parts) {
      Generate(part, std::string(WithoutExtension(part)) + suffix);
      sources += Get(std::string(WithoutExtension(part)) + suffix);
    }
    Put("Main" + suffix, row.main);
    const std::string compiled = Run(row.compile);
    EXPECT_FALSE(compiled.starts_with("failed")) << compiled << sources;
    EXPECT_EQ(Run(row.compiler.commands.back()), "4");
  }
}

// With the least that a framework of the name could be.
TEST_F(WrittenPrograms, TestAClass) {
  for (const char* folder : {"junit/framework", "junit/textui", "OmPyUnit", "runit/cui"}) MakeFolders(Path(folder));
  Put("junit/framework/TestCase.java",
      "package junit.framework;\npublic class TestCase {\npublic TestCase(String n) {}\npublic void fail(String s) { "
      "System.out.print(s); }\n}\n");
  Put("junit/textui/TestRunner.java",
      "package junit.textui;\npublic class TestRunner {\npublic static void run(Class<?> c) { try {\nObject o = "
      "c.getConstructor(String.class).newInstance(\"\");\nc.getMethod(\"testpush\").invoke(o);\n} catch (Exception e) "
      "{ "
      "System.out.print(e); } }\n}\n");
  Put("OmPyUnit/__init__.py", "");
  Put("OmPyUnit/UnitTestCase.py", "class UnitTestCase:\n    def fail(self, text):\n        print(text, end='')\n");
  Put("OmPyUnit/TestRunner.py", "import __main__\ndef run(name):\n    getattr(__main__, name)().test_push()\n");
  Put("runit/testcase.rb",
      "module RUNIT\nclass TestCase\ndef self.suite\nnew\nend\ndef assert_fail(text)\nprint text\nend\nend\nend\n");
  Put("runit/cui/testrunner.rb",
      "module RUNIT\nmodule CUI\nclass TestRunner\ndef self.run(suite)\nsuite.test_push\nend\nend\nend\nend\n");
  struct TestRow {
    int language;
    const char *suffix, *test;
    std::vector<std::vector<std::string>> commands;
  };
  for (const TestRow& row : {
           TestRow{kJava,
                   ".java",
                   "StackTest.java",
                   {{"javac", "-d", "%", "-sourcepath", "%", "%/StackTest.java"}, {"java", "-cp", "%", "StackTest"}}},
           {kPython, ".py", "StackTest.py", {{"python3", "%/StackTest.py"}}},
           {kRuby, ".rb", "teststack.rb", {{"ruby", "-I", "%", "%/teststack.rb"}}},
       }) {
    SCOPED_TRACE(row.test);
    if (!IsInstalled(row.commands[0][0])) continue;
    LoadSettings();
    // Two methods of one name, and a part, which is none.
    Put("Stack.pat",
        "root ()\n\tStack () +\n\t\tpush ()\n\t\t\tx (in) &\n\t\t\treturn ()\n\t\tpush ()\n\t\t\treturn ()\n\t\t_part "
        "() "
        "// x.pat\n");
    document_.language = row.language;
    Generate("Stack.pat", std::string("Stack") + row.suffix);
    tree_.Select(tree_.At(1));
    ASSERT_TRUE(RunItem(*FindItem("GenTP"), false, false));
    Node* part = tree_.Root()->LastChild()->FirstChild();
    EXPECT_EQ(part->text, row.test);
    Put(row.test, GenerateRangeToText(document_, part->FirstChild(), part->LastDescendant()));
    std::string output;
    for (const auto& command : row.commands) output = Run(command);
    EXPECT_EQ(output, "untested") << Get(row.test);
  }
}

}  // namespace
