/*
 * Decodes a video on a thread of its own, a few pictures ahead of the one that is shown. `take`
 * and `seek` tell that thread the wanted time through fields under `lock_`, and `wake_` rouses it
 * when there is room, a new place or an end. The first `ready_` entries of `pictures_` wait in the
 * order of their times. An exception ends the thread and leaves its text for `error`.
 */
#include "engine/video/video_reader.h"

#include <algorithm>
#include <stdexcept>

#include "engine/video/track_decoder.h"
#include "engine/video/video_sound.h"

namespace engine {
namespace {

// A picture counts as due this much early, so that rounding never holds it back for a frame.
constexpr double kLeeway = 1e-4;

// How far a pixel format shrinks the colours' planes: a shift of 1 halves that side.
struct PlaneLayout {
    AVPixelFormat format;
    int shift_x, shift_y;  // of the colours' planes
    bool full_range;
};
constexpr PlaneLayout kLayouts[]{
    {AV_PIX_FMT_YUV420P, 1, 1, false}, {AV_PIX_FMT_YUVJ420P, 1, 1, true},
    {AV_PIX_FMT_YUV422P, 1, 0, false}, {AV_PIX_FMT_YUVJ422P, 1, 0, true},
    {AV_PIX_FMT_YUV444P, 0, 0, false}, {AV_PIX_FMT_YUVJ444P, 0, 0, true}};

void copy_picture(const AVFrame& frame, VideoPicture& picture) {
    const auto layout = std::ranges::find(kLayouts, frame.format, &PlaneLayout::format);
    if (layout == std::end(kLayouts)) throw std::runtime_error("its pixel format can't be shown");
    picture.full_range = layout->full_range || frame.color_range == AVCOL_RANGE_JPEG;
    // Where the file doesn't name its colour space, the height decides.
    picture.high_definition = frame.colorspace == AVCOL_SPC_BT709 ||
                              (frame.colorspace == AVCOL_SPC_UNSPECIFIED && frame.height >= 720);
    for (int i = 0; i < 3; ++i) {
        VideoPicture::Plane& plane = picture.planes[std::size_t(i)];
        // Negating twice rounds up: a width of 5 with a shift of 1 gives 3, not 2.
        plane.width = i ? -(-frame.width >> layout->shift_x) : frame.width;
        plane.height = i ? -(-frame.height >> layout->shift_y) : frame.height;
        plane.bytes.resize(std::size_t(plane.width) * std::size_t(plane.height));
        auto to = plane.bytes.begin();
        for (std::ptrdiff_t row = 0; row < plane.height; ++row) {
            // Row by row, as FFmpeg's rows may be padded to more than the width.
            to = std::copy_n(frame.data[i] + row * frame.linesize[i], plane.width, to);
        }
    }
}

VideoFacts facts_of(const std::string& path, const TrackDecoder& decoder) {
    const AVStream& track = decoder.track();
    const double seconds = double(track.duration) * av_q2d(track.time_base);
    // An unknown duration is a negative number in FFmpeg, so it fails here too. Written this way
    // round, the test also refuses NaN.
    if (!(seconds >= 0.001)) throw std::runtime_error("it has no length");
    return {.seconds = seconds,
            .frame_rate = track.nb_frames > 0 ? double(track.nb_frames) / seconds : 30,
            .sound = sound_of_video(path, decoder, seconds)};
}

}  // namespace

VideoReader::VideoReader(std::string path)
    : thread_("video", Thread::kUsualStack, [this, path = std::move(path)] { run(path); }) {}

VideoReader::~VideoReader() {
    const std::lock_guard guard(lock_);
    // Set under the lock and followed by a wake, or a thread that waits for room would never see
    // it.
    ending_ = true;
    wake_.notify_one();
}

std::optional<VideoFacts> VideoReader::facts() {
    const std::lock_guard guard(lock_);
    return facts_;
}

std::string VideoReader::error() {
    const std::lock_guard guard(lock_);
    return error_;
}

bool VideoReader::take(double time, VideoPicture& picture) {
    const std::lock_guard guard(lock_);
    wanted_ = time + kLeeway;
    const std::size_t before = ready_;
    // The last due picture wins. With pictures at 0.04, 0.08 and 0.12 and a time of 0.1, the first
    // two go and 0.08 stays in `picture`. Swapping leaves the old buffers in the queue for new
    // pictures.
    for (; ready_ > 0 && pictures_[0].time <= wanted_; drop_oldest()) {
        std::swap(picture, pictures_[0]);
    }
    if (ready_ < before) wake_.notify_one();
    return ready_ < before;
}

void VideoReader::seek(double time) {
    const std::lock_guard guard(lock_);
    seek_ = wanted_ = time;
    // Everything decoded so far belongs to the old place.
    ready_ = 0;
    wake_.notify_one();
}

void VideoReader::drop_oldest() {
    // The first entry moves to the end instead of being destroyed, so its buffers are used again.
    std::rotate(pictures_.begin(), pictures_.begin() + 1, pictures_.end());
    --ready_;
}

// A picture whose successor is due already will never be shown.
bool VideoReader::has_room() const { return ready_ < kAhead || pictures_[1].time <= wanted_; }

void VideoReader::run(const std::string& path) try {
    TrackDecoder track(path, AVMEDIA_TYPE_VIDEO);
    decode(track, facts_of(path, track));
} catch (const std::exception& error) {
    const std::lock_guard guard(lock_);
    error_ = error.what();
}

void VideoReader::decode(TrackDecoder& track, const VideoFacts& facts) {
    VideoPicture picture;
    double round_begins = 0, from = 0;
    bool any_this_round = false;
    std::unique_lock guard(lock_);
    while (!ending_) {
        const std::optional<double> sought = std::exchange(seek_, {});
        // Decoding runs without the lock, so `take` doesn't have to wait for it.
        guard.unlock();
        if (sought) {
            track.seek(from = *sought);
            round_begins = 0;
        }
        const AVFrame* const frame = track.next();
        const double time = frame ? std::clamp(track.time_of(*frame), 0.0, facts.seconds) : 0;
        // A seek lands on an earlier key frame, so pictures that are over by the wanted time are
        // skipped. For 1 second at 25 frames a second, the one at 0.96 ends at 1.0 and is left
        // out, and the one at 1.0 is the first shown.
        const bool shown = frame && time + 1 / facts.frame_rate > from + kLeeway;
        if (shown) {
            copy_picture(*frame, picture);
            // The very first picture gets the time 0 whatever its own is, so that the player finds
            // it at once. Only this thread writes `facts_`, so it may read it here without the
            // lock.
            picture.time = round_begins + (facts_ ? time : 0);
        } else if (!frame) {
            // Reaching the end right after a start from 0 means that no round would ever give a
            // picture, and the loop would never rest.
            if (!any_this_round && from == 0) throw std::runtime_error("it has no pictures");
            track.seek(from = 0);
            // It goes on with the next round unasked, so a loop has no gap. The second round of a
            // 10 second video has times from 10 on.
            round_begins += facts.seconds;
        }
        any_this_round = frame != nullptr;

        guard.lock();
        if (!shown) continue;
        wake_.wait(guard, [this] { return ending_ || seek_ || has_room(); });
        // After a seek the finished picture is out of place and is dropped too.
        if (ending_ || seek_) continue;
        // There was room in a full queue only because the second picture is due already.
        if (ready_ == kAhead) drop_oldest();
        std::swap(pictures_[ready_++], picture);
        if (facts_) continue;
        // Published under the same lock as the first picture, so whoever sees the facts can take
        // that picture.
        facts_ = facts;
        facts_->width = frame->width;  // the container doesn't know it for every codec
        facts_->height = frame->height;
    }
}

}  // namespace engine
