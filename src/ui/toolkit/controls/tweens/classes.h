// Lists the tweens for content and scripts. The toolkit's list calls it.
#pragma once

namespace client {

void add_tween_classes();

}  // namespace client
