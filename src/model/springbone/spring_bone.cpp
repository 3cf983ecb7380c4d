/*
 * Lets the bones below a root swing, as nodes that keep their distance from the node above.
 * `SetupParticles` flattens the tree so that each parent comes before its children, and the later
 * loops rely on that order. In each frame `PreUpdate` puts the bones back to their initial pose,
 * and `UpdateData` later reads the pose they have by then as the shape to return to, moves the
 * nodes and writes them into the bones. Node positions are in the world's space, and a node's
 * speed is just the difference between its last two positions.
 */
#include "model/springbone/spring_bone.h"

#include <algorithm>
#include <cmath>

#include "engine/application/time.h"
#include "engine/finite.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "model/springbone/spring_bone_controller.h"

namespace client {
namespace {

using engine::Transform, engine::Vector3;
using Particle = SpringBone::Particle;

// In the space of the parent's bone.
Vector3 local_place(const Particle& node) {
    return node.is_end ? node.m_EndOffset : node.m_Transform->local_position();
}

// The first node isn't simulated: it goes where its bone is.
void follow_bone(Particle& root) {
    root.m_PrevPosition = std::exchange(root.m_Position, root.m_Transform->position());
}

}  // namespace

void SpringBone::awake() {
    if (m_Particles.empty()) SetupParticles();
}

void SpringBone::SetControllerRef(SpringBoneController* controller) { mController = controller; }

void SpringBone::SetupParticles() {
    m_Particles.clear();
    if (!m_Root) return;
    m_ObjectPrevPosition = transform().position();
    m_BoneTotalLength = 0;
    AppendParticles(m_Root.get(), -1, 0);
    // Comes after all nodes are there, since the curves need the full `m_BoneTotalLength`.
    UpdateParameters();
}

// Where an end node hangs, in the space of the last bone. Without a positive `m_EndLength` it is
// `m_EndOffset`, turned from this object's space.
Vector3 SpringBone::end_offset_of(const Transform& last) const {
    if (!(m_EndLength > 0)) {
        return last.point_to_local(last.position() + transform().direction_to_world(m_EndOffset));
    }
    if (!last.parent()) return {m_EndLength, 0, 0};
    // Carries on the line from the parent through the last bone. With the parent at 0, the bone at
    // 1 and an `m_EndLength` of 0.5, the mirrored point is at 2 and the end at 1.5.
    return last.point_to_local(2.0f * last.position() - last.parent()->position()) * m_EndLength;
}

void SpringBone::AppendParticles(Transform* bone, int parentIndex, float boneLength) {
    const int index = int(m_Particles.size());
    const Transform* const above =
        parentIndex < 0 ? nullptr : m_Particles[parentIndex].m_Transform.get();
    // This reference holds only until the recursion below adds nodes, which may move the whole
    // vector. That is why parents are passed on as an index.
    Particle& node = m_Particles.emplace_back();
    node.m_Transform = bone;
    // A null bone asks for an end node, a weight beyond the last bone that gives it something to
    // swing by.
    node.is_end = !bone;
    node.m_ParentIndex = parentIndex;
    if (bone) {
        node.m_InitLocalPosition = bone->local_position();
        node.m_InitLocalRotation = bone->local_rotation();
    } else {
        node.m_EndOffset = end_offset_of(*above);
    }
    node.m_Position = node.m_PrevPosition =
        bone ? bone->position() : above->point_to_world(node.m_EndOffset);
    if (above) {
        m_Particles[parentIndex].m_ChildIndex = index;
        // Adds up along the chain from the root; the longest chain sets the total.
        boneLength += glm::distance(above->position(), node.m_Position);
        node.m_BoneLength = boneLength;
        m_BoneTotalLength = std::max(m_BoneTotalLength, boneLength);
    }
    if (!bone) return;

    const bool has_ends = m_EndLength > 0 || m_EndOffset != Vector3(0);
    for (Transform* child : bone->children()) {
        if (std::ranges::find(m_Exclusions, child, &Bone::get) == m_Exclusions.end()) {
            AppendParticles(child, index, boneLength);
        } else if (has_ends) {
            // An excluded child ends the chain, but an end node in its place still lets this bone
            // swing.
            AppendParticles(nullptr, index, boneLength);
        }
    }
    if (has_ends && bone->children().empty()) AppendParticles(nullptr, index, boneLength);
}

// Spreads the settings over the nodes. Later changes to damping, elasticity, stiffness, inertness
// or radius reach the nodes through here.
void SpringBone::UpdateParameters() {
    if (!m_Root) return;
    // Remembers how gravity lies to the root in its present pose. `UpdateParticles1` compares
    // against it.
    m_LocalGravity = m_Root->direction_to_local(m_Gravity);
    for (Particle& node : m_Particles) {
        const auto spread = [&](float value, const engine::Curve& curve) {
            if (!(m_BoneTotalLength > 0) || curve.keys().empty()) return value;
            // The curve runs from 0 at the root to 1 at the end of the longest chain. A damping of
            // 0.2 whose curve is 0.5 halfway gives 0.1 there; without keys or length the plain
            // value holds.
            return value * curve.evaluate(node.m_BoneLength / m_BoneTotalLength);
        };
        node.m_Damping = engine::clamp01(spread(m_Damping, m_DampingDistrib));
        node.m_Elasticity = engine::clamp01(spread(m_Elasticity, m_ElasticityDistrib));
        node.m_Stiffness = engine::clamp01(spread(m_Stiffness, m_StiffnessDistrib));
        node.m_Inert = engine::clamp01(spread(m_Inert, m_InertDistrib));
        node.m_Radius = std::max(spread(m_Radius, m_RadiusDistrib), 0.0f);
    }
}

// Whatever hung on a bone at the set-up is a node too, such as an effect. It may end or move on at
// any time, and is somebody else's from then on.
Transform* SpringBone::bone_of(const Particle& node) const {
    Transform* const bone = node.m_Transform.get();
    const bool hangs =
        node.m_ParentIndex < 0 ||
        (bone && bone->parent() == m_Particles[node.m_ParentIndex].m_Transform.get());
    return hangs ? bone : nullptr;
}

void SpringBone::InitTransforms() {
    for (Particle& node : m_Particles) {
        Transform* const bone = bone_of(node);
        if (!bone) {
            node.m_Transform = nullptr;  // so that those below it are let go of too
            continue;
        }
        bone->set_local_position(node.m_InitLocalPosition);
        bone->set_local_rotation(node.m_InitLocalRotation);
    }
}

void SpringBone::ResetParticlesPosition() {
    for (Particle& node : m_Particles) {
        const Bone& bone = (node.is_end ? m_Particles[node.m_ParentIndex] : node).m_Transform;
        // Equal positions mean no speed. An end node has no bone and is placed from the one above
        // it.
        if (bone) node.m_Position = node.m_PrevPosition = bone->point_to_world(node.m_EndOffset);
    }
    // Otherwise the way covered in the meantime would hit the nodes as one jerk in the next step.
    m_ObjectPrevPosition = transform().position();
}

void SpringBone::SetWeight(float weight) {
    if (weight == m_Weight) return;
    // At 0 the bones go back to their initial pose. On the way up from 0 the nodes start where the
    // bones are now, not where they were left.
    if (weight == 0) {
        InitTransforms();
    } else if (m_Weight == 0) {
        ResetParticlesPosition();
    }
    m_Weight = weight;
}

void SpringBone::CheckDistance() {
    const Transform* reference = m_ReferenceObject.get();
    if (!reference) {
        const engine::Camera* const camera = engine::Camera::main();
        if (!camera) return;
        reference = &camera->transform();
    }
    const Vector3 away = reference->position() - transform().position();
    const bool far = glm::dot(away, away) > m_DistanceToObject * m_DistanceToObject;
    // Only coming back into reach resets the nodes, as their old positions are out of date by
    // then.
    if (std::exchange(m_DistantDisabled, far) && !far) ResetParticlesPosition();
}

void SpringBone::PreUpdate() {
    // Without this, a bone that no clip drives would keep the last swing, and that would pass for
    // its rest pose.
    if (simulated()) InitTransforms();
}

void SpringBone::UpdateData() {
    // Comes first, as it may reset the nodes that the step then starts from.
    if (m_DistantDisable) CheckDistance();
    if (simulated()) UpdateSpringBones(engine::Time::delta());
}

void SpringBone::forget_lost_bones() {
    const auto lost = [this](const Particle& node) { return !node.is_end && !bone_of(node); };
    if (std::ranges::none_of(m_Particles, lost)) return;
    // The new set-up records the present pose as the initial one, so the remaining bones have to
    // return to theirs first.
    InitTransforms();
    SetupParticles();
    // The old nodes took their face indices with them, so these are needed anew.
    if (mController) mController->CreateCollisionFaces();
}

// Saves up time for steps of equal length. At a rate of 50 a frame of 0.05 s gives two steps and
// keeps 0.01 s for the next one. Without a rate each call is one step, however long the frame.
int SpringBone::count_steps(float seconds) {
    if (!(m_UpdateRate > 0)) return 1;
    const float step = 1 / m_UpdateRate;
    int count = 0;
    for (m_Time += seconds; m_Time >= step;) {
        m_Time -= step;
        if (++count < m_LoopCount) continue;
        // At the limit the saved time is dropped, so that slow frames don't pile up ever more
        // steps.
        m_Time = 0;
        break;
    }
    return count;
}

void SpringBone::UpdateSpringBones(float seconds) {
    // Has to come first: the code below uses the bones of the nodes without checking them.
    forget_lost_bones();
    if (!m_Root || m_Particles.empty()) return;
    m_ObjectScale = std::abs(transform().world_scale().x);
    m_ObjectMove = transform().position() - m_ObjectPrevPosition;
    m_ObjectPrevPosition = transform().position();

    const int steps = count_steps(seconds);
    if (steps == 0) SkipUpdateParticles();
    for (int step = 0; step < steps; ++step) {
        UpdateParticles1();
        UpdateParticles2();
        // The object's move belongs to the first step; the others would add it again.
        m_ObjectMove = Vector3(0);
    }
    // One frame at a place that is no number would stay in the nodes for good.
    const auto lost = [](const Particle& node) {
        // The product is finite only if both positions are, so one test covers the two.
        return !std::isfinite(glm::dot(node.m_Position, node.m_PrevPosition));
    };
    if (std::ranges::any_of(m_Particles, lost)) return ResetParticlesPosition();
    ApplyParticlesToTransforms();
}

void SpringBone::UpdateParticles1() {
    // The rest pose already hangs as gravity has it: only what the root's turn adds still pulls.
    const Vector3 down = engine::direction_of(m_Gravity);
    // With the root as at the set-up this is all of gravity, and none is left to pull. Turned by
    // 90 degrees it is 0, and upside down it would be negative and is cut to 0: gravity then pulls
    // in full.
    const float borne = std::max(glm::dot(m_Root->direction_to_world(m_LocalGravity), down), 0.0f);
    const Vector3 force = (m_Gravity - down * borne + m_Force) * m_ObjectScale;

    follow_bone(m_Particles.front());
    for (Particle& node : std::span(m_Particles).subspan(1)) {
        const Vector3 velocity = node.m_Position - node.m_PrevPosition;
        // Added to both positions, so that being carried creates no speed. With an inertness of
        // 0.5 and an object that moved by 0.2, the node goes along by 0.1.
        const Vector3 carried = m_ObjectMove * node.m_Inert;
        node.m_PrevPosition = node.m_Position + carried;
        // No time is involved: speed and force are distances per step, so the step rate changes
        // how fast things swing.
        node.m_Position += velocity * (1 - node.m_Damping) + force + carried;
    }
}

// Settles the nodes from the root down, each against a parent that is already in place. The length
// comes last and so holds whatever the shape, colliders or frozen axis did before.
void SpringBone::UpdateParticles2() {
    int tested = 0;
    for (Particle& node : std::span(m_Particles).subspan(1)) {
        const float length = rest_length(node);
        keep_shape(node, length, node.m_Elasticity);
        // Counts in the order of the set-up, so with a low limit it is the later nodes that go
        // untested.
        if (tested++ < m_ColliderCount) collide(node);
        if (m_FreezeAxis >= FreezeAxis::X && m_FreezeAxis <= FreezeAxis::Z) {
            const Particle& parent = m_Particles[node.m_ParentIndex];
            // The columns of the matrix are the parent's axes in the world. Taking out the offset
            // along one keeps the node in a plane through the parent.
            const Vector3 normal =
                glm::mat3_cast(parent.m_Transform->rotation())[int(m_FreezeAxis) - 1];
            node.m_Position -= normal * glm::dot(normal, node.m_Position - parent.m_Position);
        }
        keep_length(node, length);
    }
}

// For frames that are too short for a step. Both positions move alike, which keeps the speed for
// the next real step.
void SpringBone::SkipUpdateParticles() {
    follow_bone(m_Particles.front());
    for (Particle& node : std::span(m_Particles).subspan(1)) {
        node.m_Position += m_ObjectMove;
        node.m_PrevPosition += m_ObjectMove;
        const float length = rest_length(node);
        // Elasticity pulls once per step, so it is left out here; stiffness and length are limits
        // and still hold.
        keep_shape(node, length, 0);
        keep_length(node, length);
    }
}

// Measured anew from the bones, so that scaling and animated positions count.
float SpringBone::rest_length(const Particle& node) const {
    const Transform& above = *m_Particles[node.m_ParentIndex].m_Transform;
    return node.is_end ? glm::length(above.vector_to_world(node.m_EndOffset))
                       : glm::distance(above.position(), node.m_Transform->position());
}

void SpringBone::keep_shape(Particle& node, float length, float elasticity) const {
    // A smaller weight makes the node stiffer: at 0 the stiffness is 1 and the node can't leave
    // its rest place, at 1 it has its own value.
    const float stiffness = glm::mix(1.0f, node.m_Stiffness, engine::clamp01(m_Weight));
    const Particle& parent = m_Particles[node.m_ParentIndex];
    const Vector3 rest = parent.m_Position + parent.m_Transform->vector_to_world(local_place(node));
    node.m_Position += (rest - node.m_Position) * elasticity;
    if (!(stiffness > 0)) return;
    const Vector3 back = rest - node.m_Position;
    // Stiffness limits the distance from the rest place. A length of 0.2 with a stiffness of 0.75
    // allows 0.1; with 0 it would allow 0.4, the opposite side, hence the early return above.
    const float distance = glm::length(back), farthest = length * (1 - stiffness) * 2;
    if (distance > farthest) node.m_Position += back * ((distance - farthest) / distance);
}

void SpringBone::collide(Particle& node) const {
    const bool by_faces = mController && mController->mUseTriangleCollider;
    float deepest = 0;
    Vector3 way_out{0};
    for (const engine::Ref<SpBoneCollisionBase>& collider : m_Colliders) {
        if (!collider) continue;
        // The colliders sit on bones that may have moved since the last node was tested.
        collider->RefreshBounds();
        if (!by_faces) {
            // Applied at once, so that the next collider starts from the corrected place.
            node.m_Position =
                collider->ColliderByPoint(node.m_Position, node.m_Radius * m_ObjectScale);
            continue;
        }
        for (const int face : node.m_CollisionFaceIdxs) {
            const auto contact = mController->CheckFaceCollider(*collider, face);
            // Contacts with faces don't add up: the deepest one over all colliders decides the
            // push after the loop.
            if (!contact || !(contact->minDist > deepest)) continue;
            deepest = contact->minDist;
            way_out = contact->triNormal;
        }
    }
    node.m_Position += way_out * deepest;
}

void SpringBone::keep_length(Particle& node, float length) const {
    const Vector3 back = m_Particles[node.m_ParentIndex].m_Position - node.m_Position;
    const float distance = glm::length(back);
    // Works both ways: at 0.3 with a length of 0.2 the node moves a third of the way back, and one
    // that is too close is pushed out. A node right on its parent has no direction and stays.
    if (distance > 0) node.m_Position += back * ((distance - length) / distance);
}

void SpringBone::ApplyParticlesToTransforms() {
    for (const Particle& node : std::span(m_Particles).subspan(1)) {
        const Particle& parent = m_Particles[node.m_ParentIndex];
        Transform& above = *parent.m_Transform;
        // Several children would each ask for another turn, so such a bone keeps its rotation and
        // its children are just placed.
        if (above.children().size() <= 1) {
            const engine::Quaternion turn = engine::rotation_between(
                above.direction_to_world(local_place(node)), node.m_Position - parent.m_Position);
            above.set_rotation(turn * above.rotation());
        }
        // Comes after the parent's turn, which would otherwise move this bone away from its node
        // again.
        if (!node.is_end) node.m_Transform->set_position(node.m_Position);
    }
}

void SpringBone::describe(engine::Describe<SpringBone>& c) {
    using S = SpringBone;
    // The nodes aren't stored; `SetupParticles` builds them from these fields and the bones below
    // `m_Root`.
    c.base<Component>()
        .stored<&S::m_Root>("m_Root")
        .stored<&S::m_Damping>("m_Damping")
        .stored<&S::m_DampingDistrib>("m_DampingDistrib")
        .stored<&S::m_Elasticity>("m_Elasticity")
        .stored<&S::m_ElasticityDistrib>("m_ElasticityDistrib")
        .stored<&S::m_Stiffness>("m_Stiffness")
        .stored<&S::m_StiffnessDistrib>("m_StiffnessDistrib")
        .stored<&S::m_Inert>("m_Inert")
        .stored<&S::m_InertDistrib>("m_InertDistrib")
        .stored<&S::m_Radius>("m_Radius")
        .stored<&S::m_RadiusDistrib>("m_RadiusDistrib")
        .stored<&S::m_EndLength>("m_EndLength")
        .stored<&S::m_EndOffset>("m_EndOffset")
        .stored<&S::m_Gravity>("m_Gravity")
        .stored<&S::m_Force>("m_Force")
        .stored<&S::m_Colliders>("m_Colliders")
        .stored<&S::m_Exclusions>("m_Exclusions")
        .stored<&S::m_UseSelfData>("m_UseSelfData")
        .stored<&S::m_UpdateRate>("m_UpdateRate")
        .stored<&S::m_LoopCount>("m_LoopCount")
        .stored<&S::m_ColliderCount>("m_ColliderCount")
        .stored<&S::m_FreezeAxis>("m_FreezeAxis")
        .stored<&S::m_DistantDisable>("m_DistantDisable")
        .stored<&S::m_ReferenceObject>("m_ReferenceObject")
        .stored<&S::m_DistanceToObject>("m_DistanceToObject");
}

}  // namespace client
