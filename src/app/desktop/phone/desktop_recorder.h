// `DesktopRecorder`: the desktop's side of `SoundRecorder`. It records into an Ogg file, which it
// reports as "local/<name>.ogg@<seconds>", and meanwhile tells the volume from 0 to 100 ten times a
// second. Without a microphone, or with nothing heard, it reports "error@0".
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/desktop/every_frame.h"
#include "app/desktop/phone/host_source.h"
#include "core/singleton.h"
#include "engine/audio/microphone.h"

namespace client {

class DesktopRecorder : public Singleton<DesktopRecorder> {
public:
    static constexpr int kMostSeconds = 300;  // then it stops by itself

    // Of that sound file, or else of the player. A recording under way is dropped.
    void start(const std::optional<std::string>& file);
    void stop();

    void play(const std::string& data);  // of "PlayRecord"; one at a time
    void end_playing() { speaker_.end(); }

private:
    void step();

    std::unique_ptr<engine::Microphone> microphone_;  // while it records
    std::vector<float> samples_;
    std::size_t measured_ = 0;  // so many of them have been told as volumes
    HostSource speaker_;
    EveryFrame frames_{[this] { step(); }};
};

}  // namespace client
