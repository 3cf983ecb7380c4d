// Lists the atlas and the image widgets for content and scripts. The toolkit's list calls it.
#pragma once

namespace client {

void add_sprite_classes();

}  // namespace client
