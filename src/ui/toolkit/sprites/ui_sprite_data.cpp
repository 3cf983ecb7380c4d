#include "ui/toolkit/sprites/ui_sprite_data.h"

#include "ui/toolkit/setting.h"

namespace client {

void UISpriteData::SetRect(int x, int y, int width, int height) {
    this->x = x;
    this->y = y;
    this->width = width;
    this->height = height;
}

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

void UISpriteData::CopyFrom(const UISpriteData& source) {
    *this = source;
    if (originWidth < 1) originWidth = width;
    if (originHeight < 1) originHeight = height;
}

void UISpriteData::CopyBorderFrom(const UISpriteData& source) {
    SetBorder(source.borderLeft, source.borderBottom, source.borderRight, source.borderTop);
}

void UISpriteData::describe(engine::Describe<UISpriteData>& c) {
    setting<&UISpriteData::name>(c, "name");
    setting<&UISpriteData::x>(c, "x");
    setting<&UISpriteData::y>(c, "y");
    setting<&UISpriteData::width>(c, "width");
    setting<&UISpriteData::height>(c, "height");
    setting<&UISpriteData::offsetX>(c, "offsetX");
    setting<&UISpriteData::offsetY>(c, "offsetY");
    setting<&UISpriteData::originWidth>(c, "originWidth");
    setting<&UISpriteData::originHeight>(c, "originHeight");
    setting<&UISpriteData::borderLeft>(c, "borderLeft");
    setting<&UISpriteData::borderRight>(c, "borderRight");
    setting<&UISpriteData::borderTop>(c, "borderTop");
    setting<&UISpriteData::borderBottom>(c, "borderBottom");
    setting<&UISpriteData::paddingLeft>(c, "paddingLeft");
    setting<&UISpriteData::paddingRight>(c, "paddingRight");
    setting<&UISpriteData::paddingTop>(c, "paddingTop");
    setting<&UISpriteData::paddingBottom>(c, "paddingBottom");
    c.constructor<>()
        .property<&UISpriteData::hasBorder>("hasBorder")
        .property<&UISpriteData::hasPadding>("hasPadding")
        .function<&UISpriteData::SetRect>("SetRect", "x, y, width, height")
        .function<&UISpriteData::SetPadding>("SetPadding", "left, bottom, right, top")
        .function<&UISpriteData::SetBorder>("SetBorder", "left, bottom, right, top")
        .function<&UISpriteData::CopyFrom>("CopyFrom", "source")
        .function<&UISpriteData::CopyBorderFrom>("CopyBorderFrom", "source");
}

}  // namespace client
