// The sound of a video, for the mixer to stream like any other. It has a decoder of its own, so it
// never waits for pictures.
#pragma once

#include <optional>
#include <string>

#include "engine/audio/sound.h"

namespace engine {

class TrackDecoder;

// Cut or filled up with silence to last `seconds`, and mixed down to two channels at most. None
// when the file, which `opened` has open, has no sound that can be played.
std::optional<Sound> sound_of_video(const std::string& path, const TrackDecoder& opened,
                                    double seconds);

}  // namespace engine
