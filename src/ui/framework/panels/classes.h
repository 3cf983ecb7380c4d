#pragma once

namespace client {

void add_panel_classes();

}  // namespace client
