// `HeadLookController`: turns chest, neck and head towards a point, on top of the animation.
//
//     look:SetRootTransform(model:GetBoneByName("Bip_Root"))     -- whose forward is the face's
//     look:SetSegment("Bip_Neck", "Bip_Head", 0, 0.6, 30, 80, 5)
//     look:SetNonAffectedBone("Bip_L_UpperArm", 0.3)
//     look:Init()
//     look:SetTargetPos(crystal.position)     -- whenever it moves
//
// `Init` takes the pose of that moment as looking straight ahead, along the root's forward axis; a
// segment that is added later waits for the next. It bends in the late step and straightens the
// bones again in the next frame step, so also those that no clip drives are bent only once. Several
// on one figure may share bones: each bends on top of the one before.
#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/transform.h"

namespace client {

class HeadLookController : public engine::Component {
public:
    using Vector3 = engine::Vector3;
    using Bone = engine::Ref<engine::Transform>;

    Bone rootNode;
    Vector3 headLookVector{0, 0, 1}, headUpVector{0, 1, 0};  // in the root's space
    Vector3 target{0};
    float effect = 1;                // the share of the bend that is shown
    bool overrideAnimation = false;  // segments bend from their pose at `Init`

    void SetTargetPos(Vector3 pos) { target = pos; }
    void SetRootTransform(engine::Transform* rootTrans) { rootNode = rootTrans; }

    // The bones from the first down to the second, which looks, share one bend. Angles are degrees:
    // how far the target may be off unnoticed, how far the look may lag behind it, and the most
    // that it bends. Between those it takes `bendingMultiplier` of the angle; a negative one looks
    // away. Nothing happens unless both bones are found below the root, by path or name.
    void SetSegment(std::string_view firstBoneFullName, std::string_view secondBoneFullName,
                    float thresholdAngleDifference, float bendingMultiplier,
                    float maxAngleDifference, float maxBendingAngle, float responsiveness);

    // With 0 the bone keeps pointing where it did, with 1 it goes along.
    void SetNonAffectedBone(std::string_view boneFullName, float effect);

    void ClearDatas();
    void Init();

    void update() override { straighten(); }
    void late_update() override;
    void disable() override { straighten(); }

    static void describe(engine::Describe<HeadLookController>& c);

private:
    struct BendingSegment {
        Bone firstTransform, lastTransform;
        float thresholdAngleDifference, bendingMultiplier, maxAngleDifference, maxBendingAngle;
        float responsiveness;  // per second

        float angleH = 0, angleV = 0;
        // In the space of the first bone's parent.
        Vector3 dirUp{0}, referenceLookDir{0}, referenceUpDir{0};
        std::vector<engine::Quaternion> origRotations =
            {};  // from the last bone up; none before `Init`

        float limited(float degrees) const;
        engine::Quaternion turn_towards(Vector3 target, float seconds);
    };
    struct NonAffectedJoints {
        Bone joint;
        float effect;
        Vector3 unbent{0};  // where it pointed
    };
    struct Bend {
        Bone bone;
        engine::Quaternion before, after;
    };

    void bend(BendingSegment& segment, float seconds);
    void set_local_rotation(engine::Transform& bone, engine::Quaternion rotation);
    void turn(engine::Transform& bone, engine::Quaternion by);
    void straighten();
    void leave_to_others(const Bend& bend);

    std::vector<BendingSegment> segments;
    std::vector<NonAffectedJoints> nonAffectedJoints;
    std::vector<Bend> bends_;  // of the last late step, in order
    bool mInit = false;
};

}  // namespace client
