/*
 * Keeps what a font draws with, be it a glyph table, a dynamic font, an atlas or a material, and
 * lets one font stand in for another. Accessors for the material, atlas and dynamic font work on
 * `last()`, the end of the chain of replacements, so fonts that share an end share these. A change
 * ends in `MarkAsChanged`, which drops cached sprites and symbols along the chain and makes the
 * labels concerned take their font again. The sprite is looked up when first needed, and finding
 * it also sets the texture rectangle and trims the glyphs.
 */
#include "ui/toolkit/text/ui_font.h"

#include <algorithm>

#include "core/text/text.h"
#include "engine/graphics/fonts/font.h"
#include "engine/graphics/fonts/sdf_font_asset.h"
#include "engine/graphics/shading/material.h"
#include "engine/lua/boxed.h"
#include "engine/object/describe.h"
#include "ui/toolkit/sprites/replacement_chain.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

// ---- Replacement ----

UIFont& UIFont::last() const {
    // The const is cast away because opening a ring of replacements changes a font.
    return end_of_chain(const_cast<UIFont&>(*this), &UIFont::mReplacement);
}

bool UIFont::References(const UIFont* font) const {
    return is_in_chain(const_cast<UIFont&>(*this), &UIFont::mReplacement, font);
}

bool UIFont::CheckIfRelated(const UIFont* a, const UIFont* b) {
    if (!a || !b) return false;
    const engine::Font *first = a->dynamicFont(), *second = b->dynamicFont();
    // Two dynamic fonts of one family count as related even if neither font's chain leads to the
    // other.
    if (first && second && first->family() == second->family()) return true;
    return a->References(b) || b->References(a);
}

void UIFont::set_replacement(UIFont* font) {
    // A font can't replace itself, so this means no replacement.
    if (font == this) font = nullptr;
    // `make_way` has its say before anything here is changed, and may refuse the link.
    if (font == mReplacement.get() || !make_way(*this, &UIFont::mReplacement, font)) return;
    // Labels are found by the end of the chain. This call reaches those of the old end, and the
    // one at the bottom those of the new.
    if (mReplacement) MarkAsChanged();
    mReplacement = font;
    // A font that stands for another gives up its own material, table and dynamic font. Taking the
    // replacement away later doesn't bring them back.
    if (font) {
        mPMA.reset();
        mMat = nullptr;
        mFont.table = nullptr;
        mDynamicFont = nullptr;
    }
    MarkAsChanged();
}

void UIFont::MarkAsChanged() {
    last();  // opens a ring
    for (UIFont* font = this; font; font = font->replacement()) {
        font->mSprite = nullptr;
        for (BMSymbol& symbol : font->mSymbols) symbol.MarkAsChanged();
    }
    for (UILabel* label : WDGTTools::FindActive<UILabel>()) {
        UIFont* const used = label->bitmapFont();
        // The ends are compared, so a label is refreshed even if it reaches the changed font
        // through a replacement of its own.
        if (!label->active() || !used || !CheckIfRelated(&last(), &used->last())) continue;
        // The label ends up with the same font, but by way of null, so that both assignments
        // change the value.
        label->set_bitmapFont(nullptr);
        label->set_bitmapFont(used);
    }
}

// ---- Glyphs ----

bool UIFont::isValid() const { return mDynamicFont || (mFont.table && mFont.table->isValid()); }

void UIFont::set_texWidth(int width) {
    // Without a table of glyphs the width is dropped silently.
    if (bmFont()) bmFont()->texWidth = width;
}

void UIFont::set_texHeight(int height) {
    if (bmFont()) bmFont()->texHeight = height;
}

int UIFont::defaultSize() const {
    // A font with neither a dynamic font nor a table also answers with the dynamic size.
    return isDynamic() || !bmFont() ? last().mDynamicFontSize : bmFont()->charSize;
}

engine::Font* UIFont::dynamicFont() const { return last().mDynamicFont.get(); }

void UIFont::set_dynamicFont(engine::Font* font) {
    if (font == dynamicFont()) return;
    // Has to come before the new font is set, while `isDynamic` still speaks of the old one, whose
    // texture the material may hold.
    if (isDynamic()) set_material(nullptr);
    last().mDynamicFont = font;
    MarkAsChanged();
}

void UIFont::set_dynamicFontStyle(engine::FontStyle style) {
    // `std::exchange` gives back the old style, so labels are refreshed only if it differs.
    if (std::exchange(last().mDynamicFontStyle, style) != style) MarkAsChanged();
}

Texture* UIFont::dynamicTexture() const {
    return isDynamic() ? dynamicFont()->material()->main_texture() : nullptr;
}

// ---- Material ----

Material* UIFont::material() const {
    const UIFont& font = last();
    // The atlas's material goes before all others. Next comes the font's own, and a dynamic font's
    // serves only where there is no own one.
    if (font.mAtlas) return font.mAtlas->spriteMaterial();
    Material* const own = font.mMat.get();
    if (!font.mDynamicFont) return own;
    if (!own) return font.mDynamicFont->material();
    // Reading the material can change it: it is pointed at the dynamic font's present texture if
    // it holds another.
    if (own->main_texture() != dynamicTexture()) own->set_main_texture(dynamicTexture());
    return own;
}

void UIFont::set_material(Material* material) {
    UIFont& font = last();
    if (material == font.mMat.get()) return;
    // Both answers were read from the old material's shader, and are worked out again when next
    // asked for.
    font.mPMA = font.mPacked = std::nullopt;
    font.mMat = material;
    MarkAsChanged();
}

Texture* UIFont::texture() const { return material() ? material()->main_texture() : nullptr; }

bool UIFont::shader_is(std::optional<bool>& known, std::string_view word) const {
    // The name is searched only until an answer is known. Without a material or shader the result
    // is false but isn't kept, so a shader that arrives later still counts.
    const Shader* const shader = !known && material() ? material()->shader() : nullptr;
    if (shader) known = shader->name().find(word) != std::string::npos;
    return known.value_or(false);
}

bool UIFont::premultipliedAlphaShader() const {
    // With an atlas the answer is the atlas's own, and the cached one isn't touched.
    return atlas() ? atlas()->premultipliedAlpha() : shader_is(last().mPMA, "Premultiplied");
}

bool UIFont::packedFontShader() const { return !atlas() && shader_is(last().mPacked, "Packed"); }

// ---- The atlas ----

UIAtlas* UIFont::atlas() const { return last().mAtlas.get(); }

void UIFont::set_atlas(UIAtlas* atlas) {
    UIFont& font = last();
    if (atlas == font.mAtlas.get()) return;
    font.mPMA.reset();
    font.mAtlas = atlas;
    // Taking the atlas away leaves `mMat` as it was.
    if (atlas) font.mMat = atlas->spriteMaterial();
    // `find_sprite` returns at once while a sprite is held, so the old one must go first, and the
    // new atlas must already be in place.
    font.mSprite = nullptr;
    font.find_sprite();
    MarkAsChanged();
}

void UIFont::set_spriteName(const std::string& name) {
    if (bmFont() && std::exchange(bmFont()->spriteName, name) != name) MarkAsChanged();
}

void UIFont::find_sprite() {
    if (mSprite || !mAtlas || spriteName().empty()) return;
    mSprite = mAtlas->GetSprite(spriteName());
    // The font's own name is the second guess.
    if (!mSprite) mSprite = mAtlas->GetSprite(name());
    if (mSprite) {
        // `UpdateUVRect` asks for the sprite and so comes back into `find_sprite`. It ends there
        // only because `mSprite` is already set.
        UpdateUVRect();
    } else {
        // With the name empty, later calls stop at the first line instead of searching the atlas
        // each time.
        mFont.table->spriteName.clear();
    }
    for (BMSymbol& symbol : mSymbols) symbol.MarkAsChanged();
}

std::shared_ptr<UISpriteData> UIFont::sprite() const {
    last().find_sprite();
    return last().mSprite;
}

// Without a sprite of an atlas, the glyphs have the whole texture.
Rect UIFont::uvRect() const { return atlas() && sprite() ? last().mUVRect : Rect{0, 0, 1, 1}; }

void UIFont::set_uvRect(Rect rect) {
    // While there is a sprite the rectangle follows from it, and a value from outside is ignored.
    if (!sprite() && std::exchange(last().mUVRect, rect) != rect) MarkAsChanged();
}

void UIFont::UpdateUVRect() {
    const Texture* const texture = atlas() ? atlas()->texture() : nullptr;
    const std::shared_ptr<UISpriteData> s = sprite();
    if (!texture || !s) return;
    const Vector2 before(s->paddingLeft, s->paddingTop), behind(s->paddingRight, s->paddingBottom);
    const Vector2 inner(s->width, s->height), size = before + inner + behind;
    // The rectangle grows by the borders cut off the sprite, so that the table's coordinates still
    // fit. A sprite of 60 by 40 at (100, 50), with paddings of 2 left, 3 top, 4 right and 5
    // bottom, gives (98, 47) and 66 by 48.
    const Rect padded{float(s->x) - before.x, float(s->y) - before.y, size.x, size.y};
    last().mUVRect = WDGTMath::ConvertToTexCoords(padded, *texture);
    if (s->hasPadding() && bmFont()) {
        // Nothing is drawn in those borders, so glyphs are cut to the inner part, in the example
        // from (2, 3) to (62, 43).
        bmFont()->Trim(s->paddingLeft, s->paddingTop, WDGTMath::RoundToInt(before.x + inner.x),
                       WDGTMath::RoundToInt(before.y + inner.y));
    }
}

bool UIFont::UsesSprite(std::string_view name) const {
    const auto shows_it = [name](const BMSymbol& symbol) { return symbol.spriteName == name; };
    // An empty name is ruled out first, or it would match a font or symbol that has no sprite.
    return !name.empty() && (name == spriteName() || std::ranges::any_of(symbols(), shows_it));
}

// ---- Symbols ----

BMSymbol* UIFont::find_symbol(const std::string& sequence) {
    std::vector<BMSymbol>& all = last().mSymbols;
    const auto found = std::ranges::find(all, sequence, &BMSymbol::sequence);
    // Points into the vector, so it holds only until a symbol is added or removed.
    return found == all.end() ? nullptr : &*found;
}

void UIFont::AddSymbol(const std::string& sequence, const std::string& spriteName) {
    if (!find_symbol(sequence)) last().mSymbols.emplace_back().sequence = sequence;
    // Looked up anew, since adding may have moved the symbols. A sequence that was there already
    // just gets the new sprite.
    find_symbol(sequence)->spriteName = spriteName;
    // Without this an existing symbol would stay valid with the measures of its former sprite.
    MarkAsChanged();
}

void UIFont::RemoveSymbol(const std::string& sequence) {
    std::vector<BMSymbol>& all = last().mSymbols;
    if (const BMSymbol* found = find_symbol(sequence))
        all.erase(all.begin() + (found - all.data()));
    MarkAsChanged();
}

void UIFont::RenameSymbol(const std::string& before, const std::string& after) {
    if (BMSymbol* found = find_symbol(before)) found->sequence = after;
    MarkAsChanged();
}

const BMSymbol* UIFont::MatchSymbol(std::u16string_view text, std::size_t offset) {
    if (offset >= text.size()) return nullptr;
    text.remove_prefix(offset);
    // The order of the list decides, not the length: with ":)" ahead of ":))", the text ":))"
    // matches ":)".
    for (BMSymbol& symbol : mSymbols) {
        // An empty sequence would match everywhere, and a walk through the text would never get
        // past it. A symbol without a sprite is passed over, so a later one may match or the
        // characters are drawn.
        if (symbol.length() != 0 && text.starts_with(symbol.units()) && symbol.Validate(atlas())) {
            return &symbol;
        }
    }
    return nullptr;
}

// ---- Content and scripts ----

UIFont::StoredTable& UIFont::StoredTable::operator=(const StoredTable& other) {
    // Each copy gets a table of its own, as trimming and the setters change it in place.
    table = other.table ? std::make_shared<BMFont>(*other.table) : nullptr;
    return *this;
}

void write_value(engine::Json& out, const UIFont::StoredTable& stored,
                 const engine::References& refs) {
    if (stored.table)
        engine::write_record(out, stored.table.get(), engine::class_of<BMFont>(), refs);
}

void read_value(const engine::Json& in, UIFont::StoredTable& stored,
                const engine::References& refs) {
    // A null in the content means a font without a table, which isn't an error.
    stored.table = engine::detail::is_null(in) ? nullptr : std::make_shared<BMFont>();
    if (!stored.table) return;
    engine::read_record(in, stored.table.get(), engine::class_of<BMFont>(), refs);
    // `GetGlyph` searches the index that `Init` builds, so this must follow the reading. A corrupt
    // table stops the loading here.
    if (!stored.table->Init()) throw engine::ContentError("the table of glyphs is corrupt");
}

void UIFont::describe(engine::Describe<UIFont>& c) {
    using F = UIFont;
    // These bind the members directly, so loading content doesn't run the setters and their
    // refresh of labels.
    c.base<Component>()
        .stored<&F::mMat>("mMat")
        .stored<&F::mUVRect>("mUVRect")
        .stored<&F::mFont>("mFont")
        .stored<&F::mAtlas>("mAtlas")
        .stored<&F::mReplacement>("mReplacement")
        .stored<&F::mSymbols>("mSymbols")
        .stored<&F::mDynamicFont>("mDynamicFont")
        .stored<&F::mDynamicFontSize>("mDynamicFontSize")
        .stored<&F::mDynamicFontStyle>("mDynamicFontStyle")
        .stored<&F::enableKerning>("enableKerning")
        .stored<&F::sdfFontAsset>("sdfFontAsset");
    c.property<&F::bmFont, &F::set_bmFont>("bmFont")
        .property<&F::texWidth, &F::set_texWidth>("texWidth")
        .property<&F::texHeight, &F::set_texHeight>("texHeight")
        .property<&F::hasSymbols>("hasSymbols")
        .property<&F::symbols>("symbols")
        .property<&F::atlas, &F::set_atlas>("atlas")
        .property<&F::sprite>("sprite")
        .property<&F::uvRect, &F::set_uvRect>("uvRect")
        .property<&F::spriteName, &F::set_spriteName>("spriteName")
        .property<&F::material, &F::set_material>("material")
        .property<&F::premultipliedAlphaShader>("premultipliedAlphaShader")
        .property<&F::packedFontShader>("packedFontShader")
        .property<&F::texture>("texture")
        .property<&F::isValid>("isValid")
        .property<&F::defaultSize, &F::set_defaultSize>("defaultSize")
        .property<&F::isDynamic>("isDynamic")
        .property<&F::replacement, &F::set_replacement>("replacement")
        .property<&F::dynamicFont, &F::set_dynamicFont>("dynamicFont")
        .property<&F::dynamicFontStyle, &F::set_dynamicFontStyle>("dynamicFontStyle")
        .property<&F::isUsingSDF>("isUsingSDF")
        .property<&F::enableKerning>("enableKerning");
    c.function<[](F* a, F* b) { return CheckIfRelated(a, b); }>("CheckIfRelated", "a, b")
        .function<&F::MarkAsChanged>("MarkAsChanged")
        .function<&F::UpdateUVRect>("UpdateUVRect")
        .function<[](F& font, std::string_view text, int offset, int textLength) {
            // The length counts UTF-16 units, and a negative one leaves no text. A negative offset
            // turns into a huge one, for which `MatchSymbol` gives null.
            const std::u16string units = to_utf16(text).substr(0, std::max(textLength, 0));
            const BMSymbol* symbol = font.MatchSymbol(units, static_cast<std::size_t>(offset));
            // Scripts get a copy: it outlives changes to the list, and writing to it doesn't reach
            // the font.
            return symbol ? std::make_shared<BMSymbol>(*symbol) : nullptr;
        }>("MatchSymbol", "text, offset, textLength")
        .function<&F::AddSymbol>("AddSymbol", "sequence, spriteName")
        .function<&F::RemoveSymbol>("RemoveSymbol", "sequence")
        .function<&F::RenameSymbol>("RenameSymbol", "before, after")
        .function<&F::UsesSprite>("UsesSprite", "name");
}

}  // namespace client
