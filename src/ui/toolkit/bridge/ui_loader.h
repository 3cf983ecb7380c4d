// `UILoader`: where the UI's resources come from while there is no resource manager. On the device
// it finds shaders, and no atlas, font or icon.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "ui/toolkit/ui_types.h"

namespace client {

class UIAtlas;
class UIFont;
class UISprite;
class UITexture;

class UILoader {
public:
    enum class LResourceType {
        eResource_Unknown,
        eResource_Texture,
        eResource_Font,
        eResource_Audio,
    };
    struct LResourceData {
        std::string mPath;
        int mSize = 0;
        LResourceType mType = LResourceType::eResource_Unknown;

        static LResourceData Create(std::string path, int size) { return {std::move(path), size}; }
    };
    struct LUIResourceData {
        std::string mName;
        LResourceData mPanelData;
        std::vector<LResourceData> mDependence, mDependencePrefabs;
    };
    struct LUIIconData {
        std::vector<std::pair<std::string, LUIResourceData>> mIconDatas;  // in the file's order

        const LUIResourceData* GetData(std::string_view name) const;
        bool Contains(std::string_view name) const { return GetData(name) != nullptr; }
        void Clear() { mIconDatas.clear(); }
    };

    static UILoader& instance();

    template <typename T>
    T* GetResource(std::string_view /*name*/) {
        return nullptr;
    }
    template <typename T>
    std::vector<T*> GetResources(const std::vector<std::string>& names) {
        std::vector<T*> found;
        for (const std::string& name : names) {
            if (T* resource = GetResource<T>(name)) found.push_back(resource);
        }
        return found;
    }
    UIAtlas* GetAtlas(std::string_view name) { return GetResource<UIAtlas>(name); }
    UIAtlas* GetResource_Ex(std::string_view name, const voidDelegate& fun);
    UIFont* GetFont(std::string_view name) { return GetResource<UIFont>(name); }
    UIFont* GetFont_Ex(std::string_view name, const voidDelegate& fun);
    Shader* FindShader(std::string_view name);

    // Reads "atlas:sprite|atlas:sprite": appends the sprites' names, and stores the first atlas
    // that is found.
    void GetSprite(std::string_view symbol, UIAtlas*& atlas, std::vector<std::string>& sprites,
                   const voidDelegate& fun);

    // The resource "UIAtlasSetting", read once; empty when it is missing or damaged.
    const LUIIconData& iconData();
    void CollectAtlasNames();  // appends the entries that are textures to `Atlas`
    const std::vector<std::string>& Atlas() const { return mAtlasList; }

private:
    std::optional<LUIIconData> mIconData;
    std::vector<std::string> mAtlasList;
};

}  // namespace client
