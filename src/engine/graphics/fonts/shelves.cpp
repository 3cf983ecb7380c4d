#include "engine/graphics/fonts/shelves.h"

#include <algorithm>

namespace engine {

std::optional<Shelves::Place> Shelves::take(int width, int height) {
    if (width + 2 * gap_ > width_) return std::nullopt;
    Shelf* best = nullptr;
    for (Shelf& shelf : shelves_) {
        const bool fits = height <= shelf.height && shelf.end + width + gap_ <= width_;
        if (fits && (!best || shelf.height < best->height)) best = &shelf;
    }
    // A shelf that is much too high serves only when no new one can be had.
    if (!best || best->height > height + height / 2 + 2) {
        const int y = gap_ + (shelves_.empty() ? 0 : shelves_.back().y + shelves_.back().height);
        const int room = height_ - gap_ - y;
        if (height <= room) {
            best = &shelves_.emplace_back(Shelf{y, std::min(height + height / 8, room), gap_});
        }
    }
    if (!best) return std::nullopt;
    const Place place{best->end, best->y};
    best->end += width + gap_;
    return place;
}

}  // namespace engine
