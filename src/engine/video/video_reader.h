// `VideoReader`: a thread that opens a video and decodes its pictures a few ahead of the one that
// is shown. It goes round and round: in the second round of a video of 5 s, times begin at 5.
//
// Its owner never waits for it, except in the destructor, for one picture at most.
#pragma once

#include <array>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "engine/audio/sound.h"
#include "engine/threads/thread.h"

namespace engine {

class TrackDecoder;

struct VideoFacts {
    int width = 0, height = 0;
    double seconds = 0, frame_rate = 0;
    std::optional<Sound> sound;
};

struct VideoPicture {
    struct Plane {
        int width = 0, height = 0;
        std::vector<std::uint8_t> bytes;  // rows top down, without gaps
    };
    double time = 0;
    std::array<Plane, 3> planes;   // Y, Cb, Cr
    bool full_range = false;       // 0 to 255, not 16 to 235
    bool high_definition = false;  // BT.709, not BT.601
};

class VideoReader {
public:
    explicit VideoReader(std::string path);
    ~VideoReader();

    std::optional<VideoFacts> facts();  // once the first picture is there
    std::string error();                // empty until it has given up

    // Exchanges the picture for the latest one that is due, and drops those before it. False when
    // there is no new one.
    bool take(double time, VideoPicture& picture);
    void seek(double time);  // in the first round

private:
    static constexpr std::size_t kAhead = 4;

    void run(const std::string& path);
    void decode(TrackDecoder& track, const VideoFacts& facts);
    bool has_room() const;
    void drop_oldest();

    std::mutex lock_;
    std::condition_variable wake_;
    std::optional<VideoFacts> facts_;
    std::string error_;
    std::array<VideoPicture, kAhead> pictures_;  // the oldest first; the rest only keep memory
    std::size_t ready_ = 0;
    double wanted_ = 0;
    std::optional<double> seek_;
    bool ending_ = false;
    Thread thread_;
};

}  // namespace engine
