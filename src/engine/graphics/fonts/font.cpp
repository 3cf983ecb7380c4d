/*
 * Renders the missing characters of a requested text with the font's face, packs their pictures
 * onto the shelves of one alpha texture and lists them by size and style. Growing or emptying that
 * texture sets `rebuilt_`, and the outermost `request` then raises `texture_rebuilt` for the fonts
 * concerned, while requests made by listeners only queue theirs. `telling` and `touched` are
 * shared by all fonts and have no lock, so requests belong on one thread.
 */
#include "engine/graphics/fonts/font.h"

#include <algorithm>
#include <cmath>
#include <deque>

#include "engine/application/log.h"
#include "engine/application/time.h"
#include "engine/content/asset_kind.h"
#include "engine/graphics/fonts/font_face.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"

namespace engine {
namespace {

constexpr int kFirstSide = 256;
constexpr int kLargestSide = 4096;

// The style takes the two lowest bits, so each pair has its own key: size 24 in bold is 24 * 4 + 1
// = 97.
int key_of(int size, FontStyle style) { return size * 4 + (static_cast<int>(style) & 3); }
bool is_size(int size) { return size >= 1 && size <= Font::kLargestSize; }

bool telling = false;           // `texture_rebuilt` is being raised
std::deque<Ref<Font>> touched;  // by the requests of its listeners

template <const std::string_view& Suffix>
struct FontKind {
    using Type = Font;
    static constexpr std::string_view suffix = Suffix;
    static std::unique_ptr<FontFace> read(std::span<const std::uint8_t> file) {
        // Copied, because the face goes on reading the bytes as long as it lives.
        return std::make_unique<FontFace>(std::vector(file.begin(), file.end()));
    }
    static Font* make(std::unique_ptr<FontFace>& face) {
        return engine::make<Font>(std::move(face));
    }
};
constexpr std::string_view kTrueType = ".ttf", kOpenType = ".otf", kCollection = ".ttc";

}  // namespace

Font::Font(std::unique_ptr<FontFace> face)
    : face_(std::move(face)), family_(face_->family()), shelves_(kFirstSide, kFirstSide, 1) {}

// Defined here, where `FontFace` is complete, as the `unique_ptr` needs to delete it.
Font::~Font() = default;

Texture2D* Font::texture() {
    if (texture_) return texture_.get();
    texture_ = make<Texture2D>(shelves_.width(), shelves_.height(), TextureFormat::kAlpha8);
    texture_->set_name(name());
    texture_->set_wrap(WrapMode::kClamp);
    texture_->apply();
    if (material_) material_->set_main_texture(texture_.get());
    // Somebody has destroyed the last one.
    if (!glyphs_.empty()) empty();
    return texture_.get();
}

Material* Font::material() {
    if (material_) return material_.get();
    material_ = make<Material>();
    material_->set_name(name());
    material_->set_main_texture(texture());
    return material_.get();
}

const Font::Glyphs* Font::glyphs(int size, FontStyle style) const {
    const auto found = is_size(size) ? glyphs_.find(key_of(size, style)) : glyphs_.end();
    return found == glyphs_.end() ? nullptr : &found->second;
}

void Font::request(std::u16string_view text, int size, FontStyle style) {
    if (!is_size(size)) return;
    render(text, size, style);
    if (!rebuilt_) return;
    touched.push_back(this);
    if (telling) return;

    const std::u16string own(text);  // a listener may change what the view shows
    struct Telling {
        Telling() { telling = true; }
        // Runs even when a listener throws, so that neither the queue nor `telling` is left over
        // for the next request.
        ~Telling() {
            for (const Ref<Font>& font : std::exchange(touched, {})) {
                if (font) font->emptied_ = false;
            }
            telling = false;
        }
    } const guard;
    // By index, because listeners' requests append to `touched` while it is walked. A font queued
    // twice is told once, unless it was rebuilt again in between. `render` won't empty a font
    // whose `emptied_` is set, which keeps a text that doesn't fit from raising the event without
    // end.
    for (std::size_t i = 0; i < touched.size(); ++i) {
        Font* const font = touched[i].get();
        if (!font || !std::exchange(font->rebuilt_, false)) continue;
        texture_rebuilt(*font);
        request(own, size, style);  // the listeners' requests may have emptied the texture
    }
}

void Font::render(std::u16string_view text, int size, FontStyle style) {
    // Comes before the lookup, since replacing a destroyed texture clears `glyphs_`.
    texture();
    Glyphs* glyphs = &glyphs_[key_of(size, style)];
    for (std::size_t at = 0; at < text.size();) {
        const char32_t character = character_at(text, at);
        at += units_of(character);
        if (glyphs->find(character) || add(*glyphs, character, size, style)) continue;

        // Where more is in use than fits, emptying over and over would help nobody.
        if (!emptied_ && overfull_frame_ != Time::frame()) {
            // This also drops the characters placed earlier from this very text, and the table
            // that `glyphs` points to. So the table is looked up anew and the text starts over.
            empty();
            glyphs = &glyphs_[key_of(size, style)];
            at = 0;
            continue;
        }
        // The character isn't listed, so a later request tries it again; `overfull_frame_` keeps
        // the rest of this frame from emptying the texture for it.
        if (!overfull_frame_) log_error("the texture of font \"" + name() + "\" is too small");
        overfull_frame_ = Time::frame();
    }
}

// False when there is no room for it.
bool Font::add(Glyphs& glyphs, char32_t character, int size, FontStyle style) {
    // Control characters and those that the face can't render are listed as none, which makes
    // `find` succeed and spares another attempt.
    const std::optional<GlyphPicture> picture =
        character < U' ' ? std::nullopt : face_->render(character, size, style);
    if (!picture) return glyphs.add(character, std::nullopt);

    std::optional<Shelves::Place> place = Shelves::Place{0, 0};
    if (!picture->pixels.empty()) {
        while (!(place = shelves_.take(picture->width, picture->height))) {
            if (shelves_.height() == kLargestSide) return false;
            shelves_.grow();
            texture_->enlarge(shelves_.width(), shelves_.height());
            // The listed x and y stay, but their uv changes: a glyph at x 64 has u 0.25 in a
            // texture 256 wide and 0.125 in one 512 wide.
            rebuilt_ = true;
        }
        texture_->apply_block(place->x, place->y, picture->width, picture->height, picture->pixels);
    }
    return glyphs.add(
        character,
        Glyph{picture->left, picture->top - picture->height, picture->left + picture->width,
              picture->top, number_cast<int>(std::round(picture->advance)), place->x, place->y});
}

void Font::empty() {
    glyphs_.clear();
    shelves_.clear();
    texture_->load_raw(std::vector<std::uint8_t>(texture_->raw().size()));
    texture_->apply();
    rebuilt_ = emptied_ = true;
}

float Font::measure(std::u16string_view text, int size, FontStyle style) {
    request(text, size, style);
    // Looked up only after the request, which may have cleared the tables. For a size out of range
    // this is null, and the width stays 0.
    const Glyphs* const known = glyphs(size, style);
    float width = 0;
    for (std::size_t at = 0; at < text.size();) {
        const char32_t character = character_at(text, at);
        at += units_of(character);
        if (const Glyph* found = glyph(known, character)) width += float(found->advance);
    }
    return width;
}

void Font::each_ref(const RefVisitor& visitor) {
    Asset::each_ref(visitor);
    visitor(material_, class_of<Material>());
    visitor(texture_, class_of<Texture2D>());
}

void Font::describe(Describe<Font>& c) {
    c.base<Asset>()
        .enumeration<FontStyle>("Style", {{"Normal", FontStyle::kNormal},
                                          {"Bold", FontStyle::kBold},
                                          {"Italic", FontStyle::kItalic},
                                          {"BoldAndItalic", FontStyle::kBoldAndItalic}})
        .property<&Font::family>("family")
        .property<&Font::material>("material");
}

void Font::add_kinds() {
    AssetKinds::add<FontKind<kTrueType>>();
    AssetKinds::add<FontKind<kOpenType>>();
    AssetKinds::add<FontKind<kCollection>>();
}

}  // namespace engine
