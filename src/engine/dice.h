// `Dice`: random numbers, the same on every machine for the same seed. All its state is one number,
// so it is cheap to keep, copy and seed.
//
//     Dice dice(seed);
//     spark.position = middle + dice.in_sphere() * radius;
//     spark.size = dice.between(0.1f, 0.3f);
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

#include "engine/math.h"

namespace engine {

class Dice {
public:
    explicit Dice(std::uint64_t seed = 0) : state_(seed) {}

    std::uint64_t bits() {
        std::uint64_t mixed = state_ += 0x9e3779b97f4a7c15;
        mixed = (mixed ^ mixed >> 30) * 0xbf58476d1ce4e5b9;
        mixed = (mixed ^ mixed >> 27) * 0x94d049bb133111eb;
        return mixed ^ mixed >> 31;
    }

    float share() { return float(bits() >> 40) * 0x1p-24f; }  // 0 or more, below 1
    float between(float from, float to) { return from + (to - from) * share(); }
    // A whole number between two, both included, in either order.
    int between(int one, int other) {
        const std::int64_t least = std::min(one, other), most = std::max(one, other);
        return int(least + std::int64_t(share() * double(most - least + 1)));
    }

    Vector2 on_circle() {
        const float angle = share() * 2 * std::numbers::pi_v<float>;
        return {std::cos(angle), std::sin(angle)};
    }
    Vector3 on_sphere() {
        const float z = share() * 2 - 1;
        return {on_circle() * std::sqrt(1 - z * z), z};
    }
    Vector3 in_sphere() {
        const Vector3 outward = on_sphere();
        return outward * std::cbrt(share());
    }

private:
    std::uint64_t state_;
};

}  // namespace engine
