// `Matrix4x4` and `Rect` for scripts. Vectors and colours are tables of theirs; these two they have
// as classes of the engine:
//
//     local place = Matrix4x4.New(position, rotation, scale)
//     material:SetMatrix("_Place", place:Times(other))
//     camera.viewport = Rect.New(0, 0, 0.5, 1)
//
// Every value that reaches a script is its own: changing it changes nothing else. Include this
// where a bound function takes or gives one.
#pragma once

#include "engine/lua/convert.h"

namespace engine {

template <typename T>
class Describe;

namespace lua {

template <typename T>
struct Boxed : T {
    static void describe(Describe<Boxed>& c);
};
template <>
void Boxed<Matrix4x4>::describe(Describe<Boxed>& c);
template <>
void Boxed<Rect>::describe(Describe<Boxed>& c);

template <typename T>
requires(std::is_same_v<T, Matrix4x4> || std::is_same_v<T, Rect>) struct Convert<T> {
    static bool fits(lua_State* L, int index) { return Convert<Boxed<T>>::fits(L, index); }
    static T read(lua_State* L, int index) { return Convert<Boxed<T>>::read(L, index); }
    static void push(lua_State* L, const T& value) { Convert<Boxed<T>>::push(L, Boxed<T>{value}); }
};

}  // namespace lua
}  // namespace engine
