/*
 * Finds the two neighbouring colours around the bar's value, mixes them, and sets the sprite only
 * when the result differs from the last one.
 */
#include "ui/toolkit/controls/display/ui_slider_colors.h"

#include "engine/color.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/bars/ui_progress_bar.h"
#include "ui/toolkit/controls/tweens/tween_targets.h"
#include "ui/toolkit/sprites/ui_sprite.h"

namespace client {

void UISliderColors::late_update() {
    UIProgressBar* const bar = kept_component(mBar, *this);
    if (!bar || !sprite || colors.empty()) return;
    const std::size_t last = colors.size() - 1;
    // With three colours, 0.75 gives place 1.5, halfway between the second and third. At 1 both
    // neighbours are the last colour.
    const float place = engine::clamp01(bar->value()) * float(last);
    const std::size_t before = std::min(std::size_t(place), last);
    const Color color =
        engine::mix(colors[before], colors[std::min(before + 1, last)], place - float(before));
    if (std::exchange(written_, color) != color) sprite->set_color(color);
}

void UISliderColors::describe(engine::Describe<UISliderColors>& c) {
    c.base<Component>().stored<&UISliderColors::sprite>("sprite").stored<&UISliderColors::colors>(
        "colors");
}

}  // namespace client
