// What this folder shows to scripts. Call once, at start-up.
#pragma once

namespace engine {

void add_application_classes();

}  // namespace engine
