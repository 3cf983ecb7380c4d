// The shaders that all maps share, and building their variants before a map draws with them.

#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/graphics/shading/shader_warm_up.h"
#include "engine/scene/scene_object.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/loading/batch_manager.h"
#include "resources/loading/scene_switch.h"
#include "resources/store/res_service.h"
#include "scene/load/scene_bundles.h"
#include "scene/load/scene_load_manager.h"
#include "scene/load/switch_log.h"

namespace client {
namespace {

using Collections = std::vector<engine::Ref<engine::ShaderWarmUp>>;

constexpr const char* kShaders = "map/shader_bake.kessab";
constexpr const char* kCommonVariants = "map/scene_common_svc.kessab";

// A game without maps has neither of the two, and that is no error.
bool game_has(const char* bundle) {
    // A file counts when its load info exists or, if resources are downloaded during play, when
    // the service says that it needs an update.
    const std::string path = Util::GetAssetPath(bundle);
    const ResService& service = ResService::Instance();
    return service.GetResLoadInfo(path).Exist() ||
           (CommonProxy::bPlayResDownload && service.CheckIsNeedUpdate(path));
}

// An invalid batch gives an empty list, so callers loop over nothing. Only the first loader's
// assets are looked through, and those of other types are passed over.
Collections collections_in(const WWWLoaderBatch& batch) {
    Collections found;
    if (!batch.CheckBatchValid()) return found;
    for (engine::Object* asset : batch.dependentLoaderQueue()[0]->LoadAll()) {
        if (auto* const collection = engine::as<engine::ShaderWarmUp>(asset)) {
            found.emplace_back(collection);
        }
    }
    return found;
}

void warm_up(const engine::ShaderWarmUp& collection, std::string_view kind) {
    const float start = real_time();
    collection.run();
    VLog::Log("[KeyPath]{3} scene shader variants end to warmup .name={0} time ={1},frameCount={2}",
              collection.name(), real_time() - start, engine::Time::frame(), kind);
}

// Spreads the cost: before each collection it waits one frame, or two on low and medium quality.
// The list is taken by value because the routine outlives the call that starts it, and a reference
// would dangle after the first wait.
engine::Routine warm_up_over_frames(Collections collections) {
    for (const auto& collection : collections) {
        co_await engine::next_frame();
        if (HardWareQuality::IsPlayerQualityLowOrMedium()) co_await engine::next_frame();
        // Tested after the waits, so that the state of the reference in this very frame decides,
        // not the one from when the list was made.
        if (collection) warm_up(*collection, "common");
    }
}

engine::Routine load_common_collections() {
    co_await engine::next_frame();
    if (!game_has(kCommonVariants)) co_return;
    load_alone("CommonShaderVariantsCollection", kCommonVariants, true, DownloadPRI_Necessary,
               [](WWWLoaderBatch batch) {
                   zClientProxy::StartRoutineFunc(warm_up_over_frames(collections_in(batch)));
               });
}

}  // namespace

// When `LateLoadShader` is set and nobody has asked for shaders yet, nothing is loaded here, and
// it is left to a later call of `LoadSceneShader`.
void load_scene_shaders_unless_late() {
    SceneLoadManager& maps = SceneLoadManager::Instance();
    if (!SceneLoadManager::LateLoadShader || maps.asked_for_shaders()) maps.LoadSceneShader();
}

void SceneLoadManager::LoadSceneShader() {
    // Loads once per content age: after a call at age 3, further calls at 3 return at once, and
    // the first at 4 loads again. The age is stored before the load starts, so calls during a load
    // also count as served.
    const int before = std::exchange(shaders_age_, ContentAge::now());
    if (before == shaders_age_) return;
    if (before != kNever) mWarmupMap.clear();
    // Holds back `LoadSceneSingleShaderVariantsCollection`, which waits for this flag, until the
    // new load has answered.
    sceneShaderLoaded = false;
    VLog::Log("[KeyPath] Start Load Shader{0}", real_time());
    zClientProxy::StartRoutineFunc(load_shader_bundle());
}

engine::Routine SceneLoadManager::load_shader_bundle() {
    co_await engine::next_frame();
    const auto go_on = [this, age = shaders_age_](WWWLoaderBatch batch) {
        // An answer that comes after the age has moved on is dropped. The load started for the
        // newer age then sets the flag and the batch.
        if (age != shaders_age_) return;
        // The former batch lives on in `before`. The callback passed to `when_downloaded` takes it
        // over, which keeps it held until that callback is let go.
        WWWLoaderBatch before = std::exchange(shaders_, std::move(batch));
        // Set for an empty batch too, or the routines that wait for the flag would never go on.
        sceneShaderLoaded = true;
        zClientProxy::StartRoutineFunc(load_common_collections());
        if (!shaders_) return;
        // What the servers refuse comes for later maps. Until then the old ones serve.
        const WWWLoaderBatch::Loaders& loaders = shaders_.dependentLoaderQueue();
        if (!before && !loaders[0]->assetBundle()) Util::LoadBundleFile(loaders[0]->url());
        BatchManager::Instance().when_downloaded(loaders, for_good,
                                                 [before = std::move(before)](bool) {});
    };
    if (game_has(kShaders)) {
        load_alone("Bake", kShaders, true, DownloadPRI_Necessary, go_on,
                   {.patient = for_good, .bears_refusals_for = 0});
    } else {
        VLog::Log("There is no {0}: maps have no shaders of their own", kShaders);
        // The empty batch takes the same path as a loaded one, so the flag is still set and the
        // common collections are still loaded.
        go_on({});
    }
}

// `path` is a copy because the wait can last many frames, longer than the caller's string may
// live.
engine::Routine SceneLoadManager::LoadSceneSingleShaderVariantsCollection(std::string path) {
    co_await engine::until([this] { return sceneShaderLoaded; });
    load_alone("SingleShaderVariantsCollection", path, true, DownloadPRI_Necessary,
               [](WWWLoaderBatch batch) {
                   // These are built one after another within a single frame, unlike the common
                   // ones.
                   for (const auto& collection : collections_in(batch)) {
                       warm_up(*collection, "single");
                   }
               });
}

// `callback` runs only after the object called `shaderName` has been found and copied, so neither
// for an invalid batch nor for an unknown name. Without a root object the copy gets no parent.
void SceneLoadManager::LoadShader(WWWLoaderBatch batch, const std::string& shaderName,
                                  engine::SceneObject* shaderRootObj, Once<void()> callback) {
    if (!batch.CheckBatchValid()) {
        return VLog::Log("[KeyPath] shader Shader Bundle Error {0}", shaderName);
    }
    VLog::Log("[KeyPath] Load Scene Shader {0} Complete {1}", shaderName, real_time());
    WWWLoader& loader = *batch.dependentLoaderQueue()[0];
    loader.LoadAll();
    if (const auto* const holder = loader.Load<engine::SceneObject>(shaderName)) {
        engine::Transform* const parent = shaderRootObj ? &shaderRootObj->transform() : nullptr;
        engine::copy(holder, parent)->set_name(shaderName);
        callback();
    }
    loader.ClearWithoutUnLoadBundle();
}

}  // namespace client
