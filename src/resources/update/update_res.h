// `UpdateRes`: what the scripts of the loading screen get from the client, before the game's own
// scripts and most classes are there. Vectors aren't either, so places come and go as numbers:
//
//     local x, y, z = UpdateRes.GetTransformLocalPos(bar)
//     UpdateRes.SetTransformLocalScale(bar, 0.5, 1, 1)
//     local width, height = UpdateRes.ScreenSize()
//
// Main thread.
#pragma once

#include <functional>

namespace engine {
template <typename T>
class Describe;
}

namespace client {

class UpdateRes {
public:
    // Who hears whether the player wants to download over mobile data. It stays until another one
    // is asked for, and hears every answer.
    static inline std::function<void(bool)> confirmCallback;
    static void Confirm(bool confirm);

    static void describe(engine::Describe<UpdateRes>& c);
};

}  // namespace client
