/*
 * Loads animations from the bundles under "kelvo/", keeps one template for each name and gives
 * copies to the callers. LoadManifest comes first: its bundle names the shader bundles, which are
 * loaded next, and requests that come meanwhile gather in waiting_ until first_loads_ is back at
 * 0. After that, a request loads its bundle with all it needs, or takes the cached template.
 * Update releases templates that were not asked for in a while.
 */
#include "resources/loading/skeletal_anim_loader.h"

#include <algorithm>

#include "core/settings/common_const.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/object/describe.h"
#include "engine/scene/copy_asleep.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/batch_manager.h"
#include "resources/loading/bundle_needs.h"
#include "resources/shaders/shader_manager.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

constexpr std::string_view kManifest = "kelvo.xxx";

// Names in the manifest are relative to "kelvo/" and may lead out of it with "../", which
// without_detour resolves.
std::string path_of(std::string_view bundle) {
    return without_detour(Util::GetAssetPath("kelvo/" + std::string(bundle)));
}

// Taken from the default options, so that a change there holds here too.
const double kUsualPatience = BatchOptions().bears_refusals_for;

void load(const std::string& name, const std::vector<std::string>& bundles,
          double bears_refusals_for, BatchComplete complete) {
    BatchManager& loads = BatchManager::Instance();
    WWWLoaderBatch batch = loads.CreateBatchLoader(
        "Kelvo Load Kelvo " + name, std::move(complete),
        {.immediateCallBack = true, .patient = for_good, .bears_refusals_for = bears_refusals_for});
    // The order of the names is kept in the batch; OnAnimation relies on the last one being the
    // animation's own bundle.
    for (const std::string& bundle : bundles) {
        loads.AddDependentLoaderToBatch(batch, path_of(bundle), DownloadPRI_Necessary);
    }
    batch.CmpInsertElementToBatch();
}

bool holds_shaders(const std::string& bundle) {
    return in_lower_case(bundle).find("shader") != bundle.npos;
}

// The manifest has this one folder in lower case.
std::string stored_name(std::string bundle) {
    // Turns "shadernotpackage/kelvo/a" into "ShaderNotPackage/Kelvo/a"; names without this folder
    // stay as they are.
    constexpr std::string_view kFolder = "shadernotpackage/kelvo";
    const std::size_t place = bundle.find(kFolder);
    if (place != bundle.npos) bundle.replace(place, kFolder.size(), "ShaderNotPackage/Kelvo");
    return bundle;
}

void add_shaders(const WWWLoaderBatch& batch) {
    // Only logs: the loop still adds the shaders of those bundles that did load.
    if (!batch.CheckBatchValid()) VLog::LogError("[KeyPath] Kelvo Shader Bundle Error");
    for (const auto& loader : batch.dependentLoaderQueue()) {
        // It stays open for the whole run.
        engine::Bundle* bundle = loader->ClearWithoutUnLoadBundle();
        if (!bundle) bundle = Util::LoadBundleFile(loader->url());  // from before an update
        if (!bundle) continue;
        for (engine::Object* asset : bundle->load_all()) {
            ShaderManager::Instance().AddShader(engine::as<engine::Shader>(asset), false);
        }
    }
}

// Were the copy awake before, this frame would draw it wherever it stands.
engine::Routine CallbackLater(engine::Ref<engine::SceneObject> copy, engine::LuaFunction callback) {
    // The wait also means that a cached animation never calls back within LoadSkeletalAnim itself.
    co_await engine::end_of_frame();
    copy->enter_scene();
    callback.call(copy.get());
}

}  // namespace

const engine::Reset SkeletalAnimLoader::reset_{manifest, skeletalAnimCache, first_loads_, waiting_,
                                               sweeper_};

// True when there was anything.
bool SkeletalAnimLoader::forget_outdated() {
    if (!age_.has_passed()) return false;
    skeletalAnimCache.clear();
    // Only a manifest that was there counts, so LoadSkeletalAnim doesn't start a load of its own
    // when LoadManifest was never called.
    return std::exchange(manifest, nullptr) != nullptr;
}

void SkeletalAnimLoader::LoadManifest() {
    forget_outdated();
    const ResService& service = ResService::Instance();
    const std::string path = path_of(kManifest);
    if (!service.GetResLoadInfo(path).Exist()) {
        if (CommonProxy::bPlayResDownload && service.CheckIsNeedUpdate(path)) {
            VLog::LogError("KelvoLoader: Load kelvo.xxx failed. Res not exist. resName = {0}",
                           path);
        }
        return;
    }
    load_first("Manifest", {std::string(kManifest)}, kUsualPatience, OnManifest);
    // LoadManifest runs again after updates and late downloads, but one sweeper is enough for all
    // of them.
    if (!sweeper_.running()) sweeper_ = zClientProxy::StartRoutineFunc(Update());
}

// An animation that was read before its shaders would stay without them.
void SkeletalAnimLoader::load_first(const std::string& name,
                                    const std::vector<std::string>& bundles,
                                    double bears_refusals_for,
                                    void (*complete)(const WWWLoaderBatch&)) {
    // Raised before the load, whose completion lowers it again and may come early.
    ++first_loads_;
    load(name, bundles, bears_refusals_for, [complete](WWWLoaderBatch batch) {
        // OnManifest starts the shader load in here and raises the counter from 1 to 2, so the
        // decrement below leaves 1 and the requests go on waiting for the shaders.
        complete(batch);
        // What the servers refuse comes for later requests.
        const auto load_anew = [](bool came) {
            if (!came) return;
            // Templates read without the late bundles would stay incomplete, so they are dropped
            // and everything is loaded from the manifest on.
            skeletalAnimCache.clear();
            LoadManifest();
        };
        BatchManager::Instance().when_downloaded(batch.dependentLoaderQueue(), for_good, load_anew);
        if (--first_loads_ > 0) return;
        // waiting_ is emptied first, because LoadSkeletalAnim may put a request back on it when an
        // update has started new first loads. This also runs after a failure, so that requests
        // don't wait forever.
        for (Request& request : std::exchange(waiting_, {})) {
            LoadSkeletalAnim(request.animName, std::move(request.callback));
        }
    });
}

void SkeletalAnimLoader::OnManifest(const WWWLoaderBatch& batch) {
    if (!batch.CheckBatchValid()) return VLog::LogError("[KeyPath] Kelvo Manifest Bundle Error");
    VLog::Log("[KeyPath] Load Kelvo Manifest Bundle Complete");
    const WWWLoader& loader = *batch.dependentLoaderQueue()[0];
    manifest = loader.Load<engine::BundleManifest>("AssetBundleManifest");
    std::vector<std::string> shaders;
    // The loop runs over a temporary list, so moving names out of it leaves the manifest intact.
    // Without a manifest the list is empty and ends in the warning below.
    for (std::string& bundle : manifest ? manifest->names() : std::vector<std::string>()) {
        if (holds_shaders(bundle)) shaders.push_back(stored_name(std::move(bundle)));
    }
    if (shaders.empty()) {
        VLog::LogWarningOrError(
            "[KeyPath] Load Kelvo Shader error, no shader info in Manifest. res = {0}",
            loader.url());
        return;
    }
    // With 0, shaders that the server refuses don't hold up the animations; load_first asks for
    // them again and reloads when they come.
    load_first("Shader", shaders, 0, add_shaders);
}

void SkeletalAnimLoader::LoadSkeletalAnim(const std::string& animName,
                                          engine::LuaFunction callback) {
    if (!callback) return VLog::LogError("LoadSkeletalAnim {0}: no callback", animName);
    // The new manifest load raises first_loads_, so this request then waits with the others. If
    // the manifest's file isn't there, it ends in the error below.
    if (forget_outdated()) LoadManifest();
    if (const auto found = skeletalAnimCache.find(animName);
        found != skeletalAnimCache.end() && found->second.templateObject) {
        // Each use renews the time and puts off the release by Update.
        found->second.time = engine::Time::real();
        engine::SceneObject* const copy = engine::copy_asleep(found->second.templateObject.get());
        zClientProxy::StartRoutineFunc(CallbackLater(copy, std::move(callback)));
        return;
    }
    if (first_loads_ > 0) return waiting_.push_back({animName, std::move(callback)});
    // No first load is under way, so the manifest was never asked for or failed to load. The
    // callback doesn't come.
    if (!manifest) {
        return VLog::LogError("LoadSkeletalAnim {0}: the manifest isn't loaded", animName);
    }
    const std::string own = animName + ".kessab";
    std::vector<std::string> bundles = all_needs(*manifest, own);
    std::erase_if(bundles, holds_shaders);  // they are open already
    // all_needs leaves out the bundle itself. It goes last, behind what it needs.
    bundles.push_back(own);
    load(animName, bundles, kUsualPatience,
         [animName, callback = std::move(callback)](WWWLoaderBatch batch) {
             OnAnimation(animName, batch, callback);
         });
}

void SkeletalAnimLoader::OnAnimation(const std::string& name, const WWWLoaderBatch& batch,
                                     const engine::LuaFunction& callback) {
    if (!batch.CheckBatchValid()) return VLog::Log("[KeyPath] Kelvo Bundle Error {0}", name);
    std::vector<engine::Object*> assets;
    // Loads the assets of each bundle, needed ones first, but keeps only the last list, that of
    // the animation's own bundle.
    for (const auto& loader : batch.dependentLoaderQueue()) assets = loader->LoadAll();
    const auto found = std::ranges::find_if(assets, &engine::as<engine::SceneObject>);
    if (found == assets.end()) return;
    auto* const original = engine::as<engine::SceneObject>(*found);
    SkeletalAnimResInfo& cached = skeletalAnimCache[name];
    // Two requests for the same name may load side by side; the first template stays and the
    // second request only renews its time.
    if (!cached.templateObject) cached.templateObject = original;
    cached.time = engine::Time::real();
    callback.call(engine::copy(original));
}

engine::Routine SkeletalAnimLoader::Update() {
    co_await engine::next_frame();
    while (true) {
        co_await engine::next_frame();
        const auto is_old = [](const auto& entry) {
            // With a cache time of 60 seconds, a template last used at second 100 is due once 160
            // has passed.
            return engine::Time::real() - entry.second.time > CommonConst::KelvoResCacheTime;
        };
        // Releases at most one template in a frame, which spreads the work when many are due
        // together.
        const auto old = std::ranges::find_if(skeletalAnimCache, is_old);
        if (old == skeletalAnimCache.end()) continue;
        VLog::Log("Kelvo Cache Time out, release {0}", old->first);
        engine::destroy_now(old->second.templateObject.get());
        skeletalAnimCache.erase(old);
    }
}

// Scripts have to call LoadManifest once before the first animation, since LoadSkeletalAnim starts
// it only to replace an outdated one.
void SkeletalAnimLoader::describe(engine::Describe<SkeletalAnimLoader>& c) {
    c.function<&SkeletalAnimLoader::LoadManifest>("LoadManifest")
        .function<&SkeletalAnimLoader::LoadSkeletalAnim>(
            "LoadSkeletalAnim", "animName, callback(object: Engine.SceneObject)");
}

}  // namespace client
