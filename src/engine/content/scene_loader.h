// `SceneLoader`: how scripts change the scene, and look at the one that is there.
//
//     local bundle = SyncResLoader.LoadBundle("world/town.kessab")
//     Scenes.SceneLoader.Load("town")                          -- or:
//     Scenes.SceneLoader.LoadAsync("town", function(loaded) ... end)
//     for _, object in ipairs(Scenes.Scene.Roots()) do ... end
//
// There is one scene at a time. It comes out of an open bundle, as `load_scene` says (`bundle.h`).
#pragma once

namespace engine {

template <typename T>
class Describe;

struct SceneLoader {
    static void describe(Describe<SceneLoader>& c);
};

}  // namespace engine
