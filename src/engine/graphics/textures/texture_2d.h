// `Texture2D`: a picture with pixels of its own.
//
//     Texture2D* icon = make<Texture2D>(64, 64);
//     icon->set_pixels(0, 0, 64, 64, colours);
//     icon->apply();                       // now shaders see them
//
// Pixels can be read and written while the readable copy is kept; `apply(false)` gives it up to
// save the memory, and everything that needs it then fails.
#pragma once

#include <span>
#include <vector>

#include "engine/graphics/textures/image_file.h"
#include "engine/graphics/textures/texture.h"

namespace engine {

enum class TextureFormat {
    kRgba32,
    kArgb32,
    kRgb24,
    kRgb565,
    kAlpha8,
    kHalf,      // one half-precision float
    kRgbaHalf,  // four
};

int pixel_size(TextureFormat format);  // in bytes

class Texture2D : public Texture {
public:
    Texture2D(int width, int height, TextureFormat format = TextureFormat::kRgba32,
              bool mip_maps = false);
    explicit Texture2D(Image image);

    TextureFormat format() const { return format_; }
    bool mip_maps() const { return mip_maps_; }
    bool readable() const { return readable_; }

    // What places on it are measured in: its own size, or that of the larger picture that it was
    // made from.
    struct Size {
        int width, height;
    };
    Size full_size() const { return full_size_.width > 0 ? full_size_ : Size{width_, height_}; }
    void set_full_size(Size size) { full_size_ = size; }

    // The pixels as they are stored, rows without gaps. Too few bytes are refused. Those that are
    // handed over aren't copied, but exchanged for the texture's own.
    std::span<const std::uint8_t> raw() const { return readable_ ? pixels_ : kNone; }
    bool load_raw(std::span<const std::uint8_t> bytes);
    bool load_raw(std::vector<std::uint8_t>&& bytes);

    // Becomes the PNG or JPEG picture that the bytes hold, its size too. False, and unchanged, when
    // they hold none.
    bool load_image(std::span<const std::uint8_t> file);

    // Blocks from the lower left corner, rows bottom up. Parts outside are skipped, or read as
    // clear black.
    void set_pixels(int x, int y, int width, int height, std::span<const Color32> colors) {
        set_level_pixels(0, x, y, width, height, colors);
    }

    // The same in one of its mip levels. Level 0 is the picture, and each further one half as
    // large, down to a single pixel. `apply` keeps those that were written, and makes the others.
    void set_level_pixels(int level, int x, int y, int width, int height,
                          std::span<const Color32> colors);
    int levels() const;  // 1 without mip maps
    std::vector<Color32> pixels(int x, int y, int width, int height) const;
    void set_pixel(int x, int y, Color color);
    Color pixel(int x, int y) const;

    void apply(bool keep_readable = true);

    // For pictures that fill up bit by bit. Both apply themselves: a block of pixels as they are
    // stored, of which only the rows are uploaded; and more room to the right and above, clear.
    void apply_block(int x, int y, int width, int height, std::span<const std::uint8_t> bytes);
    void enlarge(int width, int height);

    // Empty when the picture can't be read. JPEG has no transparency.
    std::vector<std::uint8_t> to_png() const;
    std::vector<std::uint8_t> to_jpeg(int quality = 75) const;

    // For back ends: the pixels to upload, and that they are there.
    const std::vector<std::uint8_t>& upload() const { return pixels_; }
    // From level 1 on; none for those that are made from the picture.
    const std::vector<std::vector<std::uint8_t>>& upload_levels() const { return smaller_; }
    struct Rows {
        int first, end;
    };
    Rows changed_rows() const { return changed_; }  // since `uploaded`
    void uploaded();

    static void describe(Describe<Texture2D>& c);

private:
    static constexpr std::span<const std::uint8_t> kNone{};
    bool contains(int x, int y) const { return x >= 0 && y >= 0 && x < width_ && y < height_; }
    std::size_t place(int x, int y) const;
    Image image() const;

    TextureFormat format_;
    bool mip_maps_;
    bool readable_ = true;
    Size full_size_{0, 0};  // none: its own
    std::vector<std::uint8_t> pixels_;
    std::vector<std::vector<std::uint8_t>> smaller_;  // mip levels that were written
    Rows changed_{0, 0};
};

// A texture of one pixel, made on first use and kept.
Texture2D* plain_texture(PlainTexture kind);

// Reads `.png` and `.jpg` files from bundles.
struct PngKind {
    using Type = Texture2D;
    static constexpr std::string_view suffix = ".png";
    static Image read(std::span<const std::uint8_t> file);
    static Texture2D* make(Image& image);
    static std::vector<std::uint8_t> write(const Texture2D& texture, const References&);
};
struct JpegKind {
    using Type = Texture2D;
    static constexpr std::string_view suffix = ".jpg";
    static Image read(std::span<const std::uint8_t> file) { return PngKind::read(file); }
    static Texture2D* make(Image& image) { return PngKind::make(image); }
};

}  // namespace engine
