/*
 * Stores a Value, which may hold one of several types, as JSON. Writing goes by the type held,
 * reading by the shape of the JSON, since no type is noted except the class of a referenced
 * object.
 */
#include "engine/content/stored_value.h"

#include <nlohmann/json.hpp>

#include "engine/object/class_info.h"
#include "engine/scene/scene_object.h"

namespace engine {

void write_value(Json& out, const Value& value, const References& refs) {
    value.visit([&]<typename T>(const T& held) {
        if constexpr (std::is_same_v<T, std::monostate>) {
            out = nullptr;
        } else if constexpr (!std::is_same_v<T, AnyRef>) {
            write_value(out, held, refs);
        } else if (const Object* object = held.object()) {
            // The class is kept beside the reference because a Value, unlike a described field,
            // can't say which class it wants when it is read again.
            out = {{"class", object->class_info().name()}};
            refs.write(out["object"], held);
        } else {
            out = nullptr;
        }
    });
}

void read_value(const Json& in, Value& value, const References& refs) {
    const auto read = [&]<typename T>(T held) {
        read_value(in, held, refs);
        value = held;
    };
    // Emptied first, so `null` and a reference whose class is unknown both leave an empty value.
    value = {};
    if (in.is_boolean()) {
        read(false);
    } else if (in.is_string()) {
        value = in.get<std::string>();
    } else if (in.is_number()) {
        // Whole numbers come back as double too.
        read(0.0);
    } else if (in.is_array() && in.size() == 2) {
        read(Vector2(0));
    } else if (in.is_array() && in.size() == 3) {
        read(Vector3(0));
    } else if (in.is_array()) {
        // Arrays of any length but 2 and 3 are tried as a colour.
        read(Color());
    } else if (in.contains("object") && in.contains("class") && in["class"].is_string()) {
        const ClassInfo* wanted = Classes::find(in["class"].get<std::string>());
        if (wanted) value = refs.read(in["object"], *wanted);
    } else if (in.contains("object")) {
        // A reference without a class, where "component" decides what is wanted.
        value = refs.read(
            in, in.contains("component") ? class_of<Component>() : class_of<SceneObject>());
    } else if (!in.is_null()) {
        throw ContentError("expected an argument");
    }
}

void each_ref(Value& value, const RefVisitor& visitor) {
    value.visit([&]<typename T>(const T& held) {
        if constexpr (std::is_same_v<T, AnyRef>) {
            if (!held.object()) return;
            // `visit` shows the content as const, so the visitor gets a copy, which is then stored
            // back with whatever it changed.
            AnyRef ref = held;
            visitor(ref, held.object()->class_info());
            value = ref;
        }
    });
}

}  // namespace engine
