/*
 * Brings icons onto texture widgets, looking first for a decode under way, then for a cached
 * texture, then for a loaded bundle, and loading the bundle last. With asynchronous decoding,
 * widgets that want the same icon queue in `UITextureList` until `DecodeIconCallback` serves them
 * together. A request that had to load its bundle isn't served by that load: its caller hears of
 * the end and asks again. Widgets whose bundle failed wait in `late_` under its path. Cached
 * textures and bundles get a record in `ResourceHolders`, while the default icon lives in a slot
 * of its own without one.
 */
#include "ui/framework/assets/icon_store.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/scene/scene_object.h"
#include "resources/shaders/shader_manager.h"
#include "ui/framework/assets/resource_holders.h"
#include "ui/framework/assets/ui_bundles.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

using enum ResourceType;

// The name must not contain a slash, since `name_given` splits the key at its last one. The path
// may.
std::string key_of(const std::string& path, const std::string& name) { return path + "/" + name; }
std::string key_of(const UITexture& t) { return key_of(t.TexturePath(), t.TextureName()); }

// Loads and decodes can end long after the request, so the widget may be gone by then or want
// another icon. Callers check here before they touch it.
bool names(const Ref<UITexture>& t, const std::string& key) {
    return t && !t->hasBeenDestroyed && key_of(*t) == key;
}

// The holder is the widget's scene object. If that holds a resource already, `add` leaves the old
// hold in place and takes no second one.
void hold(UITexture& t, const std::string& key) {
    ResourceHolders::Instance().add(&t.object(), {Type_Texture, key});
}

// Through a material of the widget's own, unless it has one for another purpose, or its picture
// from another widget.
void show_cached(UITexture& t, Texture& texture) {
    Shader* const shader = ShaderManager::Instance().UITranspartColorShader();
    if (t.material() || !shader || t.has_lent_name()) return t.set_mainTexture(&texture);
    auto* const material = engine::make<Material>(shader);
    material->set_main_texture(&texture);
    t.set_mainTexture(nullptr);
    t.set_material(material);
    t.set_shader(shader);
}

}  // namespace

IconStore::IconStore() = default;
IconStore::~IconStore() = default;

Texture* IconStore::decoded(const std::string& key) const {
    const auto found = TextureCacheMap.find(key);
    return found == TextureCacheMap.end() ? nullptr : found->second.get();
}

bool IconStore::needs_bundle(const UITexture& t) const {
    // A cached texture is enough for `GetIcon`, so a bundle that was released isn't loaded again
    // for it.
    return !t.TexturePath().empty() && !t.TextureName().empty() && !t.isDynamic() &&
           !has_bundle(t.TexturePath()) && !decoded(key_of(t));
}

void IconStore::adopt_copy(UITexture& t) {
    Texture* const shown = t.mainTexture();
    if (shown == default_.texture.get()) return t.StandIn(nullptr);
    const std::string key = key_of(t);
    // Only the texture cached under the widget's own path and name is held. Any other picture
    // stays as it is.
    if (shown != decoded(key)) return;
    hold(t, key);
    t.set_mainTexture(shown);  // a material that shows it ends with the original
}

bool IconStore::name_given(UITexture& t) const {
    Texture* const shown = t.mainTexture();
    if (!shown || !t.TextureName().empty() || !t.TexturePath().empty()) return false;
    // The cache is ordered by key, not by texture, so this goes through its entries one by one.
    const auto found = std::ranges::find(TextureCacheMap, shown,
                                         [](const auto& entry) { return entry.second.get(); });
    if (found == TextureCacheMap.end()) return false;
    const std::string& key = found->first;
    // For "items/weapons/sword" the last slash is at 13, which gives the name "sword" and the path
    // "items/weapons".
    const std::size_t end_of_path = key.rfind('/');
    t.Name(key.substr(end_of_path + 1), key.substr(0, end_of_path), true);
    return true;
}

// `fun` is called for an empty path or name and after a load, but not when the widget is queued,
// served from the cache or passed to `decode`.
void IconStore::GetIcon(UITexture& t, const std::string& iconName, const std::string& iconPath,
                        voidDelegate fun, bool lossless) {
    if (iconPath.empty() || iconName.empty()) {
        VLog::Log("[Key path: err happens!]get icon err, path or name is empty stack:{0}",
                  UIHelper::GetStackTraceModelName());
        if (fun) fun();
        return;
    }
    const std::string key = key_of(iconPath, iconName);
    // Joining the queue avoids a second decode of the same icon. A widget that asks twice is
    // queued once, so it is also told once.
    if (UITextureList.coming(key)) {
        if (!UITextureList.waits(key, &t)) UITextureList.add(key, &t);
        return;
    }
    // This comes before the bundle lookup, so a cached icon is shown even when its bundle has been
    // released.
    if (Texture* const texture = decoded(key)) {
        hold(t, key);
        return show_cached(t, *texture);
    }
    if (const auto bundle = IconBundleCacheMap.find(iconPath); bundle != IconBundleCacheMap.end()) {
        return decode(t, key, iconName, *bundle->second, lossless);
    }
    if (has_default() && ui_bundle::is_outdated(ui_bundle::icons(iconPath))) {
        VLog::Log("UIResourceManager.GetIcon use default icon.   iconPath[{0}],iconName[{1}]",
                  iconPath, iconName);
        show_default(t);
    }
    // The widget is kept as a `Ref` and the strings as copies, since the load may end after this
    // call has returned.
    LoadIcon(iconPath, [this, widget = Ref(&t), key, iconPath, fun = std::move(fun)] {
        if (!has_bundle(iconPath) && names(widget, key)) go_without(*widget);
        if (fun) fun();
    });
}

void IconStore::go_without(UITexture& t) {
    // Listed under the path of the bundle, not the icon's key, so that one successful load serves
    // widgets waiting for different icons in it.
    late_.add(t.TexturePath(), &t);
    if (has_default() && t.awaits_image()) show_default(t);
    t.CheckNeedOpenWindow();
}

void IconStore::LoadIcon(const std::string& iconPath, voidDelegate fun) {
    if (iconPath.empty()) {
        VLog::Log("[Key path: err happens!] want to load empty icon , stack:{0}",
                  UIHelper::GetStackTraceModelName());
        if (fun) fun();
        return;
    }
    load_ui_bundle(ui_bundle::icons(iconPath), DownloadPRI_Superlative,
                   [this, iconPath, fun = std::move(fun)](WWWLoaderBatch batch) {
                       const auto& loader = batch.dependentLoaderQueue().front();
                       const auto serve_late = [this, iconPath] { late_.serve(iconPath); };
                       if (loader->loadedSuccess()) {
                           // If two loads of one path overlap, the loader that came first stays.
                           IconBundleCacheMap.try_emplace(iconPath, loader);
                           ResourceHolders::Instance().add(nullptr, {Type_Icon, iconPath});
                           // The bundle must be in the map by now, so that widgets which ask anew
                           // find it instead of loading once more.
                           serve_late();
                       }
                       // Must run before `download`: the callback from `GetIcon` puts its widget
                       // into `late_`, and `download` does nothing for a path that no living
                       // widget misses.
                       if (fun) fun();
                       if (!loader->loadedSuccess()) late_.download(loader, iconPath, serve_late);
                   });
}

void IconStore::PreLoadIcon(const std::string& iconname) {
    // A pinned child of the resource manager's object holds the bundle's record, so it doesn't
    // fall due.
    const auto pin = [iconname] {
        Transform* const child = UIResourceManager::instance()->transform().find(iconname);
        if (child) ResourceHolders::Instance().pin(child->object(), {Type_Icon, iconname});
        return child != nullptr;
    };
    if (iconname.empty()) return LoadIcon(iconname, {});
    // If the child is there already, it is pinned and nothing is loaded. Otherwise the pin is
    // tried once more when the load has ended.
    if (!pin()) LoadIcon(iconname, pin);
}

// ---- Decoding ----

void IconStore::decode(UITexture& t, const std::string& key, const std::string& iconName,
                       const WWWLoader& bundle, bool lossless) {
    auto* const webp = bundle.Load<engine::TextAsset>(iconName);
    if (!webp) {
        VLog::Log("can't find {0}", key);
        // The window is told even though there is no picture, so that it doesn't go on waiting for
        // one.
        return t.CheckNeedOpenWindow();
    }
    if (UIHelper::UIUseAsynDecode) {
        Shader* const shader = ShaderManager::Instance().UITranspartColorShader();
        t.StandIn(nullptr);
        if (!t.material() && !t.has_lent_name()) t.set_shader(shader);
        // Queued before the decoder starts, so that the callback finds the widget and later
        // requests see that the icon is coming.
        UITextureList.add(key, &t);
        // Only carries the result: the decoder puts the texture into it, and `DecodeIconCallback`
        // takes that out and destroys the material.
        auto* const material = engine::make<Material>(shader);
        return decode_into(*material, key, *webp, lossless,
                           [this, key, material] { DecodeIconCallback(key, *material); });
    }
    Texture* const texture = decode_now(*webp, lossless);
    if (!texture) return t.CheckNeedOpenWindow();
    // `keep` names the texture after its key, so the bare icon name has to be set after it.
    keep(key, *texture);
    texture->set_name(iconName);
    hold(t, key);
    t.set_mainTexture(texture);
}

// The new record has no holder, so its cache time starts to run. The first widget to hold the
// texture stops that.
void IconStore::keep(const std::string& key, Texture& texture) {
    texture.set_name(key);
    TextureCacheMap[key] = &texture;
    ResourceHolders::Instance().add(nullptr, {Type_Texture, key});
}

void IconStore::DecodeIconCallback(const std::string& key, Material& material) {
    // Read before the material is destroyed. Null means that decoding failed.
    const Ref<Texture> texture = material.main_texture();
    engine::destroy_now(&material);
    // Kept before any widget is told, so that a request made from a script finds the texture in
    // the cache.
    if (texture) keep(key, *texture);
    std::vector<Ref<UITexture>> widgets = UITextureList.take(key);
    std::erase_if(widgets, [&key](const Ref<UITexture>& t) { return !names(t, key); });
    // All have it before the first script hears of it, which may close windows or rename widgets.
    for (const Ref<UITexture>& t : widgets) {
        // After a failed decode there is nothing to show, but the second loop still reports to the
        // windows.
        if (!texture) break;
        if (!t->awaits_image()) continue;
        hold(*t, key);
        t->set_mainTexture(texture.get());
    }
    for (const Ref<UITexture>& t : widgets) {
        // Checked again, because a script that ran for an earlier widget may have destroyed this
        // one or given it another icon.
        if (!names(t, key)) continue;
        const bool shows_it = texture && t->mainTexture() == texture.get();
        shows_it ? t->InitAfterResLoad() : t->CheckNeedOpenWindow();
    }
}

void IconStore::ReleaseIconTexture(const std::string& key) {
    // The entry leaves the map before its texture is destroyed, so no lookup can return a dead
    // one. An unknown key does nothing.
    if (const auto kept = TextureCacheMap.extract(key)) engine::destroy_now(kept.mapped().get());
}

// ---- The default icon ----

// Makes room for it, unless it is the default already.
bool IconStore::replaces_default(const std::string& path) {
    const WWWLoader* const before = default_.bundle.get();
    if (!before) return true;
    // Loaders know their full path, so the short one is converted first. Only bundles are
    // compared: another icon name from the same bundle doesn't replace the default.
    if (before->url() == ui_bundle::full(path)) {
        VLog::Log(
            "UIResourceManager.PreloadDefaultIcon the default icon already preload.  iconPath[{0}]",
            path);
        return false;
    }
    VLog::Log(
        "UIResourceManager.PreloadDefaultIcon change the default icon. oldIcon[{0}] newIcon[{1}]",
        before->url(), path);
    forget_default();
    return true;
}

void IconStore::PreloadDefaultIcon(const std::string& iconbundle, const std::string& iconname) {
    if (iconbundle.empty() || iconname.empty()) {
        return VLog::LogError("UIResourceManager.PreloadDefaultIcon parameter error.");
    }
    const std::string path = ui_bundle::icons(iconbundle);
    if (!replaces_default(path)) return;
    const auto take = [this, path, iconname](WWWLoaderBatch batch) {
        // Asked a second time, since another preload may have finished during this load. The same
        // bundle is then left alone, and a different one makes way.
        if (!replaces_default(path)) return;
        const auto& loader = batch.dependentLoaderQueue().front();
        auto* const webp = loader->Load<engine::TextAsset>(iconname);
        if (Texture* const texture = webp ? decode_now(*webp, true) : nullptr) {
            texture->set_name(iconname);
            // The loader is stored along with the texture because its URL tells the next call
            // which bundle the default came from.
            default_ = {loader, texture};
        }
    };
    load_ui_bundle(path, DownloadPRI_High, take,
                   {.patient = for_good, .bears_refusals_for = kAsLongAsWanted});
}

void IconStore::show_default(UITexture& t) const { t.StandIn(default_.texture.get()); }

// The slot is emptied first, so `has_default` is already false when the texture is destroyed.
void IconStore::forget_default() { engine::destroy_now(std::exchange(default_, {}).texture.get()); }

}  // namespace client
