// Compares what was drawn with a stored picture.
//
// Drivers differ a little at edges and in rounding; a wrong blend, winding or row order is far
// beyond that. When a picture differs, look at both: the new one is written to the place that the
// failure names, and becomes the stored one by being copied over it.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "engine/graphics/graphics.h"
#include "tests/support/pixels.h"
#include "tests/support/source_path.h"

namespace engine {

inline std::vector<std::uint8_t> read_file(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

inline testing::AssertionResult looks_like(const std::vector<std::uint8_t>& png,
                                           const std::string& name,
                                           const char* folder = "engine_graphics/pictures") {
    const auto stored = std::filesystem::path(source_path("tests")) / folder / (name + ".png");
    const std::string drawn = testing::TempDir() + name + ".png";
    const auto differ = [&](const std::string& why) {
        std::ofstream(drawn, std::ios::binary)
            .write(reinterpret_cast<const char*>(png.data()), std::streamsize(png.size()));
        return testing::AssertionFailure() << why << ": compare " << drawn << " with " << stored;
    };
    const std::optional<Image> wanted = decode_image(read_file(stored));
    const std::optional<Image> got = decode_image(png);
    if (!got) return differ("nothing was drawn");
    if (!wanted) return differ("no picture is stored");
    if (got->width != wanted->width || got->height != wanted->height) return differ("other size");

    const auto far = std::size_t(differing(got->pixels, wanted->pixels, 8));
    // The stored pictures are llvmpipe's. Softpipe, which draws in the phone's emulator, shades the
    // edges of blurs and of distance-field text a little otherwise, on any processor.
    const char* const driver = std::getenv("GALLIUM_DRIVER");
    const std::size_t one_in = driver && driver == std::string_view("softpipe") ? 80 : 200;
    if (far * one_in > got->pixels.size()) return differ(std::to_string(far) + " pixels differ");
    return testing::AssertionSuccess();
}

}  // namespace engine
