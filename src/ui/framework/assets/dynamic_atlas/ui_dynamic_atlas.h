// `UIDynamicAtlas`: shows the images of dynamic texture widgets, and packs them into shared pages
// while the game runs, so that a list of portraits takes one draw call.
//
//     atlas->AddAssetBundle("faces", bundle);
//     atlas->GetTexture("faces", "hero_07", widget);       // the image "faces/hero_07"
//
// An image is first loose: a texture of its own. In the frame after `PackGradient` of them have
// come together they are copied into pages, in the order of their coming, and their widgets move
// along. An image too large for a page stays loose, and so do those that wait behind it. An image
// is released `CacheTime` after the last widget has let go of it, and a page ends with the release
// that leaves it without widgets; its other images then come from their bundles again.
//
// The atlas owns its textures, its two materials and its scene object, but never a bundle. The UI
// resource manager makes and ends it.
#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "ui/framework/assets/dynamic_atlas/atlas_template.h"
#include "ui/toolkit/sprites/dynamic_image_source.h"

namespace engine {
class Bundle;
}

namespace client {

class UIDynamicAtlas : public DynamicImageSource {
public:
    float CacheTime = 0;  // real seconds
    int PackGradient = 9;
    int MaxAtlasSize = 512;
    bool CanUpdateDynamic = true;  // only kept for its holder

    // After each pass that packs.
    std::function<void(const std::string& dynamicName, bool success, UIDynamicAtlas* dynamicAtlas,
                       std::string_view errorMsg)>
        CompleteCallback;

    // What its widgets are drawn with; it begins with the UI's usual ones. A material that is
    // replaced is destroyed.
    Material* MainMaterial() const;
    Material* GrayMaterial() const;
    Shader* MainShader() const;
    Shader* GrayShader() const;
    void set_MainMaterial(Material* material) { replace(main_.material, material); }
    void set_GrayMaterial(Material* material) { replace(gray_.material, material); }
    void set_MainShader(Shader* shader) { replace(main_.shader, shader); }
    void set_GrayShader(Shader* shader) { replace(gray_.shader, shader); }

    // ---- Bundles of WebP data ----

    bool AddAssetBundle(const std::string& name, engine::Bundle* bundle);  // a refusal is logged
    bool ContainAssetBundle(const std::string& name) const { return assetBundleMap.contains(name); }
    bool HasAssetBundle() const { return !assetBundleMap.empty(); }
    engine::Bundle* GetAssetBundle(const std::string& name) const;
    bool UnloadAssetBundle(const std::string& name);  // only forgets it; always true

    // ---- Images and widgets ----

    // Whether the widget now shows that image. One that isn't held yet is decoded at once.
    bool GetTexture(const std::string& bundleName, const std::string& iconName,
                    UITexture* uiTexture);
    // Takes a readable texture under its own name, "bundle/icon". One whose name it holds already
    // stays the caller's: that gives false.
    bool AddTexture(engine::Texture2D* tex);
    // The image's own texture or its page; null for one that it doesn't hold.
    Texture* texture_with(const std::string& textureName) const;
    void ReleaseTexture(const std::string& textureName);  // now, whoever shows it
    int ReferenceCount() const;                           // of widgets

    void ReduceUITextureRef(UITexture& uiTexture) override;
    void SetMaterialAndShader(UITexture& uiTexture) const override;

    // Ends all that it owns, and forgets its bundles and widgets.
    void Release(bool destoryUITexture);
    void Reset();

    // ---- Sizes that would suit a page; packing doesn't go by them ----

    // A page's side, and the most images that it serves.
    std::vector<std::pair<int, int>> LevelNums;
    int GetSizeByNum(int iconNum) const;
    int GetAtlasSize(std::span<const Rect> rectangles) const;  // -1: the last one is too large

    void awake() override;
    void update() override;
    void end() override;

    static void describe(engine::Describe<UIDynamicAtlas>& c);

private:
    struct Look {
        Ref<Material> material;
        Ref<Shader> shader;
    };
    struct Loose {
        std::string name;
        Ref<engine::Texture2D> texture;
    };

    void replace(Ref<Material>& own, Material* material);
    void replace(Ref<Shader>& own, Shader* shader);
    void looks_changed();

    const Loose* find_loose(const std::string& name) const;
    std::shared_ptr<AtlasTemplate> page_of(const std::string& name) const;
    bool load(const std::string& bundleName, const std::string& iconName, const std::string& name);
    void show(UITexture& uiTexture, const std::string& name, Texture* texture, const Rect* part);
    bool SetUITextureFromAtlasTexture(UITexture& uiTexture, const std::string& textureName);

    void UpdateDynamicTexture();
    std::vector<std::string> CreatePack();  // the names that it has packed
    void release_due();
    void TryReleaseTextureFromIcon(const std::string& textureName);
    void TryReleaseTextureFromAtlas(const std::string& textureName);

    std::map<std::string, Ref<engine::Bundle>> assetBundleMap;
    std::vector<Loose> iconTextureMap;  // the oldest first
    std::map<std::string, std::shared_ptr<AtlasTemplate>> atlasTextureMap;
    std::map<std::string, double> removeRefMap;  // when each image that nobody shows is released
    ShownImages uiTextureIconMap, uiTextureAtlasMap;
    Look main_, gray_;
    int _currentAtlasId = 1;
    bool _rebuild = false;  // the next frame looks whether there is enough to pack
};

}  // namespace client
