/*
 * Turns the UI's short bundle paths into full ones, loads them in batches, and takes objects and
 * textures out of what has come. The functions that take things out use up their source: an object
 * is handed over, and WebP data is destroyed once it has been given to a decoder.
 */
#include "ui/framework/assets/ui_bundles.h"

#include <filesystem>

#include "core/settings/common_proxy.h"
#include "core/util/util.h"
#include "engine/content/object_tree.h"
#include "engine/content/text_asset.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/batch_manager.h"
#include "resources/pictures/tex_decoder.h"
#include "resources/store/res_service.h"

namespace client {

// Drops the leading slash, so "/gui/Icon/items.kessab" becomes "gui/Icon/items.kessab". The path
// must not be empty, or `substr` throws.
std::string ui_bundle::full(std::string_view path) { return Util::GetAssetPath(path.substr(1)); }

bool ui_bundle::is_outdated(std::string_view path) {
    // With a full package the update check isn't made at all.
    return !CommonProxy::IsFullPackage() && ResService::Instance().CheckIsNeedUpdate(full(path));
}

void load_ui_bundles(std::span<const std::string> paths, AssetPRI priority, BatchComplete complete,
                     BatchOptions options) {
    // Set whatever the caller passed, so `complete` may run before this function returns.
    options.immediateCallBack = true;
    BatchManager& loads = BatchManager::Instance();
    // Needs at least one path, as the first one names the batch.
    WWWLoaderBatch batch = loads.CreateBatchLoader("UIResourceManager " + paths.front(),
                                                   std::move(complete), std::move(options));
    for (const std::string& path : paths) {
        // The exchange hands out the caller's priority once: three paths with `DownloadPRI_High`
        // get that, then `DownloadPRI_Layout` twice.
        loads.AddDependentLoaderToBatch(batch, ui_bundle::full(path),
                                        std::exchange(priority, DownloadPRI_Layout));
    }
    batch.CmpInsertElementToBatch();
}

std::string file_name_of(const WWWLoader& loader) {
    return std::filesystem::path(loader.url()).stem();
}

SceneObject* take_object(const WWWLoader& loader, std::string_view name) {
    auto* const object = loader.Load<SceneObject>(name);
    if (object) engine::Prefab::hand_over(*object);
    return object;
}

engine::Texture2D* decode_now(engine::TextAsset& webp, bool lossless, bool readable) {
    // The converter takes both flags inverted: lossless and not readable are passed as false and
    // true.
    engine::Texture2D* const texture = WebPConvert::ConvertTextureImmediately(
        webp.bytes(), TextureCategory::UITexture, !lossless, !readable);
    engine::destroy_now(&webp);
    return texture;
}

void decode_into(Material& material, const std::string& key, engine::TextAsset& webp, bool lossless,
                 voidDelegate done) {
    TexDecoder& decoder = TexDecoder::Instance();
    decoder.AddMultiDecodeInfo(
        key, {.Tex_name = key,
              .Jpg_buf = webp.bytes(),
              .alpha = true,
              .Mat = &material,
              .category = TextureCategory::UITexture,
              .Callback = [done = std::move(done)](const auto&, const auto&) { done(); },
              .lossless = lossless});
    decoder.StartMultiDecode(key, TexDecodePriority::UI);
    // The caller must not use `webp` after this call, even though decoding may still be running.
    engine::destroy_now(&webp);
}

}  // namespace client
