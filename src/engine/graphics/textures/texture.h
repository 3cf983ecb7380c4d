// `Texture`: a picture that shaders read. The base of pictures with pixels of their own
// (`Texture2D`, `CubeMap`) and of those that cameras draw (`RenderTexture`).
//
// Rows are stored bottom up: texture coordinate (0, 0) is the lower left corner.
#pragma once

#include <cstdint>

#include "engine/content/asset.h"
#include "engine/graphics/gpu_resource.h"

namespace engine {

enum class FilterMode { kPoint, kBilinear, kTrilinear };
enum class WrapMode { kRepeat, kClamp, kMirror };

// What shaders see in place of a texture that isn't there.
enum class PlainTexture { kWhite, kBlack, kGray, kNormal, kClear };

class Texture : public Asset {
public:
    int width() const { return width_; }
    int height() const { return height_; }

    FilterMode filter() const { return filter_; }
    void set_filter(FilterMode filter) { change(filter_, filter); }
    WrapMode wrap() const { return wrap_; }
    void set_wrap(WrapMode wrap) { change(wrap_, wrap); }
    int anisotropy() const { return anisotropy_; }  // 0 and 1: none
    void set_anisotropy(int level) { change(anisotropy_, level); }

    // For back ends: rise with each upload, and with each change of how the texture is read.
    std::uint32_t uploads() const { return uploads_; }
    std::uint32_t settings() const { return settings_; }
    GpuSlot& gpu() { return gpu_; }

    // For sizes that scripts ask for: throws when a side is beyond the device's largest.
    static void check_size(int width, int height);

    static void describe(Describe<Texture>& c);

protected:
    Texture(int width, int height) : width_(width), height_(height) {}

    int width_, height_;
    std::uint32_t uploads_ = 0;

private:
    template <typename T>
    void change(T& setting, T value) {
        if (setting == value) return;
        setting = value;
        ++settings_;
    }

    FilterMode filter_ = FilterMode::kBilinear;
    WrapMode wrap_ = WrapMode::kRepeat;
    int anisotropy_ = 1;
    std::uint32_t settings_ = 1;
    GpuSlot gpu_;
};

}  // namespace engine
