#include "ui/toolkit/sprites/ui_sprite_data.h"

#include "engine/object/describe.h"

namespace client {
namespace {

template <auto Field>
void field(engine::Describe<UISpriteData>& c, std::string_view name) {
    c.stored<Field>(name).template property<Field>(name);
}

}  // namespace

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
    field<&UISpriteData::name>(c, "name");
    field<&UISpriteData::x>(c, "x");
    field<&UISpriteData::y>(c, "y");
    field<&UISpriteData::width>(c, "width");
    field<&UISpriteData::height>(c, "height");
    field<&UISpriteData::offsetX>(c, "offsetX");
    field<&UISpriteData::offsetY>(c, "offsetY");
    field<&UISpriteData::originWidth>(c, "originWidth");
    field<&UISpriteData::originHeight>(c, "originHeight");
    field<&UISpriteData::borderLeft>(c, "borderLeft");
    field<&UISpriteData::borderRight>(c, "borderRight");
    field<&UISpriteData::borderTop>(c, "borderTop");
    field<&UISpriteData::borderBottom>(c, "borderBottom");
    field<&UISpriteData::paddingLeft>(c, "paddingLeft");
    field<&UISpriteData::paddingRight>(c, "paddingRight");
    field<&UISpriteData::paddingTop>(c, "paddingTop");
    field<&UISpriteData::paddingBottom>(c, "paddingBottom");
    c.constructor<>()
        .property<&UISpriteData::hasBorder>("hasBorder")
        .property<&UISpriteData::hasPadding>("hasPadding")
        .function<&UISpriteData::SetRect>("SetRect")
        .function<&UISpriteData::SetPadding>("SetPadding")
        .function<&UISpriteData::SetBorder>("SetBorder")
        .function<&UISpriteData::CopyFrom>("CopyFrom")
        .function<&UISpriteData::CopyBorderFrom>("CopyBorderFrom");
}

}  // namespace client
