// `UISpriteData`: one sprite of an atlas. Every number counts pixels of the atlas's texture at its
// full size, and the rectangle is measured from the texture's top left corner.
#pragma once

#include <string>

namespace engine {
template <typename T>
class Describe;
}

namespace client {

class UISpriteData {
public:
    std::string name = "Sprite";
    int x = 0, y = 0, width = 0, height = 0;

    // The frame that the picture was cut from, and where in it. Only scripts read these.
    int offsetX = 0, offsetY = 0;
    int originWidth = 0, originHeight = 0;

    // Inside the rectangle: what a sliced sprite doesn't stretch.
    int borderLeft = 0, borderRight = 0, borderTop = 0, borderBottom = 0;
    // Around the rectangle: clear room that the sprite still takes.
    int paddingLeft = 0, paddingRight = 0, paddingTop = 0, paddingBottom = 0;

    bool hasBorder() const { return (borderLeft | borderRight | borderTop | borderBottom) != 0; }
    bool hasPadding() const {
        return (paddingLeft | paddingRight | paddingTop | paddingBottom) != 0;
    }

    void SetRect(int x, int y, int width, int height);
    void SetPadding(int left, int bottom, int right, int top);
    void SetBorder(int left, int bottom, int right, int top);

    // A frame without a size gets that of the picture.
    void CopyFrom(const UISpriteData& source);
    void CopyBorderFrom(const UISpriteData& source);

    static void describe(engine::Describe<UISpriteData>& c);
};

}  // namespace client
