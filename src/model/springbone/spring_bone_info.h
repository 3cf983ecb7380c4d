// How scripts describe the spring bones of a model's part: a `SpringBoneControllerInfo` for each
// controller, with a `SpringBoneInfo` for each chain. `spring_bone.h` says what the values do.
//
//     local tail = SpringBoneInfo.New()
//     tail.mRootBoneTransformNames, tail.mDamp, tail.mElasticity = "Bip_Ponytail1", 0.2, 0.05
//     local hair = SpringBoneControllerInfo.New()
//     hair:AddSpringBoneInfo(tail)
//
// Bones are named by their path or name below the model. Nothing is looked up or copied before a
// model builds the controller.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/curve.h"
#include "model/springbone/sp_bone_collision.h"

namespace client {

struct SpringBoneInfo {
    using Vector3 = engine::Vector3;

    // A sphere takes only the radius and the centre.
    struct CollisionInfo {
        CollisionType mType;
        std::string mTransformName;
        float mRadius;
        Vector3 mCenter;
        float mHeadRadiusScale, mTailRadiusScale;
        Vector3 mEulerAngles;
        float mHeight;
        CollisionDirection mDir;
    };

    std::string mRootBoneTransformNames;
    float mDamp = 0, mElasticity = 0, mStiffness = 0, mInert = 0, mRadius = 0;
    std::optional<engine::Curve> mDampCurve, mElasticityCurve, mStiffnessCurve, mInertCurve,
        mRadiusCurve;
    float mEndLength = 0;
    Vector3 mEndOffset{0}, mGravity{0}, mForce{0};
    std::vector<CollisionInfo> mCollisionInfos;
    std::vector<std::string> mExclusions;

    void CreateCollisionInfo(CollisionType type, std::string transformName, float radius,
                             Vector3 center, Vector3 eulerAngles, float headRadiusScale,
                             float tailRadiusScale, float height, CollisionDirection dir);
    void SetExclusion(std::string boneName) { mExclusions.push_back(std::move(boneName)); }

    static void describe(engine::Describe<SpringBoneInfo>& c);
};

struct SpringBoneControllerInfo {
    std::string mName;                         // only for the scripts
    int mUseTriangleCollision = 0, mLoop = 0;  // on with 1 and nothing else
    std::vector<std::shared_ptr<SpringBoneInfo>> mSpBoneInfos;

    void AddSpringBoneInfo(std::shared_ptr<SpringBoneInfo> info);
    const std::vector<std::shared_ptr<SpringBoneInfo>>& GetSpBoneInfos() const {
        return mSpBoneInfos;
    }

    static void describe(engine::Describe<SpringBoneControllerInfo>& c);
};

}  // namespace client
