/*
 * Reaches a member by its name, in one of two ways. A property found along the class chain goes
 * through the accessors made for scripts, run as protected calls on the live Lua state. Otherwise
 * a field is turned into its stored JSON form and from there into a `Value`, or the other way
 * round, so no field type needs code of its own here. A Lua error or a `std::runtime_error` on the
 * way ends as no value or as false.
 */
#include "engine/lua/named_member.h"

#include <nlohmann/json.hpp>

#include "engine/content/stored_value.h"
#include "engine/lua/values.h"
#include "engine/object/class_info.h"

namespace engine {
namespace {

// Functions and static properties of that name are passed over, and the search goes on into the
// base classes.
const lua::Member* find_property(const Object& object, std::string_view name) {
    for (const ClassInfo* info = &object.class_info(); info; info = info->base()) {
        for (const lua::Member& member : info->members()) {
            if (member.kind == lua::Member::kProperty && member.name == name) return &member;
        }
    }
    return nullptr;
}

const Field* find_field(const Object& object, std::string_view name) {
    const Field* found = nullptr;
    object.class_info().each_field([&](const Field& field) {
        // Without an early end the last match wins, so a class's own field hides its base's only
        // as long as `each_field` visits bases first.
        if (field.name == name) found = &field;
    });
    return found;
}

// Calls the getter, or with a value the setter, and leaves what it gives on the stack.
bool run(lua_State* L, lua::Member::Function accessor, Object& object, const Value* value) {
    lua_pushcfunction(L, accessor);
    lua::push_object(L, &object);
    if (value) lua::Convert<Value>::push(L, *value);
    // Without a message handler a failure isn't reported: the message just stays on the stack
    // until the caller's `Call` cuts it back. LUA_MULTRET keeps all the numbers that a spread
    // getter gives.
    return lua_pcall(L, value ? 2 : 1, LUA_MULTRET, 0) == 0;
}

std::optional<Value> read_property(Object& object, const lua::Member& property) {
    if (!lua::State::live()) return std::nullopt;
    // Used only for the right Lua thread and for restoring the stack, on each of the returns
    // below.
    const lua::Call call(*lua::State::live());
    if (!run(call.L, property.call, object, nullptr)) return std::nullopt;
    if (!property.spread) return lua::Convert<Value>::read(call.L, call.first_result());
    const auto part = [&](int i) {
        // Counted from `first_result`, because a `Call` made while a script runs has put the error
        // handler below the results. For a Vector3, parts 0, 1 and 2 are the three numbers in the
        // order the getter gave them.
        return lua::Convert<float>::read(call.L, call.first_result() + i);
    };
    const std::string_view type = property.spread->type;
    if (type == "Vector2") return Value(Vector2(part(0), part(1)));
    if (type == "Vector3") return Value(Vector3(part(0), part(1), part(2)));
    if (type == "Color") return Value(Color{part(0), part(1), part(2), part(3)});
    return std::nullopt;
}

bool write_property(Object& object, const lua::Member& property, const Value& value) {
    if (!lua::State::live() || !property.set) return false;
    const lua::Call call(*lua::State::live());
    return run(call.L, property.set, object, &value);
}

// Lets one reference pass by the stored form of a field.
struct OneReference : References {
    // Null stands in the JSON for any reference, empty or not; the object itself is only in
    // `held`, which a second write would replace.
    void write(Json& out, const AnyRef& ref) const override {
        held = ref;
        out = nullptr;
    }
    AnyRef read(const Json& in, const ClassInfo& wanted) const override {
        if (in.is_null()) return nullptr;
        // The JSON only tells that a reference is wanted. An empty one, or an object of another
        // class, throws instead of reaching the field.
        if (!held || !held.object()->is(wanted)) throw ContentError("expected " + wanted.name());
        return held;
    }
    mutable AnyRef held;
};

}  // namespace

std::optional<Value> read_member(Object& object, std::string_view name) try {
    // A property that is found decides the matter: if its getter fails, a field of the same name
    // isn't tried.
    if (const lua::Member* property = find_property(object, name))
        return read_property(object, *property);
    const Field* const field = find_field(object, name);
    if (!field) return std::nullopt;
    const OneReference reference;
    Json stored;
    field->type->write(stored, field->at(&object), reference);
    // A reference field has left null in `stored` and its object in `held`, so this is the result
    // already. For other fields `held` is empty and the JSON gives the value.
    Value value = reference.held;
    if (!stored.is_null()) read_value(stored, value, reference);
    return value;
} catch (const std::runtime_error&) {
    return std::nullopt;
}

bool write_member(Object& object, std::string_view name, const Value& value) try {
    if (const lua::Member* property = find_property(object, name))
        return write_property(object, *property, value);
    const Field* const field = find_field(object, name);
    if (!field) return false;
    const OneReference reference;
    Json stored;
    // The same `reference` has to serve both steps: this one puts an object into `held`, and the
    // field's `read` takes it out again, checked against the class it wants.
    write_value(stored, value, reference);
    field->type->read(stored, field->at(&object), reference);
    return true;
} catch (const std::runtime_error&) {
    return false;
}

std::string kind_of(const Value& value) {
    struct {
        std::string name;
        void operator()(std::monostate) { name = "void"; }
        void operator()(bool) { name = "bool"; }
        void operator()(double) { name = "number"; }
        void operator()(const std::string&) { name = "text"; }
        void operator()(Vector2) { name = "Vector2"; }
        void operator()(Vector3) { name = "Vector3"; }
        void operator()(Color) { name = "Color"; }
        void operator()(const AnyRef& ref) {
            // A reference to nothing is named like an empty value.
            name = ref ? ref.object()->class_info().name() : "void";
        }
    } namer;
    // By reference, since a visitor taken by value would fill in the name of a copy and leave this
    // one empty.
    value.visit(std::ref(namer));
    return namer.name;
}

bool same_value(const Value& a, const Value& b) {
    bool same = false;
    a.visit([&]<typename T>(const T& held) {
        if constexpr (std::is_same_v<T, std::monostate>) {
            same = b.empty();
        } else {
            // The type held by `a` decides: where `b` has nothing to give as that type, the two
            // differ.
            const std::optional<T> other = b.get<T>();
            same = other && *other == held;
        }
    });
    return same;
}

}  // namespace engine
