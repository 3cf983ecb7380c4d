/*
 * Offers a texture's size for reading only, and its filter, wrap and anisotropy for reading and
 * setting, under their outside names.
 */
#include "engine/graphics/texture.h"

namespace engine {

void Texture::describe(Describe<Texture>& c) {
    c.base<Asset>()
        .property<&Texture::width>("width")
        .property<&Texture::height>("height")
        .property<&Texture::filter, &Texture::set_filter>("filterMode")
        .property<&Texture::wrap, &Texture::set_wrap>("wrapMode")
        .property<&Texture::anisotropy, &Texture::set_anisotropy>("anisoLevel");
}

}  // namespace engine
