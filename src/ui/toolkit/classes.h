// Lists what the toolkit adds to content and scripts, with its folders. Call it once, at start-up.
#pragma once

namespace client {

void add_toolkit_classes();

}  // namespace client
