// Lists what this folder adds to content and scripts. Call it once, at start-up.
#pragma once

namespace engine {

void add_fracture_classes();

}  // namespace engine
