// The client as a whole: what `main` and tests do to begin it, and to begin it anew.
//
//     add_all_classes();
//     ... set the folders, install the host activity ...
//     if (open_first_scene()) ... run frames ...
#pragma once

namespace client {

// Those of every folder. A second call does nothing.
void add_all_classes();

// Names the layers as the package's "layers.json" says (`engine/scene/layers.h`), and loads its
// scene "start", which starts the driver. False, with a logged error, when there is none.
bool open_first_scene();

// Ends every scene object, then every service, and with them every thread.
void end_objects_and_services();

// Quits, ends these and all assets, and puts all static state back (`engine/reset.h`). The classes
// stay.
void reset_client();

}  // namespace client
