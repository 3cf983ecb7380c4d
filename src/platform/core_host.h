// Lets the core ask the host activity and the engine for its folders, the installed package and the
// screen. Called once, when a `HostActivity` is installed and before anything else of the client.
#pragma once

namespace client {

void connect_core_to_host();

}  // namespace client
