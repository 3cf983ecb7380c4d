/*
 * Sets and copies the numbers of one atlas sprite and lists its members under the names they have
 * outside. Nothing here checks a number or compares it with the others, so a caller keeps the
 * border within the rectangle itself.
 */
#include "ui/toolkit/sprites/ui_sprite_data.h"

#include "engine/object/describe.h"

namespace client {

void UISpriteData::SetRect(int x, int y, int width, int height) {
    this->x = x;
    this->y = y;
    this->width = width;
    this->height = height;
}

// The order is left, bottom, right, top, whereas the fields are declared left, right, top, bottom.
// All four are ints, so a mix-up compiles.
void UISpriteData::SetPadding(int left, int bottom, int right, int top) {
    paddingLeft = left;
    paddingBottom = bottom;
    paddingRight = right;
    paddingTop = top;
}

void UISpriteData::SetBorder(int left, int bottom, int right, int top) {
    borderLeft = left;
    borderBottom = bottom;
    borderRight = right;
    borderTop = top;
}

// Takes over everything, the name included. Each side of the frame is then judged by itself: a
// picture of 40 by 30 whose frame is 0 by 64 ends with a frame of 40 by 64.
void UISpriteData::CopyFrom(const UISpriteData& source) {
    *this = source;
    if (originWidth < 1) originWidth = width;
    if (originHeight < 1) originHeight = height;
}

// Rectangle, padding and name stay as they were.
void UISpriteData::CopyBorderFrom(const UISpriteData& source) {
    SetBorder(source.borderLeft, source.borderBottom, source.borderRight, source.borderTop);
}

// `hasBorder` and `hasPadding` are worked out from the sides, so they have no setter.
void UISpriteData::describe(engine::Describe<UISpriteData>& c) {
    c.setting<&UISpriteData::name>("name")
        .setting<&UISpriteData::x>("x")
        .setting<&UISpriteData::y>("y")
        .setting<&UISpriteData::width>("width")
        .setting<&UISpriteData::height>("height")
        .setting<&UISpriteData::offsetX>("offsetX")
        .setting<&UISpriteData::offsetY>("offsetY")
        .setting<&UISpriteData::originWidth>("originWidth")
        .setting<&UISpriteData::originHeight>("originHeight")
        .setting<&UISpriteData::borderLeft>("borderLeft")
        .setting<&UISpriteData::borderRight>("borderRight")
        .setting<&UISpriteData::borderTop>("borderTop")
        .setting<&UISpriteData::borderBottom>("borderBottom")
        .setting<&UISpriteData::paddingLeft>("paddingLeft")
        .setting<&UISpriteData::paddingRight>("paddingRight")
        .setting<&UISpriteData::paddingTop>("paddingTop")
        .setting<&UISpriteData::paddingBottom>("paddingBottom")
        .constructor<>()
        .property<&UISpriteData::hasBorder>("hasBorder")
        .property<&UISpriteData::hasPadding>("hasPadding")
        .function<&UISpriteData::SetRect>("SetRect", "x, y, width, height")
        .function<&UISpriteData::SetPadding>("SetPadding", "left, bottom, right, top")
        .function<&UISpriteData::SetBorder>("SetBorder", "left, bottom, right, top")
        .function<&UISpriteData::CopyFrom>("CopyFrom", "source")
        .function<&UISpriteData::CopyBorderFrom>("CopyBorderFrom", "source");
}

}  // namespace client
