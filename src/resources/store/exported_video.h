// A player of videos needs a plain file. So a video's bundle, which holds nothing else, lies in the
// writable folder under this path once it was played.
#pragma once

#include <string>
#include <string_view>

namespace client {

constexpr std::string_view kVideos = "/assetbundle/android/videos/";

inline std::string exported_video(std::string bundle) {
    constexpr std::string_view kStored = ".kessab";
    for (std::size_t at; (at = bundle.find(kStored)) != bundle.npos;) {
        bundle.replace(at, kStored.size(), ".mp4");
    }
    return bundle;
}

}  // namespace client
