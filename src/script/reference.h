// The scripts' reference: every bound class with its members and their types, as a Lua file of
// empty functions and of the comments that Lua editors read.
//
//     ---@class Engine.Transform : Engine.Component
//     ---@field localPosition Vector3
//     Engine.Transform = {}
//
//     ---@param path string
//     ---@return Engine.Transform
//     function Engine.Transform:Find(path) end
//
// It is written from the classes' descriptions, so it says what scripts really get. Classes that
// scripts only meet as bases, arguments or results follow the named ones.
#pragma once

#include <string>

namespace client {

// Of the classes that were added by now.
std::string script_reference();

}  // namespace client
