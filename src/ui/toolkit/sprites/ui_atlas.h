// `UIAtlas`: one texture that holds many small pictures, with the list of where each one is. It is
// the component of the object that an atlas bundle holds; `tools/atlas_writer` makes those.
//
//     if (const auto sprite = atlas->GetSprite("button")) width = sprite->width;
//
// An atlas with a `replacement` lets that one answer, and takes material, sprites and pixel size
// from the end of the chain. Widgets aren't told when any of these changes.
//
// Entries are shared with whoever asked for them, scripts too, and outlive the atlas.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/graphics/textures/texture.h"
#include "engine/object/field_type.h"
#include "engine/scene/component.h"
#include "ui/toolkit/sprites/ui_sprite_data.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIAtlas : public engine::Component {
public:
    using Entry = std::shared_ptr<UISpriteData>;

    // For the resource manager.
    int CacheTime = 0;  // seconds that it stays after its last user has gone
    engine::FilterMode filterMode = engine::FilterMode::kBilinear;
    bool beWithPng = false;  // its texture is a PNG, not WebP data
    bool losslessWebp = false;

    // Only stored.
    bool refreshRelated = false;
    int pngZipLevel = 80, alphaZipLevel = 80;

    // Only for scripts: the names of all loaded UI resources.
    using ResourceNames = std::unordered_map<Ref<engine::Object>, std::string>;
    static inline std::function<ResourceNames()> DelGetSpriteAtlasMap;

    Material* spriteMaterial();  // gets the UI's usual shader if it has none
    void set_spriteMaterial(Material* value);
    Texture* texture();
    bool premultipliedAlpha();

    // This atlas's own, which all its gray sprites share.
    Material* grayMaterial() const;
    void set_grayMaterial(Material* value);
    // The same, made if it is missing; one that was made here follows the atlas's texture. Null
    // without a texture, or without a gray shader.
    Material* need_gray_material();

    // How many widget units one of its pixels is: 0.25 to 4.
    float pixelSize() { return last().mPixelSize; }
    void set_pixelSize(float value);

    // One that would close a ring of three or more is refused.
    UIAtlas* replacement() const { return mReplacement.get(); }
    void set_replacement(UIAtlas* value);
    bool References(const UIAtlas* atlas);
    static bool CheckIfRelated(UIAtlas* a, UIAtlas* b);

    const std::vector<Entry>& spriteList();  // none of them null
    void set_spriteList(std::vector<Entry> entries);
    void MarkSpriteListAsChanged();
    void SortAlphabetically();

    // Null when there is none. Of two with one name, the later.
    Entry GetSprite(const std::string& name);
    // That name if there is such a sprite, else any that begins with it.
    std::optional<std::string> GetRandomSprite(const std::string& startsWith);
    // The name that equals `match`, or all that hold each of its words; case doesn't count.
    std::vector<std::string> GetListOfSprites(std::string_view match = {});

    // From now on every name is answered with a copy of this sprite.
    void UseAsDefaultAtlas(std::string_view spriteName);
    bool is_default() const { return !defaultSpriteName.empty(); }

    static void describe(engine::Describe<UIAtlas>& c);

private:
    // The stored list. A copy of the atlas has entries of its own.
    struct Entries : std::vector<Entry> {
        Entries() = default;
        Entries(const Entries&) = delete;
        Entries& operator=(const Entries& other);
    };
    friend void write_value(engine::Json& out, const Entries& entries, const engine::References&);
    friend void read_value(const engine::Json& in, Entries& entries, const engine::References&);

    // How older atlases list their sprites.
    enum class Coordinates { Pixels, TexCoords };
    struct Sprite {
        std::string name;
        Rect outer, inner;
        bool rotated = false;
        float paddingLeft = 0, paddingRight = 0, paddingTop = 0, paddingBottom = 0;  // of `outer`

        static void describe(engine::Describe<Sprite>& c);
    };

    UIAtlas& last() { return mReplacement ? end_of_replacements() : *this; }
    UIAtlas& end_of_replacements();
    void upgrade();
    Entry find(const std::string& name);

    Ref<Material> material;
    Entries mSprites;
    float mPixelSize = 1;
    Ref<UIAtlas> mReplacement;
    Coordinates mCoordinates = Coordinates::Pixels;
    std::vector<Sprite> sprites;
    std::optional<bool> mPMA;
    std::unordered_map<std::string, std::size_t> mSpriteIndices;
    std::size_t indexed_ = 0;  // how many entries there were then
    Ref<Material> gMaterial;
    bool made_gray_ = false;
    std::string defaultSpriteName;
};

}  // namespace client
