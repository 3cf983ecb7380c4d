// Calls of bound members as lines of Lua, made up from the members' types. They use `self` and the
// functions of `walk.lua`.
#pragma once

#include <random>
#include <string>
#include <vector>

#include "engine/lua/type.h"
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

// Calls of any members of a few classes, the cast, with values of which most fit: objects from all
// over the game, and functions that make such calls themselves.
class AnyCalls {
public:
    explicit AnyCalls(unsigned seed) : random_(seed) { change_cast(); }

    void change_cast();  // most of its classes have to do with the first
    std::string next();
    bool one_in(unsigned count) { return random_() % count == 0; }

private:
    template <typename List>
    const auto& any_of(const List& list) {
        return list[random_() % list.size()];
    }
    std::string thing(const engine::ClassInfo& info);
    std::string value(const engine::lua::Type& type);

    std::mt19937 random_;
    std::vector<const engine::ClassInfo*> cast_;
};

}  // namespace walk
