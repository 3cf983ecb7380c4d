// `AtlasTemplate`: one page of the dynamic atlas: its texture, where each image lies on it, and the
// widgets that were pointed at it. Widgets are what keeps a page: it destroys its texture when a
// release leaves it without any, and is empty from then on.
#pragma once

#include <map>
#include <string>
#include <unordered_map>

#include "ui/toolkit/ui_types.h"

namespace engine {
class Texture2D;
}

namespace client {

class UITexture;

// Widgets, each with the name of the image that it shows.
class ShownImages : public std::unordered_map<Ref<UITexture>, std::string> {
public:
    bool any_shows(const std::string& name) const;
    // One that still draws that texture is left without any.
    void take_off(const Ref<UITexture>& widget, const Texture* texture);
    void take_off_all(const std::string& name, const Texture* texture);
};

class AtlasTemplate {
public:
    std::string name;
    int width = 0, height = 0;
    Ref<engine::Texture2D> atlasTexture;
    std::map<std::string, Rect> textureAssetMap;  // in texture coordinates, without the padding

    int reference() const { return static_cast<int>(uiTextureMap.size()); }
    bool IsContains(const std::string& textureName) const {
        return textureAssetMap.contains(textureName);
    }

    // Counts the widget as one that shows the image. False, with a line in the log, for an image
    // that isn't here; the widget then leaves the page.
    bool SetTextureByName(UITexture& uiTexture, const std::string& textureName);

    void TryRemoveUITextureRef(UITexture& uiTexture);
    void TryRemoveUITextureRefByName(const std::string& textureName);
    void ReduceUITextureRef(UITexture& uiTexture, bool destoryImmedate);
    void ReleaseTexture(const std::string& textureName);
    void Destory();

private:
    ShownImages uiTextureMap;
};

}  // namespace client
