// `SoundStream`: a sound that is decoded piece by piece into the queue of one of OpenAL's sources,
// about a second ahead of what is heard. `StreamFeeder` is the thread that does so for all streams:
// they go on however long a frame takes.
//
// The main thread never waits for decoding, except in `catch_up`.
#pragma once

#include <array>
#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>

#include "engine/audio/sound.h"
#include "engine/threads/thread.h"

namespace engine {

class SoundStream {
public:
    SoundStream(unsigned source, Sound sound, std::int64_t first_frame, bool loop);

    void set_loop(bool loop);
    void set_paused(bool paused);
    std::optional<std::int64_t> frame();  // that is being played; none once it has ended
    std::string damage();                 // why it ended early, if it did

    // Leaves the source stopped and empty, and never touches it again.
    void close();
    bool closed();

    bool running_dry();
    void fill();

private:
    static constexpr int kPieces = 5;
    static constexpr int kPiecesPerSecond = 4;

    std::span<const float> decode_piece(bool loop);

    // With `lock_` held.
    bool wants_piece();
    void take_back_played();
    void queue(std::span<const float> samples);
    std::int64_t position();

    const Sound sound_;

    std::mutex decoding_;  // taken before `lock_`
    std::unique_ptr<SoundDecoder> decoder_;
    std::int64_t next_frame_;
    std::vector<float> piece_;

    std::mutex lock_;
    unsigned source_;  // 0 once closed
    std::array<unsigned, kPieces> buffers_;
    std::array<std::int64_t, kPieces> lengths_{};
    int oldest_ = 0, queued_ = 0;
    std::int64_t played_;  // frames before the oldest piece, over all rounds of a loop
    std::int64_t end_;     // likewise; counts only while it doesn't loop
    bool loop_;
    bool paused_ = false;
    bool drained_ = false;  // its last piece is queued
    std::string damage_;
};

class StreamFeeder {
public:
    StreamFeeder();
    ~StreamFeeder();

    void add(std::shared_ptr<SoundStream> stream);  // until it is closed

    // For a mixer that outruns the clock: fills those that would run dry, on the calling thread.
    void catch_up();

private:
    using Streams = std::vector<std::shared_ptr<SoundStream>>;
    void run();

    std::mutex lock_;
    std::condition_variable wake_;
    Streams streams_;
    bool added_ = false, ending_ = false;
    Thread thread_;
};

}  // namespace engine
