// `find_bone`: the bone at a path below `root`, else the first of that name anywhere below it,
// depth first. Null when there is none, and for an empty name.
#pragma once

#include <string_view>

namespace engine {
class Transform;
}

namespace client {

engine::Transform* find_bone(const engine::Transform& root, std::string_view name_or_path);

}  // namespace client
