// `member`: a value of a recipe, or what holds without it.
//
//     const double fps = member(recipe, "fps", 30.0);
//     // throws `"fps": type must be number, but is string`
#pragma once

#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>

namespace tools {

// Whatever `read` throws about a type is told with the member's name.
template <typename Read>
auto name_member(const std::string& name, const Read& read) try {
    return read();
} catch (const nlohmann::json::type_error& error) {
    const std::string what = error.what();  // [json.exception.type_error.302] type must be ...
    throw std::runtime_error('"' + name + "\": " + what.substr(what.find("] ") + 2));
}

template <typename Value, typename Json>
Value member(const Json& recipe, const char* name, const Value& otherwise) {
    if (!recipe.is_object()) throw std::runtime_error(recipe.dump() + " should be an object");
    const auto found = recipe.find(name);
    if (found == recipe.end()) return otherwise;
    return name_member(name, [&] { return found->template get<Value>(); });
}

template <typename Json>
std::string member(const Json& recipe, const char* name, const char* otherwise) {
    return member(recipe, name, std::string(otherwise));
}

}  // namespace tools
