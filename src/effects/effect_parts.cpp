/*
 * Collects the parts of an effect's object into typed lists, then plays, pauses, scales, hides and
 * times them together. `gather` walks the node tree and fills the lists; the other methods run
 * over those lists and skip entries whose part has ended. `gather` only appends, so `clear` has to
 * come before the next object. The stored start sizes and `object_` are the state that later calls
 * measure against.
 */
#include "effects/effect_parts.h"

#include <algorithm>
#include <ranges>

#include "core/util/util.h"
#include "engine/animation/animation.h"
#include "engine/animation/animator.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/particles/particle_system.h"
#include "engine/graphics/particles/trail_renderer.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::ParticleSystem;
using engine::SceneObject;

// Goes by index and reads the size anew each round, so a visit that changes the vector leaves no
// dangling iterator.
template <typename T, typename Visit>
void each(const std::vector<engine::Ref<T>>& parts, Visit visit) {
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (parts[i]) visit(*parts[i]);
    }
}

// An upper estimate: the last burst and the emitting time are added up, not compared. With delay
// 0.5, lifetime 2, last burst at 1 and duration 3, a system that emits without looping gives 6.5;
// a looping one gives 3.5, as its duration doesn't count.
float life_time_of(const ParticleSystem& system) {
    float last_burst = 0;
    for (const engine::ParticleBurst& burst : system.bursts) {
        last_burst = std::max(last_burst, burst.time);
    }
    const float emitting = !system.loop && system.rate >= 0.01f ? system.duration : 0;
    return system.start_delay.upper() + system.start_lifetime.upper() + last_burst + emitting;
}

}  // namespace

EffectParts::EffectParts() = default;
EffectParts::~EffectParts() = default;

// Goes from the last gathered system to the first. It holds iterators, so a visit must not change
// `mParticleSystem`.
template <typename Visit>
void EffectParts::each_system(Visit visit) const {
    for (const System& entry : mParticleSystem | std::views::reverse) {
        if (entry.system) visit(*entry.system);
    }
}

// ---- Finding them ----

void EffectParts::gather(SceneObject& object) {
    object_ = &object;
    // The object itself counts as switched on, whatever its own state; only nodes below can turn
    // `on` off.
    gather_below(object, true);
}

void EffectParts::gather_below(const SceneObject& node, bool on) {
    for (engine::Component* const part : node.all_components() | std::views::drop(1)) {
        lines.notice(*part, on);
        if (auto* const renderer = engine::as<engine::Renderer>(part)) {
            mRender.emplace_back(renderer);
            // A trail is a renderer too and lands in both lists: `switch_on` reaches it through
            // `mRender`, `play` clears it through `mTrailRender`.
            if (auto* const trail = engine::as<engine::TrailRenderer>(part)) {
                mTrailRender.emplace_back(trail);
            }
        } else if (auto* const s = engine::as<ParticleSystem>(part)) {
            // Only systems and the camera depend on `on`. Renderers, animators and animations of
            // switched-off nodes are still collected.
            if (!on) continue;
            mParticleSystem.push_back({s, s->start_size, s->start_size_per_axis});
        } else if (auto* const animator = engine::as<engine::Animator>(part)) {
            mAnimator.emplace_back(animator);
        } else if (auto* const animation = engine::as<engine::Animation>(part)) {
            mAnimation.emplace_back(animation);
        } else if (on && !mCamera) {
            // `as` gives null for other kinds of component, so this is tried until the first
            // camera turns up; later ones are ignored.
            mCamera = engine::as<engine::Camera>(part);
        }
    }
    for (const engine::Transform* child : node.transform().children()) {
        // One switched-off node switches off its whole subtree, even where the nodes below it are
        // active themselves.
        gather_below(child->object(), on && child->object().active_self());
    }
}

void EffectParts::clear() {
    object_ = nullptr;
    mParticleSystem.clear();
    mAnimator.clear();
    mAnimation.clear();
    mRender.clear();
    mTrailRender.clear();
    mCamera = nullptr;
    lines.clear();
    // Otherwise the next object would be reported as switched off before anybody had done so.
    switched_off_ = false;
}

// ---- Playing ----

std::optional<float> EffectParts::life_time() const {
    float longest = 0;
    each_system(
        [&](const ParticleSystem& system) { longest = std::max(longest, life_time_of(system)); });
    each(mAnimation, [&](const engine::Animation& animation) {
        if (animation.clip()) longest = std::max(longest, animation.clip()->length());
    });
    // Animators count only where there are no systems and no animations. Systems of 2.5 and a clip
    // of 4 give 4, whatever an animator says; with no parts at all the result is 0.
    if (!mParticleSystem.empty() || !mAnimation.empty() || mAnimator.empty()) return longest;
    const engine::Animator* const first = mAnimator.front().get();
    return first && first->controller() ? std::optional(first->state().length) : std::nullopt;
}

void EffectParts::play(bool restart, bool loop) {
    each(mAnimation, [&](engine::Animation& animation) {
        if (restart) animation.stop();
        animation.play();
    });
    each(mAnimator, [](engine::Animator& animator) { animator.play(""); });
    each_system([&](ParticleSystem& system) {
        if (restart) system.clear(false);
        system.play(false);
        // Can only turn looping on: with `loop` false, a system that loops already keeps doing so.
        system.loop |= loop;
    });
    each(mTrailRender, [](engine::TrailRenderer& trail) { trail.clear(); });
}

void EffectParts::pause() {
    each_system([](ParticleSystem& system) { system.pause(false); });
}

void EffectParts::resume() {
    each_system([](ParticleSystem& system) { system.play(false); });
}

// True as soon as one system is paused. An effect without systems is never paused, even after
// `pause`, which leaves animations running.
bool EffectParts::paused() const {
    return std::ranges::any_of(mParticleSystem, [](const System& entry) {
        return entry.system && entry.system->paused();
    });
}

void EffectParts::set_emission(bool on) {
    each_system([on](ParticleSystem& system) { system.emission = on; });
}

void EffectParts::set_speed(float speed) {
    const auto set_speed = [speed](engine::ClipPlayer& player) { player.set_speed(speed); };
    each(mAnimator, set_speed);
    each(mAnimation, set_speed);
    each_system([speed](ParticleSystem& system) { system.playback_speed = speed; });
}

// Starts from the gathered sizes, not the current ones, so calls don't build up: 2 and then 3
// turns a size of 1 to 2 into 3 to 6, not 6 to 12.
void EffectParts::scale_particles(float scale) {
    for (const auto& [system, size, per_axis] : mParticleSystem) {
        if (!system) continue;
        system->start_size = {size.from * scale, size.to * scale};
        if (per_axis)
            system->start_size_per_axis.emplace(per_axis->from * scale, per_axis->to * scale);
    }
}

// ---- Showing and hiding ----

void EffectParts::switch_on(bool on) {
    switched_off_ = !on;
    if (mCamera) mCamera->set_enabled(on);
    each_system([on](ParticleSystem& system) {
        if (on) {
            system.play(false);
        } else {
            system.stop(false);
            // Stopping alone would leave the particles that are already out.
            system.clear(false);
        }
        system.emission = on;
    });
    // Animations are left out here; `show_animations` handles them.
    const auto set_enabled = [on](engine::Component& part) { part.set_enabled(on); };
    each(mAnimator, set_enabled);
    each(mRender, set_enabled);
    lines.set_enabled(on);
}

// Hiding by parts stops an animation but leaves it enabled, so showing by parts has to play it
// again. Otherwise hiding also disables it, and showing only enables it.
void EffectParts::show_animations(bool shown, bool by_parts) {
    each(mAnimation, [&](engine::Animation& animation) {
        if (shown || !by_parts) animation.set_enabled(shown);
        if (!shown) animation.stop();
        if (shown && by_parts && animation.active()) animation.play();
    });
}

// ---- Changing its nodes ----

void EffectParts::scale_nodes(Vector3 scale) {
    if (!object_) return;
    for (engine::Transform* node : object_->components_in_children<engine::Transform>()) {
        if (&node->object() != object_.get()) node->scale_by(scale);
    }
}

void EffectParts::aim_particles(Vector3 at, Vector3 up) {
    each_system([&](ParticleSystem& system) {
        if (&system.object() != object_.get()) system.transform().look_at(at, up);
    });
}

// Looks at direct children only, and changes all that bear the name, not just the first.
bool EffectParts::put_children_on_layer(std::string_view name, int layer) {
    bool any = false;
    if (!object_) return any;
    for (const engine::Transform* child : object_->transform().children()) {
        if (child->name() != name) continue;
        child->object().set_layer(layer);
        any = true;
    }
    return any;
}

}  // namespace client
