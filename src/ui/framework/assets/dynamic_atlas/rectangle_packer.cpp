/*
 * Packs rectangles into a bin and builds one texture out of many. The packer keeps a list of free
 * rectangles, which may overlap; placing a node splits those it touches and prunes the ones that
 * lie within others. PackTextures tries a size with a new packer and doubles a side until the
 * textures fit or the limit is reached.
 */
#include "ui/framework/assets/dynamic_atlas/rectangle_packer.h"

#include <algorithm>
#include <climits>
#include <utility>

#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"

namespace client {
namespace {

using engine::Rect;
using engine::Texture2D;

float right(const Rect& rect) { return rect.x + rect.width; }
float top(const Rect& rect) { return rect.y + rect.height; }

// The lowest score wins, compared by its first number and then by its second; on a tie the earlier
// place stays. If nothing fits, the result has no size and both scores are INT_MAX.
template <typename Score>
Rect best_place(const std::vector<Rect>& places, int width, int height, int& first, int& second,
                Score score) {
    Rect best{0, 0, 0, 0};
    first = second = INT_MAX;
    for (const Rect& place : places) {
        if (float(width) > place.width || float(height) > place.height) continue;
        if (const std::pair<int, int> own = score(place); own < std::pair(first, second)) {
            std::tie(first, second) = own;
            best = {place.x, place.y, float(width), float(height)};
        }
    }
    return best;
}

// The cells of the first textures, up to one that doesn't fit.
std::vector<Rect> cells_for(std::span<Texture2D* const> textures, int width, int height,
                            int padding) {
    RectanglePacker packer(width, height);
    for (const Texture2D* texture : textures) {
        // Padding goes on both sides: a texture 100 wide with a padding of 2 takes 104. Stopping
        // at the first failure keeps cell i in step with texture i.
        const Rect cell = packer.Insert(float(texture->width() + 2 * padding),
                                        float(texture->height() + 2 * padding));
        if (cell.height == 0) break;
    }
    return std::move(packer.usedRectangles);
}

}  // namespace

void RectanglePacker::Init(int width, int height) {
    binWidth = width;
    binHeight = height;
    usedRectangles.clear();
    freeRectangles = {Rect{0, 0, float(width), float(height)}};
}

Rect RectanglePacker::Insert(float width, float height) {
    int top = 0, left = 0;
    const Rect place = FindPositionForNewNodeBottomLeft(int(width), int(height), top, left);
    // A height of 0 is the sign for no room; nothing is recorded then.
    if (place.height != 0) PlaceRect(place);
    return place;
}

Rect RectanglePacker::FindPositionForNewNodeBottomLeft(int width, int height, int& bestY,
                                                       int& bestX) const {
    return best_place(freeRectangles, width, height, bestY, bestX, [=](const Rect& place) {
        // Scores the top edge, then the left one. For a height of 20, a place at y 0 scores 20 and
        // beats one at y 30, which scores 50.
        return std::pair(int(place.y) + height, int(place.x));
    });
}

Rect RectanglePacker::FindPositionForNewNodeBestAreaFit(int width, int height, int& bestAreaFit,
                                                        int& bestShortSideFit) const {
    return best_place(freeRectangles, width, height, bestAreaFit, bestShortSideFit,
                      [=](const Rect& place) {
                          const int w = int(place.width), h = int(place.height);
                          // Area left over, then the smaller gap: 30x20 in a place of 40x50 scores
                          // 1400 and 10.
                          return std::pair(w * h - width * height, std::min(w - width, h - height));
                      });
}

Rect RectanglePacker::ScoreRect(int width, int height, int, int& score1, int& score2) const {
    return FindPositionForNewNodeBestAreaFit(width, height, score1, score2);
}

void RectanglePacker::PlaceRect(Rect node) {
    // What the splits append is clear of the node already.
    for (std::size_t i = 0, count = freeRectangles.size(); i < count;) {
        // On a split the pieces go to the end and the old rectangle is erased, so i already points
        // at the next one and only count shrinks.
        if (SplitFreeNode(freeRectangles[i], node)) {
            freeRectangles.erase(freeRectangles.begin() + std::ptrdiff_t(i));
            --count;
        } else {
            ++i;
        }
    }
    PruneFreeList();
    usedRectangles.push_back(node);
}

bool RectanglePacker::SplitFreeNode(Rect freeNode, const Rect& usedNode) {
    const Rect &f = freeNode, &u = usedNode;
    // Rectangles that merely share an edge don't overlap and stay whole.
    if (u.x >= right(f) || right(u) <= f.x || u.y >= top(f) || top(u) <= f.y) return false;
    // Each piece is as large as it can be, so they overlap. A 30x20 node in the corner of a free
    // 100x100 leaves 100x80 above it and 70x100 to its right; the two empty pieces are dropped.
    // freeNode is a copy because push_back may move the list.
    for (const Rect& rest :
         {Rect{f.x, f.y, f.width, u.y - f.y}, Rect{f.x, top(u), f.width, top(f) - top(u)},
          Rect{f.x, f.y, u.x - f.x, f.height},
          Rect{right(u), f.y, right(f) - right(u), f.height}}) {
        if (rest.width > 0 && rest.height > 0) freeRectangles.push_back(rest);
    }
    return true;
}

void RectanglePacker::PruneFreeList() {
    std::vector<Rect>& all = freeRectangles;
    for (auto one = all.begin(); one != all.end();) {
        const auto holds_it = [&](const Rect& other) { return IsContainedIn(*one, other); };
        // Compared with all but itself. Of two equal rectangles the first is erased, and the
        // second then stays.
        const bool needless =
            std::any_of(all.begin(), one, holds_it) || std::any_of(one + 1, all.end(), holds_it);
        one = needless ? all.erase(one) : one + 1;
    }
}

bool RectanglePacker::IsContainedIn(const Rect& a, const Rect& b) {
    return a.x >= b.x && a.y >= b.y && right(a) <= right(b) && top(a) <= top(b);
}

int RectanglePacker::CommonIntervalLength(int i1start, int i1end, int i2start, int i2end) {
    if (i1end < i2start || i2end < i1start) return 0;
    return std::min(i1end, i2end) - std::max(i1start, i2start);
}

void RectanglePacker::PackTextures(Texture2D*& texture, std::span<Texture2D* const> textures,
                                   int& width, int& height, int padding, int maxSize,
                                   std::vector<Rect>& rectList) {
    if (width > maxSize && height > maxSize) return;
    while ((rectList = cells_for(textures, width, height, padding)).size() < textures.size()) {
        // Grows the caller's shorter side, or the width if they are equal: 256x256 becomes
        // 512x256, then 512x512. With a maxSize of 1024, a side of 1024 isn't doubled again. After
        // a break rectList has only the leading textures that fitted, so the caller must compare
        // the counts.
        int& side = width <= height ? width : height;
        if (side <= 0 || side > maxSize / 2) break;
        side *= 2;
    }
    if (rectList.empty()) return;

    texture = engine::make<Texture2D>(width, height, engine::TextureFormat::kArgb32);
    // Zeroes the whole texture, so the padding and unused space are blank.
    texture->load_raw(std::vector<std::uint8_t>(texture->raw().size()));
    for (std::size_t i = 0; i < rectList.size(); ++i) {
        const int x = int(rectList[i].x) + padding, y = int(rectList[i].y) + padding;
        const int w = textures[i]->width(), h = textures[i]->height();
        texture->set_pixels(x, y, w, h, textures[i]->pixels(0, 0, w, h));
        // The cell becomes texture coordinates without its padding. With a padding of 2, a 100
        // wide image in the first cell of a 256 wide texture gets x 2/256 and width 100/256.
        rectList[i] = {float(x) / float(width), float(y) / float(height), float(w) / float(width),
                       float(h) / float(height)};
    }
    texture->apply();
}

}  // namespace client
