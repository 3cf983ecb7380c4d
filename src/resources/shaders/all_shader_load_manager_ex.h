// `AllShaderLoadManagerEx`: loads the bundles that shaders come in, for `ShaderManager`, and has
// the shaders that they list built ahead of their use, a few frames apart:
//
//     shader/shaderEX.kessab     most shaders, with the table of their names
//     shader/shaderSVC.kessab    shaders that are registered at once; a package needn't have it
//     shader/NAME.kessab         what effects and models need beside their own bundles, as listed
//                                in effect.json and model_shader.json
//
// The first is handed over. The others stay open here until newer ones are: content that comes
// meanwhile refers to their shaders. One that can't be had takes nothing from the others, and is
// waited for.
//
// Main thread.
#pragma once

#include <deque>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "core/once.h"
#include "core/singleton.h"
#include "engine/object/ref.h"
#include "engine/scene/routine.h"

namespace engine {
class Bundle;
}

namespace client {

class WWWLoader;

class AllShaderLoadManagerEx : public Singleton<AllShaderLoadManagerEx> {
public:
    AllShaderLoadManagerEx();
    ~AllShaderLoadManagerEx();

    void ClearAllDependencyShaderBundle();  // closes all; what was taken from them stays
    void LoadDependencyShader();
    void LoadPackageShaderVariantsCollection(const std::string& name);

    // `complete` gets the bundle's loader, or null when it can't be had.
    void LoadIndependentShader(const std::string& name, Once<void(WWWLoader*)> complete);

private:
    using Bundle = engine::Ref<engine::Bundle>;

    void load(const std::string& name);
    engine::Routine warm_up();

    // Has the effects read their file anew: effects/manager/fx_templates.cpp
    static std::optional<std::vector<std::string>> read_effect_shaders();

    std::map<std::string, Bundle> mAllDependencyShaderBundle;  // by name; none for one to come
    std::deque<Bundle> unwarmed_;
    engine::Routine warming_;
    Bundle packageShaderBundle;
};

}  // namespace client
