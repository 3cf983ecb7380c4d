#include "effects/particle_instance.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "effects/manager/fx_manager.h"
#include "effects/model/chain_lighting_fx.h"
#include "effects/model/draw_bezier_line.h"
#include "engine/animation/animation.h"
#include "engine/animation/animator.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/particles/particle_system.h"
#include "engine/graphics/particles/trail_renderer.h"
#include "engine/scene/scene_object.h"
#include "render/effects/distortions/mask_screen_distortion_effect.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using engine::ParticleSystem;
using engine::SceneObject;

int hashIndex = 0;
const engine::Reset reset{hashIndex};

template <typename T, typename Visit>
void each(const std::vector<engine::Ref<T>>& parts, Visit visit) {
    for (std::size_t i = 0; i < parts.size(); ++i) {
        if (parts[i]) visit(*parts[i]);
    }
}

void hide_details(SceneObject& go, std::initializer_list<std::string_view> endings) {
    for (const engine::Transform* node : go.components_in_children<engine::Transform>()) {
        for (const std::string_view ending : endings) {
            if (node->name().ends_with(ending)) node->object().set_active(false);
        }
    }
}

float life_time_of(const ParticleSystem& system) {
    float last_burst = 0;
    for (const engine::ParticleBurst& burst : system.bursts) {
        last_burst = std::max(last_burst, burst.time);
    }
    const float emitting = !system.loop && system.rate >= 0.01f ? system.duration : 0;
    return system.start_delay.upper() + system.start_lifetime.upper() + last_burst + emitting;
}

float scale_of_ui() {
    if (UIRoot::list().empty()) return 1;
    const UIRoot& root = *UIRoot::list().front();
    return static_cast<float>(root.transform().local_scale().x / (2.0 / root.manualHeight));
}

}  // namespace

ParticleInstance::ParticleInstance() = default;
ParticleInstance::~ParticleInstance() = default;

template <typename Visit>
void ParticleInstance::each_system(Visit visit) {
    for (const System& entry : parts_.mParticleSystem | std::views::reverse) {
        if (entry.system) visit(*entry.system);
    }
}

// ---- Its object ----

void ParticleInstance::begin(Request request, engine::LuaFunction sucCallBack) {
    use_.mObjectCanCache = !request.for_ui;
    use_.request = std::move(request);
    use_.mSucCallBack = std::move(sucCallBack);
    use_.mPsKey = ++hashIndex;
    use_.mLayer = CommonConst::EffectLayer;
}

void ParticleInstance::take(SceneObject& object, State state, bool reused) {
    use_.state = state;
    use_.mReuseFromPool = reused;
    Cast(&object, true);
}

SceneObject* ParticleInstance::LoadResourceComplete(SceneObject& object, bool reused) {
    use_.state = State::kReal;
    use_.mReuseFromPool = reused;
    put_on_layer(object, use_.mLayer);
    return ReplaceInstanceObject(&object);
}

void ParticleInstance::Cast(SceneObject* go, bool destroyOldObject) {
    Instance::Cast(go, destroyOldObject);
    parts_.clear();
    if (!go) return;
    use_.mOriginAngle = go->transform().local_euler_angles();
    if (IsUsingFakeObject()) return;

    if (!use_.mReuseFromPool) {
        if (GetHideAdvanceEffect() == FxHideStrategy::HideMiddleLevel) HideMiddelLevelEffect(*go);
        if (GetHideAdvanceEffect() == FxHideStrategy::HideHighLevel) HideHighLevelEffect(*go);
    }
    parts_.gather(*go, true);
    if (use_.request.for_ui) {
        use_.mOptimizeAnimationActive = false;
        MyFxSetActive(false);
    }
    if (use_.mScale != 1) {
        size_particles(use_.mScale);  // it was set during the load
    } else if (use_.request.fit_scale) {
        SetScale(scale_of_ui());
    }
}

SceneObject* ParticleInstance::UnCast() {
    parts_.clear();
    return Instance::UnCast();
}

void ParticleInstance::Parts::gather(const SceneObject& object, bool on) {
    for (engine::Component* const part : object.all_components() | std::views::drop(1)) {
        lines.notice(*part, on);
        if (auto* const renderer = engine::as<engine::Renderer>(part)) {
            mRender.emplace_back(renderer);
            if (auto* const trail = engine::as<engine::TrailRenderer>(part)) {
                mTrailRender.emplace_back(trail);
            }
        } else if (auto* const s = engine::as<ParticleSystem>(part)) {
            if (!on) continue;
            mParticleSystem.push_back(
                {s, s->start_size, s->start_size_per_axis, s->loop, s->emission});
        } else if (auto* const animator = engine::as<engine::Animator>(part)) {
            mAnimator.emplace_back(animator);
        } else if (auto* const animation = engine::as<engine::Animation>(part)) {
            mAnimation.emplace_back(animation);
        } else if (on && !mCamera) {
            mCamera = engine::as<engine::Camera>(part);
        }
    }
    for (const engine::Transform* child : object.transform().children()) {
        gather(child->object(), on && child->object().active_self());
    }
}

void ParticleInstance::Parts::clear() {
    mParticleSystem.clear();
    mAnimator.clear();
    mAnimation.clear();
    mRender.clear();
    mTrailRender.clear();
    mCamera = nullptr;
    lines.clear();
    nodes.clear();
    switched_off = false;
}

void ParticleInstance::DestroyOrCacheObject() {
    const auto alive = shared_from_this();
    use_.mOptimizeAnimationActive = false;
    Stop();
    undo_changes();
    FxManager::Instance().DestroyParticleInstance(*this);
}

void ParticleInstance::undo_changes() {
    if (parts_.switched_off) switch_parts(true);
    parts_.lines.undo();
    size_particles(1);
    for (const System& authored : parts_.mParticleSystem) {
        if (!authored.system) continue;
        authored.system->loop = authored.loop;
        authored.system->emission = authored.emission;
    }
    for (const Node& node : parts_.nodes) {
        if (!node.transform) continue;
        node.transform->set_local_scale(node.scale);
        node.transform->set_local_rotation(node.rotation);
    }
    // The distorting children too, also where they are switched off.
    if (!parts_.nodes.empty() && !Empty()) put_on_layer(*InstanceObject(), GetLayer());
}

void ParticleInstance::Reset() {
    Instance::Reset();
    parts_.clear();
    use_ = {};
}

// ---- Playing ----

float ParticleInstance::LifeTime() {
    float& longest = use_.mMaxLifeTime;
    if (longest >= 0) return longest;
    longest = 0;
    each_system(
        [&](const ParticleSystem& system) { longest = std::max(longest, life_time_of(system)); });
    each(parts_.mAnimation, [&](const engine::Animation& animation) {
        if (animation.clip()) longest = std::max(longest, animation.clip()->length());
    });
    if (parts_.mParticleSystem.empty() && parts_.mAnimation.empty() && !parts_.mAnimator.empty()) {
        const engine::Animator* const first = parts_.mAnimator.front().get();
        if (first && first->controller()) {
            longest = first->state().length;
        } else {
            VLog::LogWarning("Get Animator length failed !!! fx = {0}", PSName());
        }
    }
    if (use_.mPlaySpeed != 0) longest /= use_.mPlaySpeed;
    return longest;
}

void ParticleInstance::CallLuaSucCallBack() {
    if (use_.request.for_ui) use_.mIsHide = false;
    std::exchange(use_.mSucCallBack, {}).call();
}

void ParticleInstance::Play(bool restart) {
    if (Empty() || IsUsingFakeObject()) return;
    use_.mPlaying = true;
    TryUpdatePlaySpeed();
    MyFxSetActive(true);
    each(parts_.mAnimation, [&](engine::Animation& animation) {
        if (restart) animation.stop();
        animation.play();
    });
    each(parts_.mAnimator, [](engine::Animator& animator) { animator.play(""); });
    each_system([&](ParticleSystem& system) {
        if (restart) system.clear(false);
        system.play(false);
        system.loop |= use_.mFroceLoop;
    });
    each(parts_.mTrailRender, [](engine::TrailRenderer& trail) { trail.clear(); });
}

void ParticleInstance::Stop() {
    MyFxSetActive(false);
    use_.mPlaying = false;
}

void ParticleInstance::Pause() {
    each_system([](ParticleSystem& system) { system.pause(false); });
}

void ParticleInstance::Resume() {
    each_system([](ParticleSystem& system) { system.play(false); });
}

void ParticleInstance::EnableEmission(bool flag) {
    each_system([flag](ParticleSystem& system) { system.emission = flag; });
}

void ParticleInstance::SetPlaySpeed(float speed) {
    if (!(std::abs(use_.mPlaySpeed - speed) > 0)) return;
    use_.mPlaySpeed = speed;
    TryUpdatePlaySpeed();
}

void ParticleInstance::TryUpdatePlaySpeed() {
    if (!use_.mPlaying) return;
    const float speed = use_.mPlaySpeed;
    const auto set_speed = [speed](engine::ClipPlayer& player) { player.set_speed(speed); };
    each(parts_.mAnimator, set_speed);
    each(parts_.mAnimation, set_speed);
    each_system([speed](ParticleSystem& system) { system.playback_speed = speed; });
}

// ---- Showing and hiding ----

void ParticleInstance::MyFxSetActive(bool active) {
    if (Empty()) return;
    use_.mIsHide = !active;
    const bool animated = !parts_.mAnimator.empty() || !parts_.mAnimation.empty();
    const bool by_parts = use_.mOptimizeAnimationActive && animated;
    if (by_parts || (active && parts_.switched_off)) switch_parts(active);
    if (active || !by_parts) SetActive(active);  // it may have been hidden the other way
    each(parts_.mAnimation, [&](engine::Animation& animation) {
        if (active || !by_parts) animation.set_enabled(active);
        if (!active) animation.stop();
        if (active && by_parts && animation.active()) animation.play();
    });
}

void ParticleInstance::switch_parts(bool on) {
    parts_.switched_off = !on;
    if (parts_.mCamera) parts_.mCamera->set_enabled(on);
    each_system([on](ParticleSystem& system) {
        if (on) {
            system.play(false);
        } else {
            system.stop(false);
            system.clear(false);
        }
        system.emission = on;
    });
    const auto set_enabled = [on](engine::Component& part) { part.set_enabled(on); };
    each(parts_.mAnimator, set_enabled);
    each(parts_.mRender, set_enabled);
    parts_.lines.set_enabled(on);
}

void ParticleInstance::SetLayer(int layer) {
    use_.mLayer = layer;
    if (!Empty() && GetLayer() != layer) put_on_layer(*InstanceObject(), layer);
}

void ParticleInstance::put_on_layer(SceneObject& go, int layer) {
    if (layer != -1) Util::SetObjectAndChildrenLayer(&go, layer);
}

void ParticleInstance::HideHighLevelEffect(SceneObject& go) {
    hide_details(go, {FxManager::Instance().HighLevelEffectPostFixName});
}

void ParticleInstance::HideMiddelLevelEffect(SceneObject& go) {
    const FxManager& names = FxManager::Instance();
    hide_details(go, {names.HighLevelEffectPostFixName, names.MidLevelEffectPostFixName});
}

void ParticleInstance::DisableAllAnimation(SceneObject& go) {
    for (engine::Animation* animation : go.components_in_children<engine::Animation>(true)) {
        animation->stop();
        animation->set_enabled(false);
    }
}

// ---- Size and aim ----

void ParticleInstance::SetScale(float scale) {
    const float ratio = scale / use_.mScale;
    if (!std::isfinite(scale) || (ratio >= 0.9999f && ratio <= 1.00001f)) return;
    use_.mScale = scale;
    use_.mObjectCanCache = false;
    size_particles(scale);
}

void ParticleInstance::size_particles(float scale) {
    for (const auto& [system, size, per_axis, loop, emission] : parts_.mParticleSystem) {
        if (!system) continue;
        system->start_size = {size.from * scale, size.to * scale};
        if (per_axis)
            system->start_size_per_axis.emplace(per_axis->from * scale, per_axis->to * scale);
    }
}

void ParticleInstance::note_nodes() {
    if (!parts_.nodes.empty()) return;
    for (engine::Transform* node : InstanceObject()->components_in_children<engine::Transform>()) {
        parts_.nodes.push_back({node, node->local_scale(), node->local_rotation()});
    }
}

void ParticleInstance::SetLocalScaleForAllChild(Vector3 scale) {
    if (Empty()) return;
    note_nodes();
    for (const Node& node : parts_.nodes) {
        if (node.transform) node.transform->set_local_scale(node.transform->local_scale() * scale);
    }
    use_.mObjectCanCache = false;
}

void ParticleInstance::LookAtTarget(Vector3 worldPosTarget, bool onlyParent) {
    if (Empty()) return;
    GetTransform()->look_at(worldPosTarget);
    if (onlyParent) return;
    note_nodes();
    each_system([&](ParticleSystem& system) { system.transform().look_at(worldPosTarget); });
}

void ParticleInstance::SetLightningEffect(const BoltSettings& bolt) {
    if (Empty() || IsUsingFakeObject()) return;
    ChainLightingFx& chain = parts_.lines.lightning(*InstanceObject());
    chain.SetChainTarget(bolt.targetPos, bolt.targetTrans.get(), bolt.offsetPos);
    if (bolt.segmentFactor > 0) {
        chain.SetChainArg(bolt.color, bolt.startBoltWidth, bolt.endBoltWidth, bolt.segmentFactor,
                          bolt.noise);
    }
    if (parts_.switched_off) parts_.lines.set_enabled(false);
}

void ParticleInstance::SetBezierLine(const ArcSettings& arc) {
    if (Empty() || IsUsingFakeObject()) return;
    parts_.lines.arc(*InstanceObject())
        .SetLineTarget(arc.target.get(), arc.lerpPointCount, arc.controlPointOffset,
                       arc.startPointOffset, arc.endPointOffset);
    if (parts_.switched_off) parts_.lines.set_enabled(false);
}

bool ParticleInstance::set_distortion_mask(std::string_view nodeName) {
    if (Empty() || IsUsingFakeObject()) return false;
    note_nodes();
    const int layer = MaskScreenDistortionEffect::SPECIALlAYER();
    bool any = false;
    for (const engine::Transform* child : GetTransform()->children()) {
        if (child->name() != nodeName) continue;
        child->object().set_layer(layer);
        any = true;
    }
    return any;
}

}  // namespace client
