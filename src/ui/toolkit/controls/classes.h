// Lists the controls that select, relay, navigate, give feedback and display, for content and
// scripts. The toolkit's list calls it.
#pragma once

namespace client {

void add_control_classes();

}  // namespace client
