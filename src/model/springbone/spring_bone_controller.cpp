/*
 * Steps a group of bone chains twice a frame and joins neighbouring ones into triangles. Chains
 * come from `AddSpBone` or, if there are none when it wakes, from the stored roots. `update` puts
 * the bones back before the animation, and `late_update` swings them after it. Faces name their
 * corners by chain and node index, so they have to be built again when the list of chains changes.
 */
#include "model/springbone/spring_bone_controller.h"

#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

const engine::Reset SpringBoneController::reset_{mUpdateTotalTime};

void SpringBoneController::awake() {
    if (mSpbones.empty()) CreateSpBone();  // on an inactive model it wakes after its set-up
}

// Takes up a chain that is already on the root's object before it adds one. The set-up comes last
// because it needs the root and takes the present pose for the rest.
void SpringBoneController::CreateSpBone() {
    for (const SpringBone::Bone& root : mRootPointTransforms) {
        if (!root) continue;
        auto* chain = root->object().component<SpringBone>();
        if (!chain) chain = root->object().add_component<SpringBone>();
        if (!chain) continue;
        chain->m_Root = root;
        chain->SetControllerRef(this);
        chain->SetupParticles();
        mSpbones.emplace_back(chain);
    }
}

// Keeps the root beside the chain, as `CreateSpBone` works from the roots alone. The caller has
// set the chain up and given it its controller.
void SpringBoneController::AddSpBone(SpringBone& chain) {
    mSpbones.emplace_back(&chain);
    mRootPointTransforms.push_back(chain.m_Root);
}

void SpringBoneController::ClearBoneScript() {
    // Not at the frame's end: chains that replace them would take the bent pose for the rest.
    for (const auto& chain : std::exchange(mSpbones, {})) destroy_now(chain.get());
    mRootPointTransforms.clear();
    mCollisionFace.clear();
}

void SpringBoneController::SetQuality(SpBoneQuality value) {
    mQuality = value;
    const bool high = value == SpBoneQuality::High;
    SetBonesQuality(high || value == SpBoneQuality::Middle ? 3 : 1, high ? 3 : 1);
}

// Reaches only the chains held at the call: one added later keeps its own values.
void SpringBoneController::SetBonesQuality(int loopCount, int colliderCount) {
    for (const auto& chain : mSpbones) {
        if (!chain) continue;
        chain->m_LoopCount = loopCount;
        chain->m_ColliderCount = colliderCount;
    }
}

void SpringBoneController::update() {
    if (!mEnable) return;
    for (const auto& chain : mSpbones) {
        if (chain) chain->PreUpdate();
    }
}

void SpringBoneController::late_update() {
    if (!mEnable) return;
    const double began = engine::Time::real();
    for (const auto& chain : mSpbones) {
        if (chain) chain->UpdateData();
    }
    mUpdateTotalTime += float(engine::Time::real() - began);
}

// The cast turns a child index of -1 into a huge number, so one test catches a missing child and
// an index past the end. The chain's index is not tested and must lie within `mSpbones`.
SpringBone::Particle* SpringBoneController::particle(Corner corner) const {
    SpringBone* const chain = mSpbones[corner.chain].get();
    if (!chain || std::size_t(corner.node) >= chain->particles().size()) return nullptr;
    return &chain->particles()[corner.node];
}

void SpringBoneController::CreateCollisionFaces() {
    mCollisionFace.clear();
    if (!mUseTriangleCollider) return;
    for (const auto& chain : mSpbones) {
        if (!chain) continue;
        for (SpringBone::Particle& node : chain->particles()) node.m_CollisionFaceIdxs.clear();
    }
    const int chains = int(mSpbones.size());
    // Four chains give the pairs 0-1, 1-2 and 2-3; a loop adds 3-0, where the remainder turns 4
    // into 0.
    for (int i = 0; i < (mLoopGroup ? chains : chains - 1); ++i) {
        CreationCollisionFaces({i, 0}, {(i + 1) % chains, 0});
    }
}

// Walks down both chains at once and fills each rung with up to two triangles. With nodes a0 to a2
// and b0 to b1, the first rung gives (a1, a0, b0) and (a1, b0, b1), the second only (a2, a1, b1),
// and the walk ends as b has no more nodes.
void SpringBoneController::CreationCollisionFaces(Corner a, Corner b) {
    while (particle(a) && particle(b)) {
        const Corner below_a{a.chain, particle(a)->m_ChildIndex};
        const Corner below_b{b.chain, particle(b)->m_ChildIndex};
        if (particle(below_a)) add_face({below_a, a, b});
        if (particle(below_b)) add_face({particle(below_a) ? below_a : a, b, below_b});
        a = below_a;
        b = below_b;
    }
}

void SpringBoneController::add_face(const CollisionFace& face) {
    for (const Corner corner : face) {
        // The size before the push is the new face's index, so the push has to follow. Roots are
        // given no faces.
        if (corner.node > 0) particle(corner)->m_CollisionFaceIdxs.push_back(int(faces().size()));
    }
    mCollisionFace.push_back(face);
}

std::optional<SpBoneCollisionBase::Contact> SpringBoneController::CheckFaceCollider(
    const SpBoneCollisionBase& collider, int faceIdx) const {
    if (std::size_t(faceIdx) >= mCollisionFace.size()) return {};
    const CollisionFace& face = mCollisionFace[faceIdx];
    const SpringBone::Particle *a = particle(face[0]), *b = particle(face[1]),
                               *c = particle(face[2]);
    if (!a || !b || !c) return {};
    return collider.ColliderByFace(a->m_Position, b->m_Position, c->m_Position);
}

void SpringBoneController::describe(engine::Describe<SpringBoneController>& c) {
    using S = SpringBoneController;
    c.base<Component>()
        .stored<&S::mUseTriangleCollider>("mUseTriangleCollider")
        .stored<&S::mLoopGroup>("mLoopGroup")
        .stored<&S::mDebug>("mDebug")
        .stored<&S::mRootPointTransforms>("mRootPointTransforms")
        .stored<&S::mEnable>("mEnable")
        .stored<&S::mQuality>("mQuality");
}

}  // namespace client
