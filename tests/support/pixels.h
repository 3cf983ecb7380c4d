// How far colours and pictures are apart, for tests that draw one thing in two ways.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <span>

#include "engine/math.h"

namespace engine {

// In the channel that differs most; alpha doesn't count.
inline int difference(Color32 a, Color32 b) {
    return std::max({std::abs(a.r - b.r), std::abs(a.g - b.g), std::abs(a.b - b.b)});
}

// How many pixels are further apart than that.
inline int differing(std::span<const Color32> a, std::span<const Color32> b, int by = 0) {
    EXPECT_EQ(a.size(), b.size());
    int count = 0;
    for (std::size_t i = 0; i < std::min(a.size(), b.size()); ++i) {
        count += difference(a[i], b[i]) > by;
    }
    return count;
}

}  // namespace engine
