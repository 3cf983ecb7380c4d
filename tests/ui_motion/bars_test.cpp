/*
 * Builds a slider with a track, a foreground and a thumb, then checks its value from three sides:
 * what is drawn, what listeners hear and what touches do to it. The widgets are children of the
 * slider, made before the constructor body ties them to it.
 */
#include "tests/support/player.h"
#include "ui/toolkit/controls/bars/ui_slider.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using namespace testing;
using Fill = UIProgressBar::FillDirection;

class Bars : public PlayerTest {
public:
    // 200 x 100, around (0, 0).
    Bars() {
        track->SetDimensions(200, 100);
        WDGTTools::AddWidgetCollider(&track->object());
        front->SetDimensions(200, 100);
        front->set_pivot(UIWidget::Pivot::Left);
        knob->set_depth(1);
        WDGTTools::AddWidgetCollider(&knob->object());
        slider->set_backgroundWidget(track);
        slider->set_foregroundWidget(front);
        slider->thumb = &knob->transform();
        frames(2);
    }

    UISlider* slider = add<UISlider>();
    UIWidget* track = add<UIWidget>(slider);
    UITexture* front = add<UITexture>(slider);
    UIWidget* knob = add<UIWidget>(slider);
};

TEST_F(Bars, ShowTheirValue) {
    // At 0.25 the thumb stands a quarter of the track from the end where filling starts: -100 +
    // 0.25 * 200 = -50 from the left, 50 - 0.25 * 100 = 25 from the top.
    const std::tuple<Fill, Vector4, Vector2> cases[]{
        {Fill::LeftToRight, {0, 0, 0.25f, 1}, {-50, 0}},
        {Fill::RightToLeft, {0.75f, 0, 1, 1}, {50, 0}},
        {Fill::BottomToTop, {0, 0, 1, 0.25f}, {0, -25}},
        {Fill::TopToBottom, {0, 0.75f, 1, 1}, {0, 25}}};
    slider->set_value(0.25f);
    for (const auto& [fill, region, thumb] : cases) {
        slider->set_fillDirection(fill);
        EXPECT_EQ(front->drawRegion(), region);
        EXPECT_EQ(Vector2(knob->transform().local_position()), thumb);
    }
    slider->set_value(-3);
    EXPECT_FALSE(front->enabled());

    // A filled texture is cut by its own fill settings, so the bar overwrites the Horizontal set
    // here to suit TopToBottom, left over from the loop.
    front->set_type(UITexture::Type::Filled);
    front->set_fillDirection(UITexture::FillDirection::Horizontal);
    slider->set_value(0.5f);
    EXPECT_EQ(front->fillDirection(), UITexture::FillDirection::Vertical);
    EXPECT_EQ(front->fillAmount(), 0.5f);
    EXPECT_TRUE(front->invert());
}

TEST_F(Bars, TellDelegatesOfStepsAndScriptsOfEveryChange) {
    std::vector<float> steps;
    EventDelegate::Add(slider->onChange, [&] { steps.push_back(UIProgressBar::current->value()); });
    expose("slider", slider);
    // Five steps are 0.25 apart: 5/16 and 3/16 both round to 0.25, so delegates hear one change
    // there, while scripts hear both raw values. The repeated 3 and the NaN tell nobody, and 99/16
    // is held to 1.
    EXPECT_EQ(lua(R"(local told = {}
        slider:OnValueChange(function(value) told[#told + 1] = value * 16 end)
        slider.numberOfSteps = 5
        for _, value in ipairs{5, 3, 3, 0 / 0, 99} do slider.value = value / 16 end
        return unpack(told))"),
              "5, 3, 16");
    EXPECT_THAT(steps, ElementsAre(0.25f, 1));
    EXPECT_FALSE(UIProgressBar::current);
}

TEST_F(Bars, FollowThePlayer) {
    int releases = 0;
    slider->onDragFinished = [&] { releases += UIProgressBar::current.get() == slider; };
    tap({-50, 0});
    EXPECT_NEAR(slider->value(), 0.25f, 0.001f);
    // The press is 20 off the thumb's centre and that offset is kept: 100 of 200 units add 0.5 to
    // 0.25.
    drag({-30, 0}, {70, 90});  // by the thumb's side
    EXPECT_NEAR(slider->value(), 0.75f, 0.001f);
    EXPECT_EQ(releases, 2);

    slider->set_fillDirection(Fill::RightToLeft);
    // Filling from the right turns the pan round: 0.75 - 0.25 = 0.5.
    slider->object().send_message("OnPan", Vector2(0.25f, 9));
    EXPECT_NEAR(slider->value(), 0.5f, 0.001f);

    slider->set_alpha(0);
    tap({90, 0});
    EXPECT_EQ(releases, 2);
}

}  // namespace
}  // namespace client
