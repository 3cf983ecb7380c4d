#include "ui/toolkit/controls/tweens/tween_letters.h"

#include "engine/color.h"
#include "engine/object/describe.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_geometry.h"

namespace client {
namespace {

float random_between(float low, float high) {
    constexpr int kSteps = 1 << 16;
    return glm::mix(low, high, float(WDGTTools::RandomRange(0, kSteps)) / kSteps);
}

}  // namespace

void TweenLetters::enable() {
    UITweener::enable();
    quads_.attach(object(), [this](UIGeometry& geometry) { move_letters(geometry); });
}

void TweenLetters::disable() {
    quads_.detach();
    UITweener::disable();
}

void TweenLetters::plan() {
    const AnimationProperties& wanted = animationProp;
    const float apart = 1 - wanted.overlap;
    const float length = 1 / (apart * float(quads_.count()) + wanted.overlap);
    letters_.clear();
    for (std::size_t turn = 0; turn < quads_.count(); ++turn) {
        Letter letter{float(turn) * apart * length, length,
                      wanted.offsetRange * Vector2(random_between(-1, 1), random_between(-1, 1))};
        if (wanted.randomDurations) {
            letter.start = random_between(0, wanted.randomness.x);
            letter.length = random_between(wanted.randomness.y, 1) - letter.start;
        }
        letters_.push_back(letter);
    }
}

void TweenLetters::move_letters(UIGeometry& geometry) {
    const AnimationProperties& from = animationProp;
    if (quads_.arrange(geometry, from.animationOrder)) plan();
    const Quaternion turned = engine::from_euler(from.rot);
    quads_.each(geometry, [&](std::size_t turn, auto corners, auto colors) {
        const Letter& letter = letters_[turn];
        const bool takes_time = duration > 0 && letter.length > 0;
        const float done =
            eased(takes_time ? engine::clamp01((tweenFactor() - letter.start) / letter.length) : 1);
        const Vector3 middle = (corners[0] + corners[1] + corners[2] + corners[3]) / 4.0f;
        const Vector3 place = middle + (from.pos + Vector3(letter.offset, 0)) * (1 - done);
        const Quaternion rotation = glm::slerp(turned, engine::kNoRotation, done);
        const Vector3 scale = glm::mix(from.scale, Vector3(1), done);
        for (Vector3& corner : corners) corner = place + rotation * ((corner - middle) * scale);
        const float alpha = engine::clamp01(glm::mix(from.alpha, 1.0f, done));
        for (Color32& color : colors) color.a = engine::to_byte(alpha * float(color.a) / 255);
    });
}

TweenLetters* TweenLetters::BeginTween(SceneObject* object, float duration, TweenType method,
                                       Style style, const AnimationProperties& properties) {
    auto* const tween = object ? WDGTTools::AddMissingComponent<TweenLetters>(*object) : nullptr;
    if (!tween) return nullptr;
    tween->animationProp = properties;
    tween->method = method;
    tween->style = style;
    tween->duration = duration;
    tween->quads_.forget();
    tween->PlayForward();  // first, or one that was on its way back would begin at its end
    tween->ResetToBeginning();
    return tween;
}

void TweenLetters::AnimationProperties::describe(engine::Describe<AnimationProperties>& c) {
    c.constructor<>()
        .stored<&AnimationProperties::animationOrder>("animationOrder")
        .stored<&AnimationProperties::overlap>("overlap")
        .stored<&AnimationProperties::randomDurations>("randomDurations")
        .stored<&AnimationProperties::randomness>("randomness")
        .stored<&AnimationProperties::offsetRange>("offsetRange")
        .stored<&AnimationProperties::pos>("pos")
        .stored<&AnimationProperties::rot>("rot")
        .stored<&AnimationProperties::scale>("scale")
        .stored<&AnimationProperties::alpha>("alpha")
        .property<&AnimationProperties::animationOrder>("animationOrder")
        .property<&AnimationProperties::overlap>("overlap")
        .property<&AnimationProperties::randomDurations>("randomDurations")
        .property<&AnimationProperties::randomness>("randomness")
        .property<&AnimationProperties::offsetRange>("offsetRange")
        .property<&AnimationProperties::pos>("pos")
        .property<&AnimationProperties::rot>("rot")
        .property<&AnimationProperties::scale>("scale")
        .property<&AnimationProperties::alpha>("alpha");
}

void TweenLetters::describe(engine::Describe<TweenLetters>& c) {
    c.base<UITweener>()
        .nested<AnimationProperties>()
        .stored<&TweenLetters::animationProp>("animationProp")
        .property<&TweenLetters::animationProp>("animationProp")
        .enumeration<AnimationLetterOrder>("AnimationLetterOrder",
                                           {{"Forward", AnimationLetterOrder::Forward},
                                            {"Reverse", AnimationLetterOrder::Reverse},
                                            {"Random", AnimationLetterOrder::Random}})
        .function<[](SceneObject* object, float duration, TweenType method, Style style,
                     AnimationLetterOrder order, float overlap, bool randomDurations,
                     Vector2 randomness, Vector2 offsetRange, Vector3 pos, Vector3 rot,
                     Vector3 scale, float alpha) {
            return BeginTween(
                object, duration, method, style,
                {order, overlap, randomDurations, randomness, offsetRange, pos, rot, scale, alpha});
        }>("BeginTween",
           "object, duration, method, style, order, overlap, randomDurations, randomness, "
           "offsetRange, pos, rot, scale, alpha");
}

}  // namespace client
