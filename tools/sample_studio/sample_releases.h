// What the studio has released of the sample game: the version that is installed, and the newest.
#pragma once

#include <filesystem>

#include "tools/studio_service/studio.h"

namespace tools {

// From two packages that `game_writer` wrote. `version` is the newest one's number.
void release_sample(service::Studio& studio, const std::filesystem::path& package,
                    const std::filesystem::path& newest, int version);

}  // namespace tools
