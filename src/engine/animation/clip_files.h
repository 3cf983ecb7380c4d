// The files that clips and controllers are read from. Reading is for any thread, and throws
// `ContentError` or JSON's own error when the file is damaged.
#pragma once

#include <cstdint>
#include <span>

#include "engine/animation/animation_clip.h"

namespace engine {

// A `.clip.json`, as `animation_clip.h` shows it.
ClipData read_clip_json(std::span<const std::uint8_t> file);

// Makes bundles know them.
void add_clip_kinds();

}  // namespace engine
