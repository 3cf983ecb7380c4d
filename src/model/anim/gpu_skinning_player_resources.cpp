/*
 * Makes a material for each state and writes what the shader needs to show a frame. What is the
 * same for the whole figure, the matrix texture and its size, goes into the materials; the frame
 * goes into each object's block, so that objects can share a material and yet show different
 * frames. The texture is made before the constructor's body, since every material is given it
 * there.
 */
#include "model/anim/gpu_skinning_player_resources.h"

#include <algorithm>

#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/textures/texture_2d.h"
#include "model/anim/gpu_skinning_player_component.h"
#include "ui/toolkit/bridge/ui_helper.h"

namespace client {
namespace {

using engine::Material;
using engine::Property;
using engine::Vector4;

// Indexed by MaterialState, so the order has to follow the enum.
const engine::Keyword kKeywords[] = {"ROOTOFF_BLENDOFF", "ROOTOFF_BLENDON_CROSSFADEROOTOFF"};

const Property kTextureMatrix{"_GPUSkinning_TextureMatrix"};
const Property kTextureSize{"_GPUSkinning_TextureSize_NumPixelsPerFrame"};
const Property kFrame{"_GPUSkinning_FrameIndex_PixelSegmentation"};
const Property kRootMotion{"_GPUSkinning_RootMotion"};
const Property kFadeFrame{"_GPUSkinning_FrameIndex_PixelSegmentation_Blend_CrossFade"};
const Property kFadeRootMotion{"_GPUSkinning_RootMotion_CrossFade"};

// Swaps the last character of the shader's name: for quality 4, a name that ends in 2 is looked up
// with a 4. Qualities other than 2 and 4 count as 1. When there is no such shader, the material
// keeps its own.
void ReplaceShader(int skinQuality, Material& material) {
    if (!material.shader() || material.shader()->name().empty() || !UIHelper::findShader) return;
    std::string name = material.shader()->name();
    name.back() = skinQuality == 2 ? '2' : skinQuality == 4 ? '4' : '1';
    if (name == material.shader()->name()) return;
    if (engine::Shader* const variant = UIHelper::findShader(name)) material.set_shader(variant);
}

}  // namespace

GPUSkinningPlayerResources::GPUSkinningPlayerResources(GPUSkinningAnimation& anim,
                                                       engine::Mesh& mesh, const Material& source,
                                                       const engine::TextAsset& rawData,
                                                       int skinQuality)
    : anim(&anim), mesh(&mesh), texture(GPUSkinningUtil::CreateTexture2D(&rawData, &anim)) {
    for (int state = 0; state < Count; ++state) {
        Material& material = *engine::make<Material>(&source);
        ReplaceShader(skinQuality, material);
        material.set_name(kKeywords[state].name());
        material.set_instancing(true);
        use_state(material, MaterialState(state));
        UpdateTextureData(material);
        mtrls[std::size_t(state)] = &material;
    }
}

GPUSkinningPlayerResources::~GPUSkinningPlayerResources() {
    // The record and the mesh were passed in and are left alone.
    for (const auto& material : mtrls) engine::destroy_now(material.get());
    engine::destroy_now(texture.get());
}

Material* GPUSkinningPlayerResources::GetMaterial(MaterialState state) const {
    // A state whose material is missing falls back to the one without blending.
    return mtrls[mtrls[state] ? state : RootOff_BlendOff].get();
}

void GPUSkinningPlayerResources::UpdateTextureData(Material& material) const {
    if (!anim) return;
    material.set(kTextureMatrix, texture.get());
    material.set(kTextureSize,
                 Vector4(anim->textureWidth, anim->textureHeight, anim->pixels_per_frame(), 0));
}

void GPUSkinningPlayerResources::use_state(Material& material, MaterialState state) {
    // Clears the other keyword too, as the material may be a copy of one in another state.
    for (int i = 0; i < Count; ++i) material.set_keyword(kKeywords[i], i == state);
}

void GPUSkinningPlayerResources::UpdatePlayingData(engine::PropertyBlock& block, Moment now,
                                                   bool rootMotion) const {
    // The clip must be set and the index lie within its frames; a default Moment, with no clip and
    // -1, must not get here.
    block.set(kFrame, Vector4(now.frameIndex, now.clip->pixelSegmentation, 0, 0));
    if (!rootMotion) return;
    const GPUSkinningFrame& frame = now.clip->frames[std::size_t(now.frameIndex)];
    block.set(kRootMotion, frame.RootMotionInv(anim->rootBoneIndex));
}

void GPUSkinningPlayerResources::UpdateCrossFadeData(engine::PropertyBlock& block, Moment left,
                                                     float blendFactor) const {
    block.set(kFadeFrame, Vector4(left.frameIndex, left.clip->pixelSegmentation, blendFactor, 0));
    // Here the clip that is left decides by its own flag, whereas UpdatePlayingData is told by its
    // caller.
    if (!left.clip->rootMotionEnabled) return;
    const GPUSkinningFrame& frame = left.clip->frames[std::size_t(left.frameIndex)];
    block.set(kFadeRootMotion, frame.RootMotionInv(anim->rootBoneIndex));
}

}  // namespace client
