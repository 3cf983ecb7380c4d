// `ImageEffectManager`: the main camera and its screen effects, as scripts reach them.
//
//     ImageEffectManager.GrayScreenEffect(true)
//     ImageEffectManager.ScreenDistortionEffect(true, Vector2(0.5, 0.5), 0.01, 1.34, 0.1, 0, done)
//
// Opening adds the effect to the main camera where it is missing, and starts it anew; closing only
// switches it off, also on a camera that no longer is the main one. Whoever closes an effect early
// ends its run: nobody is called back. Effects work in the order in which they were first opened.
// One that is opened while the main camera is off shows once that is on again. Each effect's own
// header explains its arguments.
//
// Scripts also have `BloomAndFlare` and `BloomAndFlareUseCircleBloom`, which take `open` and then
// what `BloomAndFlares::SetArg` does. Blend mode 0 forbids the camera HDR, and any other allows it.
#pragma once

#include <optional>
#include <string>

#include "core/main_camera.h"
#include "engine/math.h"

namespace engine {
class Curve;
class LuaFunction;
class Mesh;
template <typename T>
class Describe;
}  // namespace engine

namespace client {

class MotionBlurScreenEffect;

class ImageEffectManager : public MainCamera {
public:
    static void GrayScreenEffect(bool open);
    // A picture that was gray before the flash is so again afterwards.
    static void FadeInGrayScreenEffect(float deltaTime, float intensity, bool flashTwice);
    static void BlurScreenEffect(bool open, int downSample, int iterations, float blurSpread);

    // Gives the effect, also when closing; without a main camera, the one that it gave last.
    static client::MotionBlurScreenEffect* MotionBlurScreenEffect(bool open);
    // For cutscenes, on their own camera.
    static client::MotionBlurScreenEffect* PlayMotionBlurScreenEffect(
        engine::SceneObject& rootObject, const std::optional<engine::Curve>& distanceCurve,
        const std::optional<engine::Curve>& strengthCurve, int downSample, float duration);

    // A ring that is replaced doesn't call back either. Scripts may leave out `curValue` and
    // `sampleCnt` together, for 0.1 and 2.
    static void ScreenDistortionEffect(bool open, engine::Vector2 center, float deltaValue,
                                       float maxValue, float waveSize, float delayTime,
                                       const engine::LuaFunction& endCallBack);
    static void ScreenDistortionEffect2(bool open, engine::Vector2 center, float curValue,
                                        float deltaValue, float maxValue, float waveSize,
                                        float delayTime, float sampleCnt,
                                        const engine::LuaFunction& endCallBack);
    static void MaskScreenDistortionEffect(bool open, float distortTimeFactor,
                                           float distortStrength, float delayTime, float duration,
                                           bool useAlphaMask,
                                           const std::optional<std::string>& noiseTexture,
                                           float maskDownSample, float mainDownSample);
    static void ScreenWaveEffect(bool open, float sampleCnt, engine::Vector2 center,
                                 float distanceFactor, float timeFactor, float totalFactor,
                                 float waveWidth);

    // Debug views, from components that a higher folder has: how often each pixel is drawn, and
    // which mip level it shows.
    static void OpenOverDrawMode(bool open);
    static void OpenMipMapVisual(bool open);

    // Starts the rings whose delay is over. The driver calls it in every frame.
    static void Update();

    // Destroys every `ImageEffectBase` of the main camera.
    static void clearEffect();

    // A grid of so many vertices, at least 2 each way, from -1 to 1 in x and y: the whole screen
    // for a shader that takes positions as they are. It has no texture coordinates.
    static engine::Mesh* CreateMesh(int width, int height);

    // Shared grids of 30 x 25 and 2 x 2, made on first use. Only null can be set, which ends one.
    static engine::Mesh* PolygonMesh();
    static engine::Mesh* SquareMesh();
    static void set_PolygonMesh(engine::Mesh* mesh);
    static void set_SquareMesh(engine::Mesh* mesh);

    static void describe(engine::Describe<ImageEffectManager>& c);
};

}  // namespace client
