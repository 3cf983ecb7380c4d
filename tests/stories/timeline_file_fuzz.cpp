// Reads damaged timelines, and plays what comes of them: with pauses and jumps.

#include <nlohmann/json.hpp>

#include "app/whole_client.h"
#include "engine/animation/animator.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/timeline/camera_track.h"
#include "engine/timeline/playable_director.h"
#include "engine/timeline/timeline_file.h"

using namespace engine;

namespace {

// Whatever a file refers to is a clip that moves its object.
struct AnyClip : References {
    void write(Json&, const AnyRef&) const override {}
    AnyRef read(const Json&, const ClassInfo&) const override {
        // One position track with two keys, at 0 and 1, and three values for each: from (0, 0, 0)
        // to (1, 2, 3).
        auto* const clip = make<AnimationClip>(
            ClipData{{{"", ClipTarget::Property::kPosition, {}, {0, 1}, {0, 0, 0, 1, 2, 3}}}});
        // Destroying merely marks the clip; it stays usable until Objects::end_frame(), so nobody
        // has to own it.
        destroy(clip);
        return clip;
    }
};

void play(TimelineAsset* timeline) {
    SceneObject* const root = SceneObject::create();
    destroy(root);
    root->add_component<Camera>();
    root->add_component<CameraBrain>();
    auto* const director = root->add_component<PlayableDirector>();
    for (const char* name : {"a", "b"}) {
        SceneObject* const part = SceneObject::create();
        part->transform().set_parent(&root->transform());
        part->add_component<VirtualCamera>();
        part->add_component<Animator>();
        director->set_reference(name, part);
    }
    director->set_reference("root", root);
    director->set_asset(timeline);
    // Goes forwards, back and to the very end: a duration of 10 gives 0, 3, 1, 7 and 10.
    for (const double share : {0.0, 0.3, 0.1, 0.7, 1.0}) {
        director->play();
        director->set_time(director->duration() * share);
        director->update();
        director->pause();
    }
}

}  // namespace

// Damaged input may end in one of the two exceptions caught below. Any other exception, or a
// crash, counts as a finding.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    client::add_all_classes();
    try {
        Json content = TimelineKind::read({bytes, size});
        TimelineAsset* const timeline = TimelineKind::make(content);
        // Marked before linking and playing, which may throw, so that the timeline goes away on
        // each path.
        destroy(timeline);
        TimelineKind::link(*timeline, content, AnyClip());
        play(timeline);
    } catch (const ContentError&) {
    } catch (const Json::exception&) {
    }
    // Also reached after an exception, so no input leaves objects behind for the next.
    Objects::end_frame();
    return 0;
}
