// Every engine object there is, whoever holds it: for searches after what was left behind.
#pragma once

#include <vector>

namespace engine {

class Object;

// The oldest first. The list is made anew for each call, and holds until something ends.
std::vector<Object*> all_objects();

}  // namespace engine
