#pragma once

namespace engine {

// Lists this folder's classes; call once before content is loaded.
void add_sequencer_classes();

}  // namespace engine
