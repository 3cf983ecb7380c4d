/*
 * Keeps a picture's pixels as bytes, converts between them and colours, and tells back ends what
 * to upload. Writing pixels changes the bytes alone; `apply` and `apply_block` then mark rows as
 * changed and raise the upload count. A back end answers with `uploaded`, which clears the marks
 * and frees the bytes if the readable copy was given up. Nearly everything that touches pixels
 * first asks `readable_`, since the bytes may be gone by then.
 */
#include "engine/graphics/textures/texture_2d.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <glm/gtc/packing.hpp>

#include "engine/color.h"
#include "engine/graphics/shading/shader.h"
#include "engine/object/describe.h"

namespace engine {
namespace {

// Copied with memcpy because a byte pointer may not simply be used as one to a 16-bit number.
void write_half(std::uint8_t* to, float value) {
    const std::uint16_t half = glm::packHalf1x16(value);
    std::memcpy(to, &half, 2);
}

float read_half(const std::uint8_t* from) {
    std::uint16_t half;
    std::memcpy(&half, from, 2);
    return glm::unpackHalf1x16(half);
}

// Needs room for `pixel_size(format)` bytes at `to`. The half formats store the float itself,
// without the rounding to a byte that the others go through.
void write_pixel(std::uint8_t* to, TextureFormat format, const Color& c) {
    switch (format) {
        // Writes alpha first and moves one byte on, so the shared case below fills bytes 1 to 3.
        // The format is still Argb32 there, which keeps a fourth colour byte from being written
        // past the pixel.
        case TextureFormat::kArgb32:
            *to++ = to_byte(c.a);
            [[fallthrough]];
        case TextureFormat::kRgb24:
        case TextureFormat::kRgba32:
            to[0] = to_byte(c.r), to[1] = to_byte(c.g), to[2] = to_byte(c.b);
            if (format == TextureFormat::kRgba32) to[3] = to_byte(c.a);
            break;
        case TextureFormat::kRgb565: {
            // Keeps the top 5, 6 and 5 bits. Pure red gives 255 >> 3 = 31, shifted to 0xF800, and
            // is stored low byte first as 0x00, 0xF8.
            const int packed = to_byte(c.r) >> 3 << 11 | to_byte(c.g) >> 2 << 5 | to_byte(c.b) >> 3;
            to[0] = std::uint8_t(packed), to[1] = std::uint8_t(packed >> 8);
            break;
        }
        case TextureFormat::kAlpha8:
            to[0] = to_byte(c.a);
            break;
        case TextureFormat::kHalf:
            write_half(to, c.r);
            break;
        case TextureFormat::kRgbaHalf:
            write_half(to, c.r), write_half(to + 2, c.g);
            write_half(to + 4, c.b), write_half(to + 6, c.a);
            break;
    }
}

Color read_pixel(const std::uint8_t* from, TextureFormat format) {
    const auto part = [&](int i) { return from[i] / 255.0f; };
    switch (format) {
        case TextureFormat::kRgba32:
            return {part(0), part(1), part(2), part(3)};
        case TextureFormat::kArgb32:
            return {part(1), part(2), part(3), part(0)};
        case TextureFormat::kRgb24:
            return {part(0), part(1), part(2), 1};
        case TextureFormat::kRgb565: {
            const int packed = from[0] | from[1] << 8;
            // Divides by the largest value of each part, so that full stays full: 0xF800 >> 11 is
            // 31, and 31 / 31 reads as red 1.
            return {float(packed >> 11) / 31, float(packed >> 5 & 63) / 63, float(packed & 31) / 31,
                    1};
        }
        case TextureFormat::kAlpha8:
            // Only alpha is stored, so the colour reads as white.
            return {1, 1, 1, part(0)};
        case TextureFormat::kHalf:
            return {read_half(from), 0, 0, 1};
        case TextureFormat::kRgbaHalf:
            return {read_half(from), read_half(from + 2), read_half(from + 4), read_half(from + 6)};
    }
    return {};
}

Color to_color(Color32 c) { return {c.r / 255.0f, c.g / 255.0f, c.b / 255.0f, c.a / 255.0f}; }
}  // namespace

int pixel_size(TextureFormat format) {
    switch (format) {
        case TextureFormat::kRgba32:
        case TextureFormat::kArgb32:
            return 4;
        case TextureFormat::kRgb24:
            return 3;
        case TextureFormat::kAlpha8:
            return 1;
        case TextureFormat::kRgb565:
        case TextureFormat::kHalf:
            return 2;
        case TextureFormat::kRgbaHalf:
            return 8;
    }
    return 4;
}

Texture2D::Texture2D(int width, int height, TextureFormat format, bool mip_maps)
    : Texture(std::max(width, 1), std::max(height, 1)), format_(format), mip_maps_(mip_maps) {
    // The place of the row after the last is the size of the whole picture: 4 by 2 pixels of 4
    // bytes give 32. The new bytes are zero, so the picture starts out clear.
    pixels_.resize(place(0, height_));
}

Texture2D::Texture2D(Image image) : Texture2D(image.width, image.height) {
    // The texture's size decides how much is copied, so the image must hold width times height
    // pixels.
    std::memcpy(pixels_.data(), image.pixels.data(), pixels_.size());
    apply();
}

std::size_t Texture2D::place(int x, int y) const {
    // Widened before multiplying, so that the offsets of large pictures don't overflow an int.
    return (std::size_t(y) * std::size_t(width_) + std::size_t(x)) *
           std::size_t(pixel_size(format_));
}

bool Texture2D::load_raw(std::span<const std::uint8_t> bytes) {
    // Surplus bytes are ignored. Shaders see the new pixels only after `apply`.
    if (!readable_ || bytes.size() < pixels_.size()) return false;
    std::memcpy(pixels_.data(), bytes.data(), pixels_.size());
    return true;
}

bool Texture2D::load_raw(std::vector<std::uint8_t>&& bytes) {
    if (!readable_ || bytes.size() < pixels_.size()) return false;
    // Cut to size before the swap, because `pixels_` must stay exactly as large as the picture.
    // The caller's vector ends up with the old pixels.
    bytes.resize(pixels_.size());
    pixels_.swap(bytes);
    return true;
}

bool Texture2D::load_image(std::span<const std::uint8_t> file) {
    // Decoded before any member changes, so that a failure leaves the texture as it was.
    const std::optional<Image> image = decode_image(file);
    if (!image) return false;
    width_ = image->width;
    height_ = image->height;
    full_size_ = {0, 0};
    format_ = TextureFormat::kRgba32;
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(image->pixels.data());
    // `place` uses the width and the format, so both must be set by now.
    pixels_.assign(bytes, bytes + place(0, height_));
    // Levels written for the old picture don't fit the new one.
    smaller_.clear();
    // This revives a texture whose readable copy was given up. It has to come before `apply`,
    // which does nothing on an unreadable one.
    readable_ = true;
    apply();
    return true;
}

int Texture2D::levels() const {
    // Counts the halvings of the longer side down to 1: for 64 by 16, bit_width(64) is 7, for
    // sides of 64, 32, 16, 8, 4, 2 and 1.
    return mip_maps_ ? std::bit_width(static_cast<unsigned>(std::max(width_, height_))) : 1;
}

void Texture2D::set_level_pixels(int level, int x, int y, int width, int height,
                                 std::span<const Color32> colors) {
    if (!readable_ || level < 0 || level >= levels() || width <= 0 || height <= 0) return;
    if (colors.size() < std::size_t(width) * std::size_t(height)) return;
    // The shorter side reaches 1 first and stays there: level 2 of an 8 by 2 picture is 2 by 1.
    const int level_width = std::max(width_ >> level, 1);
    const int level_height = std::max(height_ >> level, 1);
    // Clips the block to the level. With x = -2 and width = 4, columns 0 and 1 are written, and
    // each source row is read from its third colour on.
    const int left = std::max(x, 0), right = std::min(x + width, level_width);
    if (left >= right) return;

    const std::size_t pixel = std::size_t(pixel_size(format_));
    const std::size_t row_size = std::size_t(level_width) * pixel;
    // Level 1 lives at index 0. Levels skipped on the way stay empty, which marks them as not
    // written.
    if (level > 0 && smaller_.size() < std::size_t(level)) smaller_.resize(std::size_t(level));
    std::vector<std::uint8_t>& pixels = level == 0 ? pixels_ : smaller_[std::size_t(level) - 1];
    // Gives a level its full size, cleared, on the first write. Later on, and for level 0, the
    // size is already right and nothing changes.
    pixels.resize(std::size_t(level_height) * row_size);

    for (int row = std::max(y, 0); row < std::min(y + height, level_height); ++row) {
        const Color32* from = &colors[std::size_t(row - y) * std::size_t(width)] + (left - x);
        std::uint8_t* to = &pixels[std::size_t(row) * row_size + std::size_t(left) * pixel];
        // A `Color32` has the same four bytes as an Rgba32 pixel, so whole rows can be copied.
        // Rgb24 below takes the first three of them.
        if (format_ == TextureFormat::kRgba32) {
            std::memcpy(to, from, std::size_t(right - left) * 4);
            continue;
        }
        for (int i = left; i < right; ++i, to += pixel, ++from) {
            if (format_ == TextureFormat::kRgb24) {
                std::memcpy(to, from, 3);
            } else {
                write_pixel(to, format_, to_color(*from));
            }
        }
    }
}

std::vector<Color32> Texture2D::pixels(int x, int y, int width, int height) const {
    if (!readable_ || width <= 0 || height <= 0) return {};
    std::vector<Color32> colors(std::size_t(width) * std::size_t(height), Color32{0, 0, 0, 0});
    for (int j = 0; j < height; ++j) {
        for (int i = 0; i < width; ++i) {
            // Places outside the picture keep the clear black that the list was filled with.
            if (!contains(x + i, y + j)) continue;
            colors[std::size_t(j) * std::size_t(width) + std::size_t(i)] =
                to_color32(read_pixel(&pixels_[place(x + i, y + j)], format_));
        }
    }
    return colors;
}

void Texture2D::set_pixel(int x, int y, Color color) {
    if (readable_ && contains(x, y)) write_pixel(&pixels_[place(x, y)], format_, color);
}

Color Texture2D::pixel(int x, int y) const {
    if (!readable_ || !contains(x, y)) return {0, 0, 0, 0};
    return read_pixel(&pixels_[place(x, y)], format_);
}

void Texture2D::apply(bool keep_readable) {
    // Once the copy was given up, further calls do nothing, as there may be no pixels left to
    // upload.
    if (!readable_) return;
    // Giving up the copy frees nothing yet: the back end still has to read the bytes, and
    // `uploaded` drops them.
    readable_ = keep_readable;
    // Marks every row, since writes don't record which ones they touched.
    changed_ = {0, height_};
    ++uploads_;
}

// Takes a block whole or not at all: unlike `set_level_pixels`, it doesn't clip.
void Texture2D::apply_block(int x, int y, int width, int height,
                            std::span<const std::uint8_t> bytes) {
    if (!readable_ || width <= 0 || height <= 0 || !contains(x, y)) return;
    const std::size_t row_size = place(width, 0);
    // Subtracts and divides where adding and multiplying could overflow. With rows of 16 bytes, 40
    // bytes hold 40 / 16 = 2 rows, so a height of 3 is refused.
    if (width > width_ - x || height > height_ - y ||
        bytes.size() / row_size < std::size_t(height)) {
        return;
    }
    for (int row = 0; row < height; ++row) {
        std::memcpy(&pixels_[place(x, y + row)], &bytes[std::size_t(row) * row_size], row_size);
    }
    // An end of 0 means that nothing waits for upload. Otherwise the range grows to span both:
    // rows 0 to 4 waiting and a block at 10 of height 2 give 0 to 12, with the rows between.
    changed_ = {changed_.end == 0 ? y : std::min(changed_.first, y),
                std::max(changed_.end, y + height)};
    ++uploads_;
}

void Texture2D::enlarge(int width, int height) {
    if (!readable_ || width < width_ || height < height_) return;
    const int old_width = std::exchange(width_, width), old_height = std::exchange(height_, height);
    // The width must already be the new one here, as `place` sizes the cleared buffer with it.
    const auto old = std::exchange(pixels_, std::vector<std::uint8_t>(place(0, height)));
    smaller_.clear();
    full_size_ = {0, 0};
    // Copies row by row, because rows now lie further apart: from 2 to 4 pixels of 4 bytes, row 1
    // moves from byte 8 to byte 16.
    apply_block(0, 0, old_width, old_height, old);
    // The block marked only the old rows; this marks the new ones too.
    apply();
}

void Texture2D::uploaded() {
    changed_ = {0, 0};
    if (readable_) return;
    // Swapping with an empty vector gives the memory back, whereas `clear` would keep it reserved.
    std::vector<std::uint8_t>().swap(pixels_);
    smaller_.clear();
}

Image Texture2D::image() const { return {width_, height_, pixels(0, 0, width_, height_)}; }

std::vector<std::uint8_t> Texture2D::to_png() const {
    return readable_ ? encode_png(image()) : std::vector<std::uint8_t>();
}

std::vector<std::uint8_t> Texture2D::to_jpeg(int quality) const {
    return readable_ ? encode_jpeg(image(), quality) : std::vector<std::uint8_t>();
}

void Texture2D::describe(Describe<Texture2D>& c) {
    c.base<Texture>()
        .enumeration<TextureFormat>("Format", {{"Rgba32", TextureFormat::kRgba32},
                                               {"Argb32", TextureFormat::kArgb32},
                                               {"Rgb24", TextureFormat::kRgb24},
                                               {"Rgb565", TextureFormat::kRgb565},
                                               {"Alpha8", TextureFormat::kAlpha8},
                                               {"Half", TextureFormat::kHalf},
                                               {"RgbaHalf", TextureFormat::kRgbaHalf}})
        .function<[](int width, int height) {
            // Checked before the texture is made, so that an oversized request throws without
            // allocating its pixels.
            check_size(width, height);
            return make<Texture2D>(width, height);
        }>("New")
        .function<[](int width, int height, TextureFormat format, bool mip_maps) {
            check_size(width, height);
            return make<Texture2D>(width, height, format, mip_maps);
        }>("New")
        .function<[](Texture2D& texture, const std::vector<std::uint8_t>& file) {
            return texture.load_image(file);
        }>("LoadImage")
        .function<[](Texture2D& texture, std::vector<std::uint8_t> bytes) {
            // Moved on, so that the overload which exchanges the bytes is chosen and they aren't
            // copied again.
            return texture.load_raw(std::move(bytes));
        }>("LoadRaw")
        .function<&Texture2D::to_png>("ToPng")
        .function<[](const Texture2D& texture) { return texture.to_jpeg(); }>("ToJpeg")
        .property<&Texture2D::readable>("readable")
        .property<&Texture2D::format>("format")
        .function<&Texture2D::pixel>("GetPixel")
        .function<&Texture2D::set_pixel>("SetPixel")
        .function<[](Texture2D& texture) { texture.apply(); }>("Apply")
        .function<[](Texture2D& texture, bool, bool unreadable) { texture.apply(!unreadable); }>(
            "Apply");
}

Texture2D* plain_texture(PlainTexture kind) {
    static Ref<Texture2D> made[5];
    // In the order of `PlainTexture`, whose values are the indexes. The fourth colour is the
    // normal (0, 0, 1) packed from -1..1 into 0..1, which leaves a surface flat.
    static constexpr Color kColors[]{
        {1, 1, 1, 1}, {0, 0, 0, 1}, {0.5f, 0.5f, 0.5f, 1}, {0.5f, 0.5f, 1, 1}, {0, 0, 0, 0}};
    Ref<Texture2D>& texture = made[int(kind)];
    if (!texture) {
        texture = make<Texture2D>(1, 1);
        texture->set_pixel(0, 0, kColors[int(kind)]);
        texture->apply();
    }
    return texture.get();
}

Image PngKind::read(std::span<const std::uint8_t> file) {
    // Serves JPEG files as well, through `JpegKind`. Damaged files throw here, so `make` gets
    // decoded images only.
    std::optional<Image> image = decode_image(file);
    if (!image) throw ContentError("not a readable picture");
    return std::move(*image);
}

Texture2D* PngKind::make(Image& image) { return engine::make<Texture2D>(std::move(image)); }

std::vector<std::uint8_t> PngKind::write(const Texture2D& texture, const References&) {
    return texture.to_png();
}

}  // namespace engine
