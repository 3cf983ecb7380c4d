// `Wide`: four numbers in one register of the processor, for the few loops that run over thousands
// of things in a frame. Compilers mostly work out the usual vectors number by number. The results
// are the same.
//
//     const Wide moved = wide(place) + wide(way) * seconds;
#pragma once

#include <bit>

#include "engine/math.h"

namespace engine {

using Wide = float __attribute__((vector_size(16)));

inline Wide wide(const Vector3& v) { return Wide{v.x, v.y, v.z, 0}; }
inline Wide wide(const Vector4& v) { return std::bit_cast<Wide>(v); }
inline float sum_of(Wide v) { return (v[0] + v[1]) + (v[2] + v[3]); }
inline Vector4 narrow(Wide v) { return std::bit_cast<Vector4>(v); }

}  // namespace engine
