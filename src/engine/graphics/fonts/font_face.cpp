/*
 * Opens a font file with FreeType and turns single characters into pictures. `draw` loads,
 * reshapes and rasterizes a glyph in the face's one glyph slot, and `picture` copies it out from
 * there, so each drawing overwrites the one before. The size and the widening of the last drawing
 * are kept in the object too, which is why calls must not overlap.
 */
#include "engine/graphics/fonts/font_face.h"

#include <freetype/freetype.h>
#include <freetype/ftmodapi.h>
#include <freetype/ftoutln.h>

#include <algorithm>
#include <stdexcept>

namespace engine {
namespace {

constexpr FT_Pos kPixel = 64;
constexpr FT_Pos kLargestSide = 4096 * kPixel;
constexpr int kSizesPerWidening = 28;
// Moves x by 0x3600 / 0x10000 = 0.21 of y: a point 32 pixels above the baseline goes 6.75 pixels
// to the right, and the baseline stays.
constexpr FT_Matrix kSlant{0x10000, 0x3600, 0, 0x10000};  // 12 degrees

}  // namespace

void FontFace::Close::operator()(FT_Library library) const { FT_Done_FreeType(library); }
void FontFace::Close::operator()(FT_Face face) const { FT_Done_Face(face); }

FontFace::FontFace(std::vector<std::uint8_t> file) : file_(std::move(file)) {
    FT_Library library = nullptr;
    if (FT_Init_FreeType(&library) != 0) throw std::runtime_error("fonts can't be read");
    library_.reset(library);
    FT_Face face = nullptr;
    // FreeType reads from `file_` without copying it. The order of the members makes the face go
    // first, then the library, then the bytes.
    if (FT_New_Memory_Face(library, file_.data(), FT_Long(file_.size()), 0, &face) == 0) {
        face_.reset(face);
    }
    if (!face_ || !FT_IS_SCALABLE(face) || FT_Select_Charmap(face, FT_ENCODING_UNICODE) != 0) {
        throw std::runtime_error("not a readable font");
    }
}

std::string FontFace::family() const { return face_->family_name ? face_->family_name : ""; }

bool FontFace::draw(char32_t character, int size, FontStyle style, bool on_pixels) {
    const FT_UInt number = FT_Get_Char_Index(face_.get(), character);
    if (number == 0) return false;
    if (size != size_) {
        // A failure leaves 0 behind, so the next call sets its size anew.
        size_ = FT_Set_Pixel_Sizes(face_.get(), 0, FT_UInt(size)) == 0 ? size : 0;
        if (size_ == 0) return false;
    }
    const FT_Int32 hinting = on_pixels ? FT_LOAD_TARGET_LIGHT : FT_LOAD_NO_HINTING;
    if (FT_Load_Glyph(face_.get(), number, FT_LOAD_NO_BITMAP | hinting) != 0) return false;

    FT_Outline* const outline = &face_->glyph->outline;
    // In 64ths of a pixel: at size 28, bold adds 28 * 64 / 28 = 64, which is one pixel in width
    // and half a pixel in height.
    const FT_Pos widening = is_bold(style) ? size * kPixel / kSizesPerWidening : 0;
    widening_ = float(widening) / kPixel;
    if (widening != 0) FT_Outline_EmboldenXY(outline, widening, widening / 2);
    if (is_italic(style)) FT_Outline_Transform(outline, &kSlant);

    FT_BBox box;
    FT_Outline_Get_CBox(outline, &box);
    return box.xMax - box.xMin <= kLargestSide && box.yMax - box.yMin <= kLargestSide &&
           FT_Render_Glyph(face_->glyph, FT_RENDER_MODE_NORMAL) == 0;
}

GlyphPicture FontFace::picture() const {
    const FT_GlyphSlotRec& glyph = *face_->glyph;
    // `linearHoriAdvance` is in 16.16 fixed point and knows nothing of the emboldening, so the
    // widening is added here.
    GlyphPicture made{glyph.bitmap_left,
                      glyph.bitmap_top,
                      int(glyph.bitmap.width),
                      int(glyph.bitmap.rows),
                      float(glyph.linearHoriAdvance) / 0x10000 + widening_,
                      {}};
    if (made.width == 0 || made.height == 0) made.width = made.height = 0;
    made.pixels.reserve(std::size_t(made.width) * std::size_t(made.height));
    // FreeType's first row is the top one, so going from the last to the first gives rows bottom
    // up. `pitch` leads from row to row, as it may exceed the width.
    for (int row = made.height - 1; row >= 0; --row) {
        const std::uint8_t* from = glyph.bitmap.buffer + row * glyph.bitmap.pitch;
        made.pixels.insert(made.pixels.end(), from, from + made.width);
    }
    return made;
}

std::optional<GlyphPicture> FontFace::render(char32_t character, int size, FontStyle style) {
    if (!draw(character, size, style, true)) return std::nullopt;
    return picture();
}

// From the covered pixels: from the outline takes ten times as long, and fails where strokes cross.
std::optional<GlyphPicture> FontFace::render_distances(char32_t character, int size, int spread) {
    if (FT_Property_Set(library_.get(), "bsdf", "spread", &spread) != 0) return std::nullopt;
    if (!draw(character, size, FontStyle::kNormal, false)) return std::nullopt;
    const FT_Bitmap& covered = face_->glyph->bitmap;
    // A blank glyph has no pixels to measure from, and comes back as an empty picture with its
    // advance.
    if (covered.width != 0 && covered.rows != 0 &&
        FT_Render_Glyph(face_->glyph, FT_RENDER_MODE_SDF) != 0) {
        return std::nullopt;
    }
    return picture();
}

}  // namespace engine
