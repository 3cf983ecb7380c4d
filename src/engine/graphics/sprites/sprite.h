// `Sprite`: a part of a texture as a picture of its own, which a `SpriteRenderer` or a widget
// shows.
//
// Rectangles count pixels of the texture from its lower left corner. Packing may have cut clear
// edges off the picture: `packed` is what is left of it, `rect` its size before that. In a bundle a
// sprite is a data record:
//
//     {"class": "Sprite", "texture": {"asset": "sheet"}, "rect": [0, 0, 64, 64]}
#pragma once

#include <optional>

#include "engine/graphics/textures/texture.h"

namespace engine {

class Sprite : public Asset {
public:
    Ref<Texture> texture;
    Rect rect;
    std::optional<Rect> packed;  // none: nothing was cut off
    Vector2 offset{0};           // of `packed` within `rect`
    Vector2 pivot{0.5f};         // the point that stands at an object's position, 0 to 1 of `rect`
    float pixels_per_unit = 100;

    Rect packed_rect() const { return packed.value_or(rect); }

    static void describe(Describe<Sprite>& c);
};

}  // namespace engine
