// `HDRHelper`: the post-processing stack of a camera.
//
//     local stack = camera.object:AddComponent(HDRHelper)    -- with bloom, colour table and gamma
//     stack.OpenVignette = true
//     stack.intensity = 6
//
// Before its camera culls, it records this frame's work, which runs before the image effects:
//
//     gaussian blur           in the camera's picture
//     need-correct renderers  drawn over that; the rest goes for them too
//     copy                    into "_temp"
//     bloom, light shafts     from "_temp", for the uber pass
//     depth of field          its result takes the place of "_temp"
//     uber pass               back into the camera's picture: chromatic aberration, bloom, shafts,
//                             vignette, gamma, colour table and fading, each by its keyword
//     HUD renderers           over the finished picture
//
// A second buffer draws the sky before the opaque things; that one stays when the stack is switched
// off. The stack looks for its shaders once, when it is made. Without the uber or the copy shader
// it changes nothing and draws only sky and renderers. Main thread.
#pragma once

#include <optional>

#include "render/hung_buffer.h"
#include "render/stack/bloom.h"
#include "render/stack/depth_of_field.h"

namespace client {

class DepthHelper;
class SkyBase;

class HDRHelper : public engine::Component, public BloomSettings, public LensSettings {
public:
    template <typename T>
    using Ref = engine::Ref<T>;
    using Color = engine::Color;
    enum class VignetteMode { Classic, Masked };

    HDRHelper();
    ~HDRHelper() override;

    // ---- The picture ----

    bool bUseBeforeImageEffect = true;  // else after them; read when it is switched on
    bool openNanCheck = false;          // the copy blackens what is no finite number
    Ref<engine::Material> lutMat, bloomMat, blurMat;  // the first is the uber material

    // Whether the temporaries hold values above 1, and an alpha then.
    bool UseHDR() const { return bUseHDR; }
    void set_UseHDR(bool on) { bUseHDR = on; }
    bool OpenAlpha() const { return bNeedAlpha; }
    void set_OpenAlpha(bool on) { bNeedAlpha = on; }

    // The scene's values are linear, and the uber pass encodes them as sRGB.
    bool OpenLinear() const { return openLinear; }
    void set_OpenLinear(bool on);

    // See `DepthHelper`. Stays off where that can't work.
    bool OpenDepth() const { return openDepth; }
    void set_OpenDepth(bool on);

    // ---- Bloom, by its `BloomSettings` ----

    bool OpenBloom() const { return openBloom; }
    void set_OpenBloom(bool on) { set_switch(openBloom, on); }
    float anamorphicRatio = 0;  // only stored
    float bloomScale = 2;       // divides the camera's size for the first level
    int maxPyramidSize = 10;    // read when it is made

    // ---- The colour table: 32 slices of 32 x 32 side by side, blue from slice to slice ----

    bool OpenLut() const { return openLut; }
    void set_OpenLut(bool on);
    Ref<engine::Texture> lutTexture;
    std::string lutTexBytesPath = "/model/auxTexture/commonBytes/lut_bytes.kessab";
    std::string lutTexPngPath = "/model/auxTexture/commonTexture/hdr_lut_png.kessab";
    // Loads it if there is none: the half floats where the device has them. A failure is logged.
    engine::Texture* GetLutTexture();

    // ---- Chromatic aberration, vignette and fading ----

    bool OpenChromaticAberration() const { return openChromaticAberration; }
    void set_OpenChromaticAberration(bool on) { set_switch(openChromaticAberration, on); }
    Ref<engine::Texture> ca_spectralLut;  // none: red, green, blue
    float ca_intensity = 0;

    bool OpenVignette() const { return openVignette; }
    void set_OpenVignette(bool on) { set_switch(openVignette, on); }
    VignetteMode vi_mode = VignetteMode::Classic;
    Color vi_color{0, 0, 0, 1};
    engine::Vector2 vi_center{0.5f, 0.5f};
    float vi_intensity = 0.2f, vi_smoothness = 0.6f, vi_roundness = 0.55f;
    bool vi_rounded = false;
    float vi_opacity = 1;          // of the masked one
    Ref<engine::Texture> vi_mask;  // the picture stays where it is white and opaque
    void SetVignetteParam(engine::Vector2 center, Color color, VignetteMode mode, float strength,
                          float smoothness, float roundness, float opacity, bool rounded,
                          engine::Texture* mask);

    bool OpenColorFading() const { return openColorFading; }
    void set_OpenColorFading(bool on) { set_switch(openColorFading, on); }
    float cf_fadingprogress = 0;
    Color cf_fadingColor{0, 0, 0, 1};

    // ---- Blurs ----

    bool OpenGaussianBlur() const { return openGaussianBlur; }
    void set_OpenGaussianBlur(bool on);
    int gb_downSample = 4, gb_iterations = 3;
    float gb_blurSpread = 0.6f;

    // Depth of field, by its `LensSettings`. Stays off without its shader, or below shader
    // level 35.
    bool OpenDOF() const { return openDOF; }
    void set_OpenDOF(bool on);
    static bool IsDOFSupport();

    // ---- The sky and its light shafts: neither without `skyMgr` ----

    Ref<SkyBase> skyMgr;
    bool OpenDynamicSky() const { return openDynamicSky; }
    void set_OpenDynamicSky(bool on);
    int skyRTDownScale = 2;
    void RenderSkyBox();  // adds the sky pass to the sky's buffer

    bool OpenLightShaft() const { return openLightShaft; }
    void set_OpenLightShaft(bool on) { openLightShaft = on; }
    int radialBlurIterations = 2;

    // ---- Renderers that the main camera's stack draws ----

    // For the next frame alone. False, and the caller has to draw it, unless `OpenRenderHud` is on
    // and a stack is at work on the main camera.
    static bool AddSceneHudRender(engine::Renderer* renderer);
    bool OpenRenderHud() const { return openRenderHud; }
    void set_OpenRenderHud(bool on);

    // Until they are removed, as long as they are on. False when that changes nothing, and before
    // the first such stack.
    static bool AddNeedCorrectRenderList(engine::Renderer* renderer);
    static bool RemoveNeedCorrectRenderList(engine::Renderer* renderer);
    static void ClearNeedCorrectRenderList();

    // See `screen_meshes.h`. The border is a new mesh each time; null without a camera.
    static engine::Mesh* fullscreenTriangle();
    engine::Mesh* borderQUAD() const;

    void awake() override;
    void enable() override;
    void before_cull() override;
    void disable() override;
    void end() override;
    static void describe(engine::Describe<HDRHelper>& c);

private:
    // hdr_helper.cpp
    void initialise();
    void hang();
    PixelSize camera_size() const;
    PixelSize picture_size() const;
    engine::PixelFormat color_format() const;
    void record_effects(StackFrame frame);
    engine::Property RenderBloom(const StackFrame& frame);
    bool RenderLightShaft(const StackFrame& frame);  // whether there are any
    void run_uber_pass(const StackFrame& frame);

    // hdr_helper_uber.cpp
    void set_switch(bool& which, bool on) { bChange |= std::exchange(which, on) != on; }
    void set_color_table();
    void apply_gamma_keywords();
    void set_uber_values();
    void RenderChromaticAberration();
    void RenderVignette();

    // hdr_helper_renderers.cpp
    void begin_taking_renderers();
    void stop_taking_renderers();
    static void allow_need_correct_renderers();
    void record_need_correct_renderers();
    void record_hud_renderers();

    bool openBloom = true, openLut = true, openLinear = true, bUseHDR = true;
    bool openDepth = false, openChromaticAberration = false, openVignette = false;
    bool openGaussianBlur = false, openColorFading = false, openDOF = false, bNeedAlpha = false;
    bool openDynamicSky = false, openLightShaft = false, openRenderHud = false;
    bool bChange = true;  // the uber material's keywords are behind the switches
    bool bIsMainCamera = false;
    bool mFailToAddSkyCMB = false;  // there was no camera: the sky hangs only while the stack does
    int pyramid_levels_ = 1;

    Ref<engine::Camera> mCamera;
    HungBuffer mCMB{"HDRHelper"};
    std::optional<HungBuffer> mCMBSky;
    Ref<DepthHelper> depthHelper;
    Ref<engine::Material> mMatCopy, DOFMat;
    Ref<engine::Shader> DOFShader;
    Ref<engine::Texture> own_spectrum_;
};

}  // namespace client
