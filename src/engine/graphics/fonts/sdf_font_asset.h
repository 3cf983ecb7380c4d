// `SdfFontAsset`: the table of a distance-field font, whose picture says for each pixel how far it
// is from a glyph's edge, so that one size serves all. Each of the picture's four channels holds
// glyphs of its own. `tools/font_writer` makes them; a bundle's `*.sdf.json` is one:
//
//     {"pointSize": 32, "scale": 1, "padding": 6, "atlasWidth": 512, "atlasHeight": 512,
//      "material": {"asset": "semibold_sdf_m"},
//      "glyphs": [[65, 14, 14, 25, 27, -2, 24.5, 29.1, 1, 1], ...],
//      "kerning": [[65, 86, -1.5], ...]}
//
// A glyph is its character and then the members of `Glyph` in order; a kerning pair is the previous
// character, the character, and what is added to the advance.
#pragma once

#include <unordered_map>

#include "engine/content/asset.h"
#include "engine/graphics/fonts/character_table.h"

namespace engine {

class Material;

class SdfFontAsset : public Asset {
public:
    struct Glyph {
        float x, y, width, height;  // in the picture, y from its top
        float x_offset, y_offset, x_advance, scale;
        int channel;  // 1 to 4: red, green, blue, alpha
    };
    struct Table {
        float point_size = 1, scale = 1, padding = 0;
        float atlas_width = 1, atlas_height = 1;
        CharacterTable<Glyph> glyphs;
        std::unordered_map<std::uint32_t, float> kerning;  // by `pair_of`
    };
    static constexpr std::uint32_t pair_of(char32_t previous, char32_t character) {
        return previous << 16 | character;
    }

    explicit SdfFontAsset(Table table) : table_(std::move(table)) {}

    const Table& table() const { return table_; }
    const Glyph* glyph(char32_t character) const { return table_.glyphs.find(character); }
    float kerning(char32_t previous, char32_t character) const;

    Material* material() const;
    void set_material(Material* material);

    void each_ref(const RefVisitor& visitor) override;
    static void describe(Describe<SdfFontAsset>& c);

    // Lets bundles hold such tables.
    static void add_kind();

private:
    Table table_;
    Ref<Material> material_;
};

}  // namespace engine
