// `RichBudget`: what one rich label may spend on a layout, whatever its markup asks for: 2,000
// widgets and 16,000 quads. Tiles and the copies of an outline are quads, and so is each frame and
// each colour of an animation, since every widget keeps its own list of them.
//
// Nothing more is granted after the first refusal.
#pragma once

#include "ui/framework/richtext/rich_lines.h"

namespace client {

class RichBudget {
public:
    // As much of the text as is granted, with its background; perhaps nothing.
    RichText take_text(const UIRichNode& node, RichText text);
    bool take_image(const UIRichNode& node, RichDocument& document);

    bool spent() const { return spent_; }

private:
    bool take(int widgets, double quads);

    int widgets_ = 2000;
    double quads_ = 16000;
    bool spent_ = false;
};

}  // namespace client
