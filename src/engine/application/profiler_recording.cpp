/*
 * Writes one record of fixed size to a file for each frame. `record` opens the file and starts the
 * clock, `note` fills in one phase at a time, and the last phase, `kEnd`, completes the record and
 * writes it. A failed write ends the recording.
 */
#include <chrono>
#include <fstream>
#include <optional>
#include <type_traits>
#include <utility>

#include "engine/application/log.h"
#include "engine/application/profiler.h"
#include "engine/application/time.h"
#include "engine/reset.h"

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;

struct Recording {
    std::string path;
    std::ofstream file;
    // Recording may begin in the middle of this frame, so its incomplete record is never written.
    std::uint32_t begun_in = Time::frame();
    Clock::time_point last = Clock::now();
    Profiler::Frame frame = {};
};
std::optional<Recording> recording;

const Reset reset{[] { Profiler::stop_recording(); }};

}  // namespace

bool Profiler::record(const std::string& path) {
    // Records go out as raw bytes, so the layout is the format: 4 for the number, 9 times 4 for
    // the phases and 2 times 4 for the memory make 48.
    static_assert(std::is_trivially_copyable_v<Frame> && sizeof(Frame) == 48);
    stop_recording();
    recording.emplace(path, std::ofstream(path, std::ios::binary));
    recording->file << kFileHeader;
    records_ = true;
    // Flushing brings out a path that can't be written now, not frames later.
    if (recording->file.flush()) return true;
    log_error("can't write " + path);
    stop_recording();
    return false;
}

void Profiler::stop_recording() {
    records_ = false;
    recording.reset();
}

void Profiler::note(Phase phase) {
    const Clock::time_point now = Clock::now();
    Frame& frame = recording->frame;
    // Each phase begins where the one before ended, so no time falls between them.
    frame.phases[phase] =
        std::chrono::duration<float, std::milli>(now - std::exchange(recording->last, now)).count();
    if (phase != kEnd || Time::frame() == recording->begun_in) return;
    const Memory heap = memory();
    frame.number = Time::frame();
    frame.in_use = static_cast<std::uint32_t>(heap.in_use >> 10);
    frame.reserved = static_cast<std::uint32_t>(heap.reserved >> 10);
    if (recording->file.write(reinterpret_cast<const char*>(&frame), sizeof frame)) return;
    log_error("can't write on in " + recording->path);
    stop_recording();
}

}  // namespace engine
