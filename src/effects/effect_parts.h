// `EffectParts`: what has to be driven of an effect's object: particles, animations, trails, lines.
//
//     parts.gather(*object);
//     parts.play(false, loops);
//     parts.scale_particles(2);
//
// Parts that have ended meanwhile are left out.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "effects/model/effect_lines.h"
#include "engine/graphics/particles/particle_settings.h"
#include "engine/scene/transform.h"

namespace engine {
class Animation;
class Animator;
class Camera;
class ParticleSystem;
class Renderer;
class TrailRenderer;
}  // namespace engine

namespace client {

class EffectParts {
public:
    using Vector3 = engine::Vector3;

    EffectParts();
    ~EffectParts();

    // Systems and the camera count only on nodes that are switched on.
    void gather(engine::SceneObject& object);
    void clear();  // before the next object; keeps its memory

    int system_count() const { return static_cast<int>(mParticleSystem.size()); }
    bool animated() const { return !mAnimator.empty() || !mAnimation.empty(); }
    std::optional<float> life_time() const;  // none where only an animator knows, and it doesn't

    void play(bool restart, bool loop);
    void pause();
    void resume();
    bool paused() const;
    void set_emission(bool on);
    void set_speed(float speed);
    void scale_particles(float scale);  // against the sizes that their author gave them

    // Switches them instead of the object.
    void switch_on(bool on);
    bool switched_off() const { return switched_off_; }
    void show_animations(bool shown, bool by_parts);

    // Those below the object itself.
    void scale_nodes(Vector3 scale);
    void aim_particles(Vector3 at, Vector3 up = engine::kUp);
    bool put_children_on_layer(std::string_view name, int layer);  // false when there are none

    EffectLines lines;

private:
    template <typename T>
    using Refs = std::vector<engine::Ref<T>>;

    // A particle system, with the sizes that its author gave it.
    struct System {
        engine::Ref<engine::ParticleSystem> system;
        engine::Between<float> size;
        std::optional<engine::Between<engine::Vector2>> size_per_axis;
    };

    void gather_below(const engine::SceneObject& node, bool on);
    template <typename Visit>
    void each_system(Visit visit) const;

    engine::Ref<engine::SceneObject> object_;
    std::vector<System> mParticleSystem;
    Refs<engine::Animator> mAnimator;
    Refs<engine::Animation> mAnimation;
    Refs<engine::Renderer> mRender;
    Refs<engine::TrailRenderer> mTrailRender;
    engine::Ref<engine::Camera> mCamera;
    bool switched_off_ = false;
};

}  // namespace client
