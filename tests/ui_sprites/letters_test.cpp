/*
 * Checks tweens that move or colour the letters of a label one by one by changing its finished
 * geometry. The text "ab" with a shadow makes four quads, the shadows of a and b followed by the
 * letters themselves, with four vertices each. The fixture remembers where the quads rest, and the
 * tests compare them after measured steps of time. An effect's copies of a letter must follow the
 * same timing as the letter.
 */
#include "tests/support/ui_fixture.h"
#include "tests/ui_text/hand_font.h"
#include "ui/toolkit/controls/tweens/tween_color_letters.h"
#include "ui/toolkit/controls/tweens/tween_letters.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

class Letters : public UiTest {
public:
    Letters() {
        UIFont* const font = make_hand_font();
        font->set_material(new_material());
        label->set_bitmapFont(font);
        label->set_fontSize(10);
        label->set_effectStyle(UILabel::Effect::Shadow);
        label->set_text("ab");
        // The geometry is empty until the label has been through a frame, so the resting heights
        // can only be read after this.
        frames(2);
        for (int quad = 0; quad < 4; ++quad) resting.push_back(height_of(quad));
    }

    float height_of(int quad) const { return label->geometry.verts[4 * quad].y; }
    // Of the two shadows, then of the two letters.
    std::vector<float> lifts() const {
        std::vector<float> all;
        for (int quad = 0; quad < 4; ++quad)
            all.push_back(height_of(quad) - resting[std::size_t(quad)]);
        return all;
    }

    UILabel* label = add<UILabel>();
    std::vector<float> resting;
};

TEST_F(Letters, FallIntoPlaceOneAfterTheOther) {
    using testing::ElementsAre;
    expose("label", &label->object());
    lua(R"(function drop(seconds)
               local none = Vector2.New(0, 0)
               TweenLetters.BeginTween(label, seconds, 0, UITweener.Style.Once,
                   TweenLetters.AnimationLetterOrder.Reverse, 0, false, none, none,
                   Vector3.New(0, 8, 0), Vector3.New(0, 0, 0), Vector3.New(1, 1, 1), 0)
           end
           drop(1))");
    frame(0.25);
    // Two letters share the second, half of it each, and in reverse order b goes first. After 0.25
    // s it is halfway down from 8 and half visible, while a still waits at the top. At 0.75 s it
    // is a that is halfway.
    EXPECT_THAT(lifts(), ElementsAre(8, 4, 8, 4));
    EXPECT_EQ(label->geometry.cols[12].a, 128);
    frame(0.5);
    EXPECT_THAT(lifts(), ElementsAre(4, 0, 4, 0));
    frame(0.5);
    EXPECT_THAT(lifts(), ElementsAre(0, 0, 0, 0));
    lua("drop(0)");
    // No frame passes after the drop of zero seconds, so the geometry is refreshed by hand. A
    // tween without duration must stand at its end at once.
    label->UpdateGeometry();
    EXPECT_THAT(lifts(), ElementsAre(0, 0, 0, 0));
}

TEST_F(Letters, KeepTheirTurnUnderAnyOutlineAndTheWindowsAlpha) {
    label->set_effectStyle(UILabel::Effect::Outline8);
    label->set_alpha(0.5f);
    frame();
    std::vector<float> before;
    // Eight outline copies and the text itself make nine pairs of quads; even quads belong to a,
    // odd ones to b, and 16 and 17 are the letters proper.
    for (int quad = 0; quad < 18; ++quad) before.push_back(height_of(quad));
    const Vector3 none(0), whole(1);
    TweenLetters::BeginTween(
        &label->object(), 1, TweenType::Linear, UITweener::Style::Once,
        {TweenLetters::AnimationLetterOrder::Forward, 0, false, {}, {}, {0, 8, 0}, none, whole, 0});
    frame(0.5);
    for (int quad = 0; quad < 18; ++quad) {
        // At half time in forward order a has landed and b hasn't begun.
        EXPECT_FLOAT_EQ(height_of(quad) - before[std::size_t(quad)], quad % 2 == 0 ? 0 : 8);
    }
    // The letter a is fully shown by its tween, so its alpha is the label's own half, 128 of 255.
    // The two have to be multiplied, not replaced.
    EXPECT_EQ(label->geometry.cols[4 * 16].a, 128);
}

TEST_F(Letters, RunThroughColours) {
    const auto begin = [this](float duration) {
        TweenColorLetters::BeginColorTween(&label->object(), duration, LetterQuads::Order::Forward,
                                           {{1, 0, 0, 0}, {0, 0, 1, 0}});
        frame();
    };
    begin(1);
    frame(0.25);
    // The first corner of a lies a quarter of the way from red to blue, 0.75 * 255 = 191 and 0.25
    // * 255 = 64, and that of b three quarters. The colours given have alpha 0, but the label's
    // alpha stays in force.
    EXPECT_EQ(label->geometry.cols[8], (Color32{191, 0, 64, 255}));
    EXPECT_EQ(label->geometry.cols[12], (Color32{64, 0, 191, 255}));
    begin(0);
    // A run of zero seconds leaves the label's own white behind, not the last colour.
    EXPECT_EQ(label->geometry.cols[8], (Color32{255, 255, 255, 255}));
}

}  // namespace
}  // namespace client
