/*
 * Loads single assets within the calling frame. LoadBundle turns a name into a path, looks up
 * where the device has it and opens it; borrow adds a delayed unload, load_main takes the main
 * asset, and load_common looks in CommonAssets first. Picture files go another way: their bytes
 * are read whole and decoded by read_picture. The textures in CommonAssets share one set of names,
 * so what one method loaded is found by the others that look there.
 */
#include "resources/loading/sync_res_loader.h"

#include "core/files/file_helper_ex.h"
#include "core/util/util.h"
#include "engine/animation/animator.h"
#include "engine/content/bundle.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/cube_map.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/common_assets.h"
#include "resources/loading/open_bundle.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

void warn(std::string_view operation, const std::string& name) {
    VLog::LogWarningOrError("SyncResLoader: {0} Failed. filePath = {1}", operation, name);
}

// Open for the next few frames.
engine::Bundle* borrow(const std::string& name, std::string_view operation, bool& need_download) {
    // LoadBundle leaves the unloading to its caller. Scheduling it here lets callers take their
    // asset within this call and forget the bundle.
    engine::Bundle* const bundle = SyncResLoader::LoadBundle(name, need_download);
    if (bundle) {
        Util::DelayToUnload(bundle);
    } else {
        warn(operation, name);
    }
    return bundle;
}

// The bundle's main asset, if it is a T.
template <typename T>
T* load_main(const std::string& name, std::string_view operation) {
    bool ignored;
    engine::Bundle* const bundle = borrow(name, operation, ignored);
    return bundle ? bundle->main_asset<T>() : nullptr;
}

// The key is the name as the caller gave it, not the path LoadBundle makes of it. A hit opens no
// bundle.
template <typename T>
T* load_common(const std::string& name, std::string_view operation) {
    if (T* known = CommonAssets<T>::get(name)) return known;
    T* const asset = load_main<T>(name, operation);
    CommonAssets<T>::add(name, asset);
    return asset;
}

// Null when the pixels are too few: no size costs more memory than they do.
engine::Texture2D* texture_of(std::span<const std::uint8_t> pixels, int width, int height,
                              engine::TextureFormat format) {
    // The width is widened before the product: 65536 by 65536 is 4294967296, too much for an int.
    // A 64 by 64 texture needs at least 4096 bytes here, whatever its format.
    if (width <= 0 || height <= 0 || std::int64_t{width} * height > std::ssize(pixels)) {
        return nullptr;
    }
    auto* const texture = engine::make<engine::Texture2D>(width, height, format);
    if (texture->load_raw(pixels)) return texture;
    engine::destroy_now(texture);
    return nullptr;
}

// No file and a file that can't be decoded end alike: the unused texture is destroyed, a warning
// names the path, and the result is null.
engine::Texture2D* read_picture(const std::string& path, const std::optional<Bytes>& file) {
    auto* const texture = engine::make<engine::Texture2D>(1, 1);
    if (file && texture->load_image(*file)) {
        texture->apply(false);
        return texture;
    }
    engine::destroy_now(texture);
    warn("Load Texture", path);
    return nullptr;
}

}  // namespace

engine::Bundle* SyncResLoader::LoadBundle(const std::string& resName, bool& resNeedDownLoad) {
    const ResService& service = ResService::Instance();
    const std::string path = Util::GetAssetPath(resName);
    ResLoadInfo where = service.GetResLoadInfo(path);
    // Gives the caller a definite value in any case. It turns true below only if there is no copy,
    // bPlayResDownload is set and the service reports an update for the path.
    resNeedDownLoad = false;
    // A missing copy doesn't end the call: open_bundle still runs, and if it yields nothing, a
    // second error is logged.
    if (!where.Exist()) {
        resNeedDownLoad = CommonProxy::bPlayResDownload && service.CheckIsNeedUpdate(path);
        VLog::LogError(
            "SyncResLoader: Load AssetBundle Failed. Res not exist.\tresName[{0}], "
            "resNeedDownLoad = {1}",
            path, resNeedDownLoad);
    }
    engine::Bundle* const bundle = open_bundle(where);
    if (!bundle) {
        VLog::LogError("SyncResLoader: Load AssetBundle Failed. filePath = {0}\t\tresloadinfo[{1}]",
                       path, where.ToString());
    }
    return bundle;
}

engine::SceneObject* SyncResLoader::LoadSceneObjectFromBundle(const std::string& resName) {
    return load_main<engine::SceneObject>(resName, "LoadSceneObjectFromBundle");
}

engine::AnimationClip* SyncResLoader::LoadAnimationClipFromBundle(const std::string& resName,
                                                                  const std::string& resFile) {
    bool ignored;
    return LoadAnimationClipFromBundleInternal(resName, resFile, ignored);
}

// Clips aren't kept in CommonAssets, so a second call for the same clip asks for the bundle again.
engine::AnimationClip* SyncResLoader::LoadAnimationClipFromBundleInternal(
    const std::string& resName, const std::string& resFile, bool& resNeedDownLoad) {
    engine::Bundle* const bundle = borrow(resFile, "LoadAnimationClipFromBundle", resNeedDownLoad);
    return bundle ? bundle->load<engine::AnimationClip>(resName) : nullptr;
}

void SyncResLoader::LoadAnimatorFromBundle(engine::Animator* animator, const std::string& resFile) {
    bool ignored;
    engine::Bundle* const bundle = borrow(resFile, "LoadAnimatorFromBundle", ignored);
    if (!bundle || !animator) return;
    // The first controller in the order of load_all wins and ends the search. Without one, the
    // animator keeps what it has.
    for (engine::Object* asset : bundle->load_all()) {
        if (auto* controller = engine::as<engine::AnimatorController>(asset)) {
            return animator->set_controller(controller);
        }
    }
}

// A change to the common material shows wherever it is in use, so whoever means to change it needs
// a copy. A failed load gives null either way.
engine::Material* SyncResLoader::LoadMaterialFromBundle(const std::string& resFile, bool getCopy) {
    auto* const common = load_common<engine::Material>(resFile, "LoadMaterialFromBundle");
    return common && getCopy ? engine::make<engine::Material>(common) : common;
}

engine::Texture* SyncResLoader::LoadTextureFromBundle(const std::string& resName) {
    return load_common<engine::Texture>(resName, "LoadTextureFromBundle");
}

engine::CubeMap* SyncResLoader::LoadCubemapFromBundle(const std::string& resName) {
    return load_common<engine::CubeMap>(resName, "LoadCubemapFromBundle");
}

engine::Texture* SyncResLoader::LoadTextureFromBytes(const std::string& resName, int width,
                                                     int height, engine::TextureFormat format) {
    using Common = CommonAssets<engine::Texture>;
    // Size and format count just for the first load: once the name is known, other values still
    // get the texture made then.
    if (auto* known = Common::get(resName)) return known;
    bool ignored;
    engine::Bundle* const bundle = LoadBundle(resName, ignored);
    if (!bundle) {
        VLog::LogWarningOrError("SyncResLoader: LoadTextureFromBytes Failed 2. filePath = {0}",
                                resName);
        return nullptr;
    }
    Util::DelayToUnload(bundle);
    auto* const pixels = bundle->main_asset<engine::TextAsset>();
    auto* const texture = pixels ? texture_of(pixels->bytes(), width, height, format) : nullptr;
    // Has to come after texture_of, which reads the bytes of this asset.
    engine::destroy_now(pixels);
    // A failure leaves before Common::add, so the next call for the name tries again.
    if (!texture) {
        VLog::LogWarningOrError("SyncResLoader: LoadTextureFromBytes Failed 1. filePath = {0}",
                                resName);
        return nullptr;
    }
    texture->apply(false);
    Common::add(resName, texture);
    return texture;
}

engine::Texture* SyncResLoader::LoadTexture(const std::string& resName) {
    using Common = CommonAssets<engine::Texture>;
    if (auto* known = Common::get(resName)) return known;
    const std::string path = "/misc/" + resName;
    ResService& service = ResService::Instance();
    engine::Texture2D* texture;
    // Each failed read logs a warning. While drop_if_damaged then returns true, the file is read
    // again; the first false ends the loop with null. "a.png" is read from "/misc/a.png" but kept
    // as "a.png".
    do {
        texture = read_picture(path, service.ReadFileWithVersion(path));
    } while (!texture && service.drop_if_damaged(path));
    Common::add(resName, texture);
    return texture;
}

// Bypasses CommonAssets, so the new texture is the caller's to destroy.
engine::Texture* SyncResLoader::LoadTextureFromPng(const std::string& resName) {
    const std::string path = "/" + resName;
    return read_picture(path, FileHelperEx::ReadAllBytesInStreamingAsset(path));
}

// The strings list the parameters in order, for LoadBundle without its output resNeedDownLoad.
void SyncResLoader::describe(engine::Describe<SyncResLoader>& c) {
    c.function<&SyncResLoader::LoadBundle>("LoadBundle", "resName")
        .function<&SyncResLoader::LoadSceneObjectFromBundle>("LoadSceneObjectFromBundle", "resName")
        .function<&SyncResLoader::LoadAnimationClipFromBundle>("LoadAnimationClipFromBundle",
                                                               "resName, resFile")
        .function<&SyncResLoader::LoadAnimatorFromBundle>("LoadAnimatorFromBundle",
                                                          "animator, resFile")
        .function<&SyncResLoader::LoadMaterialFromBundle>("LoadMaterialFromBundle",
                                                          "resFile, getCopy")
        .function<&SyncResLoader::LoadTextureFromBundle>("LoadTextureFromBundle", "resName")
        .function<&SyncResLoader::LoadCubemapFromBundle>("LoadCubemapFromBundle", "resName")
        .function<&SyncResLoader::LoadTextureFromBytes>("LoadTextureFromBytes",
                                                        "resName, width, height, format")
        .function<&SyncResLoader::LoadTexture>("LoadTexture", "resName")
        .function<&SyncResLoader::LoadTextureFromPng>("LoadTextureFromPng", "resName");
}

}  // namespace client
