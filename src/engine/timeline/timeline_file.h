// Reads `.timeline.json` files:
//
//     {"fps": 30, "tracks": [
//         {"class": "CameraTrack", "name": "cameras", "clips": [
//             {"name": "wide", "start": 0, "duration": 2, "virtualCamera": "far"}]},
//         {"class": "PlayableTrack", "name": "events", "clips": [
//             {"class": "TLLuaEventAsset", "start": 1, "eventName": "shatter"}]}]}
//
// Beside its name and its times, in seconds, a clip holds the stored fields of its asset. It needs
// a class only where the track takes several. Without a duration it has that of its asset.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "engine/timeline/timeline_asset.h"

namespace engine {

struct TimelineKind {
    using Type = TimelineAsset;
    static constexpr std::string_view suffix = ".timeline.json";

    static Json read(std::span<const std::uint8_t> file);
    static TimelineAsset* make(Json& content);
    static void link(TimelineAsset& timeline, Json& content, const References& refs);
};

}  // namespace engine
