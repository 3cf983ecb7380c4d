// A bitmap font with round numbers: size 10, every letter 8 x 10 and 10 wide, a space 4.
#pragma once

#include "engine/scene/scene_object.h"
#include "ui/toolkit/text/ui_font.h"

namespace client {

inline UIFont* make_hand_font() {
    UIFont* const font = engine::SceneObject::create("hand")->add_component<UIFont>();
    BMFont& table = *font->bmFont();
    table.charSize = 10;
    table.texWidth = table.texHeight = 100;
    for (const char32_t c : std::u32string_view(U"abcdefghAV_-[] 你好世界😀")) {
        BMGlyph& glyph = *table.GetGlyph(int(c), true);
        glyph.x = 20, glyph.y = 30, glyph.width = 8, glyph.height = 10, glyph.offsetX = 1;
        glyph.advance = c == U' ' ? 4 : 10;
    }
    table.GetGlyph('V', false)->SetKerning('A', -3);
    return font;
}

}  // namespace client
