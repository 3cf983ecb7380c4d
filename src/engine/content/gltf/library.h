// The glTF library as this folder uses it: it opens no files and decodes no pictures.
#pragma once

#define TINYGLTF_NO_FS
#define TINYGLTF_NO_STB_IMAGE
#define TINYGLTF_NO_STB_IMAGE_WRITE
#include <tiny_gltf.h>

#include "engine/content/gltf/document.h"

namespace engine::gltf {

// What the library makes of a file, whose indices and ranges are yet to be checked. Its images
// hold the bytes of their files. Throws `ContentError`.
tinygltf::Model parse(std::span<const std::uint8_t> file, const FilesBeside& beside);

}  // namespace engine::gltf
