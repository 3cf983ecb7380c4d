// `Layers`: the names of the 32 layers that scene objects stand on.
//
// The game names them once, before its first scene; "Default" (0) and "UI" (5) have theirs from the
// beginning. Cameras and ray queries choose layers by a mask with one bit for each.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>

namespace engine {

template <typename T>
class Describe;

class Layers {
public:
    static constexpr int kCount = 32;

    static int find(std::string_view name);     // -1 when no layer has that name
    static const std::string& name(int layer);  // empty for one without a name
    static void set_name(int layer, std::string_view name);

    // Names them from a JSON list, the first being layer 0; an empty text leaves a layer as it is.
    // A list that is damaged or too long, or gives two layers one name, is logged and names none.
    static void read(std::string_view list);

    // The mask of one layer; empty for a number that is none, such as -1.
    static std::uint32_t bit(int layer) { return layer >= 0 && layer < kCount ? 1u << layer : 0; }

    // Unknown names are left out.
    static std::uint32_t mask(std::initializer_list<std::string_view> names);

    static void describe(Describe<Layers>& c);
};

}  // namespace engine
