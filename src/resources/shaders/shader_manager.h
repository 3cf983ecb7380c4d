// `ShaderManager`: every shader that the client uses, by name.
//
//     material->set_shader(ShaderManager::Instance().FindShader("Unlit/Text"));    // may be none
//     material->set(ShaderManager::MainTexId, texture);
//
// After the update, the driver has the shader bundles loaded (`LoadShaderBundle`). Most shaders are
// in one bundle with a table of their names; each is taken from it when somebody first looks it up,
// or in the background. Before that, only the shaders of the update screen are there.
//
// The bundles stay open until they are loaded anew, since whatever content comes later refers to
// their shaders: figures, skies, maps. All that they keep in memory is the shaders' packed texts.
//
// After an update of the running game they are loaded anew (`content_age.h`). Each old bundle stays
// until the new one is open, and longer if that can't be had. Until a shader has come, the old one
// serves; then the materials that use that go over to the new one, since many are kept for the
// whole run.
//
// Main thread.
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/once.h"
#include "core/singleton.h"
#include "engine/graphics/shading/shader.h"
#include "engine/scene/routine.h"

namespace engine {
class Bundle;
}

namespace client {

class WWWLoader;

class ShaderManager : public Singleton<ShaderManager> {
public:
    ~ShaderManager();

    // The properties that client code sets.
    using Property = engine::Property;
    static inline const Property ColorId{"_Color"};
    static inline const Property TintColorId{"_TintColor"};
    static inline const Property MainTexId{"_MainTex"};
    static inline const Property AlphaTexId{"_AlphaTex"};
    static inline const Property AlphaTex2Id{"_AlphaTex2"};
    static inline const Property MaskTexId{"_MaskTex"};
    static inline const Property IntensityId{"_intensity"};
    static inline const Property GrayPercentId{"_GrayPercent"};
    static inline const Property CutOffId{"_Cutoff"};
    static inline const Property RimColorId{"_RimColor"};
    static inline const Property RimPower{"_RimPower"};
    static inline const Property NormalMapId{"_Normal"};
    static inline const Property UVStrengthId{"_UVStrength"};
    static inline const Property ColorIntensityId{"_ColorIntensity"};
    static inline const Property TexAtlasTilingId{"_TexAtlasTiling"};
    static inline const Property DissloveId{"_Disslove"};
    static inline const Property ZeroPosId{"_ZeroPos"};
    static inline const Property EmissionHandle{"_EmissionHandle"};
    static inline const Property Sharpen{"_Sharpen"};
    static inline const Property EColor{"_EColor"};

    // Loads all shader bundles anew. `complete` is called once the table of names is there, unless
    // another load has begun. With `isClear`, what was registered before is forgotten first.
    void LoadShaderBundle(Once<void()> complete, bool isClear);
    bool CheckAllShaderLoadComplete() const { return mAllShaderLoadComplete; }

    // Under its own name. The first of a name stays until an update, but the update screen's
    // shaders replace each other; they are found only where there is no other.
    void AddShader(engine::Shader* shader, bool updateResShader);

    // Null for a name that nobody knows, which is logged. The second one takes none from the
    // bundle.
    engine::Shader* FindShader(std::string_view name);
    engine::Shader* FindShaderWithoutDefault(std::string_view name) const;
    engine::Shader* GetDefaultShader() const { return nullptr; }  // there is none
    // The shader for a character that is seen through.
    engine::Shader* GetTransparentVersion(engine::Shader* shader);

    // Gives the labels' fonts their shaders (ui/toolkit/text/text_for_lower_folders.cpp).
    void ReplaceFontShader();

    engine::Shader* UITranspartColorShader() const { return mUITranspartColorShader.get(); }

    // The greatest level of detail, for all shaders or for one.
    void SetGlobalShaderLOD(int level);
    void SetSingleShaderLOD(const std::string& name, int level);

    static void describe(engine::Describe<ShaderManager>& c);

private:
    friend class Singleton<ShaderManager>;
    ShaderManager();
    struct Known {
        engine::Ref<engine::Shader> shader;
        int age;
    };
    using Shaders = std::unordered_map<std::string, Known>;

    static const Known* find(const Shaders& shaders, const std::string& name);
    engine::Shader* take_from_bundle(const std::string& name);
    void add(engine::Shader& shader, int age);
    void CloseBundle();
    engine::Routine load(Once<void()> complete);
    void OnIndependentShader(WWWLoader* loader, Once<void()> complete);
    engine::Routine load_rest(std::vector<std::string> names);

    Shaders mShaderDic;
    Shaders mShaderDicForUpdateRes;
    std::unordered_map<std::string, std::string> shaderNamePath;  // to the asset in the bundle
    engine::Ref<engine::Bundle> _shaderBundle;
    int bundle_age_ = 0;  // of its content
    engine::Ref<engine::Shader> mUITranspartColorShader;
    engine::Routine loadRestShaderRoutine;
    bool mAllShaderLoadComplete = false;
    static inline int loads_ = 0;  // tells whether a load is still the last one
};

}  // namespace client
