/*
 * Carries one effect from request to end, with scripts free to give it orders before its template
 * has arrived. `begin` records the request, `take` gives it an object, and `LoadResourceComplete`
 * fills a placeholder with the real content, after which `take_pose_of` replays what was ordered
 * meanwhile. Each `Cast` gathers the object's parts anew, and playing, hiding and scaling work
 * through them. All that belongs to one use lies in `use_`, which `Reset` replaces as a whole.
 */
#include "effects/particle_instance.h"

#include <cmath>

#include "core/settings/common_const.h"
#include "core/util/util.h"
#include "effects/manager/fx_manager.h"
#include "effects/model/chain_lighting_fx.h"
#include "effects/model/draw_bezier_line.h"
#include "engine/animation/animation.h"
#include "engine/application/time.h"
#include "engine/scene/copy_onto.h"
#include "engine/scene/scene_object.h"
#include "render/effects/distortions/mask_screen_distortion_effect.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using engine::SceneObject;

int hashIndex = 0;
const engine::Reset reset{hashIndex};

void hide_details(SceneObject& go, std::initializer_list<std::string_view> endings) {
    for (const engine::Transform* node : go.components_in_children<engine::Transform>()) {
        for (const std::string_view ending : endings) {
            if (node->name().ends_with(ending)) node->object().set_active(false);
        }
    }
}

float scale_of_ui() {
    if (UIRoot::list().empty()) return 1;
    const UIRoot& root = *UIRoot::list().front();
    // A root's scale of 2 / manualHeight counts as 1: with a height of 800 that is 0.0025, and a
    // scale of 0.005 gives 2.
    return static_cast<float>(root.transform().local_scale().x / (2.0 / root.manualHeight));
}

}  // namespace

ParticleInstance::ParticleInstance() = default;
ParticleInstance::~ParticleInstance() = default;

// ---- Its object ----

void ParticleInstance::begin(Request request, engine::LuaFunction sucCallBack) {
    // Has to be read before the request is moved from in the next line. Fields not set here rely
    // on `use_` being fresh.
    use_.mObjectCanCache = !request.for_ui;
    use_.request = std::move(request);
    use_.mSucCallBack = std::move(sucCallBack);
    use_.mPsKey = ++hashIndex;
    use_.mCountedAt = engine::Time::now();
    use_.mLayer = CommonConst::EffectLayer;
}

void ParticleInstance::take(SceneObject& object, State state) {
    // Set before `Cast`, which asks whether the object is a placeholder.
    use_.state = state;
    Cast(&object, true);
}

void ParticleInstance::LoadResourceComplete(const SceneObject& made) {
    SceneObject& object = *InstanceObject();
    engine::Transform& place = object.transform();
    // What scripts have hung on it is no part of the effect, and comes last, as it would later.
    SceneObject* const aside = SceneObject::create();
    // Parked here, the scripts' children are out of reach while the layer is set, the parts are
    // gathered and the nodes are scaled. They have to be back before `aside` is destroyed.
    aside->set_active(false);
    const std::vector<engine::Transform*> hung = place.children();
    for (engine::Transform* child : hung) child->set_parent(&aside->transform(), false);

    use_.state = State::kReal;
    object.set_name(made.name());
    copy_onto(object, made);
    if (use_.mLayer != -1) put_on_layer(object, object.layer());  // which others may have changed
    Cast(&object, false);
    take_pose_of(made.transform());

    for (engine::Transform* child : hung) child->set_parent(&place, false);
    engine::destroy_now(aside);
}

void ParticleInstance::take_pose_of(const engine::Transform& made) {
    const Orders& orders = use_.orders;
    engine::Transform& place = *GetTransform();
    std::optional<Aim> aim = orders.aim;
    // Taken into world space before the pose changes, since the scale and rotation set below would
    // move a point kept in the object's own space.
    if (aim) *aim = {place.point_to_world(aim->at), place.direction_to_world(aim->up)};
    if (!place.scale_was_set()) place.scale_by(made.local_scale());
    if (!place.rotation_was_set()) {
        // Takes the scripts' turn off, puts in the author's rotation and turns again. If the
        // object began unrotated and was turned by 30 degrees about its y axis, and the author's
        // rotation is 90 about x, the result is 90 about x followed by 30 about its own y, as if
        // the effect had been there from the start.
        place.set_local_rotation(place.local_rotation() * glm::conjugate(orders.turn) *
                                 made.local_rotation() * orders.turn);
    }
    parts_.scale_nodes(orders.scale);
    if (aim) parts_.aim_particles(aim->at, aim->up);
    if (orders.emission) parts_.set_emission(*orders.emission);
}

void ParticleInstance::Cast(SceneObject* go, bool destroyOldObject) {
    Instance::Cast(go, destroyOldObject);
    parts_.clear();
    if (!go) return;
    if (!IsUsingFakeObject()) {
        if (GetHideAdvanceEffect() == FxHideStrategy::HideMiddleLevel) HideMiddelLevelEffect(*go);
        if (GetHideAdvanceEffect() == FxHideStrategy::HideHighLevel) HideHighLevelEffect(*go);
    }
    parts_.gather(*go);
    if (IsUsingFakeObject()) return;
    if (use_.request.for_ui) {
        // Without the optimisation the next line switches off the object itself, not its parts.
        use_.mOptimizeAnimationActive = false;
        MyFxSetActive(false);
    }
    if (use_.mScale != 1) {
        parts_.scale_particles(use_.mScale);  // it was set during the load
    } else if (use_.request.fit_scale) {
        SetScale(scale_of_ui());
    }
}

SceneObject* ParticleInstance::UnCast() {
    parts_.clear();
    return Instance::UnCast();
}

void ParticleInstance::DestroyOrCacheObject() {
    // Holds a share until the return, so that the instance outlives the call even if the manager
    // lets go of it. It must therefore be owned by a `shared_ptr`.
    const auto alive = shared_from_this();
    use_.mOptimizeAnimationActive = false;
    Stop();
    FxManager::Instance().DestroyParticleInstance(*this);
}

void ParticleInstance::Reset() {
    Instance::Reset();
    parts_.clear();
    use_ = {};
}

// ---- Playing ----

float ParticleInstance::LifeTime() {
    float& longest = use_.mMaxLifeTime;
    // Negative means not yet measured. A failure is stored as 0, so the warning comes once per
    // use.
    if (longest >= 0) return longest;
    const std::optional<float> found = parts_.life_time();
    if (!found) VLog::LogWarning("Get Animator length failed !!! fx = {0}", PSName());
    return longest = found.value_or(0);
}

double ParticleInstance::played_time() {
    const double now = engine::Time::now();
    // Time is added up only when this is called, at the speed and pause that hold now, so it must
    // run before either changes. Two seconds at speed 1 and two at 0.5 make 3. While paused the
    // mark still moves on, which discards the pause.
    const double passed = now - std::exchange(use_.mCountedAt, now);
    if (!parts_.paused()) use_.mPlayedTime += passed * use_.mPlaySpeed;
    return use_.mPlayedTime;
}

void ParticleInstance::CallLuaSucCallBack() {
    if (use_.request.for_ui) use_.mIsHide = false;
    // The callback is taken out before it runs, so it can't run twice, and nothing of the instance
    // is touched afterwards, as the script may have ended it.
    std::exchange(use_.mSucCallBack, {}).call();
}

void ParticleInstance::Play(bool restart) {
    if (Empty() || IsUsingFakeObject()) return;
    use_.mPlaying = true;
    // Needs `mPlaying` to be set already, because the speed reaches the parts only while playing;
    // a speed set after `Stop` waits for the next `Play`.
    TryUpdatePlaySpeed();
    MyFxSetActive(true);
    parts_.play(restart, use_.mFroceLoop);
}

void ParticleInstance::Stop() {
    MyFxSetActive(false);
    use_.mPlaying = false;
}

void ParticleInstance::Pause() {
    played_time();
    parts_.pause();
}

void ParticleInstance::Resume() {
    // Called while the parts still count as paused, so that the pause isn't added to the played
    // time.
    played_time();
    parts_.resume();
}

void ParticleInstance::EnableEmission(bool flag) {
    // Remembered as well as applied, since a placeholder's real content gets it only from
    // `take_pose_of`.
    use_.orders.emission = flag;
    parts_.set_emission(flag);
}

void ParticleInstance::SetPlaySpeed(float speed) {
    // An equal speed changes nothing, and NaN is refused too, as its comparison is false.
    if (!(std::abs(use_.mPlaySpeed - speed) > 0)) return;
    played_time();  // up to now at the old speed
    use_.mPlaySpeed = speed;
    TryUpdatePlaySpeed();
}

void ParticleInstance::TryUpdatePlaySpeed() {
    if (use_.mPlaying) parts_.set_speed(use_.mPlaySpeed);
}

// ---- Showing and hiding ----

void ParticleInstance::MyFxSetActive(bool active) {
    if (Empty()) return;
    use_.mIsHide = !active;
    const bool by_parts = use_.mOptimizeAnimationActive && parts_.animated();
    // Parts are also switched back on when the optimisation was turned off after they had been
    // hidden; otherwise the object would be active with its parts still off. Hiding by parts
    // leaves the object itself active.
    if (by_parts || (active && parts_.switched_off())) parts_.switch_on(active);
    if (active || !by_parts) SetActive(active);  // it may have been hidden the other way
    parts_.show_animations(active, by_parts);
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
    // Hiding the middle level takes the high one with it.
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
    // The scale is absolute, and changes too small to matter are skipped: from 2, a call with
    // 1.9999 has the ratio 0.99995 and is ignored. Infinite and NaN scales are refused.
    if (!std::isfinite(scale) || (ratio >= 0.9999f && ratio <= 1.00001f)) return;
    use_.mScale = scale;
    use_.mObjectCanCache = false;
    parts_.scale_particles(scale);
}

void ParticleInstance::SetLocalScaleForAllChild(Vector3 scale) {
    if (Empty()) return;
    GetTransform()->scale_by(scale);
    // Relative, unlike `SetScale`: two calls with 2 make 4. The product is kept for the nodes that
    // arrive with the template.
    use_.orders.scale *= scale;
    parts_.scale_nodes(scale);
    use_.mObjectCanCache = false;
}

void ParticleInstance::rotate(Vector3 axis, float degrees, engine::Transform::Space space) {
    if (Empty()) return;
    const engine::Quaternion before = LocalRotate();
    GetTransform()->rotate(axis, degrees, space);
    if (space == engine::Transform::Space::kWorld) return;
    // The difference between the two rotations, seen from the object's own axes, is added to the
    // recorded turn. Turns in world space aren't recorded.
    use_.orders.turn *= glm::conjugate(before) * LocalRotate();
}

void ParticleInstance::LookAtTarget(Vector3 worldPosTarget, bool onlyParent) {
    if (Empty()) return;
    engine::Transform& place = *GetTransform();
    place.look_at(worldPosTarget);
    if (onlyParent) return;
    // Converted after the object has turned, and kept in its own space, so that the aim moves
    // along with the object until the template is there.
    use_.orders.aim = {place.point_to_local(worldPosTarget), place.direction_to_local(engine::kUp)};
    parts_.aim_particles(worldPosTarget);
}

void ParticleInstance::SetLightningEffect(const BoltSettings& bolt) {
    if (Empty() || IsUsingFakeObject()) return;
    ChainLightingFx& chain = parts_.lines.lightning(*InstanceObject());
    chain.SetChainTarget(bolt.targetPos, bolt.targetTrans.get(), bolt.offsetPos);
    if (bolt.segmentFactor > 0) {
        chain.SetChainArg(bolt.color, bolt.startBoltWidth, bolt.endBoltWidth, bolt.segmentFactor,
                          bolt.noise);
    }
    // Lines asked for while the effect is hidden by its parts must not show before the parts do.
    if (parts_.switched_off()) parts_.lines.set_enabled(false);
}

void ParticleInstance::SetBezierLine(const ArcSettings& arc) {
    if (Empty() || IsUsingFakeObject()) return;
    parts_.lines.arc(*InstanceObject())
        .SetLineTarget(arc.target.get(), arc.lerpPointCount, arc.controlPointOffset,
                       arc.startPointOffset, arc.endPointOffset);
    if (parts_.switched_off()) parts_.lines.set_enabled(false);
}

bool ParticleInstance::set_distortion_mask(std::string_view nodeName) {
    if (Empty() || IsUsingFakeObject()) return false;
    return parts_.put_children_on_layer(nodeName, MaskScreenDistortionEffect::SPECIALlAYER());
}

}  // namespace client
