// `Demands`: what a component needs of its scene's authors, and checks in every frame. What is
// wrong is logged once, by the field's name, and again only after it has been right.
//
//     if (!demands_.all_set(*this, {{"Sun", Sun}, {"Moon", Moon}})) return;
#pragma once

#include <initializer_list>
#include <string_view>
#include <vector>

#include "engine/scene/component.h"

namespace client {

class Demands {
public:
    struct Reference {
        Reference(std::string_view field, const auto& ref) : field(field), set(bool(ref)) {}
        std::string_view field;  // a literal
        bool set;
    };

    bool all_set(const engine::Component& owner, std::initializer_list<Reference> references);
    bool holds(const engine::Component& owner, bool right, std::string_view field,
               std::string_view complaint);

private:
    std::vector<std::string_view> wrong_;
};

}  // namespace client
