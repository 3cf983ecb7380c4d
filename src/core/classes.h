// Lists what this folder adds to scripts. Call it once, at start-up.
#pragma once

namespace client {

void add_core_classes();

}  // namespace client
