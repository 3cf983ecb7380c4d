// `EnvironCtrl`: a whole environment on one camera, in place of the post-processing stack. In every
// frame it moves the clock and the sky on, and records two command buffers anew:
//
//     "draw sky and clouds"    before the opaque things
//     "image effect"           before the image effects: bloom, shafts from the sun or the moon,
//                              and one last pass that adds them and grades the colours
//
// Its switches become global keywords. Its materials and its table are made when needed, and end
// with it. What is missing is logged once, and only the stage that needs it is left out.
#pragma once

#include "engine/content/text_asset.h"
#include "engine/graphics/textures/texture_2d.h"
#include "render/hung_buffer.h"
#include "render/stack/bloom.h"
#include "render/stack/light_shaft_param.h"
#include "scene/sky/demands.h"

namespace engine {
class MeshRenderer;
}

namespace client {

class SkyCtrl;
class TimeCtrl;

class EnvironCtrl : public engine::Component, public BloomSettings {
public:
    EnvironCtrl() { diffusion = 5; }

    engine::Ref<TimeCtrl> tCtrl;
    engine::Ref<SkyCtrl> sCtrl;
    engine::Ref<engine::Shader> shaderSky, shaderBlit, shaderClearLightShafts, shaderLightShafts,
        shadermyBloomCMB, shadermyUber, shaderCopy;

    bool useSky = true, useClouds = true;
    engine::Ref<engine::Mesh> skyboxMesh;
    engine::Ref<engine::Material> skyMat;  // the one that `sCtrl` fills
    int skyRTDownScale = 2;
    float skyboxScale = 1000;

    // While there is this texture (a `.target.json`), the sky has this shader, and is also copied
    // into it.
    engine::Ref<engine::RenderTexture> sky2D;
    engine::Ref<engine::Shader> genSkyTextureShader;

    bool openBloom = true, doHdr = true;
    float anamorphicRatio = 0;  // -1 keeps the whole width for the first level, 1 the whole height

    bool openLightShaft = true;
    engine::Ref<MyLightShaftsSettings> lightShaftsSettings;
    int radialBlurIterations = 2;  // becomes 1 to 4

    bool openColorGradding = true;
    engine::Ref<engine::TextAsset> LutAsset;  // 1024 x 32 texels of four half floats

    // Only kept.
    engine::Ref<engine::Material> fogMat;
    engine::Ref<engine::MeshRenderer> waterRender;
    float myTime = 10;
    bool HDR = true, useFog = true, buildinSky = false, openFog = true, useSimpleCloud = true;

    // Thin, high clouds: the global keyword "_FOATCLOUD".
    bool OpenPerlinCloud() const { return mOpenPerlinCloud; }
    void set_OpenPerlinCloud(bool on) { mOpenPerlinCloud = on; }

    // A quad over the whole picture, with the camera's view rays as its second coordinates. There
    // is one at a time: a new one ends the last.
    engine::Mesh* fullscreenQUAD() const;

    void enable() override;
    void update() override;
    void before_cull() override;
    void disable() override;
    void end() override;
    static void describe(engine::Describe<EnvironCtrl>& c);

private:
    void record_sky_and_clouds();
    void record_effects();
    std::optional<engine::Property> Bloom(StackFrame frame);
    std::optional<engine::Property> RenderLightShaft(const StackFrame& frame);
    bool has_color_table();
    bool has_material(engine::Ref<engine::Material>& material, std::string_view field,
                      const engine::Ref<engine::Shader>& shader);

    engine::Ref<engine::Camera> myCam;
    HungBuffer m_CmdBuffer1{"draw sky and clouds"}, m_CmdBuffer2{"image effect"};
    engine::Ref<engine::Material> blitMat, mat_copy, bloomMaterial, uberMaterial;
    engine::Ref<engine::Material> sunShaftsMaterial, simpleSunClearMaterial;
    engine::Ref<engine::Material> moonShaftsMaterial, simpleMoonClearMaterial;
    engine::Ref<engine::Texture2D> LutTexHalf;
    bool mOpenPerlinCloud = false;
    Demands demands_;
};

}  // namespace client
