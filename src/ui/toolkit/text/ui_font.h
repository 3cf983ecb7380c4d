// `UIFont`: a font as a component of a font object. It is one of three kinds:
//
//     bitmap           a `BMFont` over its material's texture, or over one sprite of an atlas
//     dynamic          an `engine::Font`, which renders characters when they are needed
//     distance field   it has an `sdfFontAsset`; the `BMFont` gives only the size
//
// A font with a `replacement` lets the end of that chain answer, except where it says "own". A
// change has the labels that use the font rebuilt. `UILabel::GetSDFFont` loads fonts by name.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/fonts/font_style.h"
#include "engine/object/field_type.h"
#include "engine/scene/component.h"
#include "ui/toolkit/text/bm_font.h"
#include "ui/toolkit/text/bm_symbol.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
class Font;
class SdfFontAsset;
}  // namespace engine

namespace client {

class UIAtlas;
class UISpriteData;

class UIFont : public engine::Component {
public:
    // Its own.
    Ref<engine::SdfFontAsset> sdfFontAsset;
    bool enableKerning = false;  // by the asset's pairs
    bool isUsingSDF() const { return bool(sdfFontAsset); }
    bool isValid() const;

    // One that would close a ring of three or more is refused.
    UIFont* replacement() const { return mReplacement.get(); }
    void set_replacement(UIFont* font);
    UIFont& last() const;  // the one that answers
    bool References(const UIFont* font) const;
    static bool CheckIfRelated(const UIFont* a, const UIFont* b);

    const std::shared_ptr<BMFont>& bmFont() const { return last().mFont.table; }  // may be null
    void set_bmFont(std::shared_ptr<BMFont> table) { last().mFont.table = std::move(table); }
    int texWidth() const { return bmFont() ? bmFont()->texWidth : 1; }
    int texHeight() const { return bmFont() ? bmFont()->texHeight : 1; }
    void set_texWidth(int width);
    void set_texHeight(int height);
    int defaultSize() const;
    void set_defaultSize(int size) { last().mDynamicFontSize = size; }

    bool isDynamic() const { return dynamicFont() != nullptr; }
    engine::Font* dynamicFont() const;
    void set_dynamicFont(engine::Font* font);
    engine::FontStyle dynamicFontStyle() const { return last().mDynamicFontStyle; }
    void set_dynamicFontStyle(engine::FontStyle style);
    Texture* dynamicTexture() const;

    Material* material() const;
    void set_material(Material* material);
    Texture* texture() const;
    bool premultipliedAlphaShader() const;
    bool packedFontShader() const;

    // Where the glyphs are one sprite of an atlas.
    UIAtlas* atlas() const;
    void set_atlas(UIAtlas* atlas);
    std::string spriteName() const { return bmFont() ? bmFont()->spriteName : ""; }
    void set_spriteName(const std::string& name);
    std::shared_ptr<UISpriteData> sprite() const;
    Rect uvRect() const;  // the part of the texture that the glyphs' numbers address
    void set_uvRect(Rect rect);
    void UpdateUVRect();
    bool UsesSprite(std::string_view name) const;

    bool hasSymbols() const { return !symbols().empty(); }
    const std::vector<BMSymbol>& symbols() const { return last().mSymbols; }
    void AddSymbol(const std::string& sequence, const std::string& spriteName);
    void RemoveSymbol(const std::string& sequence);
    void RenameSymbol(const std::string& before, const std::string& after);
    // The first of its own that stands at that place of the text, and has its sprite.
    const BMSymbol* MatchSymbol(std::u16string_view text, std::size_t offset);

    void MarkAsChanged();

    static void describe(engine::Describe<UIFont>& c);

private:
    // Scripts share it, a copy of the font has its own, and a corrupt one isn't read.
    struct StoredTable {
        std::shared_ptr<BMFont> table = std::make_shared<BMFont>();
        StoredTable() = default;
        StoredTable(const StoredTable&) = delete;
        StoredTable& operator=(const StoredTable& other);
    };
    friend void write_value(engine::Json& out, const StoredTable&, const engine::References&);
    friend void read_value(const engine::Json& in, StoredTable&, const engine::References&);

    bool shader_is(std::optional<bool>& known, std::string_view word) const;
    void find_sprite();
    BMSymbol* find_symbol(const std::string& sequence);

    Ref<Material> mMat;
    Rect mUVRect{0, 0, 1, 1};
    StoredTable mFont;
    Ref<UIAtlas> mAtlas;
    Ref<UIFont> mReplacement;
    std::vector<BMSymbol> mSymbols;
    Ref<engine::Font> mDynamicFont;
    int mDynamicFontSize = 16;
    engine::FontStyle mDynamicFontStyle = engine::FontStyle::kNormal;
    std::shared_ptr<UISpriteData> mSprite;
    std::optional<bool> mPMA, mPacked;
};

}  // namespace client
