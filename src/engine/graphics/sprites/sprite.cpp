/*
 * Names the stored fields of a sprite; `packed` is the one stored under another word, as
 * "packedRect".
 */
#include "engine/graphics/sprites/sprite.h"

#include "engine/object/describe.h"

namespace engine {

void Sprite::describe(Describe<Sprite>& c) {
    c.base<Asset>()
        .stored<&Sprite::texture>("texture")
        .stored<&Sprite::rect>("rect")
        .stored<&Sprite::packed>("packedRect")
        .stored<&Sprite::offset>("offset")
        .stored<&Sprite::pivot>("pivot")
        .stored<&Sprite::pixels_per_unit>("pixelsPerUnit");
}

}  // namespace engine
