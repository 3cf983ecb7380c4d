// `Shelves`: finds places for small rectangles of a few heights, such as glyphs, in a large one.
// Each keeps `gap` pixels from the others and from the edges. The area may grow; nothing moves.
#pragma once

#include <optional>
#include <vector>

namespace engine {

class Shelves {
public:
    struct Place {
        int x, y;
    };

    Shelves(int width, int height, int gap) : width_(width), height_(height), gap_(gap) {}

    int width() const { return width_; }
    int height() const { return height_; }

    // Doubles the shorter side.
    void grow() { (width_ <= height_ ? width_ : height_) *= 2; }
    void clear() { shelves_.clear(); }

    // None when there is no room.
    std::optional<Place> take(int width, int height);

private:
    struct Shelf {
        int y, height, end;
    };
    int width_, height_, gap_;
    std::vector<Shelf> shelves_;
};

}  // namespace engine
