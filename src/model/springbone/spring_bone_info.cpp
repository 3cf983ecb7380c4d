/*
 * Gathers what a script says about chains and their colliders, and names the members that scripts
 * may use. A chain's description is filled first and then handed to the controller's, which shares
 * it rather than copying it. These functions only store values; bones are still plain names here.
 */
#include "model/springbone/spring_bone_info.h"

#include "engine/object/describe.h"

namespace client {

void SpringBoneInfo::CreateCollisionInfo(CollisionType type, std::string transformName,
                                         float radius, Vector3 center, Vector3 eulerAngles,
                                         float headRadiusScale, float tailRadiusScale, float height,
                                         CollisionDirection dir) {
    // The list follows the order of the struct's fields, not that of the parameters: the angles
    // come after both scales. The radii, scales and height are all floats, so two of them swapped
    // would still compile.
    mCollisionInfos.push_back({type, std::move(transformName), radius, center, headRadiusScale,
                               tailRadiusScale, eulerAngles, height, dir});
}

// An empty pointer is dropped here, which lets `add_spring_bones` use each entry without a test.
void SpringBoneControllerInfo::AddSpringBoneInfo(std::shared_ptr<SpringBoneInfo> info) {
    if (info) mSpBoneInfos.push_back(std::move(info));
}

void SpringBoneInfo::describe(engine::Describe<SpringBoneInfo>& c) {
    using S = SpringBoneInfo;
    // Colliders and exclusions are no properties: scripts add them one at a time through the two
    // functions. A curve left unset stays empty, and the chain then gets one without keys.
    c.constructor<>()
        .function<&S::CreateCollisionInfo>("CreateCollisionInfo",
                                           "type, transformName, radius, center, eulerAngles, "
                                           "headRadiusScale, tailRadiusScale, height, dir")
        .function<&S::SetExclusion>("SetExclusion", "boneName")
        .property<&S::mRootBoneTransformNames>("mRootBoneTransformNames")
        .property<&S::mDamp>("mDamp")
        .property<&S::mDampCurve>("mDampCurve")
        .property<&S::mElasticity>("mElasticity")
        .property<&S::mElasticityCurve>("mElasticityCurve")
        .property<&S::mStiffness>("mStiffness")
        .property<&S::mStiffnessCurve>("mStiffnessCurve")
        .property<&S::mInert>("mInert")
        .property<&S::mInertCurve>("mInertCurve")
        .property<&S::mRadius>("mRadius")
        .property<&S::mRadiusCurve>("mRadiusCurve")
        .property<&S::mEndLength>("mEndLength")
        .property<&S::mEndOffset>("mEndOffset")
        .property<&S::mGravity>("mGravity")
        .property<&S::mForce>("mForce");
}

void SpringBoneControllerInfo::describe(engine::Describe<SpringBoneControllerInfo>& c) {
    using S = SpringBoneControllerInfo;
    c.constructor<>()
        .function<&S::AddSpringBoneInfo>("AddSpringBoneInfo", "info")
        .property<&S::mName>("mName")
        .property<&S::mUseTriangleCollision>("mUseTriangleCollision")
        .property<&S::mLoop>("mLoop");
}

}  // namespace client
