/*
 * Opens an MP4 file, picks one of its tracks and decodes that frame by frame. `next` asks the
 * codec for a frame and feeds it packets for as long as it has none. Times are converted between
 * the track's own units and seconds from the first picture, in `time_of` one way and in `seek` the
 * other.
 */
#include "engine/video/track_decoder.h"

#include <filesystem>
#include <span>
#include <stdexcept>

#include "engine/math.h"

namespace engine {
namespace {

using ffmpeg::check;

// The codec gets this as its limit and refuses larger pictures.
constexpr std::int64_t kMostPixels = 4096 * 4096;

}  // namespace

TrackDecoder::TrackDecoder(const std::string& path, AVMediaType kind)
    : packet_(FFMPEG(av_packet_alloc)()), frame_(FFMPEG(av_frame_alloc)()) {
    open_file(path);
    // A decoder for sound needs the video track too: its start is the zero of all times, so sound
    // and pictures share one clock.
    const AVStream* const pictures = find_track(AVMEDIA_TYPE_VIDEO);
    const AVStream* const wanted = find_track(kind);
    if (!pictures || !wanted) throw std::runtime_error("it holds no video");
    if (pictures->start_time != AV_NOPTS_VALUE) {
        origin_ = double(pictures->start_time) * av_q2d(pictures->time_base);
    }
    track_ = file_->streams[wanted->index];
    for (AVStream* other : std::span(file_->streams, file_->nb_streams)) {
        // The file's reader then skips the packets of the other tracks.
        if (other != track_) other->discard = AVDISCARD_ALL;
    }
    refuse_cut_file(FFMPEG(avio_size)(file_->pb));

    const AVCodec* const decoder = FFMPEG(avcodec_find_decoder)(track_->codecpar->codec_id);
    if (!decoder) throw std::runtime_error("its codec is unknown");
    codec_.reset(FFMPEG(avcodec_alloc_context3)(decoder));
    check(FFMPEG(avcodec_parameters_to_context)(codec_.get(), track_->codecpar));
    codec_->pkt_timebase = track_->time_base;
    codec_->max_pixels = kMostPixels;
    check(FFMPEG(avcodec_open2)(codec_.get(), decoder, nullptr));
}

void TrackDecoder::open_file(const std::string& path) {
    std::error_code ignored;
    if (!std::filesystem::is_regular_file(path, ignored)) {
        throw std::runtime_error("there is no such file");
    }
    AVFormatContext* opened = nullptr;
    // With "file:" in front, no path is taken for an address of another protocol, and the given
    // format spares FFmpeg from guessing one.
    check(FFMPEG(avformat_open_input)(&opened, ("file:" + path).c_str(),
                                      FFMPEG(av_find_input_format)("mp4"), nullptr));
    // Owned only from here on, as a failed opening frees its context itself.
    file_.reset(opened);
}

// Where the table of contents comes first, half a file opens like a whole one.
void TrackDecoder::refuse_cut_file(std::int64_t size) {
    const int count = FFMPEG(avformat_index_get_entries_count)(track_);
    const AVIndexEntry* const last = FFMPEG(avformat_index_get_entry)(track_, count - 1);
    // A last entry at 900 with 200 bytes needs a file of 1100. With a size of 1000, 900 > 800 and
    // it is refused. An empty index has no last entry and is refused as well.
    if (!last || last->pos > size - last->size) throw std::runtime_error("it is cut off");
}

const AVStream* TrackDecoder::find_track(AVMediaType kind) const {
    for (const AVStream* track : std::span(file_->streams, file_->nb_streams)) {
        // A cover image is stored as a video track of its own, which must not pass for the video.
        const bool is_cover = track->disposition & AV_DISPOSITION_ATTACHED_PIC;
        if (track->codecpar->codec_type == kind && !is_cover) return track;
    }
    return nullptr;
}

const AVFrame* TrackDecoder::next() {
    for (;;) {
        const int result = FFMPEG(avcodec_receive_frame)(codec_.get(), frame_.get());
        if (result == AVERROR_EOF) return nullptr;
        // EAGAIN means that the codec needs another packet before it can give a frame.
        if (result != AVERROR(EAGAIN)) return check(result), frame_.get();
        send_packet();
    }
}

void TrackDecoder::send_packet() {
    int result;
    do {
        FFMPEG(av_packet_unref)(packet_.get());
        result = FFMPEG(av_read_frame)(file_.get(), packet_.get());
    } while (result >= 0 && packet_->stream_index != track_->index);
    if (result != AVERROR_EOF) check(result);
    // At the end of the file the null packet makes the codec hand out the frames it still holds.
    // Only then does `next` see the end.
    check(FFMPEG(avcodec_send_packet)(codec_.get(), result >= 0 ? packet_.get() : nullptr));
}

double TrackDecoder::time_of(const AVFrame& frame) const {
    return double(frame.best_effort_timestamp) * av_q2d(track_->time_base) - origin_;
}

void TrackDecoder::seek(double seconds) {
    const auto place = number_cast<std::int64_t>((seconds + origin_) / av_q2d(track_->time_base));
    // Goes to a key frame at or before the place, since decoding can start only there. The caller
    // has to skip what comes too early.
    check(FFMPEG(av_seek_frame)(file_.get(), track_->index, place, AVSEEK_FLAG_BACKWARD));
    // Drops the frames of the old place, and lets the codec take packets again after it was
    // drained.
    FFMPEG(avcodec_flush_buffers)(codec_.get());
}

}  // namespace engine
