/*
 * Checks labels from laying out text to drawing it: wrapping, effects, caret positions, the change
 * between bitmap and dynamic fonts, allocations, scripts and pictures. Tests that need exact
 * numbers build a label on the hand-made font, where widths can be added up by head; the others
 * use the installed sample fonts. Layout results such as processedText are read straight after a
 * setter, but geometry is read after frames have run, since a label fills its vertices during a
 * frame.
 */
#include "core/text/text.h"
#include "engine/application/input.h"
#include "engine/graphics/fonts/font.h"
#include "engine/graphics/textures/texture_2d.h"
#include "tests/support/allocations.h"
#include "tests/support/ui_fixture.h"
#include "tests/ui_text/hand_font.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/ui_draw_call.h"

namespace client {
namespace {

using Effect = UILabel::Effect;
using testing::IsEmpty;

class Labels : public UiTest {
public:
    // The sample content must be there before a test makes its first label, because make() relies
    // on a default font.
    Labels() { install_sample(); }

    // With the pivot at the top left, place is the corner where the text begins, so the rows in
    // the picture test can be laid out by plain sums.
    UILabel* make(std::string_view text, int size, Vector2 place = {0, 0}) {
        UILabel* const label = UILabel::Create(&root->object(), text, size);
        label->set_rawPivot(UIWidget::Pivot::TopLeft);
        label->transform().set_local_position({place, 0});
        return label;
    }
    // Each call makes a font of its own and gives it a material, which make_hand_font leaves
    // unset. At font size 10 the glyphs are unscaled: a letter advances 10, a space 4, and a line
    // is 10 high.
    UILabel* by_hand(std::string_view text, int width, int height) {
        UILabel* const label = add<UILabel>();
        UIFont* const font = make_hand_font();
        font->set_material(new_material());
        label->set_bitmapFont(font);
        label->set_fontSize(10);
        label->SetDimensions(width, height);
        label->set_text(text);
        return label;
    }
    // The flag is a plain field, so setting it does nothing by itself. The call makes the label
    // choose its font again at once, without a new text.
    static void force_dynamic(UILabel* label) {
        label->forUseDynamicFont = true;
        label->AutoChangeFont(true);
    }
};

TEST_F(Labels, MeetTheirRectangleByTheOverflowRule) {
    UILabel* const label = by_hand("abc abc", 20, 14);
    EXPECT_EQ(label->processedText(), "abc\nabc");
    // At size 6 "abc" is 3 x 6 = 18 wide and two lines are 12 high, which fits 20 x 14. Size 7
    // would need 21.
    EXPECT_NEAR(label->printedSize().x, 18, 1e-4);  // shrunk to size 6
    label->set_overflowMethod(UILabel::Overflow::ClampContent);
    // Clamping keeps size 10, so a width of 20 holds two letters and a height of 14 holds one
    // line.
    EXPECT_EQ(label->processedText(), "ab");
    label->set_width(30);
    label->set_overflowMethod(UILabel::Overflow::ResizeHeight);
    EXPECT_EQ(label->localSize(), Vector2(30, 20));
    label->set_overflowMethod(UILabel::Overflow::ResizeFreely);
    label->set_text("AV");
    // The kerning of -3 makes "AV" 10 - 3 + 10 = 17 wide; the width expected of the widget is the
    // next even number, 18.
    EXPECT_EQ(Vector2(label->width(), label->height()), Vector2(18, 10));
}

// The count of quads per letter follows the effect. Outline adds four copies to the letter and
// Outline8 eight, but Outline16 and Outline32 come to two more than their number, 18 and 34.
TEST_F(Labels, CopyTheirQuadsForEffects) {
    UILabel* const label = by_hand("a", 100, 100);
    const std::pair<Effect, int> cases[]{{Effect::None, 1},       {Effect::Shadow, 2},
                                         {Effect::Outline, 5},    {Effect::Outline8, 9},
                                         {Effect::Outline16, 18}, {Effect::Outline32, 34}};
    for (const auto& [effect, quads] : cases) {
        label->set_effectStyle(effect);
        frames(2);
        ASSERT_EQ(label->geometry.verts.size, 4 * quads);
        // The letter itself comes last, so that it is drawn over its copies: the final vertex has
        // the text's red of 255, while the first belongs to a copy with none, unless there is no
        // effect.
        EXPECT_EQ(label->geometry.cols[4 * quads - 1].r, 255);
        EXPECT_EQ(label->geometry.cols[0].r, quads == 1 ? 255 : 0);
    }
}

TEST_F(Labels, FindWordsLinksAndLines) {
    UILabel* const label = by_hand("ab [url=x]cd[/url] e\nfg", 200, 100);
    label->set_rawPivot(UIWidget::Pivot::TopLeft);
    // Letters a and b take 0 to 20 and the space 20 to 24, so x = 30 lies in the c. The tags take
    // no width.
    EXPECT_EQ(label->GetUrlAtPosition(Vector2(30, -5)), "x");
    EXPECT_EQ(label->GetWordAtPosition(Vector2(30, -5)), "cd");
    EXPECT_EQ(label->GetUrlAtPosition(Vector2(5, -5)), std::nullopt);
    // Indices count the tags too: [url=x] is 3 to 9, c is 10, the line break 20, f 21 and g 22.
    // Down from 1 keeps the column x = 10 and lands on g; down from the last line goes to the end
    // of the text, 23.
    EXPECT_EQ(label->GetCharacterIndex(1, engine::Key::kDown), 22);
    EXPECT_EQ(label->GetCharacterIndex(22, engine::Key::kDown), 23);
    EXPECT_EQ(label->GetCharacterIndex(22, engine::Key::kHome), 21);
}

// Positions found in the wrapped text must be turned back into indices of the text that was set.
// Wrapping may insert a line break, which shifts what follows, or put one in place of a space,
// which doesn't.
TEST_F(Labels, CountInTheirOwnTextWhateverWrappingAddsOrDrops) {
    UILabel* const label = by_hand("你好世界你好[url=x]世[/url]界", 20, 100);
    label->set_rawPivot(UIWidget::Pivot::TopLeft);
    EXPECT_EQ(label->GetUrlAtPosition(Vector2(15, -25)), std::nullopt);
    EXPECT_EQ(label->GetUrlAtPosition(Vector2(5, -35)), "x");
    // Two characters fit in a line, so below index 1 stands the fourth character, index 3. Counted
    // in the wrapped text, with its added break, it would be 4.
    EXPECT_EQ(label->GetCharacterIndex(1, engine::Key::kDown), 3);

    const std::pair<std::string_view, int> cases[]{
        {"你好世界你好", 5}, {"abcdef", 5}, {"ab cd ef", 7}, {"ab\ncd\nef", 7}, {"ab \ncd", 5}};
    for (const auto& [text, last] : cases) {
        SCOPED_TRACE(text);
        // Clamping keeps the size at 10. A word broken in the middle could otherwise shrink the
        // text, and the rows would no longer be 10 high.
        label->set_overflowMethod(UILabel::Overflow::ClampContent);
        label->set_text(text);
        // The point lies in the second letter of the third row. In "ab \ncd" the space becomes a
        // break and the text's own break follows, which leaves an empty second row and puts d,
        // index 5, in the third.
        EXPECT_EQ(label->GetCharacterIndexAtPosition(Vector2(15, -25), true), last);
        UIGeometry caret;
        label->PrintOverlay(last, last, &caret, nullptr, {}, {});
        ASSERT_EQ(caret.verts.size, 4);
        // The way back is checked too: the caret for that index has its middle at the left edge of
        // the second letter, x = 10, halfway down the third row.
        EXPECT_EQ((caret.verts[0] + caret.verts[2]) / 2.0f, Vector3(10, -25, 0));
    }
}

TEST_F(Labels, HardlyMoveWhenTheyChangeToTheDynamicFont) {
    UILabel* const label = make("Hamburg 你好 2025", 32);
    frames(2);
    ASSERT_TRUE(label->bitmapFont());
    const float width = label->printedSize().x;
    const float foot = label->geometry.verts[0].y + 2;  // of the H, without the field around it

    force_dynamic(label);
    frames(2);
    ASSERT_TRUE(label->trueTypeFont());
    EXPECT_NEAR(label->printedSize().x, width, 0.03 * width);
    // Corner 1 of the dynamic quad is compared with corner 0 of the bitmap one, because the foot
    // of the letter is at a different corner in the two kinds of quad.
    EXPECT_NEAR(label->geometry.verts[1].y, foot, 1);

    // With the flag off, the text decides. Tags and line breaks don't count as characters that the
    // bitmap font lacks, so the label returns to it.
    label->forUseDynamicFont = false;
    label->set_text("a\n[b]b");
    EXPECT_TRUE(label->bitmapFont());
    label->set_text("麒麟");
    EXPECT_TRUE(label->trueTypeFont());
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Labels, AMissingFontIsAskedForOnceAndHarmsNoOtherLabel) {
    UILabel* const other = make("a", 20);
    for (int i = 0; i < 2; ++i) {
        UILabel* const label = make("a", 20);
        label->set_FontName("nowhere");
        EXPECT_EQ(label->trueTypeFont(), UILabel::defaultFont());
    }
    // Both labels fall back on the default font, but the failure is remembered by name and so
    // reported once.
    EXPECT_EQ(logged("GetDynamicFont Font not exist"), 1);
    other->set_text("麒麟");
    EXPECT_TRUE(other->trueTypeFont());
}

TEST_F(Labels, AFloodOfMissingFontsIsForgottenAndTheRealOnesStay) {
    const std::string real = UILabel::DefaultFontName();
    // Asks for both kinds of font, so a name that isn't remembered costs two load requests.
    const auto ask = [](const std::string& name) {
        UILabel::GetSDFFont(name, false);
        UILabel::GetDynamicFont(name);
    };
    for (int i = 0; i < 300; ++i) ask("nowhere" + std::to_string(i));
    forget_log();
    ask(real);
    EXPECT_EQ(logged("LoadRequest"), 0);
    // The first of the 300 missing names has been dropped by now, so it is asked for afresh, while
    // the real font needed no request.
    ask("nowhere0");
    EXPECT_EQ(logged("LoadRequest"), 2);
}

// When the font's texture is full it is emptied and filled again. A label filled earlier in the
// same frame would then point at places that hold other glyphs, so it has to be filled again
// before it is drawn.
TEST_F(Labels, ShowNoWrongGlyphWhenTheTextureOverflowsInMidFrame) {
    UILabel* const first = make("麒", 20);
    UILabel* const late = make("麟", 256);
    frames(2);
    engine::Font& font = *first->trueTypeFont();
    char16_t next = u'一';
    for (int round = 0; round < 4; ++round) {
        // Each round takes 100 characters that were not used before, so four rounds ask for 400
        // glyphs of size 256.
        std::u16string many;
        while (many.size() < 100) many += next++;
        late->SilenceSetText(to_utf8(many));
        late->MarkAsChanged();  // its glyphs are rendered after the first label was filled
        frame();
        const auto* glyph = font.glyph(U'麒', 20);
        ASSERT_TRUE(glyph);
        // The first label must point at where its glyph is now, not where it was before the
        // texture was emptied.
        EXPECT_EQ(first->geometry.uvs[1], Vector2(font.uv(*glyph).x, font.uv(*glyph).y));
        EXPECT_EQ(late->geometry.verts.size, 400);
    }
    EXPECT_EQ(font.texture()->height(), 4096);
    EXPECT_FALSE(font.glyph(u'丁', 256));  // it was emptied
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Labels, TakeNewTextsWithoutAskingForMemory) {
    UILabel* const clock = make("12:34", 20);
    const auto run = [&] {
        for (const char* time : {"12:35", "[b]7", "12:34"}) clock->set_text(time), frame();
    };
    // The first run lets buffers and glyphs grow to what these texts need; only the second is
    // counted. It also runs where counting isn't available.
    run();
    if (!allocations_are_counted()) GTEST_SKIP();
    EXPECT_EQ(allocations_of(run), 0);
}

TEST_F(Labels, ServeScripts) {
    expose("root", &root->object());
    lua("label = UILabel.Create(root, '[b]Gold[/b] 金币', 300) label.effectStyle = "
        "UILabel.Effect.Outline");
    frames(2);
    // The size of 300 is cut to 256. Index 4 is the o of Gold, as [b] takes 0 to 2.
    EXPECT_EQ(lua("label.fontSize, label.bitmapFont.isUsingSDF, label:GetWordAtCharacterIndex(4)"),
              "256, true, Gold");
    EXPECT_EQ(lua("Util.GetChildUILabel(root, 'Label') == label"), "true");
    EXPECT_EQ(lua("Util.GetStringWidth('金币', 20, false, false)"), "40");
    EXPECT_EQ(lua("UILabel.Create(nil, 'Nobody would see it', 20)"), "nil");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Labels, LookRightInEachKindOfFont) {
    draw(1280, 720);
    const Effect effects[]{
        Effect::None,      Effect::Shadow,    Effect::Outline,         Effect::Outline8,
        Effect::Outline16, Effect::Outline32, Effect::OutlineAndShadow};
    // Each kind of font takes 36 + 54 + 118 = 208 in height, so the last label starts at 355 - 624
    // = -269, still on a screen that ends at -360. Seven columns 180 apart start from -630 to 450.
    float y = 355;
    for (const int kind : {0, 1, 2}) {
        for (const int size : {14, 32, 96}) {
            float x = -630;
            for (const Effect effect : effects) {
                // The label is made empty, so that the font settings are in place before the text
                // is set.
                UILabel* const label = make("", size, {x, y});
                label->useArtFont = kind == 2;
                label->forUseDynamicFont = kind == 1;
                if (kind == 2) label->set_useBitmapFont(true), label->set_FontName("digits");
                label->set_text(kind == 2    ? "1[b]2[/b]3"
                                : size == 96 ? "g好"
                                             : "[u]Ag[/u] [b]你b[/b][FFD040]好[i]x");
                label->set_effectStyle(effect);
                label->set_effectColor({0.9f, 0.2f, 0.1f, 1});
                if (size == 96) label->set_effectDistance({3, 3});
                x += 180;
            }
            y -= float(size) + 22;
        }
    }
    UILabel* const shaded = make("[s]Gradient[/s] H[sub]2[/sub]O x[sup]2[/sup]", 48, {-630, y});
    shaded->set_applyGradient(true);
    shaded->set_gradientBottom({1, 0.5f, 0, 1});
    frames(3);
    EXPECT_TRUE(shows("fonts", "ui_text/pictures"));
    EXPECT_THAT(errors(), IsEmpty());
}

}  // namespace
}  // namespace client
