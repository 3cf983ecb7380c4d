// Lists the controls that move things, for content and scripts: those of this folder and of `bars`,
// `scrolling`, `layout` and `dragging`. The toolkit's list calls it.
#pragma once

namespace client {

void add_motion_classes();

}  // namespace client
