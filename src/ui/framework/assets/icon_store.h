// `IconStore`: bundles of icons by their path, and the decoded icons by path and name, each shared
// by all texture widgets that show it.
//
// A widget gets an icon only while it still names and awaits it. One whose icon is missing or
// damaged reports to its window all the same, and the next request tries again. What an outage has
// cost comes later by itself. The default icon stands in while a bundle is being downloaded, and
// where that has failed.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "core/singleton.h"
#include "ui/framework/assets/late_widgets.h"
#include "ui/framework/assets/waiters.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UITexture;
class WWWLoader;

class IconStore : public Singleton<IconStore> {
public:
    ~IconStore();

    // Serves the widget, at once or after decoding, if the bundle is there. Only if it isn't does
    // `fun` hear, when its loading has ended: the widget then asks again.
    void GetIcon(UITexture& t, const std::string& iconName, const std::string& iconPath,
                 voidDelegate fun, bool lossless);
    void LoadIcon(const std::string& iconPath, voidDelegate fun);
    void PreLoadIcon(const std::string& iconname);
    // For a widget that has its picture from the one that it was copied from: it holds its icon,
    // and gives up the default one so as to ask for its own.
    void adopt_copy(UITexture& t);
    // For one that names none, since it has its icon from another: lends it the name, so that it
    // comes once more. False for any other.
    bool name_given(UITexture& t) const;

    bool has_bundle(const std::string& path) const { return IconBundleCacheMap.contains(path); }
    bool needs_bundle(const UITexture& t) const;

    void PreloadDefaultIcon(const std::string& iconbundle, const std::string& iconname);
    bool has_default() const { return static_cast<bool>(default_.texture); }
    void show_default(UITexture& t) const;
    void forget_default();

    void ReleaseIcon(const std::string& iconPath) { IconBundleCacheMap.erase(iconPath); }
    void ReleaseIconTexture(const std::string& key);

private:
    friend class Singleton<IconStore>;
    IconStore();

    using IconBundle = std::shared_ptr<WWWLoader>;
    struct DefaultIcon {
        IconBundle bundle;
        Ref<Texture> texture;
    };

    Texture* decoded(const std::string& key) const;
    void decode(UITexture& t, const std::string& key, const std::string& iconName,
                const WWWLoader& bundle, bool lossless);
    void keep(const std::string& key, Texture& texture);
    void DecodeIconCallback(const std::string& key, Material& material);
    void go_without(UITexture& t);
    bool replaces_default(const std::string& path);

    std::unordered_map<std::string, IconBundle> IconBundleCacheMap;
    std::unordered_map<std::string, Ref<Texture>> TextureCacheMap;
    Waiters<Ref<UITexture>> UITextureList;  // for the decoder
    LateWidgets late_;                      // by the path of their bundle
    DefaultIcon default_;
};

}  // namespace client
