/*
 * Mixes a colour from two separate key lists and describes gradients to content and scripts.
 * `evaluate` starts from opaque white and replaces red, green and blue, then alpha, each only if
 * its list has keys, since `around` needs at least one.
 */
#include "engine/animation/gradient.h"

#include "engine/color.h"
#include "engine/object/describe.h"

namespace engine {

Color Gradient::evaluate(float time) const {
    Color color{1, 1, 1, 1};
    if (!color_keys().empty()) {
        const auto [a, b, t] = colors_.around(time);
        color = mix(a.color, b.color, t);
        // Drops the alpha that was mixed in from the colour keys, so it stays 1 unless alpha keys
        // follow.
        color.a = 1;
    }
    if (!alpha_keys().empty()) {
        const auto [a, b, t] = alphas_.around(time);
        // With alpha 1 at time 0 and 0 at time 2, time 0.5 gives a share of 0.25 and an alpha of
        // 0.75.
        color.a = std::lerp(a.alpha, b.alpha, t);
    }
    return color;
}

void ColorKey::describe(Describe<ColorKey>& c) {
    c.stored<&ColorKey::color>("color")
        .stored<&ColorKey::time>("time")
        .function<[](Color color, float time) {
            return ColorKey{color, time};
        }>("New", "color, time")
        .property<&ColorKey::color>("color")
        .property<&ColorKey::time>("time");
}

void AlphaKey::describe(Describe<AlphaKey>& c) {
    c.stored<&AlphaKey::alpha>("alpha")
        .stored<&AlphaKey::time>("time")
        .function<[](float alpha, float time) {
            return AlphaKey{alpha, time};
        }>("New", "alpha, time")
        .property<&AlphaKey::alpha>("alpha")
        .property<&AlphaKey::time>("time");
}

void Gradient::describe(Describe<Gradient>& c) {
    c.stored<&Gradient::colors_>("colorKeys")
        .stored<&Gradient::alphas_>("alphaKeys")
        .constructor<>()
        .function<&Gradient::evaluate>("Evaluate", "time")
        .function<[](Gradient& gradient, std::vector<ColorKey> colors,
                     std::vector<AlphaKey> alphas) {
            // Replaces both lists at once; building the new gradient puts the keys in order of
            // time.
            gradient = {std::move(colors), std::move(alphas)};
        }>("SetKeys", "colors, alphas")
        .property<&Gradient::color_keys, &Gradient::set_color_keys>("colorKeys")
        .property<&Gradient::alpha_keys, &Gradient::set_alpha_keys>("alphaKeys");
}

}  // namespace engine
