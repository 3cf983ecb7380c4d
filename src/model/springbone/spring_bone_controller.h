// `SpringBoneController`: owns the spring-bone chains of one part of a model, and steps them in
// their order: back to rest in the frame step, swinging in the late one, after the animation.
//
// For a skirt or a cape it joins neighbouring chains into strips of triangles, so that no leg
// passes between two of them: colliders then meet those faces in place of the nodes.
//
// Models make theirs from a script's description, see `spring_bone_set_up.h`.
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/reset.h"
#include "model/springbone/spring_bone.h"

namespace client {

// Steps in a frame at most, and nodes that meet colliders: 1 and 1, 3 and 1, 3 and 3.
enum class SpBoneQuality : int { Low, Middle, High };

class SpringBoneController : public engine::Component {
public:
    struct Corner {
        int chain, node;
        bool operator==(const Corner&) const = default;
    };
    using CollisionFace = std::array<Corner, 3>;

    // Real seconds that all controllers have spent on swinging, since its reader last cleared it.
    static inline float mUpdateTotalTime = 0;

    bool mUseTriangleCollider = false;
    bool mLoopGroup = false;  // the last chain is a neighbour of the first
    bool mDebug = true;       // only kept

    void AddSpBone(SpringBone& chain);
    const std::vector<engine::Ref<SpringBone>>& GetSpBones() const { return mSpbones; }
    // Ends the chains before it returns, which puts their bones to rest.
    void ClearBoneScript();

    void SetEnable(bool value) { mEnable = value; }  // off, the bones stay as they are
    void SetQuality(SpBoneQuality value);            // any other value counts as `Low`
    void SetBonesQuality(int loopCount, int colliderCount);

    // In place of those that it had; none without `mUseTriangleCollider`.
    void CreateCollisionFaces();
    const std::vector<CollisionFace>& faces() const { return mCollisionFace; }
    std::optional<SpBoneCollisionBase::Contact> CheckFaceCollider(
        const SpBoneCollisionBase& collider, int faceIdx) const;

    void awake() override;
    void start() override { CreateCollisionFaces(); }
    void update() override;
    void late_update() override;

    static void describe(engine::Describe<SpringBoneController>& c);

private:
    void CreateSpBone();
    void CreationCollisionFaces(Corner a, Corner b);
    void add_face(const CollisionFace& face);
    SpringBone::Particle* particle(Corner corner) const;

    std::vector<SpringBone::Bone> mRootPointTransforms;  // what content and copies make chains of
    std::vector<engine::Ref<SpringBone>> mSpbones;
    std::vector<CollisionFace> mCollisionFace;
    bool mEnable = true;
    SpBoneQuality mQuality = SpBoneQuality::Middle;

    static const engine::Reset reset_;
};

}  // namespace client
