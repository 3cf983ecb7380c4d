// `SpringBone`: makes a chain of bones swing, such as hair, a tail or one fold of a skirt. It sits
// on the chain's root, and its `SpringBoneController` steps it.
//
// The root and every bone below it are mass points. They keep moving as they did, are drawn back
// towards the animated pose, pushed out of colliders and held at their bones' lengths; then the
// bones are turned and placed to match. Gravity and force are distances per step, not
// accelerations.
//
// Set the fields, then call `SetupParticles`: the pose at that moment is the rest pose, which the
// bones get back when the chain is disabled or ends. A frame allocates nothing.
#pragma once

#include <vector>

#include "engine/animation/curve.h"
#include "engine/scene/transform.h"
#include "model/springbone/sp_bone_collision.h"

namespace client {

class SpringBoneController;

class SpringBone : public engine::Component {
public:
    using Vector3 = engine::Vector3;
    using Bone = engine::Ref<engine::Transform>;

    enum class FreezeAxis : int { None, X, Y, Z };

    struct Particle {
        Bone m_Transform;     // none for an end node, which only continues a last bone
        bool is_end = false;  // tells that from a bone that has ended
        int m_ParentIndex = -1;
        int m_ChildIndex = -1;  // the last of them
        float m_Damping = 0, m_Elasticity = 0, m_Stiffness = 0, m_Inert = 0, m_Radius = 0;
        float m_BoneLength = 0;  // all the way from the root
        Vector3 m_Position{0}, m_PrevPosition{0};
        Vector3 m_EndOffset{0};  // in the space of the parent's bone
        Vector3 m_InitLocalPosition{0};
        engine::Quaternion m_InitLocalRotation = engine::kNoRotation;
        std::vector<int> m_CollisionFaceIdxs;  // among the controller's faces
    };

    Bone m_Root;

    // Each is multiplied by its curve, from 0 at the root to 1 at the farthest tip. A curve without
    // keys changes nothing.
    float m_Damping = 0.1f;     // the share of its speed that a node loses in a step
    float m_Elasticity = 0.1f;  // the share of its way back to the pose that it is pulled
    float m_Stiffness = 0.1f;   // 1 keeps it in the pose
    float m_Inert = 0;          // the share of the model's own movement that it follows rigidly
    float m_Radius = 0;
    engine::Curve m_DampingDistrib, m_ElasticityDistrib, m_StiffnessDistrib, m_InertDistrib,
        m_RadiusDistrib;

    // Either gives each last bone an end node, so that it turns too.
    float m_EndLength = 0;   // in lengths of that bone
    Vector3 m_EndOffset{0};  // in the directions of this object

    Vector3 m_Gravity{0};  // pulls only as far as the root has turned from its rest
    Vector3 m_Force{0};
    std::vector<engine::Ref<SpBoneCollisionBase>> m_Colliders;
    std::vector<Bone> m_Exclusions;  // left out, with all below them
    FreezeAxis m_FreezeAxis = FreezeAxis::None;
    bool m_UseSelfData = true;  // only kept

    float m_UpdateRate = 60;  // steps a second; without any, one in each frame
    int m_LoopCount = 3;      // the most in one frame: further time is dropped
    int m_ColliderCount = 1;  // so many nodes behind the root meet the colliders

    bool m_DistantDisable = false;  // pauses beyond that distance
    Bone m_ReferenceObject;         // the main camera, unless set
    float m_DistanceToObject = 20;

    void SetupParticles();
    void UpdateParameters();  // after a change of the five values or their curves
    void SetControllerRef(SpringBoneController* controller);

    // 0 switches it off; up to 1 it grows less stiff.
    float GetWeight() const { return m_Weight; }
    void SetWeight(float weight);

    // The controller's two calls of a frame: before the animation, and after it.
    void PreUpdate();
    void UpdateData();

    void UpdateSpringBones(float seconds);
    void InitTransforms();          // the bones go to rest
    void ResetParticlesPosition();  // the nodes go to their bones, and stand still

    // Parents before their children; the first is the root.
    std::vector<Particle>& particles() { return m_Particles; }

    void awake() override;
    void enable() override { ResetParticlesPosition(); }
    void disable() override { InitTransforms(); }

    static void describe(engine::Describe<SpringBone>& c);

private:
    void AppendParticles(engine::Transform* bone, int parentIndex, float boneLength);
    Vector3 end_offset_of(const engine::Transform& last) const;
    engine::Transform* bone_of(const Particle& node) const;  // null once it hangs there no more
    void forget_lost_bones();
    void CheckDistance();
    bool simulated() const { return m_Weight > 0 && !(m_DistantDisable && m_DistantDisabled); }
    int count_steps(float seconds);

    void UpdateParticles1();
    void UpdateParticles2();
    void SkipUpdateParticles();
    void ApplyParticlesToTransforms();

    float rest_length(const Particle& node) const;
    void keep_shape(Particle& node, float length, float elasticity) const;
    void collide(Particle& node) const;
    void keep_length(Particle& node, float length) const;

    Vector3 m_LocalGravity{0};
    Vector3 m_ObjectMove{0}, m_ObjectPrevPosition{0};
    float m_BoneTotalLength = 0;
    float m_ObjectScale = 1;
    float m_Time = 0;  // not stepped yet
    float m_Weight = 1;
    bool m_DistantDisabled = false;
    std::vector<Particle> m_Particles;
    engine::Ref<SpringBoneController> mController;
};

}  // namespace client
