#pragma once

namespace engine {

// Lists this folder's classes and its kind of asset; call once before content is loaded.
void add_skeleton_classes();

}  // namespace engine
