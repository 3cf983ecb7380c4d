// Every engine object there is, whoever holds it: for searches after what was left behind.
#pragma once

#include <cstdint>
#include <vector>

namespace engine {

class Object;

// The oldest first. The list is made anew for each call, and holds until something ends.
std::vector<Object*> all_objects();

// Rises whenever an object ends, and is never 0. Whoever looks at hundreds of references in each
// frame keeps plain pointers beside them, which hold until then.
std::uint32_t ended_objects();

}  // namespace engine
