// The files that clips and controllers are read from. Reading is for any thread, and throws
// `ContentError` or JSON's own error when the file is damaged.
#pragma once

#include <cstdint>
#include <span>

#include "engine/animation/animation_clip.h"

namespace engine {

namespace gltf {
struct Clip;
struct Document;
}  // namespace gltf

// A `.clip.json`, as `animation_clip.h` shows it.
ClipData read_clip_json(std::span<const std::uint8_t> file);

// A `.clip.glb`: its first animation. The file's root nodes are children of the playing object.
ClipData read_clip_glb(std::span<const std::uint8_t> file);

// Any animation of a document, likewise.
ClipData clip_data_of(const gltf::Document& document, const gltf::Clip& clip);

// Makes bundles know them.
void add_clip_kinds();

}  // namespace engine
