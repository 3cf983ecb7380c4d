// Lists what this folder adds to content and scripts, and lets the script host find the installed
// packages. Call it once, at start-up.
#pragma once

namespace client {

void add_platform_classes();

}  // namespace client
