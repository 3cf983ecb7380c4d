// What is known about resources, found by their paths and kept in the order in which it came.
#pragma once

#include <string>

#include "core/ordered_members.h"

namespace client {

template <typename T>
using PathMap = OrderedMembers<std::string, T>;

}  // namespace client
