// Many tweens that end in the same frame.
#include "bench/ratio.h"
#include "engine/application/time.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/tweens/tween_scale.h"

namespace client {
namespace {

const bench::Group ending([] {
    double clock = 0;
    engine::Time::set_clock([&clock] { return clock; });
    std::vector<TweenScale*> tweens;
    for (int i = 0; i < 3000; ++i) {
        tweens.push_back(TweenScale::Begin(SceneObject::create(), 0.01f, Vector3(2)));
        // Switched off at once, so that a frame runs only the tweens that end_together starts.
        tweens.back()->set_enabled(false);
    }
    const auto end_together = [&](std::size_t first, std::size_t count) {
        for (std::size_t i = first; i < first + count; ++i) tweens[i]->PlayForward();
        // The step of 0.02 s is longer than the tweens' 0.01 s, so all that were started end in
        // this one frame.
        clock += 0.02;
        engine::Frame::run();
        UITweener::UpdateTweener();
    };
    bench::ratio(
        "3,000 tweens end in one frame, against ten times 300", 2, [&] { end_together(0, 3000); },
        [&] {
            // The ranges 0 to 299, 300 to 599 and so on cover the same 3,000 tweens.
            for (std::size_t i = 0; i < 10; ++i) end_together(300 * i, 300);
        });
    engine::Time::set_clock({});
});

}  // namespace
}  // namespace client
