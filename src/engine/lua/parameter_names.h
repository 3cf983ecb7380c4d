// The names of a function's parameters, as its description gives them in one text:
//
//     "map, walkMap, ready(success)"
//
// A callback's own parameters follow it in brackets. Scripts never see these names but in their
// reference and in errors.
#pragma once

#include <string_view>
#include <vector>

namespace engine::lua {

struct Member;

struct ParameterName {
    std::string_view name;
    std::string_view own;  // of a callback: what stands in its brackets
};
std::vector<ParameterName> parameter_names(std::string_view text);

// Throws `std::logic_error` when a function or one of its callbacks has names, but fewer or more
// than parameters. One that reads the stack by itself may have any.
void check_parameter_names(const Member& function);

}  // namespace engine::lua
