// A small figure and clips that move it along x, so that every pose can be told in numbers.
#pragma once

#include "engine/animation/animation.h"
#include "engine/animation/animator.h"
#include "engine/content/bundle.h"
#include "engine/scene/scene_object.h"
#include "tests/support/client_fixture.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace engine {

// "walk" takes the hip from 0 to 8 in a second, "jump" from 10 to 30 in two, "wave" the arm from 0
// to 4 in one.
inline tools::BundleFiles animation_set() {
    // Builds a track with two keys, at 0 and at `seconds`. Only x differs between them; y and z
    // stay 0.
    const auto clip = [](std::string path, int seconds, int from, int to) {
        return R"({"tracks": [{"path": ")" + path + R"(", "property": "position", "times": [0, )" +
               std::to_string(seconds) + R"(], "values": [)" + std::to_string(from) + ", 0, 0, " +
               std::to_string(to) + ", 0, 0]}]}";
    };
    // Assets are loaded by the name before the first dot, such as "walk". Only that state loops.
    // The second layer starts with a state without a clip, has a "jump" of its own, and plays the
    // wave clip under the name "greet". The "late" state's clip is an empty object without tracks.
    return {{"walk.clip.json", clip("hip", 1, 0, 8)},
            {"jump.clip.json", clip("hip", 2, 10, 30)},
            {"wave.clip.json", clip("hip/arm", 1, 0, 4)},
            {"late_tmp.clip.json", "{}"},
            {"set.controller.json", R"({"layers": [
                {"states": [{"name": "walk", "clip": {"asset": "walk"}, "loop": true},
                            {"name": "jump", "clip": {"asset": "jump"}},
                            {"name": "wave", "clip": {"asset": "wave"}},
                            {"name": "late", "clip": {"asset": "late_tmp"}}]},
                {"states": [{"name": "null"}, {"name": "jump", "clip": {"asset": "jump"}},
                            {"name": "greet", "clip": {"asset": "wave"}}]}]})"}};
}

// Gives each test an opened bundle and a figure whose hip carries an arm. A test adds an animator,
// plays states and compares `pose` with `Shows`.
class AnimationTest : public client::ClientTest {
protected:
    AnimationTest() {
        frame(0);
        // Both start below zero, where none of the clips goes, so a part that no clip has touched
        // can be told from one at its first key.
        hip.set_local_position({-1, 0, 0});
        arm.set_local_position({-2, 0, 0});
    }

    static Transform& child(Transform& parent, std::string_view name) {
        Transform& made = SceneObject::create(name)->transform();
        made.set_parent(&parent, false);
        return made;
    }
    static Bundle* open(const tools::BundleFiles& files) {
        return Bundle::open(tools::pack_bundle(files));
    }
    AnimationClip* clip(std::string_view name) const { return set->load<AnimationClip>(name); }
    AnimatorController* controller() const { return set->load<AnimatorController>("set"); }
    Animator* add_animator() const {
        auto* animator = figure->add_component<Animator>();
        animator->set_controller(controller());
        return animator;
    }
    // Both values are local, so the hip's movement does not show in the arm's. Before anything
    // plays they are (-1, -2).
    Vector2 pose() const { return {hip.local_position().x, arm.local_position().x}; }

    // The order of these members matters: they are initialized from top to bottom, the hip needs
    // the figure, and the arm needs the hip.
    Bundle* set = open(animation_set());
    SceneObject* figure = SceneObject::create("figure");
    Transform& hip = child(figure->transform(), "hip");
    Transform& arm = child(hip, "arm");
};

MATCHER_P2(Shows, hip, arm, "") {
    *result_listener << arg.x << ", " << arg.y;
    // Allows for rounding in the blended floats. A NaN fails both comparisons and so never
    // matches.
    return std::abs(arg.x - hip) < 1e-4 && std::abs(arg.y - arm) < 1e-4;
}

}  // namespace engine
