// `CellRow`: where the cells of a list lie: one behind the other, without gaps, along one axis.
//
//     row.resize(10000, {300, 80});
//     const CellRange seen = row.range([&](CellSpan cell) { return cell.to > top; },
//                                      [&](CellSpan cell) { return cell.from >= bottom; });
//
// Distances count forward from the first cell's leading edge: rightward, or downward. They are
// exact, whatever the list's length. A change costs nothing at once: the cells behind it get their
// places when they are next asked for, and cells are found by halving.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <vector>

#include "engine/math.h"

namespace client {

// The way that a list grows, so that each rule is written once for rows and columns.
struct ListAxis {
    bool vertical = true;

    double along(glm::dvec2 point) const { return vertical ? -point.y : point.x; }
    double across(glm::dvec2 point) const { return vertical ? point.x : point.y; }
    glm::dvec2 point(double along, double across = 0) const {
        return vertical ? glm::dvec2(across, 0 - along) : glm::dvec2(along, across);
    }
    double length(glm::dvec2 size) const { return vertical ? size.y : size.x; }
    double breadth(glm::dvec2 size) const { return vertical ? size.x : size.y; }
};

// To a 256th of a unit. Such distances add up without rounding, so edges can be compared.
inline double on_list_grid(double distance) { return std::nearbyint(distance * 256) / 256; }

struct CellSpan {
    double from = 0, to = 0;

    double middle() const { return (from + to) / 2; }
    double length() const { return to - from; }
};

struct CellRange {
    int first = 0, end = 0;

    bool holds(int index) const { return index >= first && index < end; }
};

class CellRow {
public:
    static constexpr int kMostCells = 2'000'000;
    static constexpr float kLargestCell = 1'000'000;  // sizes are kept from 0 to this

    ListAxis axis() const { return axis_; }
    void set_axis(ListAxis axis);

    int count() const { return int(sizes_.size()); }
    bool has(int index) const { return index >= 0 && index < count(); }
    double length() const { return length_; }
    engine::Vector2 size(int index) const { return sizes_[std::size_t(index)]; }
    CellSpan span(int index) const;
    double last_start() const;  // of the last cell; 0 without one

    void resize(int count, engine::Vector2 sizeOfNew);
    void erase(int index);
    // Side 0 is the width, 1 the height. False when there is no such cell, or it has that size.
    bool set_side(int index, int side, float size);
    std::uint32_t revision() const { return revision_; }  // rises with each change

    // The first cell that passes, or `count`. All cells behind it have to pass too.
    template <typename Test>
    int first_where(Test passes) const;
    template <typename Reached, typename Passed>
    CellRange range(Reached reached, Passed passed) const {
        const int first = first_where(reached);
        return {first, std::max(first, first_where(passed))};
    }

private:
    int placed() const { return int(ends_.size()); }
    void place_up_to(int count) const;
    void changed_from(int index);

    ListAxis axis_;
    std::vector<engine::Vector2> sizes_;
    mutable std::vector<double> ends_;  // of the first cells, as far as they are known
    double length_ = 0;
    std::uint32_t revision_ = 0;
};

template <typename Test>
int CellRow::first_where(Test passes) const {
    while (placed() < count() && (ends_.empty() || !passes(span(placed() - 1)))) {
        place_up_to(std::min(count(), 2 * placed() + 64));
    }
    int low = 0, high = placed();
    while (low < high) {
        const int middle = (low + high) / 2;
        if (passes(span(middle))) {
            high = middle;
        } else {
            low = middle + 1;
        }
    }
    return low;
}

inline CellSpan CellRow::span(int index) const {
    if (index >= placed()) place_up_to(index + 1);
    return {index > 0 ? ends_[std::size_t(index - 1)] : 0, ends_[std::size_t(index)]};
}

}  // namespace client
