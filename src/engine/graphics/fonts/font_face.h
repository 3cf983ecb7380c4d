// `FontFace`: the letters of a TrueType or OpenType file, as pictures of any size.
//
//     FontFace face(bytes);
//     std::optional<GlyphPicture> a = face.render(U'a', 32, FontStyle::kBold);
//
// Plain data: any thread may have one, one thread at a time may use it.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/fonts/font_style.h"

struct FT_LibraryRec_;
struct FT_FaceRec_;

namespace engine {

// In pixels, from the pen on the baseline, y up.
struct GlyphPicture {
    int left = 0, top = 0, width = 0, height = 0;
    float advance = 0;
    std::vector<std::uint8_t> pixels;  // rows bottom up
};

class FontFace {
public:
    // Of a collection, the first face. Throws `std::runtime_error` when the file holds none.
    explicit FontFace(std::vector<std::uint8_t> file);

    std::string family() const;

    // How much of each pixel the glyph covers; bold and italic are made from the plain shape. None
    // for a character that the face lacks, or that is wider or higher than 4096 pixels.
    std::optional<GlyphPicture> render(char32_t character, int size, FontStyle style);

    // How far each pixel is from the glyph's edge: 128 on it, 255 `spread` pixels inside, 0 as far
    // outside. The picture reaches that far beyond the glyph. `spread` is from 2 to 32.
    std::optional<GlyphPicture> render_distances(char32_t character, int size, int spread);

private:
    struct Close {
        void operator()(FT_LibraryRec_* library) const;
        void operator()(FT_FaceRec_* face) const;
    };
    bool draw(char32_t character, int size, FontStyle style, bool on_pixels);
    GlyphPicture picture() const;

    std::vector<std::uint8_t> file_;
    std::unique_ptr<FT_LibraryRec_, Close> library_;
    std::unique_ptr<FT_FaceRec_, Close> face_;
    int size_ = 0;
    float widening_ = 0;  // of the glyph drawn last
};

}  // namespace engine
