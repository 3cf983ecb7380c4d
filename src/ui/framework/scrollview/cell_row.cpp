/*
 * Keeps the total length current within the change itself, by adding or subtracting what changed.
 * `changed_from` merely cuts the cached ends back, and `place_up_to` continues from the last end
 * that is still valid. Sizes go through `usable` before they are stored, which is what keeps sums
 * and comparisons exact.
 */
#include "ui/framework/scrollview/cell_row.h"

#include <cassert>

namespace client {
namespace {

float usable(float size) {
    // NaN fails the test and becomes 0 too. 80.3 is kept as 20557 / 256 = 80.30078125.
    return size > 0 ? float(on_list_grid(std::min(size, CellRow::kLargestCell))) : 0;
}

}  // namespace

void CellRow::set_axis(ListAxis axis) {
    axis_ = axis;
    length_ = 0;
    for (const engine::Vector2 size : sizes_) length_ += axis_.length(size);
    changed_from(0);
}

double CellRow::last_start() const {
    return sizes_.empty() ? 0 : length_ - axis_.length(sizes_.back());
}

void CellRow::resize(int count, engine::Vector2 sizeOfNew) {
    assert(count >= 0 && count <= kMostCells);
    const int before = this->count();
    sizeOfNew = {usable(sizeOfNew.x), usable(sizeOfNew.y)};
    if (count > before) {
        length_ += (count - before) * axis_.length(sizeOfNew);
    } else {
        length_ = count > 0 ? span(count - 1).to : 0;
    }
    sizes_.resize(std::size_t(count), sizeOfNew);
    changed_from(std::min(count, before));
}

void CellRow::erase(int index) {
    assert(has(index));
    length_ -= axis_.length(size(index));
    sizes_.erase(sizes_.begin() + index);
    changed_from(index);
}

bool CellRow::set_side(int index, int side, float size) {
    if (!has(index) || this->size(index)[side] == usable(size)) return false;
    engine::Vector2& cell = sizes_[std::size_t(index)];
    length_ -= axis_.length(cell);
    cell[side] = usable(size);
    length_ += axis_.length(cell);
    changed_from(index);
    return true;
}

void CellRow::place_up_to(int count) const {
    assert(count <= this->count());
    double edge = ends_.empty() ? 0 : ends_.back();
    for (int index = placed(); index < count; ++index) {
        ends_.push_back(edge += axis_.length(size(index)));
    }
}

void CellRow::changed_from(int index) {
    // The end of the changed cell is stale as well: with 10 ends known, a change at 3 keeps those
    // of cells 0 to 2.
    if (index < placed()) ends_.resize(std::size_t(index));
    ++revision_;
}

}  // namespace client
