// `ShaderGlobalValues`: the light, fog and water of a scene, as its `ShaderGlobalCtrl` stores them.
//
//     scene.set(&ShaderGlobalValues::gFogColor, dusk);      // what `scene.FogColor = dusk` does
//     const Vector3 to_sun = scene.gMainLightDir;
//
// One table in the implementation has a row for each: the property's name for scripts, the field's
// for content, and what shaders get when it is written. Writing a field itself publishes nothing.
#pragma once

#include "engine/math.h"
#include "engine/object/object.h"

namespace engine {
class CubeMap;
class Material;
class SceneObject;
class Texture;
}  // namespace engine

namespace client {

class ShaderGlobalCtrl;

struct ShaderGlobalValues {
    using Color = engine::Color;
    using Vector3 = engine::Vector3;
    static constexpr Color kWhite{1, 1, 1, 1}, kBlack{0, 0, 0, 1}, kDim{0.3f, 0.3f, 0.3f, 1};
    static constexpr Vector3 kHighBehind{0.3f, 0.8f, -0.6f};

    // Fog. Shaders get 1 / (end - start) and 1 / height, which may be infinite.
    bool mOpenFog = true;
    Color gFogColor = kWhite;
    float gFogStart = 30, gFogEnd = 250, gFogWeight = 1;
    float gFogHeight = 100, gFogHeighWeight = 0.5f, gFogDistanceWeight = 0.5f;

    // Lights. Directions are towards them.
    Vector3 gMainLightDir = kHighBehind;
    Color gMainLightColor = kWhite;
    float gMainLightIntensity = 1.4f;
    Color gSpecularLightColor = kWhite;
    float gSpecualrLightIntensity = 3;
    Color gCameraLightColor = kDim;
    Vector3 gSceneSpecularLightDir = kHighBehind, gSceneSpecularLightDir2{0.5f, 0.5f, -0.5f};
    float gSceneSpecularLightIntensity = 1, gSceneSpecularLight2Intensity = 0.5f;
    float gSceneLightColorIntensity = 1;
    Color gTimeLightColor = kWhite, gModelTimeLightColor = kWhite;
    float gTimeLightIntensity = 1, gModelTimeLightIntensity = 1;

    // Ambient light and reflections. The gradient waits for `UpdateGradientAmbient`.
    Color gModelAmbientColor = kDim, glightAmbientColor = kDim;
    float gModelAmbientIntensity = 1, gSHWeight = 0;
    Color gModelSkyColor{0, 0, 1, 1}, gModelEquatorColor = kWhite, gModelGroundColor{1, 0, 0, 1};
    float gModelSkyColorIntensity = 1, gModelEquatorColorIntensity = 1;
    float gModelGroundColorIntensity = 1;
    engine::Ref<engine::CubeMap> mCubemap;
    float mCubemapIntensity = 1;

    // Shadows and terrain.
    Color gShadowColor{0.6196f, 0.6196f, 0.6196f, 1}, mBakedShadowColor = kBlack;
    float gShadowHeight = 0, gTerrainHeight = 0;

    // Rim, ramp and outline.
    Color envRimColor = kWhite, sceneHighLightColor = kWhite, sceneShadowColor = kBlack;
    Color gSceneAmbientColor = kBlack, gOutlineColor = kBlack;
    float gSceneRampThreshold = 0, gSceneRampSmooth = 0, gOutline = 0.1f;

    // Flowing water.
    bool mOpenFlow = false;
    engine::Ref<engine::Texture> gFlowNormal;
    engine::Vector4 gFlow1DirectAndSpeed{0}, gFlow2DirectAndSpeed{0};
    float gFlowNormalStength = 0, gFlowGloss = 0, gFlowShininess = 0;

    // Switches. `mOpenLinear` squares the main and the specular light, from their next write on.
    bool mOpenLut = true, mOpenLinear = true, mOpenLightShaft = false, mOpenDynamicSky = false;

    // The sky's box, its shared material, and that one's "_Duration". A scene that stores none has
    // the one that the material was saved with.
    engine::Ref<engine::SceneObject> mSkybox;
    engine::Ref<engine::Material> mSkyboxMat;
    float mSkyboxBlend = 0;
    Color backgroundColor = kDim;

    // Stores and publishes; some rows do neither for the value that they have. For flags, floats,
    // 3-vectors and colours.
    template <typename T>
    void set(T ShaderGlobalValues::*field, std::type_identity_t<T> value);

    // Publishes what is stored, in any case.
    template <typename... T>
    void publish(T ShaderGlobalValues::*... fields) {
        (publish_at(&(this->*fields)), ...);
    }

protected:
    void publish_all();  // as the scene begins
    static void describe_values(engine::Describe<ShaderGlobalCtrl>& c);

private:
    void publish_at(const void* field);
};

}  // namespace client
