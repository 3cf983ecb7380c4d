/*
 * Loads shader bundles through the batch loader and keeps them open: one for each name on the
 * effect and model lists, and a package bundle whose shaders go to `ShaderManager` at once. The
 * independent bundle is only passed on to the caller. An entry in `mAllDependencyShaderBundle`
 * means that its name is wanted, even before the bundle has come, and late callbacks go by that.
 * Listed bundles queue in `unwarmed_`, which one routine empties over several frames; the package
 * bundle is warmed up in its own callback.
 */
#include "resources/shaders/all_shader_load_manager_ex.h"

#include <algorithm>

#include "core/data/json_helper.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/graphics/shading/shader_warm_up.h"
#include "resources/loading/batch_manager.h"
#include "resources/shaders/shader_manager.h"
#include "resources/store/config_file.h"

namespace client {
namespace {

std::string shader_bundle(const std::string& name) {
    return Util::GetAssetPath("shader/" + name + ".kessab");
}

// `unload(false)` leaves the objects already loaded from the bundle, so shaders in use survive.
void close(const engine::Ref<engine::Bundle>& bundle) {
    if (bundle) bundle->unload(false);
}

// When the same bundle comes again nothing is closed, as that would shut the one to be kept.
void replace(engine::Ref<engine::Bundle>& place, engine::Bundle* bundle) {
    if (place != bundle) close(std::exchange(place, bundle));
}

void run_warm_up(engine::Bundle& bundle, std::string_view message) {
    const auto* const shaders = bundle.main_asset<engine::ShaderWarmUp>();
    if (!shaders) return;
    const double start = engine::Time::real();
    shaders->run();
    VLog::Log(message, bundle.name(), engine::Time::real() - start, engine::Time::frame());
}

}  // namespace

AllShaderLoadManagerEx::AllShaderLoadManagerEx() = default;
AllShaderLoadManagerEx::~AllShaderLoadManagerEx() { warming_.stop(); }

// Emptying the map also calls off loads under way: their callbacks no longer find the name and
// return.
void AllShaderLoadManagerEx::ClearAllDependencyShaderBundle() {
    close(std::exchange(packageShaderBundle, nullptr));
    for (const auto& [name, bundle] : std::exchange(mAllDependencyShaderBundle, {})) close(bundle);
}

void AllShaderLoadManagerEx::LoadDependencyShader() {
    const auto of_effects = read_effect_shaders();
    // Without the effects' list nothing is touched, and the bundles of the last load stay open.
    if (!of_effects) return VLog::LogError("Effect dependency shader config is null !");
    VLog::Log("GetModelDependencyShader config");
    const auto of_models = read_config("model_shader.json", [](std::string_view text) {
        return JsonHelper::ToObject(text).at("shader").get<std::vector<std::string>>();
    });
    if (!of_models) VLog::LogError("Model dependency shader config is null !");

    std::vector<std::string> names = *of_effects;
    if (of_models) names.insert(names.end(), of_models->begin(), of_models->end());
    // Closes only what has left the lists. A bundle still listed stays open until `load` has its
    // successor.
    std::erase_if(mAllDependencyShaderBundle, [&](const auto& entry) {
        if (std::ranges::count(names, entry.first) > 0) return false;
        close(entry.second);
        return true;
    });
    for (auto name = names.begin(); name != names.end(); ++name) {
        // Only the first of equal names is loaded: in a, b, a the search before the third finds
        // the first, so the third is skipped.
        if (std::find(names.begin(), name, *name) == name) load(*name);
    }
}

void AllShaderLoadManagerEx::load(const std::string& name) {
    // Keeps a bundle that is there and adds an empty entry for a new name. This must precede the
    // batch, whose callback takes a missing entry for a name no longer wanted.
    mAllDependencyShaderBundle.try_emplace(name);
    const auto is_listed = [this, name] { return mAllDependencyShaderBundle.contains(name); };
    BatchManager& loads = BatchManager::Instance();
    WWWLoaderBatch batch = loads.CreateBatchLoader(
        "EffectShader",
        [this, name, is_listed](WWWLoaderBatch batch) {
            if (!is_listed() || !batch.CheckBatchValid()) return;
            VLog::Log("KeyPath: LoadDependencyShaderComplete");
            engine::Bundle* const bundle =
                batch.dependentLoaderQueue()[0]->ClearWithoutUnLoadBundle();
            replace(mAllDependencyShaderBundle[name], bundle);
            unwarmed_.emplace_back(bundle);
            // A routine that is already running will reach the new bundle by itself.
            if (!warming_.running()) warming_ = zClientProxy::StartRoutineFunc(warm_up());
        },
        {.immediateCallBack = true, .patient = is_listed, .bears_refusals_for = kAsLongAsWanted});
    loads.AddDependentLoaderToBatch(batch, shader_bundle(name), DownloadPRI_FromFile);
    batch.CmpInsertElementToBatch();
}

engine::Routine AllShaderLoadManagerEx::warm_up() {
    co_await engine::next_frame();  // the others that come now may hold the shaders that one names
    while (!unwarmed_.empty()) {
        const Bundle bundle = std::move(unwarmed_.front());
        unwarmed_.pop_front();
        if (!bundle || !bundle->main_asset<engine::ShaderWarmUp>()) continue;
        // With two bundles to warm up, they run three and five frames after the start: one frame
        // at first, then two before each. Those without a warm-up cost none.
        co_await engine::next_frame();
        co_await engine::next_frame();
        // The bundle may have been closed during the wait, so the reference is asked again.
        if (!bundle) continue;
        run_warm_up(*bundle,
                    "[KeyPath]not package shader variants end to warmup .name={0} "
                    "time ={1},frameCount={2}");
    }
}

void AllShaderLoadManagerEx::LoadPackageShaderVariantsCollection(const std::string& name) {
    const std::string path = shader_bundle(name);
    VLog::Log("Begin to  load package shader variants,assetPath={0}", path);
    if (!ResService::Instance().GetResLoadInfo(path).Exist()) return;
    BatchManager& loads = BatchManager::Instance();
    WWWLoaderBatch batch = loads.CreateBatchLoader("ShaderSVCLoader", [this](WWWLoaderBatch batch) {
        if (!batch.CheckBatchValid()) return;
        VLog::Log("KeyPath: package svc bundle load complete");
        engine::Bundle& bundle = *batch.dependentLoaderQueue()[0]->ClearWithoutUnLoadBundle();
        replace(packageShaderBundle, &bundle);
        for (const std::string& asset : bundle.asset_names()) {
            auto* const shader = bundle.load<engine::Shader>(asset);
            if (!shader) continue;
            VLog::Log("add package shader to map,shaderName={0}", shader->name());
            ShaderManager::Instance().AddShader(shader, false);
        }
        run_warm_up(bundle,
                    "[KeyPath]package shader variants end to warmup .name={0} "
                    "time ={1},frameCount={2}");
    });
    loads.AddDependentLoaderToBatch(batch, path, DownloadPRI_FromFile);
    batch.CmpInsertElementToBatch();
}

void AllShaderLoadManagerEx::LoadIndependentShader(const std::string& name,
                                                   Once<void(WWWLoader*)> complete) {
    BatchManager& loads = BatchManager::Instance();
    WWWLoaderBatch batch = loads.CreateBatchLoader(
        "ShaderExLoader", [complete = std::move(complete)](WWWLoaderBatch batch) mutable {
            // Failure is reported too, with null, so that the caller can finish its own load.
            if (!batch.CheckBatchValid()) return complete(nullptr);
            VLog::Log("KeyPath: AllShaderLoadManagerEx LoadIndependentShaderComplete");
            complete(batch.dependentLoaderQueue()[0].get());
        });
    loads.AddDependentLoaderToBatch(batch, shader_bundle(name), DownloadPRI_Superlative);
    batch.CmpInsertElementToBatch();
}

}  // namespace client
