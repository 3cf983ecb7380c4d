/*
 * Works out which bundle files a map needs and puts them into loading batches. Names come from the
 * manifest through `GetAllDependList`, and `paths_of` turns them into paths under the maps'
 * folder. `paths_to_load` does this for one bundle and `all_paths_of_map` for the whole map. The
 * other functions fill batches, check them and take objects out of them.
 */
#include "scene/load/scene_bundles.h"

#include <filesystem>
#include <unordered_set>

#include "core/log/vlog.h"
#include "core/util/util.h"
#include "engine/content/bundle.h"
#include "engine/content/bundle_manifest.h"
#include "engine/scene/scene_object.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/loading/batch_manager.h"
#include "resources/loading/bundle_needs.h"

namespace client {
namespace {

constexpr int kLastTemplate = 499;

bool holds(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

bool is_fine_texture(const std::string& name) {
    // The ending is tested without the extension, so "rock_tex_normal.kessab" counts; "_light_low"
    // may stand anywhere in the name.
    return std::filesystem::path(name).stem().native().ends_with("tex_normal") ||
           holds(name, "_light_low");
}

std::optional<std::string> GetNormalPath(std::string path) {
    while (holds(path, "/../")) {
        std::string shorter = without_detour(path);
        // Each round must make the path shorter. One that doesn't has a ".." that can't be
        // resolved, and giving up here also keeps the loop from running forever.
        if (shorter.size() == path.size()) return std::nullopt;
        path = std::move(shorter);
    }
    return path;
}

}  // namespace

WWWLoaderBatch CreateBatch(const std::string& name, BatchComplete complete, BatchOptions options) {
    options.immediateCallBack = true;
    return BatchManager::Instance().CreateBatchLoader("SceneLoad " + name, std::move(complete),
                                                      std::move(options));
}

void AddDependToBatch(WWWLoaderBatch& batch, const std::string& path, bool loadAsync,
                      AssetPRI priority) {
    BatchManager::Instance().AddDependentLoaderToBatch(batch, Util::GetAssetPath(path), priority,
                                                       loadAsync);
}

void load_alone(const std::string& name, const std::string& path, bool loadAsync, AssetPRI priority,
                BatchComplete complete, BatchOptions options) {
    WWWLoaderBatch batch = CreateBatch(name, std::move(complete), std::move(options));
    // The path goes in before the batch is handed over by `CmpInsertElementToBatch`.
    AddDependToBatch(batch, path, loadAsync, priority);
    batch.CmpInsertElementToBatch();
}

bool keep_if_valid(WWWLoaderBatch& batch) {
    if (batch.CheckBatchValid()) return true;
    // The batch is moved away here, so after false the caller must not use it again.
    BatchManager::Instance().TryReleaseBatchImmediate(std::move(batch));
    return false;
}

engine::BundleManifest* manifest_in(const WWWLoaderBatch& batch) {
    // The manifest's bundle must be the first in the batch's queue, and the queue must not be
    // empty.
    return batch.dependentLoaderQueue()[0]->Load<engine::BundleManifest>("AssetBundleManifest");
}

engine::SceneObject* first_object_in(const WWWLoader& loader) {
    engine::Bundle* const bundle = loader.assetBundle();
    if (!bundle) return nullptr;
    // Tries the names in the bundle's order and takes the first that loads as a scene object;
    // other assets are passed over.
    for (const std::string& name : bundle->asset_names()) {
        if (auto* const object = bundle->load<engine::SceneObject>(name)) return object;
    }
    return nullptr;
}

engine::SceneObject* place_copy(const engine::SceneObject& original, engine::Transform& parent) {
    const engine::Ref<engine::SceneObject> made =
        engine::copy(&original, parent.position(), original.transform().rotation(), &parent);
    if (!made) return nullptr;
    // Zero and one are relative to the parent, which gives the copy its place and size. The
    // rotation isn't reset and stays the original's.
    made->transform().set_local_position(engine::Vector3(0));
    made->transform().set_local_scale(engine::Vector3(1));
    return made.get();
}

std::vector<std::string> GetAllDependList(const engine::BundleManifest* manifest,
                                          const std::string& bundleName) {
    if (!manifest) return {};
    std::vector<std::string> names = all_needs(*manifest, bundleName);
    // Removing names keeps the order of the rest, so needs still come before what needs them.
    if (!HardWareQuality::SceneCanLoadASTCTexture()) std::erase_if(names, is_fine_texture);
    return names;
}

std::vector<std::string> paths_of(const std::string& scene, const std::vector<std::string>& names) {
    std::vector<std::string> paths;
    for (const std::string& name : names) {
        // The name is joined to the scene's folder first, so a ".." in it counts from there. A
        // refused name is logged and the others still go through.
        if (auto path = GetNormalPath(in_map(scene, name))) {
            paths.push_back(std::move(*path));
        } else {
            VLog::LogError("The manifest {0} names {1}, which lies outside the maps' folder",
                           in_map(scene, scene), name);
        }
    }
    return paths;
}

std::vector<std::string> paths_to_load(const engine::BundleManifest* manifest,
                                       const std::string& scene, const std::string& bundleName) {
    std::vector<std::string> names = GetAllDependList(manifest, bundleName);
    // Looks at the joined path, so "shader" in a folder's name counts as well. `all_paths_of_map`
    // doesn't use this filter and keeps shaders in its list.
    std::erase_if(names, [&](const auto& name) { return holds(in_map(scene, name), "shader"); });
    return paths_of(scene, names);
}

std::vector<std::string> all_paths_of_map(const engine::BundleManifest* manifest,
                                          const std::string& scene) {
    std::vector<std::string> all;
    std::unordered_set<std::string> listed;
    const auto add = [&](const std::vector<std::string>& names) {
        for (const std::string& path : paths_of(scene, names)) {
            // A path that several bundles need keeps its first place, which is ahead of all of
            // them.
            if (listed.insert(path).second) all.push_back("/" + path);
        }
    };
    add(GetAllDependList(manifest, scene + ".kessab"));
    for (int number = 1; number <= kLastTemplate; ++number) {
        const std::string bundle = format("{0}_prefab_{1}.kessab", scene, number);
        const std::vector<std::string> needs = GetAllDependList(manifest, bundle);
        // The first number without needs ends the search, so templates must be numbered without
        // gaps: with needs for 1, 2 and 4, the list stops after 2.
        if (needs.empty()) break;
        add(needs);
        add({bundle});
    }
    // The scene comes last, behind its needs. Without a manifest it is the whole list:
    // "/map/town/town.kessab" for "town".
    add({scene + ".kessab"});
    return all;
}

}  // namespace client
