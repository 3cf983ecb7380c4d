// The classes that scripts know, by name, each with the table that it's found in ("" for the
// global one). "Outer.Inner" is a class nested in another. Each of the others has to be listed by
// its folder too, with `engine::Classes::add`: one that isn't is left out, and fails a test.
#pragma once

#include <string_view>
#include <vector>

namespace engine {
class ClassInfo;
}

namespace client {

struct BoundClasses {
    std::string_view module;
    std::string_view names;  // with a blank between them
};

extern const std::vector<BoundClasses> first_classes;   // what the update screen needs
extern const std::vector<BoundClasses> queued_classes;  // all others

struct BoundClass {
    std::string_view module;
    const engine::ClassInfo* info;
};
// Those of a list that are described, in its order.
std::vector<BoundClass> known_classes(const std::vector<BoundClasses>& list);

}  // namespace client
