// Where the UI's bundles are, and how its stores ask for them and take things out.
//
//     load_ui_bundle(ui_bundle::icons("items"), DownloadPRI_High,
//                    [](WWWLoaderBatch batch) { ... });
//
// A batch completes as soon as it can, which may be within the call.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "resources/loading/www_loader_batch.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
class TextAsset;
class Texture2D;
}  // namespace engine

namespace client {

// Paths below the platform's folder of bundles.
namespace ui_bundle {
inline std::string layout(const std::string& name) { return "/gui/UI/" + name + ".kessab"; }
inline std::string atlas(const std::string& name) { return "/gui/Atlas/" + name + ".kessab"; }
inline std::string frames(const std::string& name) { return "/effect/UIFrame/" + name + ".kessab"; }
inline std::string icons(const std::string& path) { return "/gui/Icon/" + path + ".kessab"; }
inline std::string dynamic(const std::string& name) {
    return "/gui/Dynamic/" + name + "/" + name + ".kessab";
}
std::string full(std::string_view path);  // as loaders know it

// The package isn't complete, and this one has yet to be downloaded.
bool is_outdated(std::string_view path);
}  // namespace ui_bundle

// The first is loaded with that priority, the others with `DownloadPRI_Layout`. Only those that no
// window waits for may be patient (`BatchOptions`).
void load_ui_bundles(std::span<const std::string> paths, AssetPRI priority, BatchComplete complete,
                     BatchOptions options = {});
inline void load_ui_bundle(const std::string& path, AssetPRI priority, BatchComplete complete,
                           BatchOptions options = {}) {
    load_ui_bundles({&path, 1}, priority, std::move(complete), std::move(options));
}

// The name of a loader's file, without folder and ending.
std::string file_name_of(const WWWLoader& loader);

// Takes the object of that name out of the bundle for good: the caller destroys it. It stands
// outside the scene until it gets a parent. Null when there is none.
SceneObject* take_object(const WWWLoader& loader, std::string_view name);

// Both use the WebP data up. The texture is the caller's; null when it can't be decoded.
engine::Texture2D* decode_now(engine::TextAsset& webp, bool lossless, bool readable = false);
// On the decoder's threads, into the material's main texture. `done` hears of a failure too.
void decode_into(Material& material, const std::string& key, engine::TextAsset& webp, bool lossless,
                 voidDelegate done);

}  // namespace client
