// `Microphone`: hears from its making to its end, in one channel. Main thread.
//
//     if (const auto microphone = Microphone::open()) ... microphone->read(samples);     // each
//     frame
#pragma once

#include <memory>
#include <vector>

#include "engine/audio/sound.h"

namespace engine {

class Microphone {
public:
    static std::unique_ptr<Microphone> open();  // the machine's; null when it has none
    // Hears that sound by the frame's clock, and silence behind it. Throws as `decode` does.
    static std::unique_ptr<Microphone> hearing(const Sound& sound);

    virtual ~Microphone() = default;

    virtual int rate() const = 0;
    // Appends what it has heard since the last time. It keeps some seconds at least.
    virtual void read(std::vector<float>& samples) = 0;
};

}  // namespace engine
