// `GPUSkinningAnimation`: the record of a baked figure. It says where in a texture the matrices of
// its bones stand for each frame of each clip; `tools/model_writer` makes both.
//
// The texture has four half-precision floats in a pixel. A bone has three pixels, the upper rows of
// the matrix that takes the mesh at rest to that frame. Bones follow each other, then frames, from
// the clip's `pixelSegmentation` on and row after row.
#pragma once

#include <string>
#include <vector>

#include "engine/content/asset.h"

namespace engine {
class Mesh;
class TextAsset;
class Texture2D;
class Transform;
}  // namespace engine

namespace client {

enum class GPUSkinningWrapMode : int { Once, Loop };

struct GPUSkinningBone {
    engine::Ref<engine::Transform> transform;
    engine::Matrix4x4 bindpose{1};
    int parentBoneIndex = -1;
    std::vector<int> childrenBonesIndices;
    engine::Matrix4x4 animationMatrix{1};
    std::string name, guid;
    bool isExposed = false;  // each player has a child object for it

    engine::Matrix4x4 BindposeInv() const;

    static void describe(engine::Describe<GPUSkinningBone>& c);
};

struct GPUSkinningFrame {
    std::vector<engine::Matrix4x4> matrices;  // for each bone; only root motion needs them
    engine::Quaternion rootMotionDeltaPositionQ{1, 0, 0, 0};
    float rootMotionDeltaPositionL = 0;
    engine::Quaternion rootMotionDeltaRotation{1, 0, 0, 0};

    engine::Matrix4x4 RootMotionInv(int rootBoneIndex) const;

    static void describe(engine::Describe<GPUSkinningFrame>& c);
};

struct GPUSkinningAnimEvent {
    int frameIndex = 0, eventId = 0;

    static void describe(engine::Describe<GPUSkinningAnimEvent>& c);
};

struct GPUSkinningClip {
    std::string name;
    float length = 0;  // seconds
    int fps = 0;
    GPUSkinningWrapMode wrapMode = GPUSkinningWrapMode::Once;
    std::vector<GPUSkinningFrame> frames;
    int pixelSegmentation = 0;
    bool rootMotionEnabled = false;
    bool individualDifferenceEnabled = false;
    std::vector<GPUSkinningAnimEvent> events;

    int frame_count() const;          // at least 1
    int frame_at(double time) const;  // one of them, whatever the time

    static void describe(engine::Describe<GPUSkinningClip>& c);
};

class GPUSkinningAnimation : public engine::Asset {
public:
    std::string guid;  // records with the same one share their texture and materials
    std::string storedName;
    std::vector<GPUSkinningBone> bones;
    int rootBoneIndex = 0;
    std::vector<GPUSkinningClip> clips;
    engine::Bounds bounds;
    int textureWidth = 0, textureHeight = 0;
    std::vector<float> lodDistances;
    std::vector<engine::Ref<engine::Mesh>> lodMeshes;
    float sphereRadius = 1;

    int pixels_per_frame() const { return 3 * static_cast<int>(bones.size()); }

    // What doesn't fit together in the record, the texture's bytes and the mesh; empty when all
    // does. Nothing may be played before this was asked.
    std::string find_fault(const engine::TextAsset& rawData, const engine::Mesh& mesh) const;

    static void describe(engine::Describe<GPUSkinningAnimation>& c);
};

struct GPUSkinningUtil {
    static engine::Texture2D* CreateTexture2D(const engine::TextAsset* rawData,
                                              const GPUSkinningAnimation* anim);
};

}  // namespace client
