// What the studio has released of the sample game: the version that is installed, and the newest.
#pragma once

#include <filesystem>

#include "tools/studio_service/studio.h"

namespace tools {

// From two packages that `game_writer` wrote. `version` is the newest one's number. What is as in
// the package again is released too, if an earlier release had changed it: a list beside the
// package, "<package>.released", keeps the names of all that has.
void release_sample(service::Studio& studio, const std::filesystem::path& package,
                    const std::filesystem::path& newest, int version);

}  // namespace tools
