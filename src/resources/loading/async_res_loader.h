// `AsyncResLoader`: common textures and sounds by their bundles, for scripts that can wait.
//
//     local names = {"ui/a.kessab", "ui/b.kessab"}
//     AsyncResLoader.AsyncLoadCommTexFromLua(names, function(a, b) ... end)
//
// The callback comes once, with the textures in the order of their names and nil for one that its
// bundle doesn't hold; at once when all of them are loaded already, after an outage once they can
// be downloaded, and never when a bundle is missing. Main thread.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/graphics/shading/material.h"
#include "engine/lua/values.h"

namespace client {

class AsyncResLoader {
public:
    using HandleAssetLoadingComplete =
        std::function<bool(std::vector<engine::Texture*> texArray, engine::Material* mat)>;

    static void AsyncLoadCommTexFromLua(const std::vector<std::string>& resList,
                                        engine::LuaFunction loadCallBack);
    static void AsyncLoadCommTexFromEngine(const std::vector<std::string>& resList,
                                           HandleAssetLoadingComplete loadCallBack,
                                           engine::Material* mat);
    // With one of the two callbacks.
    static void AsyncLoadCommTex(const std::vector<std::string>& resList,
                                 engine::LuaFunction luaLoadCallBack,
                                 HandleAssetLoadingComplete engineLoadCallBack,
                                 engine::Material* mat);

    // One of the folder "sound", see `load_clip.h`. The callback comes only with a clip.
    static void AsyncLoadAudioClip(std::string_view clipPath, engine::LuaFunction callback);

    static void describe(engine::Describe<AsyncResLoader>& c);
};

}  // namespace client
