// Reads damaged clips and controllers, and plays what comes of them. The first byte says which: "j"
// a clip as JSON, "g" one as glTF, "c" a controller.

#include <nlohmann/json.hpp>

#include "engine/animation/animator.h"
#include "engine/animation/classes.h"
#include "engine/content/asset_kind.h"
#include "engine/scene/scene_object.h"

using namespace engine;

namespace {

// Whatever a file refers to is this clip.
struct OneClip : References {
    explicit OneClip(AnimationClip* clip) : clip(clip) {}
    void write(Json&, const AnyRef&) const override {}
    AnyRef read(const Json& in, const ClassInfo&) const override {
        // The class asked for is ignored, so a reference that expects something else gets a clip
        // as well.
        return in.is_null() ? nullptr : clip;
    }
    AnimationClip* clip;
};

Asset* load(std::string_view name, std::span<const std::uint8_t> file) {
    auto* const clip = make<AnimationClip>(
        ClipData{{{"hip", ClipTarget::Property::kScale, {}, {0, 1}, {1, 1, 1, 2, 2, 2}}}});
    // Destroyed at once but used further on: the object lasts until `Objects::end_frame`. Done
    // this early, it is also cleaned up when reading the file throws.
    destroy(clip);
    const AssetKind& kind = AssetKinds::of_file(name);
    const std::shared_ptr<void> data = kind.read(file);
    Asset* const asset = kind.make(data.get());
    destroy(asset);
    // Not every kind has references to resolve.
    if (kind.link) kind.link(*asset, data.get(), OneClip(clip));
    return asset;
}

void play(Asset* asset) {
    auto* controller = as<AnimatorController>(asset);
    if (auto* clip = as<AnimationClip>(asset)) {
        // A clip cannot be played alone, so it is wrapped in a controller with two states.
        controller = make<AnimatorController>(
            std::vector<AnimatorController::Layer>{{{{"a", clip, true}, {"b", clip, false}}}});
        destroy(controller);
    }
    SceneObject* const figure = SceneObject::create();
    destroy(figure);
    // Named like the track's target in `load`, so that the clip has something to move.
    SceneObject::create("hip")->transform().set_parent(&figure->transform());
    auto* const animator = figure->add_component<Animator>();
    animator->set_controller(controller);
    for (const char* state : {"a", "b", "", "a"}) {
        animator->cross_fade(state, 0.5f);
        // The step is shorter than the fade, so the next `cross_fade` comes while the last one is
        // still under way.
        animator->step(0.3f);
        animator->state();
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    // A static's initializer runs once per process, however many inputs follow.
    [[maybe_unused]] static const bool added = (add_animation_classes(), true);
    if (size == 0) return 0;
    // Any other first byte also means a clip as JSON.
    const char* const name = bytes[0] == 'g'   ? ".clip.glb"
                             : bytes[0] == 'c' ? ".controller.json"
                                               : ".clip.json";
    try {
        play(load(name, {bytes + 1, size - 1}));
    } catch (const ContentError&) {
    } catch (const Json::exception&) {
    }
    // Runs after a failed read too, so that objects don't pile up from one input to the next.
    Objects::end_frame();
    return 0;
}
