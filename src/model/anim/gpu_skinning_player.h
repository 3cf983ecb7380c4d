// `GPUSkinningPlayer`: animates a baked figure, which has no bones in the scene. It keeps the clock
// of a clip, and tells the shader which frame to show through the renderer's property block, only
// when that changes. A `GPUSkinningPlayerComponent` makes it and has it stepped.
//
//     player->Play("graze");
//     player->GetPropertyBlock().set(ShaderManager::ColorId, red);     // others share the block
//     player->SetMaterialPropertBlock();
//
// Clips that it doesn't have are ignored. Its joints stay where they are made.
#pragma once

#include <memory>
#include <string_view>

#include "engine/scene/component.h"
#include "model/anim/gpu_skinning_player_resources.h"

namespace engine {
class MeshFilter;
class MeshRenderer;
class Renderer;
}  // namespace engine

namespace client {

// With all but the first, the picture only goes on while somebody sets `Visible`.
enum class GPUSKinningCullingMode : int { AlwaysAnimate, CullUpdateTransforms, CullCompletely };

// On the child object that stands for an exposed bone.
class GPUSkinningPlayerJoint : public engine::Component {
public:
    int boneIndex = 0;
    std::string boneGUID;

    void Init(int index, std::string guid) { boneIndex = index, boneGUID = std::move(guid); }

    static void describe(engine::Describe<GPUSkinningPlayerJoint>& c);
};

class GPUSkinningPlayer {
public:
    GPUSkinningPlayer(engine::SceneObject& object, std::shared_ptr<GPUSkinningPlayerResources> res);
    ~GPUSkinningPlayer();

    // The clip that plays goes on, unless it was stopped or has come to its end.
    void Play(std::string_view clipName);
    void CrossFade(std::string_view clipName, float fadeLength);
    void Stop() { isPlaying = false; }
    void Resume() { isPlaying = playingClip != nullptr; }
    void SetAnimSpeed(float speed);  // what is no number counts as 0
    void Update(float timeDelta);

    bool IsPlaying() const { return isPlaying; }
    std::string_view PlayingClipName() const;
    GPUSkinningWrapMode WrapMode() const;
    // From 0 in the first frame to 1 in the last.
    float NormalizedTime() const;
    void set_NormalizedTime(float value);
    bool IsTimeAtTheEndOfLoop() const;
    int Rounds() const;  // how often the loop has come to its end

    const GPUSkinningAnimation* animation() const { return res->anim.get(); }
    const std::vector<engine::Ref<GPUSkinningPlayerJoint>>& Joints() const { return joints; }
    engine::Vector3 Position() const;
    engine::Vector3 LocalPosition() const;

    const engine::Renderer* renderer() const;
    engine::Material* GetCurrentMaterial() const;  // unless a cover goes before it
    void show_current_material();                  // which each step does

    // A material for this figure alone, which then is drawn by itself. It is made once, as a copy
    // of the one that it shares, and stays until `drop_own_materials`.
    engine::Material& own_material();
    void drop_own_materials();

    // Another one, which goes before these, and is the player's from now on. While it is there, it
    // is the own material.
    void ReplaceExtendMat(engine::Material* material);
    void ResetExtendMat();
    bool isUseExtend() const { return bool(extended); }

    // For an effect: a copy of what it shows, which goes before all these until it is taken off.
    engine::Material* cover();
    void uncover();

    engine::PropertyBlock& GetPropertyBlock() { return mpb; }
    void SetMaterialPropertBlock();    // gives it to the renderer
    void ResetMaterialPropertBlock();  // nothing but the frame stays

    void SetLODMesh(engine::Mesh* mesh);  // the full one unless `LODEnabled`

    bool RootMotionEnabled = false;
    bool LODEnabled = true;
    bool Visible = false;
    GPUSKinningCullingMode CullingMode = GPUSKinningCullingMode::AlwaysAnimate;

private:
    const GPUSkinningClip* clip_named(std::string_view name) const;
    const GPUSkinningClip* playing() const { return res->anim ? playingClip : nullptr; }
    void start(const GPUSkinningClip& clip);
    bool IsCrossFadeBlending() const;
    GPUSkinningPlayerResources::MaterialState state() const;
    void UpdateMaterial();
    void write_frame();
    void ConstructJoints();

    engine::SceneObject& go;
    const std::shared_ptr<GPUSkinningPlayerResources> res;
    engine::Ref<engine::MeshRenderer> mr;
    engine::Ref<engine::MeshFilter> mf;
    engine::Ref<engine::Material> own_, extended, cover_;
    engine::PropertyBlock mpb;
    std::vector<engine::Ref<GPUSkinningPlayerJoint>> joints;

    // The clips are the record's, and gone with it.
    const GPUSkinningClip* playingClip = nullptr;
    const GPUSkinningClip* lastPlayedClip = nullptr;
    double time = 0, lastPlayedTime = 0;
    float crossFadeTime = -1, crossFadeProgress = 0;
    float animSpeed = 1;
    bool isPlaying = false;
    GPUSkinningPlayerResources::Moment shown;
};

}  // namespace client
