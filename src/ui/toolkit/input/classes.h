// Lists the classes of the toolkit's input, for `add_toolkit_classes`.
#pragma once

namespace client {

void add_input_classes();

}  // namespace client
