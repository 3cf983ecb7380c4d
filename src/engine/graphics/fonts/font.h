// `Font`: a TrueType or OpenType font that renders glyphs when they are asked for, all into one
// texture. A bundle's ".ttf", ".otf" and ".ttc" files are such fonts, and outlive the bundle.
//
//     font->request(u"你好", 24);
//     if (const Font::Glyph* glyph = font->glyph(U'你', 24)) draw(*glyph, font->uv(*glyph));
//
// A full texture doubles, up to 4096 x 4096, and then is emptied. It stays the same object, but
// what was made from its coordinates is wrong from then on: `texture_rebuilt` tells the users, who
// ask again. That happens inside any `request`, but never inside the event itself: it is raised
// once more afterwards instead. What doesn't fit even so is missing, which is logged once.
#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <unordered_map>

#include "engine/application/event.h"
#include "engine/content/asset.h"
#include "engine/graphics/fonts/character_table.h"
#include "engine/graphics/fonts/font_style.h"
#include "engine/graphics/fonts/shelves.h"
#include "engine/math.h"

namespace engine {

class FontFace;
class Material;
class Texture2D;

class Font : public Asset {
public:
    static constexpr int kLargestSize = 1024;

    // In pixels from the pen on the baseline, y up; and its lower left corner in the texture.
    struct Glyph {
        int min_x, min_y, max_x, max_y, advance;
        int x, y;
    };
    // The glyphs of one size and style. Characters that the font lacks are listed as none.
    using Glyphs = CharacterTable<std::optional<Glyph>>;

    static inline Event<Font&> texture_rebuilt;

    explicit Font(std::unique_ptr<FontFace> face);
    ~Font() override;

    const std::string& family() const { return family_; }

    // Shows the texture. It has no shader until its user gives it one.
    Material* material();
    Texture2D* texture();

    // Renders those of the text's characters that aren't there yet. Sizes are from 1 to 1024.
    void request(std::u16string_view text, int size, FontStyle style = FontStyle::kNormal);

    // Null for what wasn't requested, or is missing. Both hold until the next request.
    const Glyph* glyph(char32_t character, int size, FontStyle style = FontStyle::kNormal) const {
        return glyph(glyphs(size, style), character);
    }
    const Glyphs* glyphs(int size, FontStyle style) const;
    static const Glyph* glyph(const Glyphs* glyphs, char32_t character) {
        const std::optional<Glyph>* known = glyphs ? glyphs->find(character) : nullptr;
        return known && *known ? &**known : nullptr;
    }

    Rect uv(const Glyph& glyph) const {
        const Vector2 texel(1.0f / float(shelves_.width()), 1.0f / float(shelves_.height()));
        return {float(glyph.x) * texel.x, float(glyph.y) * texel.y,
                float(glyph.max_x - glyph.min_x) * texel.x,
                float(glyph.max_y - glyph.min_y) * texel.y};
    }

    // Requests the text, and adds up the advances of its characters.
    float measure(std::u16string_view text, int size, FontStyle style = FontStyle::kNormal);

    void each_ref(const RefVisitor& visitor) override;
    static void describe(Describe<Font>& c);

    // Lets bundles hold fonts.
    static void add_kinds();

private:
    void render(std::u16string_view text, int size, FontStyle style);
    bool add(Glyphs& glyphs, char32_t character, int size, FontStyle style);
    void empty();

    std::unique_ptr<FontFace> face_;
    std::string family_;
    Ref<Material> material_;
    Ref<Texture2D> texture_;
    Shelves shelves_;
    std::unordered_map<int, Glyphs> glyphs_;  // by size and style

    bool rebuilt_ = false;  // and the users don't know yet
    bool emptied_ = false;  // within the outermost request
    std::optional<std::uint32_t> overfull_frame_;
};

}  // namespace engine
