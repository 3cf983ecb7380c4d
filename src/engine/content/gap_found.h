// `gap_found`: raised when an asset or scene of a bundle is damaged, or refers to something that an
// open bundle lacks. A bundle that isn't open may be left out on purpose, as the finest textures
// are. Main thread.
#pragma once

#include <string>

#include "engine/application/event.h"

namespace engine {

inline Event<const std::string& /*bundle*/, const std::string& /*what the log says*/> gap_found;

}  // namespace engine
