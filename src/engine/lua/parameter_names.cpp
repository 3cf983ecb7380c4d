/*
 * Splits a parameter text at its outermost commas and compares the number of names with the
 * function's type. A callback's brackets stay one piece of text, which the check splits in turn
 * against the callback's own type, to any depth.
 */
#include "engine/lua/parameter_names.h"

#include <algorithm>
#include <stdexcept>
#include <string>

#include "engine/lua/member.h"
#include "engine/lua/type.h"
#include "engine/object/class_info.h"

namespace engine::lua {
namespace {

ParameterName parameter_name(std::string_view text) {
    // In a text of blanks nothing is found; the minimum then removes just what is there.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    const std::size_t bracket = text.find('(');
    if (bracket == text.npos) return {text, {}};
    // In "ready(success)" the brackets are at 5 and 13, which leaves 13 - 5 - 1 = 7 characters.
    // The last closing bracket counts, so inner ones stay in the text.
    return {text.substr(0, bracket), text.substr(bracket + 1, text.rfind(')') - bracket - 1)};
}

void check(std::string_view text, const Type& function, const std::string& member) {
    if (text.empty() || function.kind != Type::kFunction) return;  // may have any, or none
    const std::vector<ParameterName> names = parameter_names(text);
    if (names.size() != function.parameter_count) {
        throw std::logic_error(member + " takes " + std::to_string(function.parameter_count) +
                               " arguments, and its names are (" + std::string(text) + ")");
    }
    for (std::size_t i = 0; i < names.size(); ++i) {
        const Type* type = function.parts[i];
        // An optional callback is checked as the function it wraps.
        if (type->kind == Type::kOptional) type = type->parts[0];
        check(names[i].own, *type, member);
    }
}

}  // namespace

std::vector<ParameterName> parameter_names(std::string_view text) {
    std::vector<ParameterName> names;
    std::size_t begin = 0;
    int depth = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // In "a, b(c, d)" the depth is 1 at the second comma, so `b(c, d)` stays whole.
        depth += (text[i] == '(') - (text[i] == ')');
        if (text[i] != ',' || depth > 0) continue;
        names.push_back(parameter_name(text.substr(begin, i - begin)));
        begin = i + 1;
    }
    if (!text.empty()) names.push_back(parameter_name(text.substr(begin)));
    return names;
}

void check_parameter_names(const Member& function) {
    if (function.parameters.empty()) return;
    check(function.parameters, *function.type,
          function.owner->name() + "." + std::string(function.name));
}

}  // namespace engine::lua
