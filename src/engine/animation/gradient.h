// `Gradient`: a colour that changes with time, in straight lines from key to key. Red, green and
// blue have one list of keys and alpha another.
//
//     const Gradient dusk({{kOrange, 0}, {kNavy, 1}}, {});
//     sky->set("_Color", dusk.evaluate(share_of_day));
//
// Before the first key and after the last, their values hold; without keys the colour is white and
// the alpha 1. A gradient is a value, as a curve is. Content stores it as
// {"colorKeys": [{"color": [1, 0, 0, 1], "time": 0}], "alphaKeys": [{"alpha": 1, "time": 0}]}.
#pragma once

#include "engine/animation/keys.h"

namespace engine {

template <typename T>
class Describe;

struct ColorKey {
    Color color;  // its alpha doesn't count
    float time = 0;

    static void describe(Describe<ColorKey>& c);
};

struct AlphaKey {
    float alpha = 1;
    float time = 0;

    static void describe(Describe<AlphaKey>& c);
};

class Gradient {
public:
    Gradient() = default;
    Gradient(std::vector<ColorKey> colors, std::vector<AlphaKey> alphas)
        : colors_(std::move(colors)), alphas_(std::move(alphas)) {}

    Color evaluate(float time) const;

    // In order of time.
    const std::vector<ColorKey>& color_keys() const { return colors_.all(); }
    const std::vector<AlphaKey>& alpha_keys() const { return alphas_.all(); }
    void set_color_keys(std::vector<ColorKey> keys) { colors_ = std::move(keys); }
    void set_alpha_keys(std::vector<AlphaKey> keys) { alphas_ = std::move(keys); }

    static void describe(Describe<Gradient>& c);

private:
    Keys<ColorKey> colors_;
    Keys<AlphaKey> alphas_;
};

}  // namespace engine
