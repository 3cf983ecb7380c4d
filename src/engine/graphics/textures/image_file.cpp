/*
 * Turns PNG and JPEG bytes into RGBA rows that run bottom up, and such rows back into files.
 * `decode_image` chooses the reader by the first bytes. Both formats store the top row first: PNG
 * is turned over by a negative stride, JPEG by `flip` after reading and by walking backward when
 * writing. Fatal JPEG errors jump to the `setjmp` of the function at work, which cleans up and
 * reports failure by its result.
 */
#include "engine/graphics/textures/image_file.h"

#include <png.h>

#include <algorithm>
#include <csetjmp>
#include <cstdio>  // jpeglib.h needs it and doesn't include it
#include <cstdlib>
// Apart from the others, which are kept in order.
#include <jpeglib.h>

namespace engine {
namespace {

constexpr int kLargestSide = 8192;
// Both libraries get the pixels as plain bytes, four to each, so padding would shift the picture.
static_assert(sizeof(Color32) == 4);

void flip(Image& image) {
    // Half the rows are enough, as each swap settles two. With 5 rows, 0 and 4 change places, then
    // 1 and 3, and the middle one stays.
    for (int y = 0; y < image.height / 2; ++y) {
        const auto row = image.pixels.begin() + std::ptrdiff_t(y) * image.width;
        const auto other =
            image.pixels.begin() + std::ptrdiff_t(image.height - 1 - y) * image.width;
        std::swap_ranges(row, row + image.width, other);
    }
}

std::optional<Image> decode_png(std::span<const std::uint8_t> file) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, file.data(), file.size())) return std::nullopt;
    png.format = PNG_FORMAT_RGBA;
    Image image{int(png.width), int(png.height), {}};
    // Checked before the pixels are allocated, so a header alone can't ask for more than 8192 *
    // 8192 * 4 bytes, 256 MiB. Leaving here skips the call that would finish the read, so the
    // reader has to be freed by hand.
    if (image.width > kLargestSide || image.height > kLargestSide) {
        png_image_free(&png);
        return std::nullopt;
    }
    image.pixels.resize(std::size_t(png.width) * png.height);
    // A negative stride: the file's first row is the picture's top, ours its bottom.
    if (!png_image_finish_read(&png, nullptr, image.pixels.data(), -int(png.width) * 4, nullptr)) {
        return std::nullopt;
    }
    return image;
}

// The library leaves by a long jump, so whoever calls it holds nothing that needs an end.
struct JpegErrors : jpeg_error_mgr {
    std::jmp_buf leave;
};

// The cast holds because `err` is set to a `JpegErrors` before any call that can fail. The
// library's own handler would end the process.
void leave_jpeg(j_common_ptr jpeg) { std::longjmp(static_cast<JpegErrors*>(jpeg->err)->leave, 1); }

void start_errors(JpegErrors& errors) {
    jpeg_std_error(&errors);
    errors.error_exit = leave_jpeg;
    // Keeps the library's warnings off the standard error stream.
    errors.output_message = [](j_common_ptr) {};
}

// The pixels go into the caller's `image`, so a jump out of the library passes over no destructor
// here. After a failure `image` may be partly filled.
bool read_jpeg(std::span<const std::uint8_t> file, Image& image) {
    JpegErrors errors;
    jpeg_decompress_struct jpeg{};
    jpeg.err = &errors;
    start_errors(errors);
    if (setjmp(errors.leave)) {
        jpeg_destroy_decompress(&jpeg);
        return false;
    }
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, file.data(), file.size());
    jpeg_read_header(&jpeg, TRUE);
    if (jpeg.image_width > kLargestSide || jpeg.image_height > kLargestSide) {
        jpeg_destroy_decompress(&jpeg);
        return false;
    }
    // Has to follow the header, whose reading sets this to a default. The file has no alpha, so
    // the library fills in 255.
    jpeg.out_color_space = JCS_EXT_RGBA;
    jpeg_start_decompress(&jpeg);
    image.width = int(jpeg.output_width);
    image.height = int(jpeg.output_height);
    image.pixels.resize(std::size_t(image.width) * image.height);
    // Each read moves `output_scanline` on, which ends the loop.
    while (jpeg.output_scanline < jpeg.output_height) {
        JSAMPROW row = reinterpret_cast<JSAMPROW>(
            &image.pixels[std::size_t(jpeg.output_scanline) * image.width]);
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_decompress(&jpeg);
    jpeg_destroy_decompress(&jpeg);
    return true;
}

}  // namespace

std::optional<Image> decode_image(std::span<const std::uint8_t> file) {
    if (file.size() > 8 && png_sig_cmp(file.data(), 0, 8) == 0) return decode_png(file);
    if (file.size() < 3 || file[0] != 0xff || file[1] != 0xd8) return std::nullopt;
    Image image;
    if (!read_jpeg(file, image)) return std::nullopt;
    flip(image);
    return image;
}

std::vector<std::uint8_t> encode_png(const Image& image) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    png.width = png_uint_32(image.width);
    png.height = png_uint_32(image.height);
    png.format = PNG_FORMAT_RGBA;
    png_alloc_size_t size = 0;
    const int stride = -image.width * 4;
    // A macro that takes `png` and `size` by name and stores into `size`. This first pass only
    // counts the bytes; the second writes them.
    if (!png_image_write_get_memory_size(png, size, 0, image.pixels.data(), stride, nullptr)) {
        return {};
    }
    std::vector<std::uint8_t> file(size);
    if (!png_image_write_to_memory(&png, file.data(), &size, 0, image.pixels.data(), stride,
                                   nullptr)) {
        return {};
    }
    file.resize(size);
    return file;
}

std::vector<std::uint8_t> encode_jpeg(const Image& image, int quality) {
    JpegErrors errors;
    jpeg_compress_struct jpeg{};
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    jpeg.err = &errors;
    start_errors(errors);
    if (setjmp(errors.leave)) {
        jpeg_destroy_compress(&jpeg);
        std::free(bytes);
        return {};
    }
    jpeg_create_compress(&jpeg);
    jpeg_mem_dest(&jpeg, &bytes, &size);
    jpeg.image_width = JDIMENSION(image.width);
    jpeg.image_height = JDIMENSION(image.height);
    jpeg.input_components = 4;
    jpeg.in_color_space = JCS_EXT_RGBA;
    // The defaults depend on the colour space set above and include a quality, so this stands
    // between the two.
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, TRUE);
    jpeg_start_compress(&jpeg, TRUE);
    while (jpeg.next_scanline < jpeg.image_height) {
        // With 3 rows, the first line written is row 2, the picture's top. Alpha isn't kept in the
        // file.
        const std::size_t y = jpeg.image_height - 1 - jpeg.next_scanline;
        auto* row = reinterpret_cast<JSAMPROW>(
            const_cast<Color32*>(&image.pixels[y * std::size_t(image.width)]));
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    // The library allocated `bytes` with `malloc`, so they are copied out and then freed with
    // `free`.
    std::vector<std::uint8_t> file(bytes, bytes + size);
    std::free(bytes);
    return file;
}

}  // namespace engine
