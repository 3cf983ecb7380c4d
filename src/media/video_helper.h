// `VideoHelper`: shows one of the game's videos in a new widget. Scripts say:
//
//     Util.LoadVideo("intro", window, function(widget, player)
//         widget:SetSize(player.width, player.height)
//         player:Play()
//     end, function() ... end)
//
// "intro" is an MP4 file that is stored as the resource "videos/intro.kessab". It is copied out to
// the writable folder the first time, and again when an update has brought a newer one or the copy
// turns out to be damaged.
//
// `cb` comes once the first picture is there, `errcb` when the video can't be played; either may be
// absent. When the parent or the widget is destroyed before, neither comes. Player and render
// texture end with the widget, and that with a video that fails before `cb`. Main thread.
#pragma once

#include <string>

#include "engine/lua/values.h"

namespace engine {
class SceneObject;
}

namespace client {

class VideoHelper {
public:
    static void LoadVideo(std::string video, engine::SceneObject* parent, engine::LuaFunction cb,
                          engine::LuaFunction errcb);
};

}  // namespace client
