// `BoxCollider2D`: a box in the plane of its object. It only holds its settings: no query looks for
// it.
#pragma once

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {

class BoxCollider2D : public Component {
public:
    Vector2 offset{0};
    Vector2 size{1};
    bool trigger = false;

    static void describe(Describe<BoxCollider2D>& c);
};

}  // namespace engine
