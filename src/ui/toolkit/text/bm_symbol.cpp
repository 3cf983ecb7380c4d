/*
 * Fills in a symbol's UTF-16 units and its sprite's measures when they are first asked for, and
 * keeps both. `MarkAsChanged` drops them together, so that the next `units` or `Validate` works
 * from the current sequence and sprite name.
 */
#include "ui/toolkit/text/bm_symbol.h"

#include "core/text/text.h"
#include "engine/graphics/textures/texture.h"
#include "engine/object/describe.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/tools/wdgt_math.h"

namespace client {

const std::u16string& BMSymbol::units() const {
    if (units_.empty()) units_ = to_utf16(sequence);
    return units_;
}

void BMSymbol::MarkAsChanged() {
    units_.clear();
    mIsValid = false;
}

bool BMSymbol::Validate(UIAtlas* atlas) {
    if (!atlas) return false;
    // Once valid, the measures stand whichever atlas is passed. A failed search isn't remembered,
    // so the next call tries again.
    if (mIsValid || spriteName.empty()) return mIsValid;
    const auto sprite = atlas->GetSprite(spriteName);
    const engine::Texture* texture = atlas->texture();
    if (!sprite || !texture) return false;

    offsetX = float(sprite->paddingLeft);
    offsetY = float(sprite->paddingTop);
    width = float(sprite->width);
    height = float(sprite->height);
    // With paddings of 2 and 3 beside a width of 20, the pen moves 25.
    advance = offsetX + width + float(sprite->paddingRight);
    uvRect =
        WDGTMath::ConvertToTexCoords({float(sprite->x), float(sprite->y), width, height}, *texture);
    return mIsValid = true;
}

void BMSymbol::describe(engine::Describe<BMSymbol>& c) {
    c.stored<&BMSymbol::sequence>("sequence")
        .stored<&BMSymbol::spriteName>("spriteName")
        .property<[](const BMSymbol& symbol) { return symbol.sequence; }>("sequence")
        .property<[](const BMSymbol& symbol) { return symbol.spriteName; }>("spriteName");
}

}  // namespace client
