// Lists what labels and their fonts add to content and scripts.
#pragma once

namespace client {

void add_text_classes();

}  // namespace client
