#include "engine/graphics/textures/texture.h"

namespace engine {

void Texture::describe(Describe<Texture>& c) {
    c.base<Asset>()
        .enumeration<FilterMode>("Filter", {{"Point", FilterMode::kPoint},
                                            {"Bilinear", FilterMode::kBilinear},
                                            {"Trilinear", FilterMode::kTrilinear}})
        .enumeration<WrapMode>("Wrap", {{"Repeat", WrapMode::kRepeat},
                                        {"Clamp", WrapMode::kClamp},
                                        {"Mirror", WrapMode::kMirror}})
        .property<&Texture::width>("width")
        .property<&Texture::height>("height")
        .property<&Texture::filter, &Texture::set_filter>("filter")
        .property<&Texture::wrap, &Texture::set_wrap>("wrap")
        .property<&Texture::anisotropy, &Texture::set_anisotropy>("anisotropy");
}

}  // namespace engine
