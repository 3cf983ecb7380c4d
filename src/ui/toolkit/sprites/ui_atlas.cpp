/*
 * Keeps named sprites and the material that draws them, and passes questions about either on to
 * the last atlas of its replacement chain. Lookups go through an index from name to position,
 * which is rebuilt when the list changes and checked on use, because entries are shared and can be
 * renamed from outside. A list in the older `sprites` form is converted when the current one is
 * asked for and found empty. The gray material and the forced sprite name belong to each atlas
 * itself, not to the end of the chain.
 */
#include "ui/toolkit/sprites/ui_atlas.h"

#include <algorithm>
#include <sstream>

#include "core/text/text.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/sprites/image_shaders.h"
#include "ui/toolkit/sprites/replacement_chain.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

// Copies the sprites themselves, so that two atlases never share an entry and a rename in one
// doesn't reach the other. The copies are complete before the swap, so assigning a list to itself
// works too.
UIAtlas::Entries& UIAtlas::Entries::operator=(const Entries& other) {
    std::vector<Entry> copies;
    for (const Entry& entry : other) copies.push_back(std::make_shared<UISpriteData>(*entry));
    swap(copies);
    return *this;
}

void write_value(engine::Json& out, const UIAtlas::Entries& entries,
                 const engine::References& refs) {
    // Content holds plain values; the shared pointers exist only in memory and are made anew on
    // reading.
    std::vector<UISpriteData> stored;
    for (const UIAtlas::Entry& entry : entries) stored.push_back(*entry);
    engine::detail::write(out, stored, refs);
}

void read_value(const engine::Json& in, UIAtlas::Entries& entries, const engine::References& refs) {
    std::vector<UISpriteData> stored;
    engine::detail::read(in, stored, refs);
    entries.clear();
    for (UISpriteData& one : stored)
        entries.push_back(std::make_shared<UISpriteData>(std::move(one)));
}

UIAtlas& UIAtlas::end_of_replacements() { return end_of_chain(*this, &UIAtlas::mReplacement); }

Material* UIAtlas::spriteMaterial() {
    Material* const own = last().material.get();
    // The default shader is put into the material itself, so this is done once for all who use it.
    if (own && !own->shader()) own->set_shader(ResCommon::FindShader(kImageShader));
    return own;
}

void UIAtlas::set_spriteMaterial(Material* value) {
    UIAtlas& atlas = last();
    atlas.mPMA = atlas.material ? std::nullopt : std::optional(false);
    atlas.material = value;
}

Texture* UIAtlas::texture() {
    const Material* const shown = spriteMaterial();
    return shown ? shown->main_texture() : nullptr;
}

bool UIAtlas::premultipliedAlpha() {
    UIAtlas& atlas = last();
    // Worked out on the first question and kept until the material is set again.
    if (!atlas.mPMA) atlas.mPMA = atlas.material && is_premultiplied(atlas.material->shader());
    return *atlas.mPMA;
}

Material* UIAtlas::grayMaterial() const { return gMaterial.get(); }

void UIAtlas::set_grayMaterial(Material* value) {
    // A material given from outside is no longer one that `need_gray_material` may alter.
    if (value != gMaterial.get()) made_gray_ = false;
    gMaterial = value;
}

Material* UIAtlas::need_gray_material() {
    Texture* const picture = texture();
    if (!picture) return nullptr;
    if (!gMaterial) {
        // Not null here: `texture()` found a picture, and it can only do so through this material.
        const Material* const colored = spriteMaterial();
        const Shader* const shader = colored->shader();
        // Without a gray twin this stays null, and the next call tries again.
        gMaterial = shader ? make_gray_material(colored, shader->name()) : nullptr;
        made_gray_ = gMaterial.get() != nullptr;
    }
    // Only a material made here follows the texture when that changes; one that was set keeps its
    // own.
    if (made_gray_ && gMaterial->main_texture() != picture) gMaterial->set_main_texture(picture);
    return gMaterial.get();
}

void UIAtlas::set_pixelSize(float value) {
    // `std::clamp` would let a value that isn't a number through, so it is ignored instead.
    if (!std::isnan(value)) last().mPixelSize = std::clamp(value, 0.25f, 4.0f);
}

void UIAtlas::set_replacement(UIAtlas* value) {
    // An atlas that replaces itself would be a ring of one; it counts as no replacement.
    if (value == this) value = nullptr;
    // `make_way` comes after the comparison because it can already change `value`, by cutting its
    // link back to this atlas.
    if (value == mReplacement.get() || !make_way(*this, &UIAtlas::mReplacement, value)) return;
    mReplacement = value;
    // From here on the replacement's material answers. Taking the replacement away later doesn't
    // bring the old one back.
    if (value) material = nullptr;
}

bool UIAtlas::References(const UIAtlas* atlas) {
    return is_in_chain(*this, &UIAtlas::mReplacement, atlas);
}

bool UIAtlas::CheckIfRelated(UIAtlas* a, UIAtlas* b) {
    return a && b && (a->References(b) || b->References(a));
}

const std::vector<UIAtlas::Entry>& UIAtlas::spriteList() {
    UIAtlas& atlas = last();
    // An atlas that has no material yet stays empty and is tried again with the next question.
    if (atlas.mSprites.empty()) atlas.upgrade();
    return atlas.mSprites;
}

void UIAtlas::set_spriteList(std::vector<Entry> entries) {
    // Lookups and sorting follow each pointer unchecked, so null entries must not get in.
    std::erase(entries, nullptr);
    UIAtlas& atlas = last();
    atlas.mSprites.swap(entries);
    atlas.MarkSpriteListAsChanged();
}

void UIAtlas::upgrade() {
    if (!material) return;
    const Texture* const picture = material->main_texture();
    // Without a texture, coordinates are reckoned against 512 by 512.
    const Vector2 size = picture ? WDGTMath::full_size(*picture) : Vector2(512);
    const auto in_pixels = [&](Rect rect) {
        if (mCoordinates != Coordinates::TexCoords) return rect;
        return WDGTMath::ConvertToPixels(rect, int(size.x), int(size.y), true);
    };
    constexpr auto round = WDGTMath::RoundToInt;
    // Emptying the old list as it is read makes sure that its sprites are converted only once.
    for (const Sprite& old : std::exchange(sprites, {})) {
        const Rect outer = in_pixels(old.outer), inner = in_pixels(old.inner);
        UISpriteData& sprite = *mSprites.emplace_back(std::make_shared<UISpriteData>());
        sprite.name = old.name;
        sprite.SetRect(round(outer.x), round(outer.y), round(outer.width), round(outer.height));
        // The old padding is a share of the outer size: 0.1 of a width of 50 becomes 5 pixels.
        sprite.SetPadding(
            round(old.paddingLeft * outer.width), round(old.paddingBottom * outer.height),
            round(old.paddingRight * outer.width), round(old.paddingTop * outer.height));
        // The border is the gap between the two rectangles. An outer one from x 10 to 50 around an
        // inner one from 14 to 44 gives 4 at the left and 6 at the right.
        sprite.SetBorder(
            round(inner.x - outer.x), round((outer.y + outer.height) - (inner.y + inner.height)),
            round((outer.x + outer.width) - (inner.x + inner.width)), round(inner.y - outer.y));
    }
}

void UIAtlas::MarkSpriteListAsChanged() {
    mSpriteIndices.clear();
    // Of several entries with one name the last is indexed. `indexed_` ends up as the list's size,
    // by which `find` notices entries added since.
    for (indexed_ = 0; indexed_ < mSprites.size(); ++indexed_) {
        mSpriteIndices[mSprites[indexed_]->name] = indexed_;
    }
}

void UIAtlas::SortAlphabetically() {
    // Sorts this atlas's own list, not that of its replacement. The index holds positions, so it
    // has to be rebuilt afterwards.
    std::ranges::stable_sort(mSprites, {}, &UISpriteData::name);
    MarkSpriteListAsChanged();
}

UIAtlas::Entry UIAtlas::find(const std::string& name) {
    // `spriteList` may convert old sprites first, and neither that nor reading content fills the
    // index; a differing size gives it away. `GetSprite` calls this on the end of the chain, so
    // `spriteList` and `mSprites` are the same list.
    if (indexed_ != spriteList().size()) MarkSpriteListAsChanged();
    const auto found = mSpriteIndices.find(name);
    // The index may still lead from an old name to an entry that is called something else by now.
    if (found != mSpriteIndices.end() && mSprites[found->second]->name == name) {
        return mSprites[found->second];
    }
    // Whoever holds an entry may have renamed it.
    const auto renamed = std::ranges::find(mSprites, name, &UISpriteData::name);
    if (renamed == mSprites.end()) return nullptr;
    // The index was out of date; rebuilt, it finds the new name directly next time. A name that
    // doesn't exist costs a search through the list with each call.
    MarkSpriteListAsChanged();
    return *renamed;
}

UIAtlas::Entry UIAtlas::GetSprite(const std::string& name) {
    if (name.empty()) return nullptr;
    UIAtlas& answering = last();
    const std::string* forced = nullptr;
    // Any atlas on the way can force a name, and the one nearest the end of the chain wins.
    for (const UIAtlas* atlas = this; atlas; atlas = atlas->mReplacement.get()) {
        if (!atlas->defaultSpriteName.empty()) forced = &atlas->defaultSpriteName;
    }
    Entry entry = answering.find(forced ? *forced : name);
    if (!forced || !entry) return entry;
    // The caller gets the forced picture under the name it asked for. It is a fresh copy each
    // time, so the atlas's entry keeps its name and changes to the copy don't reach it.
    const auto copy = std::make_shared<UISpriteData>();
    copy->CopyFrom(*entry);
    copy->name = name;
    return copy;
}

std::optional<std::string> UIAtlas::GetRandomSprite(const std::string& startsWith) {
    // A sprite with exactly that name is preferred to a random one. While a default name that
    // exists is forced, any text but an empty one passes here and comes back unchanged.
    if (GetSprite(startsWith)) return startsWith;
    std::vector<std::string> names = GetListOfSprites();
    std::erase_if(names, [&](const std::string& name) { return !name.starts_with(startsWith); });
    if (names.empty()) return std::nullopt;
    return names[std::size_t(WDGTTools::RandomRange(0, int(names.size()) - 1))];
}

std::vector<std::string> UIAtlas::GetListOfSprites(std::string_view match) {
    const std::string wanted = in_lower_case(match);
    std::vector<std::string> words, names;
    std::istringstream parts(wanted);
    // Two spaces in a row give an empty word, which each name contains, so they do no harm.
    for (std::string word; std::getline(parts, word, ' ');) words.push_back(word);
    for (const Entry& entry : spriteList()) {
        if (entry->name.empty()) continue;
        const std::string name = in_lower_case(entry->name);
        // An exact match, whatever its case, is the whole answer, even if others were gathered
        // before it.
        if (name == wanted) return {entry->name};
        const auto held = [&name](const std::string& word) { return name.find(word) != name.npos; };
        // The words may stand in any order: "btn red" finds "Red_Btn_1". With no words at all,
        // each sprite that has a name is listed.
        if (std::ranges::all_of(words, held)) names.push_back(entry->name);
    }
    return names;
}

void UIAtlas::UseAsDefaultAtlas(std::string_view spriteName) {
    VLog::Log("UIAtlas.UseAsDefaultAtlas atlas[{0}] will force use this spriteName[{1}].", name(),
              spriteName);
    // An empty name lifts the force again, since `GetSprite` skips empty ones.
    defaultSpriteName = spriteName;
}

void UIAtlas::Sprite::describe(engine::Describe<Sprite>& c) {
    c.stored<&Sprite::name>("name")
        .stored<&Sprite::outer>("outer")
        .stored<&Sprite::inner>("inner")
        .stored<&Sprite::rotated>("rotated")
        .stored<&Sprite::paddingLeft>("paddingLeft")
        .stored<&Sprite::paddingRight>("paddingRight")
        .stored<&Sprite::paddingTop>("paddingTop")
        .stored<&Sprite::paddingBottom>("paddingBottom");
}

// Content reads and writes the fields directly, while scripts go through the setters where there
// are some: a script's `pixelSize` is clamped, a stored `mPixelSize` is taken as it is.
void UIAtlas::describe(engine::Describe<UIAtlas>& c) {
    c.base<Component>()
        .stored<&UIAtlas::material>("material")
        .stored<&UIAtlas::mSprites>("mSprites")
        .stored<&UIAtlas::mPixelSize>("mPixelSize")
        .stored<&UIAtlas::mReplacement>("mReplacement")
        .stored<&UIAtlas::mCoordinates>("mCoordinates")
        .stored<&UIAtlas::sprites>("sprites")
        .stored<&UIAtlas::CacheTime>("CacheTime")
        .stored<&UIAtlas::refreshRelated>("refreshRelated")
        .stored<&UIAtlas::filterMode>("filterMode")
        .stored<&UIAtlas::pngZipLevel>("pngZipLevel")
        .stored<&UIAtlas::alphaZipLevel>("alphaZipLevel")
        .stored<&UIAtlas::beWithPng>("beWithPng")
        .stored<&UIAtlas::losslessWebp>("losslessWebp")
        .stored<&UIAtlas::defaultSpriteName>("defaultSpriteName")
        .property<&UIAtlas::CacheTime>("CacheTime")
        .property<&UIAtlas::filterMode>("filterMode")
        .property<&UIAtlas::pngZipLevel>("pngZipLevel")
        .property<&UIAtlas::alphaZipLevel>("alphaZipLevel")
        .property<&UIAtlas::beWithPng>("beWithPng")
        .property<&UIAtlas::losslessWebp>("losslessWebp")
        .property<&UIAtlas::DelGetSpriteAtlasMap>("DelGetSpriteAtlasMap")
        .property<&UIAtlas::premultipliedAlpha>("premultipliedAlpha")
        .property<&UIAtlas::texture>("texture")
        .property<&UIAtlas::spriteMaterial, &UIAtlas::set_spriteMaterial>("spriteMaterial")
        .property<&UIAtlas::grayMaterial, &UIAtlas::set_grayMaterial>("grayMaterial")
        .property<&UIAtlas::spriteList, &UIAtlas::set_spriteList>("spriteList")
        .property<&UIAtlas::pixelSize, &UIAtlas::set_pixelSize>("pixelSize")
        .property<&UIAtlas::replacement, &UIAtlas::set_replacement>("replacement")
        .function<&UIAtlas::GetSprite>("GetSprite", "name")
        .function<&UIAtlas::GetRandomSprite>("GetRandomSprite", "startsWith")
        .function<&UIAtlas::MarkSpriteListAsChanged>("MarkSpriteListAsChanged")
        .function<&UIAtlas::SortAlphabetically>("SortAlphabetically")
        .function<&UIAtlas::CheckIfRelated>("CheckIfRelated", "a, b")
        .function<[](UIAtlas& atlas, std::optional<std::string_view> match) {
            // A script may leave `match` out and then gets the whole list.
            return atlas.GetListOfSprites(match.value_or(""));
        }>("GetListOfSprites", "match")
        .function<[](UIAtlas&) {}>("MarkAsChanged");
}

}  // namespace client
