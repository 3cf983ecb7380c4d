#include "tests/ui_controls/controls_fixture.h"
#include "tests/ui_text/hand_font.h"
#include "ui/toolkit/controls/bars/ui_scroll_bar.h"
#include "ui/toolkit/controls/display/typewriter_effect.h"
#include "ui/toolkit/controls/display/ui_text_list.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

class Texts : public ControlsTest {
public:
    // Five letters wide and three lines high.
    UILabel* label(std::string_view text = "") {
        UILabel* const made = add<UILabel>();
        UIFont* const font = make_hand_font();
        font->set_material(new_material());
        made->set_bitmapFont(font);
        made->set_fontSize(10);
        made->SetDimensions(50, 30);
        made->set_text(text);
        return made;
    }
    // Each text that the label has from now on, for so many eighths of a second.
    Lines watch(const UILabel* label, int eighths) {
        Lines seen;
        while (eighths--) frame(0.125), seen.push_back(label->text());
        return seen;
    }
};

TEST_F(Texts, ATypewriterSkipsMarkupAndRestsAfterSentences) {
    UILabel* const text = label("[b]a[/b].😀. b\nc");
    auto* const writer = text->object().add_component<TypewriterEffect>();
    listen(writer->onFinished, "finished");
    expose("writer", writer);
    lua("writer.charsPerSecond = 8 writer.delayOnPeriod = 0.125 writer.delayOnNewLine = 0.25");
    const std::string a = "[b]a[/b]", b = a + ".😀. b\n";
    EXPECT_THAT(watch(text, 11), ElementsAre(a, a + ".", a + ".😀", a + ".😀.", a + ".😀.", a + ".😀. ",
                                             a + ".😀. b", b, b, b, b + "c"));
    EXPECT_THAT(news(), ElementsAre("finished"));

    text->set_text("abc");
    lua("writer.charsPerSecond = 0 writer:ResetToBeginning()");
    EXPECT_EQ(watch(text, 9).back(), "ab");
    EXPECT_EQ(lua("writer:Finish() writer:Finish() return writer.isActive"), "false");
    EXPECT_EQ(text->text(), "abc");
    EXPECT_THAT(news(), ElementsAre("finished"));
}

TEST_F(Texts, ATypewriterFadesInKeepsRoomAndNeverLosesText) {
    UILabel* const text = label("a[80]bc");
    auto* const writer = text->object().add_component<TypewriterEffect>();
    writer->charsPerSecond = 4;
    writer->keepFullDimensions = true;
    EXPECT_EQ(watch(text, 1)[0], "a[80][00]bc");
    writer->set_enabled(false);
    EXPECT_EQ(text->text(), "a[80]bc");

    writer->set_enabled(true), frame();
    text->set_text("de");
    writer->fadeInTime = 0.25f;
    EXPECT_THAT(watch(text, 5),
                ElementsAre("[00]d[00]e", "[80]d[00]e", "d[00]e[00]", "d[80]e[00]", "de"));
}

TEST_F(Texts, AChatShowsItsLastLinesAndScrolls) {
    UILabel* const text = label();
    auto* const list = text->object().add_component<UITextList>();
    auto* const bar = add<UIScrollBar>();
    expose("chat", list), expose("bar", bar);
    lua("chat.style = UITextList.Style.Chat chat.scrollBar = bar chat.paragraphHistory = 4 "
        "chat:Add('gone') chat:Add('a')");
    frames(2);
    lua("chat:Add('b') chat:Add('ccc ddd') chat:Add('e\\nf')");
    EXPECT_EQ(text->text(), "ddd\ne\nf");
    EXPECT_EQ(bar->barSize(), 0.5f);

    list->object().send_message("OnScroll", 0.1f);
    EXPECT_EQ(text->text(), "ccc\nddd\ne");
    list->object().send_message("OnDrag", Vector2(0, -10));
    EXPECT_EQ(text->text(), "b\nccc\nddd");
    EXPECT_NEAR(bar->value(), 1 / 3.0f, 0.001f);
    bar->set_value(0);
    EXPECT_EQ(text->text(), "a\nb\nccc");
    text->set_width(100), frame();
    EXPECT_EQ(text->text(), "a\nb\nccc ddd");

    lua("chat:Add('[FF0000]ggg hhh[-] iii')"), frame();
    text->set_width(50), frame();
    list->set_scrollValue(1);
    EXPECT_THAT(text->text(), testing::HasSubstr("[FF0000]hhh"));
    EXPECT_THAT(text->text(), testing::Not(testing::HasSubstr("[FF0000]iii")));
    list->set_scrollValue(0),
        lua("chat:Clear() for _, line in ipairs{'a', 'b', 'ccc ddd'} do "
            "chat:Add(line) end"),
        text->set_width(100), frame();

    UILabel* const namesake = label();
    namesake->object().add_component<UITextList>();
    frame();
    EXPECT_EQ(namesake->text(), "a\nb\nccc");
    lua("chat:Clear()"), frame();
    EXPECT_EQ(text->text() + namesake->text(), "");
}

}  // namespace
}  // namespace client
