/*
 * Builds a controller on a model from its description, and takes it off again. For each chain it
 * finds the root bone, puts overlapping chains to rest, fills in the values and colliders, and
 * only then lets the chain record its rest pose. Names that match no bone are passed over, so a
 * model that lacks some of them still gets the others. Faces and quality come last, since both
 * work on the finished list of chains.
 */
#include "model/springbone/spring_bone_set_up.h"

#include "engine/scene/scene_object.h"
#include "model/find_bone.h"

namespace client {
namespace {

using engine::Transform;
using CollisionInfo = SpringBoneInfo::CollisionInfo;

// A collider of the same kind on the bone is used again. If two descriptions name one bone and one
// kind, they share the collider, and the values written last hold for both.
template <typename Collider>
Collider* collider_on(Transform& bone) {
    auto* const there = bone.object().component<Collider>();
    return there ? there : bone.object().add_component<Collider>();
}

SpBoneCollisionBase* shape_on(Transform& bone, const CollisionInfo& info) {
    if (info.mType == CollisionType::SPHERE) return collider_on<SpBoneSphereCollision>(bone);
    // Other types give null, and `GetCollisionList` then leaves the entry out.
    if (info.mType != CollisionType::CAPSULE) return nullptr;
    auto* const capsule = collider_on<SpBoneCapsuleCollision>(bone);
    if (!capsule) return nullptr;
    capsule->HeadRadiusScale = info.mHeadRadiusScale;
    capsule->TailRadiusScale = info.mTailRadiusScale;
    capsule->Height = info.mHeight;
    capsule->EulerAngles = info.mEulerAngles;
    capsule->Direction = info.mDir;
    return capsule;
}

std::vector<engine::Ref<SpBoneCollisionBase>> GetCollisionList(
    const Transform& model, const std::vector<CollisionInfo>& infos) {
    std::vector<engine::Ref<SpBoneCollisionBase>> colliders;
    for (const CollisionInfo& info : infos) {
        Transform* const bone = find_bone(model, info.mTransformName);
        SpBoneCollisionBase* const collider = bone ? shape_on(*bone, info) : nullptr;
        if (!collider) continue;
        collider->Radius = info.mRadius;
        collider->Center = info.mCenter;
        // Called once all the values are in place, the capsule's own included.
        collider->Reset();
        colliders.emplace_back(collider);
    }
    return colliders;
}

std::vector<SpringBone::Bone> GetExclusionBoneTransform(const Transform& model,
                                                        const std::vector<std::string>& names) {
    std::vector<SpringBone::Bone> bones;
    for (const std::string& name : names) {
        if (Transform* bone = find_bone(model, name)) bones.emplace_back(bone);
    }
    return bones;
}

// Or a new chain there would take their swing for its rest pose.
void rest_chains_on_branch(const Transform& model, const Transform& root) {
    for (SpringBone* chain : model.object().components_in_children<SpringBone>(true)) {
        const Transform& other = chain->transform();
        // A chain rooted above moves the new root, and one rooted below bends bones that the new
        // chain will hold. Chains on side branches keep their swing.
        if (other.is_child_of(&root) || root.is_child_of(&other)) chain->InitTransforms();
    }
}

SpringBone* add_chain(const Transform& model, const SpringBoneInfo& info) {
    Transform* const root = find_bone(model, info.mRootBoneTransformNames);
    if (!root) return nullptr;
    rest_chains_on_branch(model, *root);
    auto* const chain = root->object().add_component<SpringBone>();
    if (!chain) return nullptr;
    // Has no keys, so a value without a curve applies evenly from root to tip.
    const engine::Curve even;
    chain->m_Root = root;
    chain->m_Damping = info.mDamp;
    chain->m_DampingDistrib = info.mDampCurve.value_or(even);
    chain->m_Elasticity = info.mElasticity;
    chain->m_ElasticityDistrib = info.mElasticityCurve.value_or(even);
    chain->m_Stiffness = info.mStiffness;
    chain->m_StiffnessDistrib = info.mStiffnessCurve.value_or(even);
    chain->m_Inert = info.mInert;
    chain->m_InertDistrib = info.mInertCurve.value_or(even);
    chain->m_Radius = info.mRadius;
    chain->m_RadiusDistrib = info.mRadiusCurve.value_or(even);
    chain->m_EndLength = info.mEndLength;
    chain->m_EndOffset = info.mEndOffset;
    chain->m_Gravity = info.mGravity;
    chain->m_Force = info.mForce;
    chain->m_Colliders = GetCollisionList(model, info.mCollisionInfos);
    chain->m_Exclusions = GetExclusionBoneTransform(model, info.mExclusions);
    // Has to follow the fields above: the end nodes, exclusions and curves shape the particles
    // that it makes.
    chain->SetupParticles();
    return chain;
}

}  // namespace

SpringBoneController* add_spring_bones(Transform& model, const SpringBoneControllerInfo& info,
                                       SpBoneQuality quality) {
    auto* const controller = model.object().add_component<SpringBoneController>();
    if (!controller) return nullptr;
    controller->mUseTriangleCollider = info.mUseTriangleCollision == 1;
    controller->mLoopGroup = info.mLoop == 1;
    // The order of the descriptions decides which chains are neighbours. If the second of three
    // has no root bone, the first and third are joined to each other.
    for (const auto& chain_info : info.GetSpBoneInfos()) {
        SpringBone* const chain = add_chain(model, *chain_info);
        if (!chain) continue;
        chain->SetControllerRef(controller);
        controller->AddSpBone(*chain);
    }
    controller->CreateCollisionFaces();
    // Reaches only chains already added, hence after the loop.
    controller->SetQuality(quality);
    return controller;
}

// The chains go first, while the controller still lists them; destroying them puts their bones to
// rest. Null is allowed, so the result of a failed `add_spring_bones` can be passed in.
void remove_spring_bones(SpringBoneController* controller) {
    if (!controller) return;
    controller->ClearBoneScript();
    destroy_now(controller);
}

}  // namespace client
