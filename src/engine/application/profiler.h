// `Profiler`: what the running game uses.
//
//     const Profiler::Memory heap = Profiler::memory();
//     VLog::Log("{0} of {1} MB", heap.in_use >> 20, heap.reserved >> 20);
//
// It reads the heap of the whole process, which takes some microseconds: ask a few times a second.
//
// It can also write what each frame costs into a file:
//
//     Profiler::record(folder + "/frames.log");
//     ...
//     Profiler::stop_recording();
//
// The file begins with `kFileHeader`, a line of text that names the fields of a `Frame` and their
// types; then come the frames, as they lie in memory. Main thread, except for `memory`.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

template <typename T>
class Describe;

class Profiler {
public:
    struct Memory {
        std::size_t in_use = 0, reserved = 0;  // bytes
    };
    static Memory memory();

    // What a frame spends its time on, in this order (`engine/scene/frame.h`).
    enum Phase {
        kBetween,  // since the last one: the host's own work, and waiting for the screen
        kEvents,
        kFixedSteps,
        kFrameSteps,
        kAnimation,
        kLateSteps,
        kCameras,
        kOverlay,
        kEnd,
        kPhaseCount,
    };
    struct Frame {
        std::uint32_t number;
        float phases[kPhaseCount];       // milliseconds
        std::uint32_t in_use, reserved;  // KB
    };
    static constexpr std::string_view kFileHeader =
        "number u32, ms: between events fixed_steps frame_steps animation late_steps cameras "
        "overlay end f32, KB: in_use reserved u32\n";

    // From the next frame on, in place of an earlier recording. False, with a logged error, when
    // the file can't be written.
    static bool record(const std::string& path);
    static void stop_recording();

    // The frame tells of each phase as that ends.
    static void end_phase(Phase phase) {
        if (records_) note(phase);
    }

    static void describe(Describe<Profiler>& c);

private:
    static void note(Phase phase);
    static inline bool records_ = false;
};

}  // namespace engine
