// The small tools and records beside the diagnostics.

#include <filesystem>
#include <protozero/exception.hpp>

#include "core/util/util.h"
#include "diag/records/command_line_tool.h"
#include "diag/records/protol_buf_test.h"
#include "diag/records/test_android_path_authority.h"
#include "diag/records/test_object.h"
#include "engine/scene/scene_object.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

// The message that `ProtolBufTest` writes, worked out by hand from the numbers of the members.
std::string message() {
    return "\x0a\x08string 1"
           "\x12\x08string 2"
           "\x18\xac\x02"  // 300
           "\x20\x01"
           "\x2a\x0a\x0a\x08"
           "34.10091"
           "\x35\xcd\xcc\x44\x41"                          // 12.3
           "\x38\xd8\x04"                                  // 600
           "\x38\xf7\xff\xff\xff\xff\xff\xff\xff\xff\x01"  // -9
           "\x38" +
           std::string(1, '\0') +
           "\x42\x08string 3"
           "\x42\x08string 5"
           "\x4a\x1f"  // 31 bytes follow
           "\x0a\x08string 6"
           "\x12\x06\x08\x80\xb3\x98\xdb\x04"  // the day's seconds
           "\x30\x08"
           "\x48\xc1\xff\xff\xff\xff\xff\xff\xff\xff\x01";  // -63
}

TEST(TestObject, IsReadAndPrintedInLines) {
    EXPECT_EQ(TestObject::decode(message()).ToString(),
              "TestObject {\r\n"
              "   StringAttr1: \"string 1\",\r\n"
              "   StringAttr2: \"string 2\",\r\n"
              "   IntAttr: 300,\r\n"
              "   LongAttr: 1,\r\n"
              "   DecimalAttr: 34.10091,\r\n"
              "   FloatAttr: 12.3,\r\n"
              "   ArrayAttr: [ 600, -9, 0 ],\r\n"
              "   ListAttr: [ \"string 3\", \"string 5\" ],\r\n"
              "   EmbeddedAttr: {\r\n"
              "      Attr1: \"string 6\",\r\n"
              "      Attr2: \"2010-02-01\",\r\n"
              "      Attr3: False,\r\n"
              "      Attr4: 8,\r\n"
              "      Attr5: -63\r\n"
              "   }\r\n"
              "}");
    EXPECT_EQ(TestObject::decode("").encode(), "");
    EXPECT_THROW(TestObject::decode(message().substr(0, 15)), protozero::exception);
}

TEST(CommandLine, GivesWhatAProgramWroteHoweverMuch) {
    const auto both = CommandLineTool::Command("sh", "-c \"echo out; yes | head -c 1000000 >&2\"");
    EXPECT_EQ(both.Output, "out\n");
    EXPECT_THAT(both.Error, SizeIs(1'000'000));

    EXPECT_EQ(CommandLineTool::Command("printf <%s> a  \"b c\" \"\" $HOME").Output,
              "<a><b c><><$HOME>");
}

TEST(CommandLine, TellsWhyNothingRan) {
    for (const auto& failed :
         {CommandLineTool::Command("uname"), CommandLineTool::Command("no-such-program", "")}) {
        EXPECT_EQ(failed.Output, "CommandLineTool");
        EXPECT_NE(failed.Error, "");
    }
}

TEST(CommandLine, FindsAParameterByItsBeginning) {
    const std::string program = *CommandLineTool::GetEngineParameter("");
    ASSERT_THAT(program, HasSubstr("diag_checks"));
    std::string beginning = program.substr(0, 3);
    for (char& c : beginning) c = static_cast<char>(std::toupper(c));
    EXPECT_EQ(CommandLineTool::GetEngineParameter(beginning), program.substr(3));
    EXPECT_EQ(CommandLineTool::GetEngineParameter("--none-such="), std::nullopt);
}

using Probes = ClientTest;

TEST_F(Probes, TryEachPathThatScriptsName) {
    Util::m_persistent_data_path = folder;
    make_file(folder + "/sub/old.txt", "before\r\n");
    lua(R"(testPathCount, AndroidTestContents = '4', 'hello'
           AndroidTestPath0, AndroidTestPath1, AndroidTestPath3 = 'sub\\old.txt', 'none/new.txt', 'new.txt')");
    forget_log();
    TestAndroidPathAuthority::Instance().runTest();
    const std::string tag = "[Zequo TestAndroidPathAuthority]";
    EXPECT_THAT(log(), ElementsAre(HasSubstr("This is 'TestAndroidPathAuthority'."),
                                   HasSubstr("The testPath is " + folder + "/sub/old.txt."),
                                   HasSubstr("Text contents: before"),
                                   HasSubstr("Text contents: " + tag + "hello"),
                                   HasSubstr("/none/new.txt."), HasSubstr("No such file"),
                                   HasSubstr("/new.txt."), HasSubstr("Text contents: " + tag)));
    EXPECT_EQ(content(folder + "/new.txt"), tag + "hello\r\n");
}

TEST_F(Probes, KeepTheTestMessageInThePackage) {
    const auto start_one = [&] {
        forget_log();
        engine::SceneObject::create()->add_component<ProtolBufTest>();
        frame();
    };
    Util::set_m_data_path(folder);
    start_one();
    EXPECT_EQ(content(folder + "/_Resource/_effect_info.bytes"), message());
    EXPECT_EQ(logged("EmbeddedAttr: {"), 1);

    Util::set_m_data_path("/dev/null");
    start_one();
    EXPECT_THAT(errors(), SizeIs(1));
    EXPECT_EQ(logged("EmbeddedAttr: {"), 0);
}

}  // namespace
}  // namespace client
