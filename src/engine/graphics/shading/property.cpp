/*
 * Gives properties their numbers from one table for the whole process, whose first entries are the
 * engine's own names.
 */
#include "engine/graphics/shading/property.h"

#include <unordered_map>

#include "engine/graphics/shading/name_table.h"

namespace engine {
namespace {

// Numbers follow insertion, so this order must match the constants in property.h: _Time is tenth
// here and kTime is 9.
NameTable& names() {
    static auto* const table = [] {
        auto* made = new NameTable;
        for (const char* name :
             {"_MainTex", "_Color", "_ObjectToWorld", "_View", "_Projection", "_ViewProjection",
              "_CameraPosition", "_ClipPlanes", "_ScreenSize", "_Time", "_SceneDepth"}) {
            made->number(name);
        }
        return made;
    }();
    return *table;
}

}  // namespace

Property::Property(std::string_view name) : number_(names().number(name)) {}

const std::string& Property::name() const { return names().name(number_); }

int Property::count() { return names().size(); }

// Joins the name with _ST once for each texture; later calls go from number to number.
Property property::placement_of(Property texture) {
    static auto* const known = new std::unordered_map<int, int>;
    const auto [place, added] = known->try_emplace(texture.number(), 0);
    if (added) place->second = Property(texture.name() + "_ST").number();
    return place->second;
}

}  // namespace engine
