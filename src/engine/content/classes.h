// What this folder adds to the engine: its classes and kinds of assets. Call once, at start-up.
#pragma once

namespace engine {

void add_content_classes();

}  // namespace engine
