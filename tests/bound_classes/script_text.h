// Calls of bound members as lines of Lua, made up from the members' types. They use `self` and the
// functions of `walk.lua`.
#pragma once

#include <random>
#include <string>
#include <vector>

#include "engine/object/class_info.h"

namespace walk {

using Lines = std::vector<std::string>;

// Every class that scripts can meet, listed or not, in the order of their names.
const std::vector<const engine::ClassInfo*>& all_classes();

bool needs_object(const engine::lua::Member& member);

// Each argument in turn takes all its wrong and extreme values while the others are plain; then all
// of them do at once. The first call is all plain.
Lines every_call(const engine::lua::Member& member);

std::string random_call(const engine::lua::Member& member, std::mt19937& random);

// Reads every property of the class and its bases.
std::string every_read(const engine::ClassInfo& info);

// Expressions that may give an object or record of the class, the most natural first.
Lines ways_to_get(const engine::ClassInfo& info);

}  // namespace walk
