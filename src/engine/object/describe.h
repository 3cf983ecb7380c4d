// How a class is described, once, beside its implementation:
//
//     // ui_label.h
//     class UILabel : public UIWidget {
//     public:
//         static void describe(engine::Describe<UILabel>& c);
//
//     // ui_label.cpp
//     void UILabel::describe(engine::Describe<UILabel>& c) {
//         c.base<UIWidget>()
//             .needs<BoxCollider>()
//             .stored<&UILabel::mText>("mText")                          // kept in content
//             .property<&UILabel::text, &UILabel::set_text>("text")      // seen by scripts
//             .function<&UILabel::Append>("Append", "text, color")       // likewise
//             .setting<&UILabel::useArtFont>("useArtFont")               // kept and seen
//             .handler<&UILabel::OnLocalize>("OnLocalize")               // hears messages
//             .operation<&UILabel::AssumeNaturalSize>("AssumeNaturalSize")  // called by both
//             .collection<&UILabel::mLines>("mLines");                   // counted in reports
//     }
//
// The class's folder then names it in its list (`Classes::add<UILabel, ...>()`), and it can be
// made from content, copied, found by name, sent messages and used by scripts.
//
// Order doesn't matter, except that `base` comes first. Names must outlive the program's use of
// them: write them as literals. A function's parameters are named in their order, for the scripts'
// reference and for errors; those of a callback may follow it in brackets: "map, ready(success)".
// Too few or too many are refused when the description is made. The life-cycle steps that a
// component overrides are found by themselves; they have to be public. Only implementations include
// this header.
#pragma once

#include <cassert>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string_view>
#include <tuple>
#include <type_traits>
#include <utility>

#include "engine/lua/parameter_names.h"
#include "engine/lua/thunk.h"
#include "engine/object/class_info.h"
#include "engine/reset.h"

namespace engine {
namespace detail {

// The last word of a type's name, as the compiler spells it.
template <typename T>
constexpr std::string_view type_name() {
    std::string_view name = __PRETTY_FUNCTION__;
    name = name.substr(name.find("T = ") + 4);
    name = name.substr(0, name.find_first_of(";]"));
    const std::size_t scope = name.substr(0, name.find('<')).rfind("::");
    return scope == std::string_view::npos ? name : name.substr(scope + 2);
}

template <typename F>
struct HandlerParameters;
template <typename C, typename R, typename... A>
struct HandlerParameters<R (C::*)(A...)> {
    static constexpr std::size_t kCount = sizeof...(A);

    template <typename T, auto F, std::size_t... I>
    static bool run(T& object, std::span<const Value> arguments, std::index_sequence<I...>) {
        if (arguments.size() < kCount) return false;
        [[maybe_unused]] const std::tuple values{read<std::remove_cvref_t<A>>(arguments[I])...};
        if (!(std::get<I>(values).has_value() && ...)) return false;
        (object.*F)(*std::get<I>(values)...);
        return true;
    }

private:
    template <typename Parameter>
    static std::optional<Parameter> read(const Value& argument) {
        if constexpr (std::is_same_v<Parameter, Value>) {
            return argument;
        } else {
            return argument.get<Parameter>();
        }
    }
};

// A member of `self`, or a static variable.
template <typename T, auto F>
const auto& collection_of(const void* self) {
    if constexpr (std::is_member_object_pointer_v<decltype(F)>) {
        return static_cast<const T*>(self)->*F;
    } else {
        return *F;
    }
}

template <typename T, auto F>
bool handle(void* self, std::span<const Value> arguments) {
    using Parameters = HandlerParameters<decltype(F)>;
    return Parameters::template run<T, F>(*static_cast<T*>(self), arguments,
                                          std::make_index_sequence<Parameters::kCount>());
}

template <typename Variable>
void join_reset(Variable& variable) {
    if constexpr (!std::is_const_v<Variable>) Reset{variable};
}
// Scripts change what it holds, so it gets another one.
template <typename Record>
void join_reset(std::shared_ptr<Record>& record) {
    Reset{[&record] { record = std::make_shared<Record>(); }};
}

}  // namespace detail

template <typename T>
class Describe {
public:
    explicit Describe(ClassInfo& info) : info_(info) {
        info_.name_ = detail::type_name<T>();
        info_.line_ = {&info};
        if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
            if constexpr (std::is_base_of_v<Object, T>) {
                info_.make_object = []() -> Object* { return make<T>(); };
            } else {
                info_.make_record = []() -> std::shared_ptr<void> { return std::make_shared<T>(); };
            }
        }
        if constexpr (requires { T::template steps_of<T>(); }) {
            info_.steps_ = T::template steps_of<T>();
        }
    }

    // Only where scripts and content know the class by another name than C++ does.
    Describe& name(std::string_view name) {
        info_.name_ = name;
        return *this;
    }

    template <typename Base>
    Describe& base() {
        static_assert(std::is_base_of_v<Base, T>);
        // Everything is known by one address, as itself and as its bases: this one comes first.
        [[maybe_unused]] T* const anywhere = reinterpret_cast<T*>(std::uintptr_t{1} << 12);
        assert(static_cast<void*>(static_cast<Base*>(anywhere)) == anywhere);
        const ClassInfo& base = class_of<Base>();
        info_.base_ = &base;
        info_.depth_ = base.depth_ + 1;
        info_.line_ = base.line_;
        info_.line_.push_back(&info_);
        info_.handlers_.insert(base.handlers_.begin(), base.handlers_.end());
        return *this;
    }

    template <auto F>
    Describe& stored(std::string_view name) {
        using Type = std::remove_reference_t<decltype(std::declval<T&>().*F)>;
        info_.fields_.push_back({name,
                                 [](void* self) -> void* { return &(static_cast<T*>(self)->*F); },
                                 &field_type<Type>()});
        return *this;
    }

    template <auto F>
    Describe& handler(std::string_view name) {
        constexpr std::size_t parameters = detail::HandlerParameters<decltype(F)>::kCount;
        info_.handlers_.insert_or_assign(name, Handler{name, parameters, &detail::handle<T, F>});
        return *this;
    }

    // A container of the class's own, or the address of a static one.
    template <auto F>
    Describe& collection(std::string_view name) {
        using Container = std::remove_cvref_t<decltype(detail::collection_of<T, F>(nullptr))>;
        Collection made{name,
                        [](const void* self) { return detail::collection_of<T, F>(self).size(); },
                        nullptr};
        if constexpr (requires(const Container& container) { container.capacity(); }) {
            made.capacity = [](const void* self) {
                return detail::collection_of<T, F>(self).capacity();
            };
        }
        info_.collections_.push_back(made);
        return *this;
    }

    template <typename... Component>
    Describe& needs() {
        (info_.needs_.push_back(&class_of<Component>), ...);
        return *this;
    }

    // A member, a static function, or a lambda that takes a T& first. Again for an overload.
    // `lua/thunk.h` says how parameters and results reach scripts.
    template <auto F>
    Describe& function(std::string_view name, std::string_view parameters = {}) {
        return add(lua::function_member<T, F>(name), parameters);
    }

    // What scripts call, and messages and layouts' delegates too.
    template <auto F>
    Describe& operation(std::string_view name, std::string_view parameters = {}) {
        return function<F>(name, parameters).template handler<F>(name);
    }

    // A public field, a getter with or without a setter, or the address of a static variable, which
    // joins the reset by that (`engine/reset.h`). The parameters are those of a callback.
    template <auto Get, auto Set = nullptr>
    Describe& property(std::string_view name, std::string_view parameters = {}) {
        if constexpr (lua::is_variable<decltype(Get)>) detail::join_reset(*Get);
        return add(lua::property_member<T, Get, Set>(name), parameters);
    }

    // A public field that is both kept in content and seen by scripts.
    template <auto F>
    Describe& setting(std::string_view name) {
        return stored<F>(name).template property<F>(name);
    }

    // A property of an object whose value is a few numbers, such as a vector, and whose setter
    // reaches no script: compiled scripts then call it without leaving Lua, for a tenth of the
    // time.
    template <auto Get, auto Set>
    Describe& quick_property(std::string_view name) {
        return add(lua::quick_property_member<T, Get, Set>(name));
    }

    // How scripts make a record: Class.New(...) or Class(...). For objects, name a static function
    // "New". Again for an overload.
    template <typename... Args>
    Describe& constructor(std::string_view parameters = {}) {
        return function<[](Args... args) { return std::make_shared<T>(std::move(args)...); }>(
            "New", parameters);
    }

    // Class.NAME: a number, a flag or a text.
    template <typename Value>
    Describe& constant(std::string_view name, Value value) {
        if constexpr (std::is_arithmetic_v<Value> && !std::is_same_v<Value, bool>) {
            info_.constants_.push_back({name, static_cast<double>(value)});
        } else {
            info_.constants_.push_back({name, value});
        }
        return *this;
    }

    // Class.Name.Value, for an enumeration: .enumeration<Pivot>("Pivot", {{"Top", Pivot::kTop}})
    template <typename Enum>
    Describe& enumeration(std::string_view name,
                          std::initializer_list<std::pair<std::string_view, Enum>> values) {
        lua::Enumeration enumeration{name, &lua::type_of<Enum>, {}};
        for (const auto& [value_name, value] : values) {
            enumeration.values.emplace_back(value_name, static_cast<std::int64_t>(value));
        }
        info_.enumerations_.push_back(std::move(enumeration));
        return *this;
    }

    // Classes that scripts find inside this one's table.
    template <typename... Inner>
    Describe& nested() {
        (info_.nested_.push_back(&class_of<Inner>), ...);
        return *this;
    }

private:
    Describe& add(lua::Member member, std::string_view parameters = {}) {
        member.owner = &info_;
        member.parameters = parameters;
        lua::check_parameter_names(member);
        info_.members_.push_back(member);
        return *this;
    }

    // Whoever describes a class compiles this for all others, who so need no more than `object.h`.
    [[gnu::used]] static auto describer() { return &detail::describe_class<T>; }

    ClassInfo& info_;
};

template <typename T>
[[gnu::noinline]] const ClassInfo& detail::describe_class() {
    auto* made = new ClassInfo;  // lives as long as the process
    Describe<T> description(*made);
    T::describe(description);
    return *made;
}

}  // namespace engine
