// `ShaderGlobalCtrl`: the one component of a scene that owns what all its shaders share: light, fog
// and the like (`shader_global_values.h`). It publishes all of them as it wakes; then scripts
// change them:
//
//     local scene = ShaderGlobalCtrl.Instance
//     scene.FogColor = Color.New(0.9, 0.6, 0.4, 1)
//     scene.Level = 1                     -- that level's fog, lights, shaders and objects
//
// What was published stays when the scene goes, until somebody overwrites it. In every frame it
// publishes "_GlobalTime", seconds that go back by 1000 whenever they pass 1000.
#pragma once

#include <array>
#include <vector>

#include "engine/reset.h"
#include "engine/scene/component.h"
#include "render/lighting/shader_global_values.h"

namespace client {

class SkyBase;

class ShaderGlobalCtrl : public engine::Component, public ShaderGlobalValues {
public:
    enum class ProfilerLevel : int { Low, Mid, High, Movie };
    using Floats = std::vector<float>;

    ShaderGlobalCtrl();
    ~ShaderGlobalCtrl() override;

    // The one that woke last; null once it has ended.
    static ShaderGlobalCtrl* Instance();

    // The player's quality, which a controller begins with, and the shaders' detail for each level.
    static inline int HardWareLevel = 2;
    static inline std::array<int, 4> shaderLod{200, 300, 400, 500};

    // By level. What is missing counts as 0.
    Floats fogStarts, fogEnds, fogWeights, fogHeights, fogHeightWeights, fogDistanceWeights;
    engine::Ref<engine::SceneObject> mLowNoShow, mLowAndMiddleNoShow;

    // By period, for `SceneEnvironmentCtrl`.
    Floats sunIntensitys, skyboxBlends;
    std::vector<Color> sunColors, fogColors;

    Vector3 gCameraLightDir = kHighBehind;

    // The gradient ambient, as it was last worked out.
    engine::Vector4 modelKovraSHAr{0}, modelKovraSHAg{0}, modelKovraSHAb{0};
    engine::Vector4 modelKovraSHBr{0}, modelKovraSHBg{0}, modelKovraSHBb{0}, modelKovraSHC{0};

    // Only kept: the scene's authors tell its scripts.
    Floats layerCullDistance0, layerCullDistance1, layerCullDistance2, layerCullDistance3;
    engine::Ref<engine::SceneObject> mSkyDynamic, mSkyStatic;
    engine::Ref<SkyBase> mSkyMgr;
    engine::Ref<engine::SceneObject> sceneSpecularLight, sceneSpecularLight2, mainLight;
    bool HDROpen = false, openPPSBloom = false, mOpenSpecular = true;
    Color gCameraLightColorLow{0.3f, 0.3f, 0.3f, 1};
    float intensity = 1, threshold = 0.5f, softKnee = 0.5f, diffusion = 5, anamorphicRatio = 0;

    // Kept within 0 to 3. It becomes `HardWareLevel` too. The fog's weight stays as it is.
    int Level() const { return int(mLevel); }
    void set_Level(int level);
    void SetLevel();  // applies it again

    // Publishes light, fog and shading anew, with the fog of `HardWareLevel`.
    void AllSet();
    void UpdateGradientAmbient();
    void SetFogEnd_Start_T() { publish(&ShaderGlobalValues::gFogEnd); }
    void SetGlobalCubeMap(engine::CubeMap* map);  // without storing it
    void CloseHDRandLinear();

    // For `Camera.layerDistances`. A level that doesn't exist reads as level 0, and stores nothing.
    const Floats& GetLayerCullDistanceByLevel(int level);
    void SetLayerCullDistanceByLevel(int level, Floats distances);

    // A neutral light, for where there is no scene.
    static void InitEditorEnv();

    void awake() override;
    void update() override;
    static void describe(engine::Describe<ShaderGlobalCtrl>& c);

private:
    void use_fog_of(ProfilerLevel level);
    void show_objects_of_level();
    Floats* cull_distances(int level);

    ProfilerLevel mLevel = ProfilerLevel::High;
    float time = 10;

    static const engine::Reset reset_;
};

}  // namespace client
