/*
 * Loads shared textures and audio clips for scripts and for the engine. The texture calls meet in
 * AsyncLoadCommTex, which wraps either kind of callback for load. That takes what CommonAssets
 * already holds, fetches the rest as one batch, and then gives all textures to the callback at
 * once.
 */
#include "resources/loading/async_res_loader.h"

#include "core/files/file_name.h"
#include "core/util/util.h"
#include "engine/audio/audio_clip.h"
#include "engine/content/bundle.h"
#include "engine/object/describe.h"
#include "resources/loading/batch_manager.h"
#include "resources/loading/common_assets.h"
#include "resources/loading/load_clip.h"

namespace client {
namespace {

using Textures = std::vector<engine::Texture*>;
using Common = CommonAssets<engine::Texture>;

// The textures are given in the order of names. If all are there already, done runs before this
// function returns; otherwise it runs when the batch is through.
void load(const std::string& batch_name, const std::vector<std::string>& names,
          Once<void(const Textures&)> done) {
    // Holds its own copy of the names, since it may run long after the caller's list is gone.
    const auto textures = [names] {
        Textures found;
        for (const std::string& name : names) found.push_back(Common::get(name));
        return found;
    };

    std::vector<std::string> missing;
    for (const std::string& name : names) {
        // An empty name isn't loaded but keeps its place in the result, so that the others don't
        // move up.
        if (!name.empty() && !Common::get(name)) missing.push_back(name);
    }
    if (missing.empty()) return done(textures());

    BatchManager& loads = BatchManager::Instance();
    WWWLoaderBatch batch = loads.CreateBatchLoader(
        batch_name,
        [missing, textures, done = std::move(done)](WWWLoaderBatch batch) mutable {
            // With a batch that isn't valid any more, done isn't called at all.
            if (!batch.CheckBatchValid()) return;
            for (std::size_t i = 0; i < missing.size(); ++i) {
                // This relies on the loaders standing in the queue in the order of missing, in
                // which the loop below adds them.
                const WWWLoader& loader = *batch.dependentLoaderQueue()[i];
                Common::add(missing[i], loader.Load<engine::Texture>(bare_file_name(missing[i])));
            }
            done(textures());
        },
        {.patient = for_good});
    for (const std::string& name : missing) {
        loads.AddDependentLoaderToBatch(batch, Util::GetAssetPath(name), DownloadPRI_Common);
    }
    // Comes after the loop, when the batch has all its loaders.
    batch.CmpInsertElementToBatch();
}

void call_script(const engine::LuaFunction& function, const Textures& textures) {
    engine::lua::State* const state = engine::lua::State::live();
    // The scripts may have ended while the textures were loading; then there is nobody to call.
    if (!state) return;
    engine::lua::Call call(*state, static_cast<int>(textures.size()));
    // Lua wants the function on the stack before its arguments. Each texture is an argument of its
    // own, so three names make a call with three.
    function.push(call.L);
    for (engine::Texture* texture : textures) {
        engine::lua::Convert<engine::Texture*>::push(call.L, texture);
    }
    call.run(static_cast<int>(textures.size()));
}

}  // namespace

void AsyncResLoader::AsyncLoadCommTexFromLua(const std::vector<std::string>& resList,
                                             engine::LuaFunction loadCallBack) {
    AsyncLoadCommTex(resList, std::move(loadCallBack), nullptr, nullptr);
}

void AsyncResLoader::AsyncLoadCommTexFromEngine(const std::vector<std::string>& resList,
                                                HandleAssetLoadingComplete loadCallBack,
                                                engine::Material* mat) {
    AsyncLoadCommTex(resList, nullptr, std::move(loadCallBack), mat);
}

void AsyncResLoader::AsyncLoadCommTex(const std::vector<std::string>& resList,
                                      engine::LuaFunction luaLoadCallBack,
                                      HandleAssetLoadingComplete engineLoadCallBack,
                                      engine::Material* mat) {
    // An empty list ends here without a callback, so a caller can't count on being called.
    if (resList.empty()) return;
    // Just one of the two callbacks has to be set. Both together are refused like none, with the
    // same message.
    if (static_cast<bool>(luaLoadCallBack) == static_cast<bool>(engineLoadCallBack)) {
        VLog::LogError("Error callback is null");
    } else if (luaLoadCallBack) {
        load("AsyncLoadResFromLua", resList,
             [function = std::move(luaLoadCallBack)](const Textures& textures) {
                 call_script(function, textures);
             });
    } else {
        // The material is captured as a Ref and not as a bare pointer, because the call may come
        // long after this method has returned.
        load("AsyncLoadResFromEngine", resList,
             [call = std::move(engineLoadCallBack), mat = engine::Ref<engine::Material>(mat)](
                 const Textures& textures) { call(textures, mat.get()); });
    }
}

void AsyncResLoader::AsyncLoadAudioClip(std::string_view clipPath, engine::LuaFunction callback) {
    if (clipPath.empty()) return;
    load_clip("LoadAudioClip:", "sound", clipPath, DownloadPRI_Common,
              [callback](engine::AudioClip* clip) {
                  // A clip that couldn't be had leaves the script without a call, as does an empty
                  // path above.
                  if (clip) callback.call(clip);
              },
              {.patient = for_good});
}

void AsyncResLoader::describe(engine::Describe<AsyncResLoader>& c) {
    c.function<&AsyncResLoader::AsyncLoadCommTex>(
         "AsyncLoadCommTex",
         "resList, luaLoadCallBack(...: Engine.Texture), engineLoadCallBack, mat")
        .function<&AsyncResLoader::AsyncLoadAudioClip>("AsyncLoadAudioClip",
                                                       "clipPath, callback(clip: Engine.AudioClip)")
        .function<&AsyncResLoader::AsyncLoadCommTexFromLua>(
            "AsyncLoadCommTexFromLua", "resList, loadCallBack(...: Engine.Texture)")
        .function<&AsyncResLoader::AsyncLoadCommTexFromEngine>("AsyncLoadCommTexFromEngine",
                                                               "resList, loadCallBack, mat");
}

}  // namespace client
