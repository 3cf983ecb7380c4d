/*
 * Checks how raw bytes become records, pairs and then localized texts. The reader is tested alone
 * first; the other tests go through Localization, whose state is static, so the fixture installs a
 * load function over a map of named files and sets the scheme to the mouse. Texts load on demand,
 * which lets a test swap the files or the stored language before its first question.
 */
#include "ui/toolkit/localization/localization.h"

#include "engine/application/preferences.h"
#include "engine/object/describe.h"
#include "tests/support/player.h"
#include "tools/bundle_writer/bundle_writer.h"
#include "ui/toolkit/input/ui_camera.h"

namespace client {
namespace {

using testing::ElementsAre;
using Records = std::vector<ByteReader::Record>;

std::vector<std::uint8_t> bytes(std::string_view text) { return {text.begin(), text.end()}; }

TEST(ByteReader, ReadsRecords) {
    // Blank lines give no record, while a trailing comma gives an empty last field. A byte order
    // mark is dropped, a doubled quote inside quotes is one quote, and a quote in mid-field is
    // plain text. A lone carriage return ends a record, and an unclosed quote runs to the end of
    // the data.
    const std::pair<const char*, Records> cases[]{
        {"a,b\r\n\r\n\tc,\n", {{"a", "b"}, {"c", ""}}},
        {"\xEF\xBB\xBF\"a,\"\"b\"\"\",\"\"\rc", {{"a,\"b\"", ""}, {"c"}}},
        {"\"one\r\n\ntwo\",a\\nb", {{"one\n\ntwo", "a\nb"}}},
        {"5\" disk, b ", {{"5\" disk", " b "}}},
        {"a,\"never\nclosed", {{"a", "never\nclosed"}}},
        {"\xFF", {{"\xEF\xBF\xBD"}}},
        {"\n\n", {}},
    };
    for (const auto& [text, expected] : cases) {
        ByteReader reader(bytes(text));
        Records read;
        while (const auto record = reader.ReadCSV()) read.push_back(*record);
        EXPECT_EQ(read, expected) << text;
    }
}

TEST(ByteReader, ReadsPairs) {
    // A line splits at its first equals sign, so sum keeps "1 = 1". Comment lines and lines
    // without a sign are passed over, and x comes out once, with its later text.
    EXPECT_EQ(ByteReader(bytes("// a = b\n sum = 1 = 1 \r\nno pair\nx=\nx=a\\nb")).ReadDictionary(),
              (ByteReader::Pairs{{"sum", "1 = 1"}, {"x", "a\nb"}}));
}

struct Listener : engine::Component {
    std::vector<std::string> heard;
    void OnLocalize() { heard.push_back(*Localization::Get("bye")); }
    static void describe(engine::Describe<Listener>& c) {
        c.base<engine::Component>().handler<&Listener::OnLocalize>("OnLocalize");
    }
};

class Localized : public PlayerTest {
public:
    // hello lacks its German text, go Mobile has only the first column, and the last two rows lack
    // texts or a key. Four rows remain in the dictionary.
    std::map<std::string, std::string> files{
        {"Localization",
         "KEY,English,Deutsch\nhello,Hello,\nbye,Bye,Tschüss\ngo,Click {0},Klicke {1}\n"
         "go Mobile,Tap {0}\nlone\n,keyless"}};

    Localized() {
        Localization::loadFunction = [this](std::string_view name) {
            const auto file = files.find(std::string(name));
            return file == files.end() ? std::nullopt : std::optional(bytes(file->second));
        };
        UICamera::set_currentScheme(UICamera::ControlScheme::Mouse);
    }
};

TEST_F(Localized, AnswersInTheStoredLanguage) {
    engine::Preferences::set_text("Language", "Deutsch");
    EXPECT_EQ(Localization::Get("bye"), "Tschüss");
    EXPECT_EQ(Localization::Get("hello"), "Hello");
    EXPECT_EQ(Localization::Get("lone"), "lone");
    EXPECT_EQ(Localization::dictionary().size(), 4u);
    // One argument fills only {0}, so {1} cannot be filled: the text comes back as it is and one
    // error is logged.
    EXPECT_EQ(Localization::Format("go", 1), "Klicke {1}");
    EXPECT_EQ(errors().size(), 1u);

    Localization::ReplaceKey("bye", "Ciao");
    EXPECT_EQ(Localization::Get("bye"), "Ciao");
    Localization::ReplaceKey("bye", "");
    EXPECT_EQ(Localization::Get("bye"), "Tschüss");
}

TEST_F(Localized, PrefersTheTextForFingers) {
    EXPECT_EQ(Localization::Format("go", "here"), "Click here");
    tap({0, 0});
    EXPECT_EQ(Localization::Format("go", "here"), "Tap here");
    Localization::set_language("Deutsch");  // which the row has no column for
    EXPECT_EQ(Localization::Get("go"), "Klicke {1}");
}

TEST_F(Localized, TellsOfAChangeAndRemembersIt) {
    const Listener* const listener = add<Listener>();
    Localization::set_language("Deutsch");
    // Setting the same language again sends no message, hence two entries for three calls.
    Localization::set_language("Deutsch");
    Localization::set_language("English");
    EXPECT_THAT(listener->heard, ElementsAre("Tschüss", "Bye"));
    EXPECT_EQ(engine::Preferences::text("Language"), "English");

    Localization::set_language("Klingon");
    EXPECT_EQ(Localization::Get("bye"), "Bye");
    EXPECT_EQ(logged("Language not found: Klingon"), 1);
    EXPECT_EQ(Localization::language(), "English");
}

TEST_F(Localized, MergesWhatItsCallbackLoads) {
    Localization::onLocalize = [] {
        // Inside the callback a load merges without being asked to: Hi replaces Hello, the new
        // language goes last, and bye fills its gap there with the first column's text.
        Localization::LoadCSV(bytes("KEY,中文,English\nhello,你好,Hi\nnew,新"));
    };
    EXPECT_THAT(Localization::knownLanguages(), ElementsAre("English", "Deutsch", "中文"));
    EXPECT_THAT(Localization::dictionary().at("hello"), ElementsAre("Hi", "", "你好"));
    EXPECT_THAT(Localization::dictionary().at("bye"), ElementsAre("Bye", "Tschüss", "Bye"));
    EXPECT_THAT(Localization::dictionary().at("new"), ElementsAre("", "", "新"));
}

TEST_F(Localized, ANewTableWithoutTheLanguageFallsBackToItsFirst) {
    Localization::set_language("Deutsch");
    EXPECT_FALSE(Localization::LoadCSV(bytes("KEY")));
    // This load replaces the table. The second bye row wins over the first and is logged, and
    // since Deutsch is gone, English, the first column, answers.
    EXPECT_TRUE(Localization::LoadCSV(bytes("KEY,English,中文\nbye,?,?\nbye,Bye,再见")));
    EXPECT_EQ(logged("Localization key 'bye' is already present"), 1);
    EXPECT_EQ(Localization::Get("bye"), "Bye");
}

TEST_F(Localized, TakesAFileForEachLanguageWithoutATable) {
    files = {{"English", "bye = Bye"}, {"Deutsch", "bye = Tschüss\ngo Mobile = Tippe"}};
    EXPECT_FALSE(Localization::Exists("go"));
    EXPECT_EQ(Localization::Get("bye"), "Bye");
    Localization::set_language("Deutsch");
    // Only go Mobile is in this file, yet it is enough for go to exist, even under the mouse
    // scheme.
    EXPECT_TRUE(Localization::Exists("go"));
    EXPECT_EQ(Localization::Get("bye"), "Tschüss");
}

TEST_F(Localized, AnswersNothingWithoutFiles) {
    Localization::loadFunction = nullptr;
    EXPECT_EQ(Localization::Get("bye"), std::nullopt);
    EXPECT_EQ(logged("No localization data present"), 1);
}

TEST_F(Localized, ReadsThePackagedResource) {
    Localization::loadFunction = nullptr;
    const auto bundle = tools::pack_bundle({{"Localization.csv", files["Localization"]}});
    make_file(package + "/resources.kessab", std::string(bundle.begin(), bundle.end()));
    EXPECT_EQ(Localization::Get("bye"), "Bye");
}

}  // namespace
}  // namespace client
