// `TweenColorLetters`: runs colours through the letters of its object's label, round after round by
// the real clock, for as long as it is enabled. It leaves the label alone while it has fewer than
// two colours, or no duration. The label is filled anew in every frame.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/controls/tweens/letter_quads.h"

namespace client {

class TweenColorLetters : public engine::Component {
public:
    using AnimationLetterOrder = LetterQuads::Order;

    AnimationLetterOrder animationOrder = AnimationLetterOrder::Random;
    float duration = 1;    // of a round, in seconds
    float overlap = 0.5f;  // only stored
    std::vector<Color> color;

    // Null without an object.
    static TweenColorLetters* BeginColorTween(SceneObject* object, float duration,
                                              AnimationLetterOrder order,
                                              std::vector<Color> colors);

    void enable() override;
    void update() override { quads_.refill(); }
    void disable() override { quads_.detach(); }

    static void describe(engine::Describe<TweenColorLetters>& c);

private:
    void tint_letters(UIGeometry& geometry);

    LetterQuads quads_;
    double began_ = 0;  // the first letter's first round
};

}  // namespace client
