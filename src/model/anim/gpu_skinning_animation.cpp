/*
 * Checks the record of a baked figure against its texture and mesh, turns times into frame numbers
 * and makes the texture of bone matrices from raw bytes. `find_fault` comes first: it goes from
 * the texture's size to the bones, the mesh's weights and then each clip, and the later checks
 * count on the earlier ones. The frame functions and the texture's making rely on what it has
 * established and don't check it again. The `describe` functions tie each stored field to its key.
 */
#include "model/anim/gpu_skinning_animation.h"

#include <algorithm>
#include <cmath>

#include "core/text/format.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/scene/transform.h"

namespace client {
namespace {

constexpr int kLongestSide = 4096;  // with that, floats still tell all pixels apart
constexpr int kPixelBytes = 8;

bool is_index(int index, std::size_t size) { return index >= 0 && std::size_t(index) < size; }

// Returns what is wrong with the clip, or an empty string. It takes the texture's sides as checked
// already, so that `pixels` is a sensible upper limit.
std::string fault_of(const GPUSkinningClip& clip, const GPUSkinningAnimation& anim) {
    using enum GPUSkinningWrapMode;
    const std::int64_t pixels = std::int64_t{anim.textureWidth} * anim.textureHeight;
    const float frames = clip.length * float(clip.fps);
    // Written with negations so that a NaN fails too. The limit on `frames` also rules out
    // infinity and keeps the casts below within range.
    if (!(clip.length >= 0) || clip.fps < 0 || !(frames <= float(pixels))) {
        return "an impossible length or rate";
    }
    if (clip.wrapMode != Once && clip.wrapMode != Loop) return "an unknown wrap mode";
    if (clip.frames.size() < std::size_t(frames)) return "too few frames";
    // A clip of 1 s at 30 fps with 20 bones has 30 frames of 60 pixels, so 1800. In a texture of
    // 64 x 32, which has 2048, it may begin at pixel 248 at the latest. The 64-bit type keeps the
    // product from overflowing.
    const std::int64_t used = std::int64_t{clip.frame_count()} * anim.pixels_per_frame();
    if (clip.pixelSegmentation < 0 || clip.pixelSegmentation + used > pixels) {
        return "frames outside the texture";
    }
    const bool fit = std::ranges::all_of(clip.frames, [&](const GPUSkinningFrame& frame) {
        return frame.matrices.size() == anim.bones.size() ||
               (frame.matrices.empty() && !clip.rootMotionEnabled);
    });
    // `all_of` is true for an empty list, so root motion without frames needs its own test.
    return fit && !(clip.rootMotionEnabled && clip.frames.empty())
               ? ""
               : "frames without a matrix for each bone";
}

}  // namespace

engine::Matrix4x4 GPUSkinningBone::BindposeInv() const { return glm::inverse(bindpose); }

// Needs a frame that has its matrices. After `find_fault` that is certain just for clips with
// `rootMotionEnabled`; others may have left them out.
engine::Matrix4x4 GPUSkinningFrame::RootMotionInv(int rootBoneIndex) const {
    return glm::inverse(matrices[std::size_t(rootBoneIndex)]);
}

int GPUSkinningClip::frame_count() const {
    return std::max(engine::number_cast<int>(length * float(fps)), 1);
}

// With 30 frames at 30 fps, a time of 1.5 s gives frame 45: a loop shows 15, another clip stays at
// 29. A loop at -0.05 s gives -2 and shows 28, as `floor` rounds down below zero too.
int GPUSkinningClip::frame_at(double time) const {
    const double count = frame_count(), frame = std::floor(time * fps);
    // The exact end belongs to the last frame; a loop would otherwise wrap to frame 0 there.
    if (time == length) return int(count) - 1;
    const double within =
        wrapMode == GPUSkinningWrapMode::Loop ? frame - std::floor(frame / count) * count : frame;
    return engine::number_cast<int>(std::clamp(within, 0.0, count - 1));
}

std::string GPUSkinningAnimation::find_fault(const engine::TextAsset& rawData,
                                             const engine::Mesh& mesh) const {
    if (std::min(textureWidth, textureHeight) < 1 ||
        std::max(textureWidth, textureHeight) > kLongestSide) {
        return format("a texture of {0} x {1} pixels", textureWidth, textureHeight);
    }
    // The sides were limited above, so the product is at most 4096 * 4096 * 8 = 134217728, which
    // an int holds.
    if (rawData.bytes().size() != std::size_t(textureWidth * textureHeight * kPixelBytes)) {
        return format("{0} bytes for {1} x {2} pixels", rawData.bytes().size(), textureWidth,
                      textureHeight);
    }
    const auto is_bone = [&](int index) { return is_index(index, bones.size()); };
    // This also turns away a record without bones, since no index fits an empty list.
    if (!is_bone(rootBoneIndex)) return "no root bone";
    for (const GPUSkinningBone& bone : bones) {
        if ((bone.parentBoneIndex != -1 && !is_bone(bone.parentBoneIndex)) ||
            !std::ranges::all_of(bone.childrenBonesIndices, is_bone)) {
            return format("the bone \"{0}\" names one that isn't there", bone.name);
        }
    }
    for (const engine::BoneWeights& vertex : mesh.bone_weights()) {
        for (int i = 0; i < 4; ++i) {
            // A slot without weight may hold any index, as it moves nothing.
            if (vertex.weights[i] > 0 && !is_bone(vertex.bones[std::size_t(i)])) {
                return "the mesh names a bone that isn't there";
            }
        }
    }
    for (const GPUSkinningClip& clip : clips) {
        const std::string fault = fault_of(clip, *this);
        if (!fault.empty()) return format("the clip \"{0}\" has {1}", clip.name, fault);
    }
    return {};
}

// Makes a new texture at each call, or returns null if either argument is missing. The bytes must
// fill it exactly, which `find_fault` has compared.
engine::Texture2D* GPUSkinningUtil::CreateTexture2D(const engine::TextAsset* rawData,
                                                    const GPUSkinningAnimation* anim) {
    if (!rawData || !anim) return nullptr;
    auto* const texture = engine::make<engine::Texture2D>(anim->textureWidth, anim->textureHeight,
                                                          engine::TextureFormat::kRgbaHalf);
    texture->set_name("GPUSkinningTextureMatrix");
    // Neighbouring pixels are different rows or bones, so a filter that blends them would spoil
    // the matrices.
    texture->set_filter(engine::FilterMode::kPoint);
    texture->load_raw(rawData->bytes());
    texture->apply(false);
    return texture;
}

void GPUSkinningBone::describe(engine::Describe<GPUSkinningBone>& c) {
    using B = GPUSkinningBone;
    c.stored<&B::transform>("transform")
        .stored<&B::bindpose>("bindpose")
        .stored<&B::parentBoneIndex>("parentBoneIndex")
        .stored<&B::childrenBonesIndices>("childrenBonesIndices")
        .stored<&B::animationMatrix>("animationMatrix")
        .stored<&B::name>("name")
        .stored<&B::guid>("guid")
        .stored<&B::isExposed>("isExposed");
}

void GPUSkinningFrame::describe(engine::Describe<GPUSkinningFrame>& c) {
    using F = GPUSkinningFrame;
    c.stored<&F::matrices>("matrices")
        .stored<&F::rootMotionDeltaPositionQ>("rootMotionDeltaPositionQ")
        .stored<&F::rootMotionDeltaPositionL>("rootMotionDeltaPositionL")
        .stored<&F::rootMotionDeltaRotation>("rootMotionDeltaRotation");
}

void GPUSkinningAnimEvent::describe(engine::Describe<GPUSkinningAnimEvent>& c) {
    c.stored<&GPUSkinningAnimEvent::frameIndex>("frameIndex")
        .stored<&GPUSkinningAnimEvent::eventId>("eventId");
}

void GPUSkinningClip::describe(engine::Describe<GPUSkinningClip>& c) {
    using C = GPUSkinningClip;
    c.stored<&C::name>("name")
        .stored<&C::length>("length")
        .stored<&C::fps>("fps")
        .stored<&C::wrapMode>("wrapMode")
        .stored<&C::frames>("frames")
        .stored<&C::pixelSegmentation>("pixelSegmentation")
        .stored<&C::rootMotionEnabled>("rootMotionEnabled")
        .stored<&C::individualDifferenceEnabled>("individualDifferenceEnabled")
        .stored<&C::events>("events");
}

// `storedName` is kept under "name", the one key here that differs from its member.
void GPUSkinningAnimation::describe(engine::Describe<GPUSkinningAnimation>& c) {
    using A = GPUSkinningAnimation;
    c.base<Asset>()
        .stored<&A::guid>("guid")
        .stored<&A::storedName>("name")
        .stored<&A::bones>("bones")
        .stored<&A::rootBoneIndex>("rootBoneIndex")
        .stored<&A::clips>("clips")
        .stored<&A::bounds>("bounds")
        .stored<&A::textureWidth>("textureWidth")
        .stored<&A::textureHeight>("textureHeight")
        .stored<&A::lodDistances>("lodDistances")
        .stored<&A::lodMeshes>("lodMeshes")
        .stored<&A::sphereRadius>("sphereRadius");
}

}  // namespace client
