// `Bundle`: one file of content, opened as a whole, whose assets are taken by name.
//
//     Bundle* gui = Bundle::open(path);              // null, with a logged error, when damaged
//     Texture* hero = gui->load<Texture>("hero");    // null when it has none of that name and type
//     SceneObject* window = copy(gui->main_asset<SceneObject>());
//     gui->unload(false);                            // what was taken stays
//
// A bundle is a zip archive of plain files. Each is one asset, made when somebody first asks for
// it, and the same object for everybody from then on, until it ends; `asset_kind.h` says which
// file holds what. An asset is named as its file is without folder and ending; its full name in the
// archive finds it too. Two files stand out:
//
//     bundle.json      {"name": "gui/roles.kessab", "main": "window"}: what other bundles call this
//                      one, else as its file is named; and its main asset, else the first
//     *.scene.json     {"objects": [...]}: a scene, for `load_scene`
//
// Where an asset refers to one of another bundle, it gets that bundle's own object if the bundle is
// open by the time the asset is loaded. In the running game the bundles of shaders always are
// (`resources/shaders/`, and `map/shader_bake`). Others close soon after they were needed, so
// whoever loads an asset opens what it refers to first; manifests list that. The same file may be
// open several times, each with objects of its own; references then mean the bundle that was opened
// last, which is the newest after an update.
//
// A bundle doesn't keep the assets taken from it in use (see `asset.h`).
#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/content/asset.h"
#include "engine/content/bundle_file.h"
#include "engine/scene/async_operation.h"

namespace engine {

class BundleOpening;
class BundleLoading;
class SceneMaking;

class Bundle : public Object {
public:
    // `name` is that of the file, where it isn't stored under that or is none.
    static Bundle* open(const std::filesystem::path& file, const std::string& name = "");
    static Bundle* open(std::span<const std::uint8_t> bytes, const std::string& name = "");

    // The same on another thread.
    static std::shared_ptr<BundleOpening> open_async(std::filesystem::path file,
                                                     std::string name = "");
    static std::shared_ptr<BundleOpening> open_async(std::vector<std::uint8_t> bytes,
                                                     std::string name = "");

    // The open bundle of that name that was opened last.
    static Bundle* find(std::string_view name);

    // Null when there is none of that name, or of that name and type.
    Object* load(std::string_view name);
    Object* load(std::string_view name, const ClassInfo& type);
    template <typename T>
    T* load(std::string_view name) {
        return static_cast<T*>(load(name, class_of<T>()));
    }

    Object* main_asset();
    template <typename T>
    T* main_asset() {
        return as<T>(main_asset());
    }

    // All assets in stored order, without those that turn out to be damaged.
    std::vector<Object*> load_all();

    // The same on another thread, which leaves a little to do in the next frames (`loading.h`).
    std::shared_ptr<BundleLoading> load_all_async();

    // In stored order. Assets by their full names in the archive, which `load` takes.
    std::vector<std::string> asset_names() const;
    std::vector<std::string> scene_names() const;

    // Closes the bundle. The assets taken from it end with it, or stay as long as they are used.
    void unload(bool with_taken_assets);

    // From what another thread has read.
    explicit Bundle(BundleFile file);

    // Shows every asset that was taken from an open bundle and not ended since.
    static void each_taken(const RefVisitor& visitor);

    static void describe(Describe<Bundle>& c);

protected:
    void dismantle() override;

private:
    friend class BundleLoading;
    friend class SceneMaking;
    class Links;

    Object* take(BundleFile::Entry& entry, Links& links);
    Object* find(std::string_view name, const ClassInfo* type, Links& links);

    BundleFile file_;
};

class BundleOpening : public AsyncOperation {
public:
    Bundle* bundle() const { return bundle_.get(); }  // null when it was damaged, or is unloaded

private:
    friend class Bundle;
    template <typename Source>
    static std::shared_ptr<BundleOpening> begin(Source source, std::string name, std::string place);

    Ref<Bundle> bundle_;
};

class BundleLoading : public AsyncOperation {
public:
    std::vector<Object*> assets() const;  // once done: as `load_all` gives them

private:
    friend class Bundle;
    bool make_some();

    Ref<Bundle> bundle_;
    std::size_t made_ = 0;
    std::vector<AnyRef> assets_;
};

// Puts the scene of that name, from whichever open bundle has it, in place of the current one:
// objects that aren't kept across scenes end, the new ones wake before the call returns. The assets
// that nobody uses any more end over the next frames. False, with a logged error and the current
// scene untouched, when there is no such scene.
bool load_scene(std::string_view name);

// The same as the next frames begin, within their time for loading (`loading.h`). The current scene
// plays until all of the new one is made; its bundle has to stay open. `then` hears how it went.
std::shared_ptr<AsyncOperation> load_scene_async(std::string name,
                                                 std::function<void(bool)> then = nullptr);

}  // namespace engine
