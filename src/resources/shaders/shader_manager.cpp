/*
 * Finds shaders by name and renews them when content changes. `LoadShaderBundle` starts a routine
 * that requests the bundles; when the independent one comes, `OnIndependentShader` swaps it in,
 * builds the table from names to paths and reports completion. Look-ups then take shaders from the
 * bundle and register them in `mShaderDic`, and `load_rest` does the same for the remaining names
 * in the background. Each entry carries the age of its content: one older than `bundle_age_` is
 * looked for in the bundle again. The counter `loads_` makes callbacks of an overtaken load do
 * nothing.
 */
#include "resources/shaders/shader_manager.h"

#include <algorithm>

#include "core/content_age.h"
#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "resources/loading/scene_switch.h"
#include "resources/loading/www_loader.h"
#include "resources/shaders/all_shader_load_manager_ex.h"
#include "resources/shaders/shader_ex_config.h"

namespace client {
namespace {

constexpr int kLoadsAtOnce = 15;  // while shaders are loaded
constexpr int kUsualLoadsAtOnce = 3;
constexpr const char* kIndependentBundle = "shaderEX";

// Many materials are kept for the whole run, such as those of the UI and the screen's effects.
void succeed(const engine::Shader& old, engine::Shader& shader) {
    // Keeps a level set by `SetSingleShaderLOD` across the change of shader.
    shader.set_max_level(old.max_level());
    // Goes through all assets in memory, which is bearable because it happens only when a newer
    // shader replaces a known one.
    for (engine::Asset* const asset : engine::Asset::all()) {
        auto* const material = engine::as<engine::Material>(asset);
        if (material && material->shader() == &old) material->set_shader(&shader);
    }
}

}  // namespace

ShaderManager::~ShaderManager() {
    // A bundle callback may still come after this. It compares its number with `loads_`, which is
    // static and so can be read when the manager is gone, and then leaves the members alone.
    ++loads_;
    loadRestShaderRoutine.stop();
    CloseBundle();
}

// ---- Looking up ----

ShaderManager::ShaderManager() = default;

// An entry whose shader is gone counts as unknown, so callers may use `shader` without asking.
const ShaderManager::Known* ShaderManager::find(const Shaders& shaders, const std::string& name) {
    const auto found = shaders.find(name);
    return found != shaders.end() && found->second.shader ? &found->second : nullptr;
}

engine::Shader* ShaderManager::FindShader(std::string_view name) {
    if (name.empty()) {
        VLog::LogWarningOrError("Shader name is IsNullOrEmpty, cann't find ! use defaultshader !");
        return nullptr;
    }
    const std::string key(name);
    const Known* const known = find(mShaderDic, key);
    // An entry serves at once only if it is as new as the bundle. With age 1 and a bundle of age 2
    // the bundle is tried first, and the old shader is the answer only if that gives nothing.
    if (known && known->age >= bundle_age_) return known->shader.get();
    if (auto* shader = take_from_bundle(key)) return shader;
    if (known) return known->shader.get();
    if (const auto* early = find(mShaderDicForUpdateRes, key)) return early->shader.get();
    VLog::LogWarningOrError("cann't find {0} ! use defaultshader !", name);
    return nullptr;
}

engine::Shader* ShaderManager::take_from_bundle(const std::string& name) {
    const auto path = shaderNamePath.find(name);
    if (path == shaderNamePath.end() || !_shaderBundle) return nullptr;
    auto* const shader = _shaderBundle->load<engine::Shader>(path->second);
    // Registers under the shader's own name, so the table has to use the same name for later
    // look-ups to end in the map.
    if (shader) add(*shader, bundle_age_);
    return shader;
}

engine::Shader* ShaderManager::FindShaderWithoutDefault(std::string_view name) const {
    if (const Known* known = find(mShaderDic, std::string(name))) return known->shader.get();
    VLog::LogWarningOrError("cann't find {0} !", name);
    return nullptr;
}

engine::Shader* ShaderManager::GetTransparentVersion(engine::Shader* shader) {
    if (!shader || shader->name().find("Hair") != std::string::npos) return shader;
    return FindShader("V/Character/ModelTransparent");
}

void ShaderManager::AddShader(engine::Shader* shader, bool updateResShader) {
    if (!shader) return;
    if (!updateResShader) return add(*shader, ContentAge::now());
    // Written directly, so a later one of the same name simply takes the place, whatever its age.
    mShaderDicForUpdateRes[shader->name()] = {shader, ContentAge::now()};
}

void ShaderManager::add(engine::Shader& shader, int age) {
    const std::string& name = shader.name();
    if (const Known* const known = find(mShaderDic, name)) {
        // Equal age keeps the first: known 1 and new 1 changes nothing, known 1 and new 2
        // replaces.
        if (known->age >= age) {
            return VLog::LogWarning(
                "Shader have been contained in more than one dependency shader bundle! name = {0}",
                name);
        }
        // Must come before the entry is overwritten, since `known` points into it.
        succeed(*known->shader, shader);
    }
    mShaderDic[name] = {&shader, age};
    if (!shader.supported()) {
        VLog::LogWarningOrError("Shader is not supported on this graphic card !!! shader = {0}",
                                name);
    }
}

void ShaderManager::SetGlobalShaderLOD(int level) {
    engine::shader_globals().max_level = level;
    VLog::Log("SetGlobalShaderLOD {0}", level);
}

void ShaderManager::SetSingleShaderLOD(const std::string& name, int level) {
    // Reaches registered shaders only; one that still waits in the bundle isn't fetched for this.
    if (auto* shader = FindShaderWithoutDefault(name)) {
        shader->set_max_level(level);
    } else {
        VLog::LogError("SetSingleShaderLOD {0} failed, shader not found.", name);
    }
}

// ---- Loading ----

void ShaderManager::LoadShaderBundle(Once<void()> complete, bool isClear) {
    // Stops either `load` or `load_rest`, which share this field. A bundle request already made
    // can't be stopped that way, so the new number in `loads_` disowns its callback.
    zClientProxy::StopRoutineFunc(std::exchange(loadRestShaderRoutine, nullptr));
    ++loads_;
    VLog::Log("ShaderManager LoadShaderBundle, isclear = {0}, frame = {1}", isClear,
              engine::Time::frame());
    // The open bundle and its table stay, so names can still be looked up while the new one is on
    // its way.
    if (isClear) {
        mShaderDic.clear();
        mAllShaderLoadComplete = false;
    }
    loadRestShaderRoutine = zClientProxy::StartRoutineFunc(load(std::move(complete)));
}

void ShaderManager::CloseBundle() {
    if (_shaderBundle) _shaderBundle->unload(false);
    _shaderBundle = nullptr;
}

engine::Routine ShaderManager::load(Once<void()> complete) {
    co_await engine::next_frame();
    // Set back in `OnIndependentShader`. An overtaken load leaves that to its successor.
    CommonConst::MaxConcurrentWWWCnt = kLoadsAtOnce;
    auto& bundles = AllShaderLoadManagerEx::Instance();
    bundles.LoadDependencyShader();
    bundles.LoadPackageShaderVariantsCollection("shaderSVC");
    bundles.LoadIndependentShader(
        kIndependentBundle,
        [this, load = loads_, complete = std::move(complete)](auto* loader) mutable {
            if (load == loads_) OnIndependentShader(loader, std::move(complete));
        });
    load_scene_shaders_unless_late();
}

void ShaderManager::OnIndependentShader(WWWLoader* loader, Once<void()> complete) {
    CommonConst::MaxConcurrentWWWCnt = kUsualLoadsAtOnce;
    engine::Bundle* const bundle = loader ? loader->ClearWithoutUnLoadBundle() : nullptr;
    // Without a new bundle the old one, its age and its table all stay in use.
    if (bundle) {
        CloseBundle();
        _shaderBundle = bundle;
        // From here on, shaders registered with a lower age are stale and are fetched anew.
        bundle_age_ = ContentAge::now();
        shaderNamePath.clear();
    }
    std::vector<std::string> names;
    if (auto* table = bundle ? bundle->load<ShaderEXConfig>("ShaderEXConfig") : nullptr) {
        names = table->shaderNames;
        // Only whole pairs count: five names with four paths leave four. Of equal names the first
        // path wins.
        names.resize(std::min(names.size(), table->shaderPaths.size()));
        for (std::size_t i = 0; i < names.size(); ++i) {
            shaderNamePath.try_emplace(names[i], table->shaderPaths[i]);
        }
    } else {
        // The game goes on: it can show at least what doesn't need these.
        VLog::LogError(
            "There is no ShaderEXConfig in the bundle {0}, shaders can't be found by name",
            kIndependentBundle);
    }
    VLog::Log("LoadIndependentShaderComplete, updateTag = {0}, frame = {1}", "shaderUpdateTag",
              engine::Time::frame());
    // Needs the table filled above, as the look-up goes through it.
    mUITranspartColorShader = FindShader("Unlit/Transparent Colored");
    ReplaceFontShader();
    mAllShaderLoadComplete = true;
    loadRestShaderRoutine = zClientProxy::StartRoutineFunc(load_rest(std::move(names)));
    complete();
}

engine::Routine ShaderManager::load_rest(std::vector<std::string> names) {
    co_await engine::next_frame();
    for (const std::string& name : names) {
        // Spreads the work: 100 names take 201 frames with the one above. The result isn't needed,
        // since looking a name up registers its shader.
        co_await engine::next_frame();
        co_await engine::next_frame();
        FindShader(name);
    }
    loadRestShaderRoutine = nullptr;
    VLog::Log("Load All ShaderEx complete");
}

void ShaderManager::describe(engine::Describe<ShaderManager>& c) {
    c.base<Singleton<ShaderManager>>()
        .function<&ShaderManager::FindShader>("FindShader", "name")
        .function<&ShaderManager::FindShaderWithoutDefault>("FindShaderWithoutDefault", "name")
        .function<&ShaderManager::GetDefaultShader>("GetDefaultShader")
        .function<&ShaderManager::GetTransparentVersion>("GetTransparentVersion", "shader")
        .function<&ShaderManager::SetGlobalShaderLOD>("SetGlobalShaderLOD", "level")
        .function<&ShaderManager::SetSingleShaderLOD>("SetSingleShaderLOD", "name, level");
}

}  // namespace client
