/*
 * Records from a microphone, or from a sound file in its place, and plays records back. `start`
 * chooses the source, `step` gathers samples and tells their volume, and `stop` hands them to
 * `save`, which encodes and writes in the background. `microphone_` tells whether a recording is
 * under way: without it, `step` and `stop` do nothing. The result goes back through `report`, also
 * when it is a failure.
 */
#include "app/desktop/phone/desktop_recorder.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "app/desktop/phone/request_data.h"
#include "app/desktop/seat.h"
#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "engine/audio/sound_file.h"
#include "engine/content/background.h"
#include "platform/host_activity.h"
#include "platform/services/sound_recorder.h"

namespace client {
namespace {

using engine::Microphone;

void report(std::string result) {
    HostActivity::call_back("SoundRecorderHelper_OnRecordFinish", std::move(result));
}

void fail(std::string_view why) {
    VLog::LogWarning("nothing is recorded: {0}", why);
    report("error@0");
}

// The loudest sample in either direction counts: a peak of 0.25 gives 25, silence gives 0.
int volume_of(std::span<const float> samples) {
    float peak = 0;
    for (const float sample : samples) peak = std::max(peak, std::abs(sample));
    return int(std::lround(100 * peak));
}

void save(std::vector<float> samples, int rate) {
    std::random_device random;
    const std::string name = format("local/{0:x8}{1:x8}.ogg", random(), random());
    // Rounded, but at least 1: 2.6 seconds are told as 3, and 0.3 as 1.
    const long seconds = std::max(1L, std::lround(double(samples.size()) / rate));
    // The samples are moved into the task, and the path is made before it starts. The task doesn't
    // report by itself but returns the function that does.
    engine::run_in_background([=, samples = std::move(samples),
                               file = SoundRecorder::file_of(name)]() -> engine::Outcome {
        try {
            const Bytes ogg = write_sound_file(engine::SoundFileKind::kOgg, 1, rate, samples);
            if (!FileHelperEx::WriteAllBytesAbs(file, ogg)) throw HostError("it can't be saved");
            return [=] { report(format("{0}@{1}", name, seconds)); };
        } catch (const std::runtime_error& error) {
            // The text is copied, since the error is gone once this handler is left.
            return [why = std::string(error.what())] { fail(why); };
        }
    });
}

}  // namespace

void DesktopRecorder::start(const std::optional<std::string>& file) try {
    // Cleared first, so that a start that fails leaves no older recording running.
    microphone_.reset();
    samples_.clear();
    measured_ = 0;
    if (file) {
        microphone_ = Microphone::hearing(engine::read_sound_file(read_file(*file)));
    } else if (Seat::current) {
        microphone_ = Microphone::open();
    }
    if (!microphone_) fail("there is no microphone");
} catch (const std::runtime_error& error) {
    fail(error.what());
}

void DesktopRecorder::step() {
    if (!microphone_) return;
    microphone_->read(samples_);
    const std::size_t rate = microphone_->rate();
    // A tenth of a second: at a rate of 48000 it waits for 4800 new samples. The limit below is
    // looked at just as often.
    if (samples_.size() - measured_ < rate / 10) return;
    // Takes the samples since the last volume and marks them as told in the same step.
    const auto fresh = std::span(samples_).subspan(std::exchange(measured_, samples_.size()));
    HostActivity::call_back("SoundRecorderHelper_VolumeChanged", std::to_string(volume_of(fresh)));
    if (samples_.size() >= kMostSeconds * rate) stop();
}

void DesktopRecorder::stop() {
    // Moved out first, so a second stop finds nothing, and the microphone is closed on each way
    // out.
    const std::unique_ptr<Microphone> microphone = std::move(microphone_);
    if (!microphone) return;
    // Fetches what came in since the last step, or the end would be cut off.
    microphone->read(samples_);
    if (samples_.empty()) return fail("it was too short");
    save(std::exchange(samples_, {}), microphone->rate());
}

void DesktopRecorder::play(const std::string& data) {
    const std::string file = SoundRecorder::file_of(RequestData(data).text("recordName"));
    // A missing record is a warning and leaves the speaker as it is.
    if (!file_exists(file)) return VLog::LogWarning("there is no record {0}", file);
    speaker_.play(engine::make<engine::AudioClip>(engine::read_sound_file(read_file(file))));
}

}  // namespace client
