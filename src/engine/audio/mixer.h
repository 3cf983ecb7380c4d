// `Mixer`: where all sounds come together. Games use `AudioSource`; this is for back ends and
// tests.
//
// With a sound device, sounds go on whatever the frames do. Without one they are mixed all the
// same, as each frame begins, for as long as the last one took: the game is silent, but sounds last
// and end as they would. While the application is paused, all stand still.
//
// A device may come later than the game, or be lost, as when a headset is pulled out or the sound
// server starts anew. Sounds then go on without one, and are heard as soon as the machine has one.
//
// Main thread.
#pragma once

#include <memory>
#include <span>

#include "engine/application/event.h"

namespace engine {

class SoundDevice;

class Mixer {
public:
    static constexpr int kVoices = 255;  // so many sounds at a time
    static constexpr int kRate = 48'000;

    // Sounds go to the machine's device from now on. False while it has none. Both stop all sounds.
    static bool open_device();
    static void close();

    static int busy_voices();

    // Without a device: what was mixed, left and right in turns, at `kRate`.
    static inline Event<std::span<const float>> mixed;

    // For this folder. Where none is open, it opens one that nobody hears.
    static const std::shared_ptr<SoundDevice>& device();
};

}  // namespace engine
