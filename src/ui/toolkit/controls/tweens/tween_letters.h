// `TweenLetters`: brings the letters of its object's label to their places one after the other,
// each from an offset, a turn, a scale and an alpha. The label is filled anew with every step.
#pragma once

#include "ui/toolkit/controls/tweens/letter_quads.h"
#include "ui/toolkit/controls/tweens/ui_tweener.h"

namespace client {

class TweenLetters : public UITweener {
public:
    using AnimationLetterOrder = LetterQuads::Order;

    struct AnimationProperties {
        AnimationLetterOrder animationOrder = AnimationLetterOrder::Random;
        float overlap = 0.5f;  // 0: one after the other, 1: all at once
        // In its place: each begins before the share `randomness.x` of the time, and ends after
        // `y`.
        bool randomDurations = false;
        Vector2 randomness{0.25f, 0.75f};

        // How a letter begins. Each is off from `pos` by up to `offsetRange`, at random.
        Vector2 offsetRange{0};
        Vector3 pos{0}, rot{0}, scale{1};
        float alpha = 1;

        static void describe(engine::Describe<AnimationProperties>& c);
    };

    AnimationProperties animationProp;

    // Null without an object.
    static TweenLetters* BeginTween(SceneObject* object, float duration, TweenType method,
                                    Style style, const AnimationProperties& properties);

    void enable() override;
    void disable() override;

    static void describe(engine::Describe<TweenLetters>& c);

private:
    struct Letter {
        float start, length;  // as shares of the duration
        Vector2 offset;
    };

    void OnUpdate(float, bool) override { quads_.refill(); }
    void plan();
    void move_letters(UIGeometry& geometry);

    LetterQuads quads_;
    std::vector<Letter> letters_;  // by turn
};

}  // namespace client
