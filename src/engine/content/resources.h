// `Resources`: the few assets that come with the game and are asked for by their name alone. They
// lie in the bundle "resources.kessab" of the packaged folder, which opens on first use.
//
//     const TextAsset* table = Resources::load<TextAsset>("Localization");
//
// A folder may stand before the name. Null when there is no such asset, or no such bundle; neither
// is an error.
#pragma once

#include <string_view>

#include "engine/object/object.h"

namespace engine {

template <typename T>
class Describe;

class Resources {
public:
    static Object* load(std::string_view name, const ClassInfo* type = nullptr);
    template <typename T>
    static T* load(std::string_view name) {
        return static_cast<T*>(load(name, &class_of<T>()));
    }

    static void describe(Describe<Resources>& c);
};

}  // namespace engine
