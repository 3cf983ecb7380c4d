// What this folder adds to content and scripts. Call once, at start-up.
#pragma once

namespace client {

void add_resource_classes();

}  // namespace client
