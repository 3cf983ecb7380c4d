/*
 * Keeps the record of which widget shows which image on one atlas page. Widgets leave through
 * ShownImages::take_off, which also clears the page's texture from them. Once the record is empty,
 * a release can destroy the texture and forget the images.
 */
#include "ui/framework/assets/dynamic_atlas/atlas_template.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "engine/graphics/textures/texture_2d.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {

bool ShownImages::any_shows(const std::string& name) const {
    return std::any_of(begin(), end(), [&](const auto& entry) { return entry.second == name; });
}

void ShownImages::take_off(const Ref<UITexture>& widget, const Texture* texture) {
    // A widget that wasn't recorded, has ended or draws another texture by now is left as it is.
    if (erase(widget) && widget && widget->mainTexture() == texture) {
        widget->set_mainTexture(nullptr);
    }
}

void ShownImages::take_off_all(const std::string& name, const Texture* texture) {
    // Collected first, because take_off erases from the map that the loop walks.
    std::vector<Ref<UITexture>> leaving;
    for (const auto& [widget, shown] : *this) {
        if (shown == name) leaving.push_back(widget);
    }
    for (const Ref<UITexture>& widget : leaving) take_off(widget, texture);
}

bool AtlasTemplate::SetTextureByName(UITexture& uiTexture, const std::string& textureName) {
    if (!IsContains(textureName)) {
        TryRemoveUITextureRef(uiTexture);
        VLog::Log(
            "[warning]warning happen when SetTextureByName in AtlasTemplate, warning message is : "
            "textureAssetMap is not contains {0}",
            textureName);
        return false;
    }
    // Of an image that is never released, the widgets that have ended would pile up.
    std::erase_if(uiTextureMap,
                  [&](const auto& entry) { return !entry.first && entry.second == textureName; });
    // A widget has one entry, so a new image replaces its old one.
    uiTextureMap[&uiTexture] = textureName;
    return true;
}

void AtlasTemplate::TryRemoveUITextureRef(UITexture& uiTexture) {
    uiTextureMap.take_off(&uiTexture, atlasTexture.get());
}

void AtlasTemplate::TryRemoveUITextureRefByName(const std::string& textureName) {
    uiTextureMap.take_off_all(textureName, atlasTexture.get());
}

void AtlasTemplate::ReduceUITextureRef(UITexture& uiTexture, bool destoryImmedate) {
    TryRemoveUITextureRef(uiTexture);
    if (destoryImmedate && uiTextureMap.empty()) Destory();
}

void AtlasTemplate::ReleaseTexture(const std::string& textureName) {
    TryRemoveUITextureRefByName(textureName);
    textureAssetMap.erase(textureName);
    // Widgets decide, not images: if the last widget showed "a", releasing "a" also forgets an
    // unused "b".
    if (uiTextureMap.empty()) Destory();
}

void AtlasTemplate::Destory() {
    textureAssetMap.clear();
    while (!uiTextureMap.empty()) {
        // The key is copied, as take_off erases the entry it would otherwise refer to.
        uiTextureMap.take_off(Ref(uiTextureMap.begin()->first), atlasTexture.get());
    }
    engine::destroy_now(std::exchange(atlasTexture, nullptr).get());
}

}  // namespace client
