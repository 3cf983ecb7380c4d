/*
 * Plays the clips of a baked figure by moving a time forward and handing the frame it falls on to
 * the renderer in a property block. `Play` and `CrossFade` pick a clip through `start`; `Update`
 * then chooses the material, moves the time and writes the frame if it has changed. A fade keeps
 * the former clip and its time beside the new ones. What the renderer shows is the cover, else the
 * extended material, else the player's own, else a shared one, and methods that change one of
 * these call `show_current_material` afterwards.
 */
#include "model/anim/gpu_skinning_player.h"

#include <algorithm>
#include <cmath>

#include "engine/finite.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using Resources = GPUSkinningPlayerResources;

template <typename T>
T* found_or_added(engine::SceneObject& object) {
    T* const found = object.component<T>();
    return found ? found : object.add_component<T>();
}

}  // namespace

void GPUSkinningPlayerJoint::describe(engine::Describe<GPUSkinningPlayerJoint>& c) {
    c.base<Component>()
        .stored<&GPUSkinningPlayerJoint::boneIndex>("boneIndex")
        .stored<&GPUSkinningPlayerJoint::boneGUID>("boneGUID");
}

// `res->anim` must be there by now, as `ConstructJoints` reads it unchecked. Components that the
// object has already are used again.
GPUSkinningPlayer::GPUSkinningPlayer(engine::SceneObject& object, std::shared_ptr<Resources> shared)
    : go(object),
      res(std::move(shared)),
      mr(found_or_added<engine::MeshRenderer>(object)),
      mf(found_or_added<engine::MeshFilter>(object)) {
    show_current_material();
    mf->set_mesh(res->mesh.get());
    ConstructJoints();
}

// These three belong to the player; the materials it gets from `res` are shared and stay.
GPUSkinningPlayer::~GPUSkinningPlayer() {
    for (const auto& material : {own_, extended, cover_}) destroy(material.get());
}

// Gives each exposed bone a child object with a joint. Joints found under the object are matched
// by GUID and kept; what matches no bone is removed at the end.
void GPUSkinningPlayer::ConstructJoints() {
    using Joint = GPUSkinningPlayerJoint;
    const std::vector<Joint*> found = go.components_in_children<Joint>(true);
    // References rather than plain pointers: two joints may sit on one object, and destroying it
    // for the first takes the second along, which the loop below then finds empty.
    std::vector<engine::Ref<Joint>> unmatched(found.begin(), found.end());
    const std::vector<GPUSkinningBone>& bones = res->anim->bones;
    for (std::size_t i = 0; i < bones.size(); ++i) {
        if (!bones[i].isExposed) continue;
        const auto known = std::ranges::find_if(
            unmatched, [&](const auto& joint) { return joint->boneGUID == bones[i].guid; });
        if (known != unmatched.end()) {
            joints.push_back(*known);
            unmatched.erase(known);
        } else {
            engine::SceneObject* const child = engine::SceneObject::create(bones[i].name);
            child->transform().set_parent(&go.transform(), false);
            joints.push_back(child->add_component<Joint>());
        }
        // Joints that were kept get this too, as their bone may have another index now.
        joints.back()->Init(static_cast<int>(i), bones[i].guid);
    }
    for (const auto& joint : unmatched) {
        // A joint on the player's own object is left alone, since removing it would destroy the
        // figure.
        if (!joint || &joint->object() == &go) continue;
        // The children move up first so that they outlive the object. The loop runs over a copy
        // because `set_parent` changes the list.
        for (engine::Transform* child : std::vector(joint->transform().children())) {
            child->set_parent(&go.transform());
            child->set_local_position(engine::Vector3(0));
        }
        engine::destroy_now(&joint->object());
    }
}

// ---- Clips ----

const GPUSkinningClip* GPUSkinningPlayer::clip_named(std::string_view name) const {
    if (!res->anim) return nullptr;
    const auto found = std::ranges::find(res->anim->clips, name, &GPUSkinningClip::name);
    return found == res->anim->clips.end() ? nullptr : &*found;
}

// An unknown name leaves the current clip going. A clip that plays already isn't restarted, except
// a `Once` clip on its last frame; a paused one starts anew from 0.
void GPUSkinningPlayer::Play(std::string_view clipName) {
    const GPUSkinningClip* const clip = clip_named(clipName);
    if (!clip) return;
    const bool at_end = clip->wrapMode == GPUSkinningWrapMode::Once && IsTimeAtTheEndOfLoop();
    if (clip == playingClip && isPlaying && !at_end) return;
    if (clip != playingClip) crossFadeTime = -1;  // a switch also ends a fade
    start(*clip);
}

// Without a clip to fade from, or towards the same one, this is a plain `Play`. A length of 0 or
// less switches at once, since `IsCrossFadeBlending` wants a positive one.
void GPUSkinningPlayer::CrossFade(std::string_view clipName, float fadeLength) {
    const GPUSkinningClip* const clip = clip_named(clipName);
    if (!clip || !playingClip || clip == playingClip) return Play(clipName);
    crossFadeTime = fadeLength;
    crossFadeProgress = 0;
    start(*clip);
}

void GPUSkinningPlayer::start(const GPUSkinningClip& clip) {
    lastPlayedClip = std::exchange(playingClip, &clip);
    lastPlayedTime = std::exchange(time, 0);
    isPlaying = true;
}

void GPUSkinningPlayer::SetAnimSpeed(float speed) { animSpeed = engine::finite_or_zero(speed); }

std::string_view GPUSkinningPlayer::PlayingClipName() const {
    return playing() ? std::string_view(playingClip->name) : std::string_view();
}

GPUSkinningWrapMode GPUSkinningPlayer::WrapMode() const {
    return playing() ? playingClip->wrapMode : GPUSkinningWrapMode::Once;
}

// Counts in frames, so that it is exactly 1 on the last one: frame 15 of 30 gives 15 / 29, about
// 0.52. A clip of a single frame is at 1 from the start.
float GPUSkinningPlayer::NormalizedTime() const {
    if (!playing()) return 0;
    const int last = playingClip->frame_count() - 1;
    return last == 0 ? 1 : float(playingClip->frame_at(time)) / float(last);
}

// Moves just the time; the picture follows at the next `Update` that plays.
void GPUSkinningPlayer::set_NormalizedTime(float value) {
    if (playing() && !std::isnan(value)) time = engine::clamp01(value) * playingClip->length;
}

bool GPUSkinningPlayer::IsTimeAtTheEndOfLoop() const {
    return playing() && playingClip->frame_at(time) == playingClip->frame_count() - 1;
}

// Works because `Update` lets a loop's time grow without wrapping it: 3.2 s at 30 fps over 30
// frames gives 3.
int GPUSkinningPlayer::Rounds() const {
    if (WrapMode() != GPUSkinningWrapMode::Loop) return 0;
    return engine::number_cast<int>(
        std::floor(time * playingClip->fps / playingClip->frame_count()));
}

// ---- Steps ----

void GPUSkinningPlayer::Update(float timeDelta) {
    show_current_material();
    if (!isPlaying || !playing()) return;
    const float step = animSpeed * timeDelta;
    if (playingClip->wrapMode == GPUSkinningWrapMode::Loop) {
        time += step;
        UpdateMaterial();
    } else {
        // Written before the step, so that the first frame is shown even if `timeDelta` is long.
        UpdateMaterial();
        time = std::clamp<double>(time + step, 0, playingClip->length);
    }
    // A fade also advances when the clip runs backwards. It follows the speed: at 2, a fade of 0.3
    // s takes 0.15 s. Counting after the write keeps the material's state and the written data
    // agreed on whether a fade is on.
    crossFadeProgress += std::abs(step);
    lastPlayedTime += step;
}

bool GPUSkinningPlayer::IsCrossFadeBlending() const {
    return lastPlayedClip && crossFadeTime > 0 && crossFadeProgress <= crossFadeTime;
}

void GPUSkinningPlayer::UpdateMaterial() {
    // A hidden figure skips the writing, but its time goes on, so it is at the right frame when it
    // is seen again.
    if (CullingMode != GPUSKinningCullingMode::AlwaysAnimate && !Visible) return;
    const Resources::Moment now{playingClip, playingClip->frame_at(time)};
    // A fade goes on also while the clip that comes stands still, as one of a single frame does.
    if (now == shown && !IsCrossFadeBlending()) return;
    shown = now;
    write_frame();
    SetMaterialPropertBlock();
}

// Writes `shown` rather than the current time, so that `ResetMaterialPropertBlock` can repeat the
// last frame. The fade's share lies between 0 and 1: 0.1 s of 0.4 s gives 0.25.
void GPUSkinningPlayer::write_frame() {
    if (!shown.clip || !res->anim) return;
    res->UpdatePlayingData(mpb, shown, shown.clip->rootMotionEnabled && RootMotionEnabled);
    if (!IsCrossFadeBlending()) return;
    res->UpdateCrossFadeData(mpb, {lastPlayedClip, lastPlayedClip->frame_at(lastPlayedTime)},
                             crossFadeProgress / crossFadeTime);
}

// ---- The renderer ----

const engine::Renderer* GPUSkinningPlayer::renderer() const { return mr.get(); }

Resources::MaterialState GPUSkinningPlayer::state() const {
    return IsCrossFadeBlending() ? Resources::RootOff_BlendOn_CrossFadeRootOff
                                 : Resources::RootOff_BlendOff;
}

engine::Material* GPUSkinningPlayer::GetCurrentMaterial() const {
    if (extended) return extended.get();
    return own_ ? own_.get() : res->GetMaterial(state());
}

void GPUSkinningPlayer::show_current_material() {
    // The own material is a single copy and has to be switched between the states, whereas `res`
    // is asked for one by state. This happens under a cover too, so that it is right once
    // uncovered.
    if (own_) Resources::use_state(*own_, state());
    engine::Material* const material = cover_ ? cover_.get() : GetCurrentMaterial();
    if (mr && mr->shared_material() != material) mr->set_shared_material(material);
}

engine::Material& GPUSkinningPlayer::own_material() {
    if (extended) return *extended;
    if (!own_) {
        own_ = engine::make<engine::Material>(GetCurrentMaterial());
        show_current_material();
    }
    return *own_;
}

void GPUSkinningPlayer::drop_own_materials() {
    destroy(std::exchange(own_, nullptr).get());
    ResetExtendMat();
}

void GPUSkinningPlayer::ReplaceExtendMat(engine::Material* material) {
    // Going on with the same material would destroy the one to be kept. The player owns what it
    // takes here.
    if (!material || material == extended.get()) return;
    destroy(std::exchange(extended, material).get());
    res->UpdateTextureData(*material);
    Resources::use_state(*material, Resources::RootOff_BlendOff);  // it blends no fades
    show_current_material();
}

void GPUSkinningPlayer::ResetExtendMat() {
    destroy(std::exchange(extended, nullptr).get());
    show_current_material();
}

// The copy is taken from what lies beneath, after any former cover is gone. It keeps the state of
// that moment, also when a fade begins or ends later.
engine::Material* GPUSkinningPlayer::cover() {
    uncover();
    cover_ = engine::make<engine::Material>(GetCurrentMaterial());
    show_current_material();
    return cover_.get();
}

void GPUSkinningPlayer::uncover() {
    destroy(std::exchange(cover_, nullptr).get());
    show_current_material();
}

void GPUSkinningPlayer::SetMaterialPropertBlock() {
    if (mr) mr->set_property_block(&mpb);
}

void GPUSkinningPlayer::ResetMaterialPropertBlock() {
    mpb.clear();
    // The clearing removes the frame as well. It must be written back here, because
    // `UpdateMaterial` skips a frame that equals `shown`.
    write_frame();
    SetMaterialPropertBlock();
}

void GPUSkinningPlayer::SetLODMesh(engine::Mesh* mesh) {
    if (mf) mf->set_mesh(LODEnabled ? mesh : res->mesh.get());
}

engine::Vector3 GPUSkinningPlayer::Position() const { return go.transform().position(); }
engine::Vector3 GPUSkinningPlayer::LocalPosition() const { return go.transform().local_position(); }

}  // namespace client
