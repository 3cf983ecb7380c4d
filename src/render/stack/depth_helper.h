// `DepthHelper`: gives a camera working buffers of its own, and lets what is drawn after the opaque
// things read their depth from the global "_DepthTexture" (0 at the near plane, 1 at the far one,
// as the depth buffer has it). `HDRHelper::OpenDepth` adds and switches it.
//
// Its textures keep the size that the camera had when it was added.
#pragma once

#include "render/hung_buffer.h"
#include "render/pooled_texture.h"

namespace client {

class DepthHelper : public engine::Component {
public:
    bool valid() const { return valid_; }  // false: this device lacks its formats

    void awake() override;
    void enable() override;
    void before_cull() override;
    void apply_effect(engine::RenderTexture* source, engine::RenderTexture* destination) override;
    void disable() override;
    void end() override;
    static void describe(engine::Describe<DepthHelper>& c);

private:
    engine::Ref<engine::Camera> gameCamera;  // none unless it is valid
    HungBuffer _cbDepth{"DepthBuffer"};
    PooledTexture depthRT, colorRT, depthTex;
    bool valid_ = true;
};

}  // namespace client
