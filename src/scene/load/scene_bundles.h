// Where a map's bundles lie, and which of them need which (`docs/maps.md`).
//
//     WWWLoaderBatch batch = CreateBatch("Lamps", [](WWWLoaderBatch batch) { ... });
//     for (const std::string& path : paths_to_load(manifest, "town", "lamps.kessab")) {
//         AddDependToBatch(batch, path, true, DownloadPRI_Low);
//     }
//     batch.CmpInsertElementToBatch();
//
// Paths begin at the platform's folder: "map/town/lamps.kessab".
#pragma once

#include <string>
#include <vector>

#include "resources/loading/www_loader_batch.h"

namespace engine {
class BundleManifest;
class Transform;
}  // namespace engine

namespace client {

inline std::string in_map(const std::string& scene, const std::string& file) {
    return "map/" + scene + "/" + file;
}

// It completes as soon as it can, whatever the options say.
WWWLoaderBatch CreateBatch(const std::string& name, BatchComplete complete,
                           BatchOptions options = {});
void AddDependToBatch(WWWLoaderBatch& batch, const std::string& path, bool loadAsync,
                      AssetPRI priority);
void load_alone(const std::string& name, const std::string& path, bool loadAsync, AssetPRI priority,
                BatchComplete complete, BatchOptions options = {});

// Whether it is valid. If not, it is given up at once, so that the next try reads the files anew.
bool keep_if_valid(WWWLoaderBatch& batch);

// Out of a valid batch; null when the bundle has none.
engine::BundleManifest* manifest_in(const WWWLoaderBatch& batch);
engine::SceneObject* first_object_in(const WWWLoader& loader);

// At the parent's place and in its size, turned in the world as the original is.
engine::SceneObject* place_copy(const engine::SceneObject& original, engine::Transform& parent);

// The names of all that a bundle needs, each behind its own needs; without the finest textures
// where the quality doesn't ask for them. None without a manifest.
std::vector<std::string> GetAllDependList(const engine::BundleManifest* manifest,
                                          const std::string& bundleName);

// The paths of such names. One that leads out of "map/" is left out, with an error.
std::vector<std::string> paths_of(const std::string& scene, const std::vector<std::string>& names);

// Both in one, without shaders: those are always there.
std::vector<std::string> paths_to_load(const engine::BundleManifest* manifest,
                                       const std::string& scene, const std::string& bundleName);

// What a client must have to show the map, each with a "/" in front: the scene's needs, each
// numbered template behind its own, and the scene.
std::vector<std::string> all_paths_of_map(const engine::BundleManifest* manifest,
                                          const std::string& scene);

}  // namespace client
