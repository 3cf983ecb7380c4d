// The client's own code, which an update may bring as a resource.
#pragma once

namespace client {

// Puts newly downloaded code, if it may be run, where the next start looks for it, and leaves a
// note of what there is (`DllStatus`).
void take_code_update();

}  // namespace client
