// The inline markup of all labels, and `TextMarkup`: what its tags have switched on so far.
//
//     [RRGGBB] [RRGGBBAA] … [-]     a colour, times the label's    [AA]    the alpha from here on
//     [b] [i] [u] [s] … [/b] …      bold, italic, underlined, struck through
//     [c] … [/c]                    colours as they are, without the label's
//     [sub] [sup] … [/sub] [/sup]   small, below or above           [url=target] … [/url]   a link
//
// Whatever else stands in brackets is text.
#pragma once

#include <string_view>
#include <vector>

#include "engine/math.h"

namespace client {

struct TextMarkup {
    enum Sub { kOnLine, kBelow, kAbove };

    std::vector<engine::Color> colors;  // colours are pushed only onto one that is there
    bool premultiply = false;
    float alpha = 1;
    Sub sub = kOnLine;
    bool bold = false, italic = false, underline = false, strike = false, ignoreColor = false;

    // Applies the tag that begins at `index`, and gives its length; 0 when none begins there.
    std::size_t apply(std::u16string_view text, std::size_t index);
};

}  // namespace client
