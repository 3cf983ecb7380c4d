// `BMSymbol`: a sequence of characters, such as ":)", that a font draws as a sprite of its atlas.
#pragma once

#include <string>
#include <string_view>

#include "engine/math.h"

namespace engine {
template <typename T>
class Describe;
}

namespace client {

class UIAtlas;

class BMSymbol {
public:
    std::string sequence;
    std::string spriteName;

    // In pixels, and in the atlas's texture. Set by `Validate`.
    float offsetX = 0, offsetY = 0, width = 0, height = 0, advance = 0;
    engine::Rect uvRect;

    // Of the sequence, in UTF-16 units.
    const std::u16string& units() const;
    std::size_t length() const { return units().size(); }

    // After a change of the sequence, the sprite's name or the atlas.
    void MarkAsChanged();

    // Whether the atlas has its sprite, and a texture.
    bool Validate(UIAtlas* atlas);

    static void describe(engine::Describe<BMSymbol>& c);

private:
    mutable std::u16string units_;
    bool mIsValid = false;
};

}  // namespace client
