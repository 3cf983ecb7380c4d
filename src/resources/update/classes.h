// Lists what this folder adds to scripts. Call it once, at start-up.
#pragma once

namespace client {

void add_update_classes();

}  // namespace client
