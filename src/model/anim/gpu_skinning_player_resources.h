// `GPUSkinningPlayerResources`: what all players of one baked figure share, so that they are drawn
// as one: the mesh, the texture with the bones' matrices, and a material for each state. It owns
// the texture and the materials. `sample/include/model/baked_skinning.inc` shows a shader's side.
#pragma once

#include <array>
#include <vector>

#include "core/content_age.h"
#include "engine/graphics/shading/material.h"
#include "model/anim/gpu_skinning_animation.h"

namespace client {

class GPUSkinningPlayerComponent;

class GPUSkinningPlayerResources {
public:
    enum MaterialState { RootOff_BlendOff, RootOff_BlendOn_CrossFadeRootOff, Count };

    // One frame of a clip.
    struct Moment {
        const GPUSkinningClip* clip = nullptr;
        int frameIndex = -1;
        bool operator==(const Moment&) const = default;
    };

    // The materials are copies of `source`, with the variant of its shader for so many bones a
    // vertex.
    GPUSkinningPlayerResources(GPUSkinningAnimation& anim, engine::Mesh& mesh,
                               const engine::Material& source, const engine::TextAsset& rawData,
                               int skinQuality);
    GPUSkinningPlayerResources(const GPUSkinningPlayerResources&) = delete;
    ~GPUSkinningPlayerResources();

    engine::Material* GetMaterial(MaterialState state) const;

    // For one that isn't among them.
    void UpdateTextureData(engine::Material& material) const;
    static void use_state(engine::Material& material, MaterialState state);

    // For one object's block: its frame, and during a fade the one that it leaves.
    void UpdatePlayingData(engine::PropertyBlock& block, Moment now, bool rootMotion) const;
    void UpdateCrossFadeData(engine::PropertyBlock& block, Moment left, float blendFactor) const;

    engine::Ref<GPUSkinningAnimation> anim;
    engine::Ref<engine::Mesh> mesh;
    engine::Ref<engine::Texture> texture;
    std::vector<GPUSkinningPlayerComponent*> players;
    const int age = ContentAge::now();

private:
    std::array<engine::Ref<engine::Material>, Count> mtrls;
};

}  // namespace client
