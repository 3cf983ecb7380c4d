#include "ui/toolkit/controls/tweens/tween_color_letters.h"

#include "engine/application/time.h"
#include "engine/color.h"
#include "engine/object/describe.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

void TweenColorLetters::enable() {
    quads_.attach(object(), [this](UIGeometry& geometry) { tint_letters(geometry); });
}

void TweenColorLetters::tint_letters(UIGeometry& geometry) {
    if (color.size() < 2 || !(duration > 0)) return;
    const double now = engine::Time::real();
    if (quads_.arrange(geometry, animationOrder)) began_ = now;
    const int count = static_cast<int>(color.size());
    quads_.each(geometry, [&](std::size_t turn, auto, auto colors) {
        const double rounds = (now - began_) / duration - double(turn) / double(quads_.count());
        const auto share = static_cast<float>(rounds - std::floor(rounds));
        const auto next = std::size_t(
            std::clamp(WDGTMath::RoundToInt(float(count) * share + 0.5f), 1, count - 1));
        const Color32 tint = engine::to_color32(engine::mix(color[next - 1], color[next], share));
        for (Color32& corner : colors) corner = {tint.r, tint.g, tint.b, corner.a};
    });
}

TweenColorLetters* TweenColorLetters::BeginColorTween(SceneObject* object, float duration,
                                                      AnimationLetterOrder order,
                                                      std::vector<Color> colors) {
    auto* const tween =
        object ? WDGTTools::AddMissingComponent<TweenColorLetters>(*object) : nullptr;
    if (!tween) return nullptr;
    tween->set_enabled(true);
    tween->animationOrder = order;
    tween->color = std::move(colors);
    tween->duration = duration;
    tween->quads_.forget();
    return tween;
}

void TweenColorLetters::describe(engine::Describe<TweenColorLetters>& c) {
    c.base<Component>()
        .stored<&TweenColorLetters::animationOrder>("animationOrder")
        .stored<&TweenColorLetters::duration>("duration")
        .stored<&TweenColorLetters::overlap>("overlap")
        .stored<&TweenColorLetters::color>("color")
        .function<&TweenColorLetters::BeginColorTween>("BeginColorTween",
                                                       "object, duration, order, colors")
        .enumeration<AnimationLetterOrder>("AnimationLetterOrder",
                                           {{"Forward", AnimationLetterOrder::Forward},
                                            {"Reverse", AnimationLetterOrder::Reverse},
                                            {"Random", AnimationLetterOrder::Random}});
}

}  // namespace client
