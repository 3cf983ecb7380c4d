// Lists what the UI framework adds to content and scripts.
#pragma once

namespace client {

void add_framework_classes();

}  // namespace client
