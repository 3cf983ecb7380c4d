// `RectanglePacker`: places rectangles into one bin, without overlap and without turning them.
//
//     RectanglePacker packer(128, 64);
//     const Rect place = packer.Insert(42, 42);        // of height 0 when it doesn't fit
//
// The free room is kept as all the largest free rectangles, which may overlap. Rectangles hold
// whole texels, and y grows upward. Of two places that are equally good, the earlier one wins.
#pragma once

#include <span>
#include <vector>

#include "engine/math.h"

namespace engine {
class Texture2D;
}

namespace client {

class RectanglePacker {
public:
    using Rect = engine::Rect;

    RectanglePacker(int width, int height) { Init(width, height); }
    void Init(int width, int height);  // an empty bin

    int binWidth = 0, binHeight = 0;
    std::vector<Rect> usedRectangles, freeRectangles;

    // By the bottom-left rule.
    Rect Insert(float width, float height);

    // Searches change nothing, and give the zero rectangle when nothing fits. The lower the scores,
    // the better: the top side, then the left one; the area left over, then the shorter side's
    // rest.
    Rect FindPositionForNewNodeBottomLeft(int width, int height, int& bestY, int& bestX) const;
    Rect FindPositionForNewNodeBestAreaFit(int width, int height, int& bestAreaFit,
                                           int& bestShortSideFit) const;
    Rect ScoreRect(int width, int height, int method, int& score1, int& score2) const;  // by area
    void PlaceRect(Rect node);  // takes what a search has found

    static bool IsContainedIn(const Rect& a, const Rect& b);
    static int CommonIntervalLength(int i1start, int i1end, int i2start, int i2end);

    // Copies readable textures into a new one, each with a clear border. Its size begins as given,
    // and doubles by turns until all fit or a side would exceed `maxSize`. `rectList` gets the
    // texture coordinates of those that found room: always the first ones. The new texture is the
    // caller's; none is made when not even the first fits.
    static void PackTextures(engine::Texture2D*& texture,
                             std::span<engine::Texture2D* const> textures, int& width, int& height,
                             int padding, int maxSize, std::vector<Rect>& rectList);

private:
    bool SplitFreeNode(Rect freeNode, const Rect& usedNode);
    void PruneFreeList();
};

}  // namespace client
