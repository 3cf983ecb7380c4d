// How values travel between C++ and Lua.
//
// `Convert<T>` has three functions: `fits` (would this value do, for choosing an overload), `read`
// (throws `ArgumentError`, which becomes the script's error) and `push`.
//
//     bool, numbers, enumerations     true, 5                    std::string     "text"
//     T*, T&, Ref<T>                  engine objects, weakly     vector<uint8_t> "bytes"
//     described records               by value a copy of its own; as shared_ptr<T> the same one
//     Vector3 and the like            tables of their fields, with the scripts' own metatable
//     Matrix4x4, Rect                 see `boxed.h`
//     std::vector, array, map         tables                     std::optional   nil or it
//     const ClassInfo*                the class's table          Value           any of it
//
// Functions and tables to keep: see `values.h`. None of these runs scripts or raises Lua errors,
// except for want of memory.
#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <lua.hpp>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/lua/object_table.h"
#include "engine/lua/value_type.h"
#include "engine/math.h"
#include "engine/object/class_info.h"
#include "engine/object/object.h"
#include "engine/object/value.h"

namespace engine::lua {

// A value that doesn't fit. `index` is its place among the call's values, 0 when it isn't one.
struct ArgumentError : std::runtime_error {
    ArgumentError(int index, const std::string& what) : std::runtime_error(what), index(index) {}
    int index;
};

// "{expected} expected, got {what is there}"; for what is gone, "got nil: it was destroyed"
[[noreturn]] void fail_type(lua_State* L, int index, std::string_view expected);
[[noreturn]] void fail_type(lua_State* L, int index, const ClassInfo& expected);
// "invalid arguments to method: {method}, pos {position}"
[[noreturn]] void fail_element(lua_State* L, int position);

// What scripts call the type of that value: "number", "UILabel", "Vector3"; "nil" for what is gone.
std::string type_name(lua_State* L, int index);

// The box of an object or record of that class. Nil gives null; anything else throws.
const Box* no_box(lua_State* L, int index, const ClassInfo& wanted);
// The checks go in this order because the class and presence can be asked of a box alone. What
// fails one of them goes to `no_box`, which returns null for nil and throws for the rest, so a box
// returned from here is present and of the wanted class.
inline const Box* read_box(lua_State* L, int index, const ClassInfo& wanted) {
    const Box* box = ObjectTable::at(L, index);
    return box && box->info->is(wanted) && box->present() ? box : no_box(L, index, wanted);
}
bool fits_object(lua_State* L, int index, const ClassInfo& wanted);
void push_object(lua_State* L, Object* object);
void push_record(lua_State* L, std::shared_ptr<void> record, const ClassInfo& info);

template <typename T>
struct Convert;

template <>
struct Convert<bool> {
    // Stricter than `read`, so that an overload taking a bool isn't chosen for a number or for
    // nil.
    static bool fits(lua_State* L, int index) { return lua_isboolean(L, index); }
    // Follows Lua's idea of truth and doesn't throw: nil, false and a missing argument give false,
    // while 0 and "" give true.
    static bool read(lua_State* L, int index) { return lua_toboolean(L, index) != 0; }
    static void push(lua_State* L, bool value) { lua_pushboolean(L, value); }
};

template <typename T>
requires((std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) ||
         std::is_enum_v<T>) struct Convert<T> {
    // Text such as "5" doesn't fit, yet `read` takes it as 5. Overloads are thus chosen by the
    // real type, while a lone function is more lenient.
    static bool fits(lua_State* L, int index) { return lua_type(L, index) == LUA_TNUMBER; }
    static T read(lua_State* L, int index) {
        // Anything but zero must have been a number or numeric text, so one call settles the
        // common case. Zero is ambiguous, because `lua_tonumber` also gives it for what can't be
        // converted.
        if (const lua_Number number = lua_tonumber(L, index)) return number_cast<T>(number);
        // Nil and a missing argument fail here as well; a number has no empty form as text does.
        if (!lua_isnumber(L, index)) fail_type(L, index, "number");
        return static_cast<T>(lua_tonumber(L, index));  // zero, with its sign
    }
    // Enumerations travel as their plain number and come back through the same `read`.
    static void push(lua_State* L, T value) { lua_pushnumber(L, static_cast<lua_Number>(value)); }
};

// Nil gives an empty text. Views last as long as the call.
template <typename T>
requires(std::is_same_v<T, std::string> || std::is_same_v<T, std::string_view>) struct Convert<T> {
    // A number doesn't fit, though `read` would turn it into text.
    static bool fits(lua_State* L, int index) {
        return lua_type(L, index) == LUA_TSTRING || lua_isnil(L, index);
    }
    static T read(lua_State* L, int index) {
        std::size_t length = 0;
        // Converts a number in place: the stack slot holds text afterwards. This is why the map
        // reader works on a copy of its key.
        const char* text = lua_tolstring(L, index, &length);
        if (!text && !lua_isnoneornil(L, index)) fail_type(L, index, "string");
        // The length comes from Lua, so zero bytes inside the text are kept. For nil the pointer
        // is null and the length 0, which gives an empty text.
        return T(text ? text : "", length);
    }
    static void push(lua_State* L, std::string_view value) {
        lua_pushlstring(L, value.data(), value.size());
    }
};

// Differs from `std::string` in that nil stays null instead of becoming empty, so the receiver has
// to expect null. The pointer belongs to Lua and lasts as long as the string does.
template <>
struct Convert<const char*> {
    static bool fits(lua_State* L, int index) { return Convert<std::string>::fits(L, index); }
    static const char* read(lua_State* L, int index) {
        const char* text = lua_tostring(L, index);
        if (!text && !lua_isnoneornil(L, index)) fail_type(L, index, "string");
        return text;
    }
    // `lua_pushstring` turns null into nil, so null makes the round trip.
    static void push(lua_State* L, const char* value) { lua_pushstring(L, value); }
};

// Raw bytes are Lua strings.
template <>
struct Convert<std::vector<std::uint8_t>> {
    using Bytes = std::vector<std::uint8_t>;
    static bool fits(lua_State* L, int index) { return Convert<std::string>::fits(L, index); }
    // Goes through a view to copy the bytes once. Nil gives an empty vector, and a number gives
    // the bytes of its text.
    static Bytes read(lua_State* L, int index) {
        const auto text = Convert<std::string_view>::read(L, index);
        return Bytes(text.begin(), text.end());
    }
    static void push(lua_State* L, const Bytes& value) {
        lua_pushlstring(L, reinterpret_cast<const char*>(value.data()), value.size());
    }
};

// Holds for `Object` itself too; `Convert<Object*>` is a full specialization and so wins over the
// one for `T*`.
template <typename T>
concept EngineObject = std::derived_from<T, Object>;

// A class with a description that is no engine object.
template <typename T>
concept Record = !EngineObject<T> && requires {
    &T::describe;
};

template <typename T>
concept Held = EngineObject<T> || Record<T>;

// Does no check of its own: the casts rely on `read_box` having compared the box's class with that
// of `T`. A null box stays null.
template <Held T>
T* pointer_in(const Box* box) {
    if (!box) return nullptr;
    if constexpr (EngineObject<T>) {
        return static_cast<T*>(box->object.object());
    } else {
        return static_cast<T*>(box->record.get());
    }
}

template <Held T>
struct Convert<T*> {
    static bool fits(lua_State* L, int index) { return fits_object(L, index, class_of<T>()); }
    // Null means that the script gave nil or nothing. A wrong class or a destroyed object has
    // thrown before this returns.
    static T* read(lua_State* L, int index) {
        return pointer_in<T>(read_box(L, index, class_of<T>()));
    }
    static void push(lua_State* L, T* value) {
        if constexpr (EngineObject<T>) {
            push_object(L, value);
        } else {
            static_assert(
                requires { value->weak_from_this(); },
                "return a shared_ptr, or derive from enable_shared_from_this: a script "
                "may keep the record longer than its owner does");
            // The script becomes one more owner of the same record, not of a copy. `lock` gives
            // null when no `shared_ptr` owns the record, for instance one on the stack.
            Convert<std::shared_ptr<T>>::push(L, value ? value->weak_from_this().lock() : nullptr);
        }
    }
};

// Any engine object.
template <>
struct Convert<Object*> {
    // Apart from the `T*` template because no class is compared: a box that holds no record will
    // do.
    static bool fits(lua_State* L, int index);
    static Object* read(lua_State* L, int index);
    static void push(lua_State* L, Object* value) { push_object(L, value); }
};

// By reference: there has to be one.
template <Held T>
struct Convert<T> {
    // Nil fits a pointer but not a reference, so two overloads that differ in this alone can be
    // told apart.
    static bool fits(lua_State* L, int index) {
        return !lua_isnil(L, index) && Convert<T*>::fits(L, index);
    }
    static T& read(lua_State* L, int index) {
        T* value = Convert<T*>::read(L, index);
        // The pointer reader lets nil and a missing argument through as null; here they become
        // "expected" errors.
        if (!value) fail_type(L, index, class_of<T>());
        return *value;
    }
    static void push(lua_State* L, const T& value) {
        // Engine objects and records that know their owner are pushed as themselves, so changes
        // made by the script reach the original. The `const_cast` is needed because the pointer
        // version takes them as non-const.
        if constexpr (EngineObject<T> || requires { value.weak_from_this(); }) {
            Convert<T*>::push(L, const_cast<T*>(&value));
        } else {
            // Other records are copied, and the script's changes stay in its copy.
            push_record(L, std::make_shared<T>(value), class_of<T>());
        }
    }
};

template <Record T>
struct Convert<std::shared_ptr<T>> {
    static bool fits(lua_State* L, int index) { return Convert<T*>::fits(L, index); }
    static std::shared_ptr<T> read(lua_State* L, int index) {
        const Box* box = read_box(L, index, class_of<T>());
        // Shares ownership with the box, so the record stays alive after the script has let go of
        // it.
        return box ? std::static_pointer_cast<T>(box->record) : nullptr;
    }
    static void push(lua_State* L, std::shared_ptr<T> value) {
        // Hands over the caller's share; the record isn't copied.
        push_record(L, std::move(value), class_of<T>());
    }
};

template <typename T>
struct Convert<Ref<T>> {
    static bool fits(lua_State* L, int index) { return Convert<T*>::fits(L, index); }
    // Has the checks of `T*`, so nil gives an empty reference and a destroyed object throws.
    static Ref<T> read(lua_State* L, int index) { return Convert<T*>::read(L, index); }
    static void push(lua_State* L, const Ref<T>& value) { push_object(L, value.object()); }
};

// A class, by its table or its name.
template <>
struct Convert<ClassInfo> {
    static bool fits(lua_State* L, int index);
    static const ClassInfo& read(lua_State* L, int index);
    static void push(lua_State* L, const ClassInfo& value);
};
// Nil stands for no class here, while the reference version above throws for it.
template <>
struct Convert<const ClassInfo*> {
    static bool fits(lua_State* L, int index);
    static const ClassInfo* read(lua_State* L, int index);
    static void push(lua_State* L, const ClassInfo* value);
};

// Takes the type from what the script passes instead of from a signature. A missing argument reads
// as an empty value, like nil.
template <>
struct Convert<Value> {
    static bool fits(lua_State* L, int index);
    static Value read(lua_State* L, int index);
    static void push(lua_State* L, const Value& value);
};

// Each of these descriptions feeds the `Convert` for value types below. `name` is compared with
// the `class` text of a table, so it has to match what scripts use. The order of `fields` is the
// order in which the field keys are walked.
template <>
struct ValueType<Vector2> {
    static constexpr const char* name = "Vector2";
    static constexpr std::tuple fields{ValueField{"x", &Vector2::x}, ValueField{"y", &Vector2::y}};
};
template <>
struct ValueType<Vector3> {
    static constexpr const char* name = "Vector3";
    static constexpr std::tuple fields{ValueField{"x", &Vector3::x}, ValueField{"y", &Vector3::y},
                                       ValueField{"z", &Vector3::z}};
};
template <>
struct ValueType<Vector4> {
    static constexpr const char* name = "Vector4";
    static constexpr std::tuple fields{ValueField{"x", &Vector4::x}, ValueField{"y", &Vector4::y},
                                       ValueField{"z", &Vector4::z}, ValueField{"w", &Vector4::w}};
};
template <>
struct ValueType<Quaternion> {
    static constexpr const char* name = "Quaternion";
    static constexpr std::tuple fields{
        ValueField{"x", &Quaternion::x}, ValueField{"y", &Quaternion::y},
        ValueField{"z", &Quaternion::z}, ValueField{"w", &Quaternion::w}};
};
template <>
struct ValueType<Color> {
    static constexpr const char* name = "Color";
    static constexpr std::tuple fields{ValueField{"r", &Color::r}, ValueField{"g", &Color::g},
                                       ValueField{"b", &Color::b}, ValueField{"a", &Color::a}};
};
// Fields may be value types themselves: `Convert` calls itself for them, so a ray is a table that
// holds tables.
template <>
struct ValueType<Ray> {
    static constexpr const char* name = "Ray";
    static constexpr std::tuple fields{ValueField{"origin", &Ray::origin},
                                       ValueField{"direction", &Ray::direction}};
};
template <>
struct ValueType<Bounds> {
    static constexpr const char* name = "Bounds";
    static constexpr std::tuple fields{ValueField{"center", &Bounds::center},
                                       ValueField{"extents", &Bounds::extents}};
};
template <>
struct ValueType<Plane> {
    static constexpr const char* name = "Plane";
    static constexpr std::tuple fields{ValueField{"normal", &Plane::normal},
                                       ValueField{"distance", &Plane::distance}};
};

bool is_value_type(lua_State* L, int index, const char* type);
// As `ValueTables` of the live state has them.
const int* value_keys(lua_State* L, const ValueNames& names);
// Leaves the metatable on top of the stack, where `lua_setmetatable` takes it from.
void push_value_metatable(lua_State* L, const ValueNames& names);

// Chosen for types whose `ValueType` lists fields. Reading and pushing walk the tuple of fields
// and the array of key references side by side, so both need the same order.
template <typename T>
requires requires { ValueType<T>::fields; }
struct Convert<T> {
    // Asks for the `class` text, so a plain `{x = 1}` doesn't fit, though `read` accepts it as a
    // table with fields missing.
    static bool fits(lua_State* L, int index) {
        return is_value_type(L, index, ValueType<T>::name);
    }
    static T read(lua_State* L, int index) {
        if (!lua_istable(L, index)) fail_type(L, index, ValueType<T>::name);
        // Makes a relative index absolute, since the keys pushed below would shift it. With 3
        // values on the stack, -1 becomes 3 + -1 + 1 = 3.
        const int table = index < 0 ? lua_gettop(L) + index + 1 : index;
        const int* key = value_keys(L, names_of<T>);
        T value{};
        const auto read_field = [&]<typename F>(const ValueField<F>& field) {
            using Type = std::remove_reference_t<decltype(value.*field.field)>;
            // Keys are strings kept in the registry, fetched by number instead of being made anew
            // from C text for each field.
            lua_rawgeti(L, LUA_REGISTRYINDEX, *key++);
            // Replaces the key with the field's value, so there's one value to pop afterwards.
            // Being raw, it doesn't see fields that a metatable would supply.
            lua_rawget(L, table);
            // A missing field keeps what `T{}` gave it; without the test, a number field would
            // throw on nil. `lua_gettop` passes an absolute place, which nested value types and
            // lists can work from.
            if (!lua_isnil(L, -1)) value.*field.field = Convert<Type>::read(L, lua_gettop(L));
            lua_pop(L, 1);
        };
        // The comma fold runs from left to right, which keeps `key` in step with the fields.
        std::apply([&](const auto&... field) { (read_field(field), ...); }, ValueType<T>::fields);
        return value;
    }
    static void push(lua_State* L, const T& value) {
        lua_createtable(L, 0, static_cast<int>(names_of<T>.fields.size()));
        const int* key = value_keys(L, names_of<T>);
        const auto push_field = [&]<typename F>(const ValueField<F>& field) {
            using Type = std::remove_cvref_t<decltype(value.*field.field)>;
            lua_rawgeti(L, LUA_REGISTRYINDEX, *key++);
            Convert<Type>::push(L, value.*field.field);
            // Takes key and value off again, so the new table is back on top for the next field.
            // Each `Convert` therefore has to push exactly one value.
            lua_rawset(L, -3);
        };
        std::apply([&](const auto&... field) { (push_field(field), ...); }, ValueType<T>::fields);
        // Set last, when the fields are in place; it's what gives the table the scripts' methods
        // and operators.
        push_value_metatable(L, names_of<T>);
        lua_setmetatable(L, -2);
    }
};

// Nil, or no argument at all, gives none.
template <typename T>
struct Convert<std::optional<T>> {
    static bool fits(lua_State* L, int index) {
        // Accepts a missing argument too, unlike most others here, so an overload with optional
        // parameters can be chosen for a shorter call.
        return lua_isnoneornil(L, index) || Convert<T>::fits(L, index);
    }
    static std::optional<T> read(lua_State* L, int index) {
        // Tested before `T` gets to see it, so nil gives none even where `T` would make something
        // of it, as an empty text.
        if (lua_isnoneornil(L, index)) return std::nullopt;
        return Convert<T>::read(L, index);
    }
    static void push(lua_State* L, const std::optional<T>& value) {
        if (value) {
            Convert<T>::push(L, *value);
        } else {
            lua_pushnil(L);
        }
    }
};

// Nil gives an empty list.
template <typename T>
struct Convert<std::vector<T>> {
    // Doesn't look at the elements, so overloads that differ just in the element type both fit. A
    // wrong element shows up in `read`.
    static bool fits(lua_State* L, int index) {
        return lua_istable(L, index) || lua_isnil(L, index);
    }
    static std::vector<T> read(lua_State* L, int index) {
        std::vector<T> list;
        if (lua_isnoneornil(L, index)) return list;
        if (!lua_istable(L, index)) fail_type(L, index, "table");
        // The length as Lua's raw `#` gives it; keys that are not part of the sequence are
        // ignored.
        const int size = static_cast<int>(lua_objlen(L, index));
        list.reserve(size);
        for (int i = 1; i <= size; ++i) {
            lua_rawgeti(L, index, i);
            const int top = lua_gettop(L);
            // Elements are held to `fits`, which is stricter than `read` for numbers: `{1, "2"}`
            // as a list of ints fails with "pos 2", though "2" as an argument would be read as 2.
            // A nil within the length counts as an element and passes where `T` accepts nil.
            if (!Convert<T>::fits(L, top)) fail_element(L, i);
            list.push_back(Convert<T>::read(L, top));
            lua_pop(L, 1);
        }
        return list;
    }
    static void push(lua_State* L, const std::vector<T>& list) {
        lua_createtable(L, static_cast<int>(list.size()), 0);
        int i = 0;
        for (const auto& value : list) {
            Convert<T>::push(L, value);
            // Lua counts from 1, so `i` is raised before use: the first value goes to 1. An
            // element pushed as nil leaves a hole.
            lua_rawseti(L, -2, ++i);
        }
    }
};

template <typename T, std::size_t N>
struct Convert<std::array<T, N>> {
    using List = Convert<std::vector<T>>;
    static bool fits(lua_State* L, int index) { return List::fits(L, index); }
    static std::array<T, N> read(lua_State* L, int index) {
        std::array<T, N> array{};
        const std::vector<T> list = List::read(L, index);
        // Copies what both sides have room for. With N = 3, `{1, 2}` gives 1, 2, 0 and `{1, 2, 3,
        // 4}` gives 1, 2, 3. The whole list was read first, so a wrong fourth element still
        // throws.
        std::copy_n(list.begin(), std::min(list.size(), N), array.begin());
        return array;
    }
    static void push(lua_State* L, const std::array<T, N>& array) {
        List::push(L, std::vector<T>(array.begin(), array.end()));
    }
};

// Chosen for containers with a `mapped_type`, such as `std::map` and `std::unordered_map`.
template <typename Map>
requires requires { typename Map::mapped_type; }
struct Convert<Map> {
    using Key = typename Map::key_type;
    using Mapped = typename Map::mapped_type;
    static bool fits(lua_State* L, int index) {
        return lua_istable(L, index) || lua_isnil(L, index);
    }
    static Map read(lua_State* L, int index) {
        Map map;
        if (lua_isnoneornil(L, index)) return map;
        if (!lua_istable(L, index)) fail_type(L, index, "table");
        int position = 0;
        // Nil asks `lua_next` for the first entry. It lies above the table, so `index` has to
        // count from the bottom.
        lua_pushnil(L);
        while (lua_next(L, index)) {
            // Counts entries in the order `lua_next` visits them, which Lua leaves open. The
            // position in an error is therefore no key and needn't match the script's source.
            ++position;
            lua_pushvalue(L, -2);  // reading a number as text changes it, which `next` can't bear
            // From here on the copied key is at `top`, the value at `top - 1` and the original key
            // at `top - 2`.
            const int top = lua_gettop(L);
            if (!Convert<Key>::fits(L, top) || !Convert<Mapped>::fits(L, top - 1)) {
                fail_element(L, position);
            }
            // If two keys become equal in C++, the entry met first stays, since `emplace` doesn't
            // overwrite.
            map.emplace(Convert<Key>::read(L, top), Convert<Mapped>::read(L, top - 1));
            // Removes the copy and the value but leaves the original key, from which `lua_next`
            // goes on. At the end it removes that key itself, so the stack is as before.
            lua_pop(L, 2);
        }
        return map;
    }
    static void push(lua_State* L, const Map& map) {
        lua_createtable(L, 0, static_cast<int>(map.size()));
        for (const auto& [key, value] : map) {
            Convert<Key>::push(L, key);
            Convert<Mapped>::push(L, value);
            // A value pushed as nil leaves no entry, so such a key is absent from the table.
            lua_rawset(L, -3);
        }
    }
};

}  // namespace engine::lua
