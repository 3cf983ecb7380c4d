// How one type of stored field is written to content, read from it and searched for references.
//
// `field_type<T>()` knows flags, numbers, texts, enumerations, the types of `math.h`, references
// (`Ref<T>`), lists and optional values of all these, and described records (a class with a
// `describe` of its own, kept by value). A further type joins by overloading `write_value`,
// `read_value` and, if it holds references, `each_ref`, in its own namespace.
//
// In content a reference is whatever the `References` at hand makes of it: a place in the same
// tree, an asset of the same bundle or of another one.
#pragma once

#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <optional>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/math.h"
#include "engine/object/object.h"

namespace engine {

using Json = nlohmann::ordered_json;

// Thrown when stored content doesn't fit the field that reads it.
struct ContentError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Turns references into content and back.
class References {
public:
    virtual ~References() = default;
    virtual void write(Json& out, const AnyRef& ref) const = 0;
    // None when there is nothing of that class to be found.
    virtual AnyRef read(const Json& in, const ClassInfo& wanted) const = 0;
};

// Called with every reference that a value holds; may replace it.
using RefVisitor = std::function<void(AnyRef& ref, const ClassInfo& wanted)>;

void write_value(Json& out, bool value, const References&);
void write_value(Json& out, double value, const References&);
void write_value(Json& out, float value, const References&);
void write_value(Json& out, std::int64_t value, const References&);
void write_value(Json& out, const std::string& value, const References&);
void write_value(Json& out, const Vector2& value, const References&);
void write_value(Json& out, const Vector3& value, const References&);
void write_value(Json& out, const Vector4& value, const References&);
void write_value(Json& out, const Quaternion& value, const References&);
void write_value(Json& out, const Matrix4x4& value, const References&);
void write_value(Json& out, const Color& value, const References&);
void write_value(Json& out, const Color32& value, const References&);
void write_value(Json& out, const Rect& value, const References&);
void write_value(Json& out, const Bounds& value, const References&);

void read_value(const Json& in, bool& value, const References&);
void read_value(const Json& in, double& value, const References&);
void read_value(const Json& in, float& value, const References&);
void read_value(const Json& in, std::int64_t& value, const References&);
void read_value(const Json& in, std::string& value, const References&);
void read_value(const Json& in, Vector2& value, const References&);
void read_value(const Json& in, Vector3& value, const References&);
void read_value(const Json& in, Vector4& value, const References&);
void read_value(const Json& in, Quaternion& value, const References&);
void read_value(const Json& in, Matrix4x4& value, const References&);
void read_value(const Json& in, Color& value, const References&);
void read_value(const Json& in, Color32& value, const References&);
void read_value(const Json& in, Rect& value, const References&);
void read_value(const Json& in, Bounds& value, const References&);

// Described records: an object with a member for each stored field, by name.
void write_record(Json& out, const void* record, const ClassInfo&, const References&);
void read_record(const Json& in, void* record, const ClassInfo&, const References&);
void each_record_ref(void* record, const ClassInfo&, const RefVisitor&);

namespace detail {

Json& appended(Json& list);
void make_list(Json& out);
void make_null(Json& out);
bool is_null(const Json& in);
std::size_t list_size(const Json& in);  // throws ContentError when it is no list
const Json& element(const Json& list, std::size_t index);

template <typename T>
struct ListItem : std::false_type {};
template <typename T>
struct ListItem<std::vector<T>> : std::true_type {
    using type = T;
};
template <typename T>
struct Optional : std::false_type {};
template <typename T>
struct Optional<std::optional<T>> : std::true_type {};
template <typename T>
struct RefTarget : std::false_type {};
template <typename T>
struct RefTarget<Ref<T>> : std::true_type {
    using type = T;
};
template <typename T>
concept Record = requires {
    &T::describe;
};

template <typename T>
void write(Json& out, const T& value, const References& refs) {
    if constexpr (RefTarget<T>::value) {
        refs.write(out, value);
    } else if constexpr (ListItem<T>::value) {
        make_list(out);
        for (const auto& item : value) {
            write<typename ListItem<T>::type>(appended(out), item, refs);
        }
    } else if constexpr (Optional<T>::value) {
        if (value) {
            write(out, *value, refs);
        } else {
            make_null(out);
        }
    } else if constexpr (Record<T>) {
        write_record(out, &value, class_of<T>(), refs);
    } else if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>) {
        write_value(out, value, refs);
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        write_value(out, static_cast<std::int64_t>(value), refs);
    } else {
        write_value(out, value, refs);
    }
}

template <typename T>
void read(const Json& in, T& value, const References& refs) {
    if constexpr (RefTarget<T>::value) {
        static_cast<AnyRef&>(value) = refs.read(in, class_of<typename RefTarget<T>::type>());
    } else if constexpr (ListItem<T>::value) {
        value.clear();
        const std::size_t size = list_size(in);
        value.reserve(size);
        for (std::size_t i = 0; i < size; ++i) {
            typename ListItem<T>::type item{};
            read(element(in, i), item, refs);
            value.push_back(std::move(item));
        }
    } else if constexpr (Optional<T>::value) {
        value.reset();
        if (!is_null(in)) read(in, value.emplace(), refs);
    } else if constexpr (Record<T>) {
        read_record(in, &value, class_of<T>(), refs);
    } else if constexpr (std::is_same_v<T, bool> || std::is_floating_point_v<T>) {
        read_value(in, value, refs);
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        std::int64_t number = 0;
        read_value(in, number, refs);
        value = static_cast<T>(number);
    } else {
        read_value(in, value, refs);
    }
}

template <typename T>
void visit(T& value, const RefVisitor& visitor) {
    if constexpr (RefTarget<T>::value) {
        visitor(value, class_of<typename RefTarget<T>::type>());
    } else if constexpr (ListItem<T>::value) {
        if constexpr (!std::is_same_v<typename ListItem<T>::type, bool>) {
            for (auto& item : value) visit(item, visitor);
        }
    } else if constexpr (Optional<T>::value) {
        if (value) visit(*value, visitor);
    } else if constexpr (Record<T>) {
        each_record_ref(&value, class_of<T>(), visitor);
    } else if constexpr (requires { each_ref(value, visitor); }) {
        each_ref(value, visitor);
    }
}

template <typename T>
constexpr auto record_class() -> const ClassInfo& (*)() {
    if constexpr (Record<T>) {
        return &class_of<T>;
    } else {
        return nullptr;
    }
}

// Whether a value of this type can hold references.
template <typename T>
constexpr bool holds_refs() {
    if constexpr (RefTarget<T>::value || Record<T>) {
        return true;
    } else if constexpr (ListItem<T>::value) {
        return holds_refs<typename ListItem<T>::type>();
    } else if constexpr (Optional<T>::value) {
        return holds_refs<typename T::value_type>();
    } else {
        return requires(T & value, const RefVisitor& visitor) { each_ref(value, visitor); };
    }
}

}  // namespace detail

struct FieldType {
    void (*write)(Json& out, const void* value, const References& refs);
    void (*read)(const Json& in, void* value, const References& refs);
    void (*copy)(void* to, const void* from);
    void (*each_ref)(void* value, const RefVisitor& visitor);
    bool holds_refs;

    // What spares copies of whole objects a call for each value (`field_copy.h`).
    std::size_t plain_size;        // so many bytes are all of it; 0 when they aren't
    bool is_ref;                   // a reference and nothing else
    const ClassInfo& (*record)();  // of a described record; else null
};

template <typename T>
const FieldType& field_type() {
    static constexpr FieldType type{
        [](Json& out, const void* value, const References& refs) {
            detail::write(out, *static_cast<const T*>(value), refs);
        },
        [](const Json& in, void* value, const References& refs) {
            detail::read(in, *static_cast<T*>(value), refs);
        },
        [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); },
        [](void* value, const RefVisitor& visitor) {
            detail::visit(*static_cast<T*>(value), visitor);
        },
        detail::holds_refs<T>(),
        std::is_trivially_copyable_v<T> ? sizeof(T) : 0,
        detail::RefTarget<T>::value,
        detail::record_class<T>()};
    return type;
}

}  // namespace engine
