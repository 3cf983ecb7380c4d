/*
 * Brings a picture from its bundle onto a widget. `GetDynamic` shows it at once when the atlas
 * already has the bundle; otherwise it loads the bundle, and the callback registers it, decodes
 * the image and shows it. Widgets whose load failed wait in `late_`, under the bundle's name,
 * until they can be served. `DynamicBundleCacheMap` holds the loaders of the registered bundles,
 * and `release_all` gives them up together with the atlas.
 */
#include "ui/framework/assets/dynamic_store.h"

#include <filesystem>

#include "core/log/vlog.h"
#include "core/settings/common_proxy.h"
#include "engine/content/bundle.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/scene/scene_object.h"
#include "ui/framework/assets/dynamic_atlas/ui_dynamic_atlas.h"
#include "ui/framework/assets/icon_store.h"
#include "ui/framework/assets/resource_holders.h"
#include "ui/framework/assets/ui_bundles.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

// The file name without its last extension: "ui/faces.ab" gives "faces". Paths in different
// folders with the same file name therefore mean the same bundle.
std::string bundle_of(const std::string& dynamicPath) {
    return std::filesystem::path(dynamicPath).stem();
}

std::pair<std::string, std::string> picture_of(const UITexture& widget) {
    return {widget.TexturePath(), widget.TextureName()};
}

}  // namespace

DynamicStore::DynamicStore() = default;
DynamicStore::~DynamicStore() = default;

UIDynamicAtlas& DynamicStore::DynamicAtlasController() {
    if (atlas_) return *atlas_;
    SceneObject* const object = SceneObject::create("DynamicAtlas Controller");
    object->transform().set_local_position({-10000, -10000, 0});
    object->keep_across_scenes();
    atlas_ = object->add_component<UIDynamicAtlas>();
    atlas_->CanUpdateDynamic = false;
    atlas_->LevelNums = {{256, 18}};
    atlas_->CacheTime = float(UIResourceManager::DynamicCacheTime);
    return *atlas_;
}

void DynamicStore::GetDynamic(UITexture* uiTexture, const std::string& iconName,
                              const std::string& dynamicPath, voidDelegate fun, bool lossless) {
    if (!fun) fun = [] {};
    const std::string name = bundle_of(dynamicPath);
    if (name.empty() || iconName.empty() || !uiTexture) {
        const bool unnamed = name.empty() || iconName.empty();
        VLog::LogError("[Key path: err happens!]get dynamic err, {0} stack:{1}",
                       unnamed ? "path or name is empty" : "uiTexture is null",
                       UIHelper::GetStackTraceModelName());
        if (uiTexture) uiTexture->CheckNeedOpenWindow();
        return fun();
    }
    if (atlas_ && atlas_->ContainAssetBundle(name)) {
        show(*uiTexture, name, iconName);
        return fun();
    }
    if (IconStore::Instance().has_default() && !CommonProxy::IsFullPackage()) {
        VLog::Log("UIResourceManager.GetDynamic use default icon.   iconPath[{0}],iconName[{1}]",
                  dynamicPath, iconName);
        IconStore::Instance().show_default(*uiTexture);
    }
    // Remembers what the widget asks for now, since it may be destroyed or given another picture
    // before the bundle comes. `replaces` tells whether it was no longer waiting for an image at
    // this point.
    auto loaded = [this, widget = Ref(uiTexture), asked = picture_of(*uiTexture),
                   replaces = !uiTexture->awaits_image(), name, iconName, lossless,
                   fun = std::move(fun)](WWWLoaderBatch batch) {
        const auto& loader = batch.dependentLoaderQueue().front();
        InstantiateDynamicResource(loader, name);
        if (widget && !widget->hasBeenDestroyed && picture_of(*widget) == asked) {
            // A widget that wasn't waiting when it asked gets the new picture in place of its old
            // one. One that was waiting gets it only if it still waits; otherwise something else
            // has filled it meanwhile.
            const bool wanted = replaces || widget->awaits_image();
            if (wanted && decode(name, iconName, lossless)) {
                show(*widget, name, iconName);
            } else {
                if (!loader->loadedSuccess()) late_.add(name, widget.get());
                widget->CheckNeedOpenWindow();
            }
        }
        fun();
        // Asked for after `fun`, so the caller hears of the failure first; widgets noted in
        // `late_` are served when the download reports back.
        if (!loader->loadedSuccess())
            late_.download(loader, name, [this, name] { late_.serve(name); });
    };
    load_ui_bundle(ui_bundle::dynamic(name), DownloadPRI_Superlative, std::move(loaded));
}

void DynamicStore::adopt_copy(UITexture& uiTexture) {
    if (!atlas_ || !uiTexture.isDynamic() || uiTexture.dynamicAtlas) return;
    const std::string name = bundle_of(uiTexture.TexturePath()), iconName = uiTexture.TextureName();
    // The same texture means that the copy draws an image of the atlas without being entered
    // there. Showing it again enters the widget, so that the image isn't released while it is in
    // use.
    if (uiTexture.mainTexture() == atlas_->texture_with(name + "/" + iconName)) {
        show(uiTexture, name, iconName);
    }
}

void DynamicStore::InstantiateDynamicResource(const std::shared_ptr<WWWLoader>& loader,
                                              const std::string& name) {
    if (!loader->loadedSuccess()) {
        return VLog::LogError(
            "[Key path: err happens!]InstantiateDynamicResource err, loader not load success");
    }
    // Two requests for one bundle may both end here; the second finds it registered.
    if (atlas_ && atlas_->ContainAssetBundle(name)) return;
    if (!loader->assetBundle()) {
        return VLog::LogError(
            "[Key path: err happens!]InstantiateDynamicResource err, loader.assetBundle is null of "
            "{0}",
            name);
    }
    DynamicAtlasController().AddAssetBundle(name, loader->assetBundle());
    DynamicBundleCacheMap[name] = loader;
    // Comes after the atlas has the bundle, since the waiting widgets are served from there.
    late_.serve(name);
    ResourceHolders::Instance().add(nullptr, {ResourceType::Type_DynamicAtlas, name});
}

// The atlas would do this by itself, but never without loss.
bool DynamicStore::decode(const std::string& name, const std::string& iconName, bool lossless) {
    if (atlas_ && atlas_->texture_with(name + "/" + iconName)) return true;
    engine::Bundle* const bundle = atlas_ ? atlas_->GetAssetBundle(name) : nullptr;
    auto* const webp = bundle ? bundle->load<engine::TextAsset>(iconName) : nullptr;
    if (!webp) {
        VLog::LogError(
            "[Key path: error happens!]get dynamic err, assetBundle {0} don't contains icon {1}",
            name, iconName);
        return false;
    }
    // The name must match what the atlas builds in `GetTexture`, such as "faces/hero_07". When
    // decoding gives nothing the answer is still true, and `show` leaves the attempt to the atlas.
    if (engine::Texture2D* const texture = decode_now(*webp, lossless, true)) {
        texture->set_name(name + "/" + iconName);
        if (!atlas_->AddTexture(texture)) engine::destroy_now(texture);
    }
    return true;
}

// Needs `atlas_`: the callers come here after checking it, or after `decode` has succeeded, which
// it can't without an atlas.
void DynamicStore::show(UITexture& uiTexture, const std::string& name,
                        const std::string& iconName) {
    if (atlas_->GetTexture(name, iconName, &uiTexture)) {
        return ResourceHolders::Instance().add(&uiTexture.object(),
                                               {ResourceType::Type_DynamicAtlas, name});
    }
    VLog::LogError("[Key path: err happens!]get dynamic err, no picture {0} in {1} stack:{2}",
                   iconName, name, UIHelper::GetStackTraceModelName());
    uiTexture.CheckNeedOpenWindow();
}

void DynamicStore::ReleaseDynamicAtlas(const std::string& name) {
    DynamicBundleCacheMap.erase(name);
    if (!atlas_) return;
    atlas_->UnloadAssetBundle(name);
    // Widgets may still show images of a forgotten bundle. Once the atlas has no widgets at all it
    // ends, and the loaders of the other bundles go with it.
    if (atlas_->ReferenceCount() == 0) release_all();
}

void DynamicStore::release_all() {
    if (atlas_) engine::destroy_now(&atlas_->object());
    DynamicBundleCacheMap.clear();
}

}  // namespace client
