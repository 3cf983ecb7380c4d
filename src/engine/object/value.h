// `Value`: the one argument that a message or a stored callback carries to a handler.
//
// It is small and neutral on purpose: input events and content send flags, numbers, texts, vectors
// and objects. `get<T>` gives the value as the handler's parameter type, or none when it doesn't
// fit; numbers convert into each other.
#pragma once

#include <optional>
#include <string>
#include <type_traits>
#include <variant>

#include "engine/math.h"
#include "engine/object/object.h"

namespace engine {

class Value {
public:
    Value() = default;
    template <typename T>
    Value(T value) : held_(hold(std::move(value))) {}

    bool empty() const { return held_.index() == 0; }

    template <typename T>
    std::optional<T> get() const {
        if constexpr (std::is_same_v<T, bool>) {
            return exactly<bool>();
        } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
            const auto* number = std::get_if<double>(&held_);
            return number ? std::optional<T>(number_cast<T>(*number)) : std::nullopt;
        } else if constexpr (std::is_pointer_v<T>) {
            const auto* ref = std::get_if<AnyRef>(&held_);
            if (!ref) return empty() ? std::optional<T>(nullptr) : std::nullopt;
            if (!ref->object()) return nullptr;
            T object = as<std::remove_pointer_t<T>>(ref->object());
            return object ? std::optional<T>(object) : std::nullopt;
        } else {
            return exactly<T>();
        }
    }

    // Calls `visitor` with what is held: std::monostate when empty, else a bool, a double or one of
    // the types below.
    template <typename Visitor>
    void visit(Visitor visitor) const {
        std::visit(visitor, held_);
    }

private:
    using Held =
        std::variant<std::monostate, bool, double, std::string, Vector2, Vector3, Color, AnyRef>;

    template <typename T>
    static Held hold(T value) {
        if constexpr (std::is_same_v<T, bool>) {
            return value;
        } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
            return static_cast<double>(value);
        } else if constexpr (std::is_convertible_v<T, std::string>) {
            return std::string(std::move(value));
        } else if constexpr (std::is_convertible_v<T, AnyRef>) {
            return AnyRef(value);
        } else {
            return value;
        }
    }

    template <typename T>
    std::optional<T> exactly() const {
        const T* value = std::get_if<T>(&held_);
        return value ? std::optional<T>(*value) : std::nullopt;
    }

    Held held_;
};

}  // namespace engine
