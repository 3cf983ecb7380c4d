/*
 * Decodes the audio track of a video into float samples, at the track's own rate and with two
 * channels at most. `sound_of_video` only works out the format and hands back a maker of decoders;
 * each decoder then opens the file for itself. Its `read` takes samples from `rest_`, a view of
 * the last converted frame, and asks `decode_more` for another once that is used up.
 */
#include "engine/video/video_sound.h"

#include <algorithm>

#include "engine/math.h"
#include "engine/video/track_decoder.h"

namespace engine {
namespace {

using ffmpeg::check;

class VideoSoundDecoder final : public SoundDecoder {
public:
    VideoSoundDecoder(const std::string& path, const SoundFormat& format)
        : track_(path, AVMEDIA_TYPE_AUDIO), format_(format) {}

    void read(std::span<float> samples) override {
        // `decode_more` runs only when `rest_` is empty, since the next conversion overwrites the
        // memory that it views. After the track's end what is left of `samples` becomes zeros.
        while (!samples.empty() && (!rest_.empty() || decode_more())) {
            // Where the track begins late, silence comes first.
            const auto silence = std::min<std::size_t>(samples.size(), silence_);
            const std::size_t count = std::min(samples.size() - silence, rest_.size());
            std::copy_n(rest_.begin(), count, std::fill_n(samples.begin(), silence, 0.0f));
            silence_ -= silence;
            rest_ = rest_.subspan(count);
            samples = samples.subspan(silence + count);
        }
        std::ranges::fill(samples, 0.0f);
    }

    void seek(std::int64_t frame) override {
        constexpr double kRunUp = 0.1;  // a frame of the codec sounds right only after another
        track_.seek(double(frame) / format_.rate - kRunUp);
        // The track may come to stand before or after the place asked for, so `decode_more`
        // compares its first frames with this.
        sought_ = frame;
        rest_ = {};
        silence_ = 0;
    }

private:
    bool decode_more() {
        while (const AVFrame* const frame = track_.next()) {
            rest_ = convert(*frame);
            if (!sought_) return true;
            const auto early = number_cast<std::int64_t>(
                std::round(double(*sought_) - track_.time_of(*frame) * format_.rate));
            // For frame 48000 at 48000 Hz, a piece that starts at 0.98 s, or 47040, is 960 early.
            // If it holds 1024, the last 64 are used; if it holds 960 or fewer, it is skipped
            // whole.
            if (early >= std::ssize(rest_) / format_.channels) continue;
            if (early > 0) rest_ = rest_.subspan(std::size_t(early * format_.channels));
            // A track that stands 480 frames late gives -480, which in stereo makes 960 samples of
            // silence.
            if (early < 0) silence_ = (0 - std::uint64_t(early)) * std::uint64_t(format_.channels);
            sought_.reset();
            return true;
        }
        rest_ = {};
        return false;
    }

    std::span<const float> convert(const AVFrame& frame) {
        FFMPEG(av_frame_unref)(converted_.get());
        FFMPEG(av_channel_layout_default)(&converted_->ch_layout, format_.channels);
        converted_->sample_rate = format_.rate;
        converted_->format = AV_SAMPLE_FMT_FLT;
        check(FFMPEG(swr_convert_frame)(resampler_.get(), converted_.get(), &frame));
        const std::span samples(reinterpret_cast<float*>(converted_->data[0]),
                                std::size_t(converted_->nb_samples * format_.channels));
        limit(samples);
        return samples;
    }

    TrackDecoder track_;
    const SoundFormat format_;
    const ffmpeg::Resampler resampler_{FFMPEG(swr_alloc)()};
    const ffmpeg::Frame converted_{FFMPEG(av_frame_alloc)()};
    std::optional<std::int64_t> sought_ = 0;  // until a frame has shown where the track stands
    std::uint64_t silence_ = 0;               // samples that come before `rest_`
    std::span<const float> rest_;
};

}  // namespace

std::optional<Sound> sound_of_video(const std::string& path, const TrackDecoder& opened,
                                    double seconds) {
    const AVStream* const track = opened.find_track(AVMEDIA_TYPE_AUDIO);
    if (!track) return {};
    const int rate = track->codecpar->sample_rate;
    const SoundFormat format{std::min(track->codecpar->ch_layout.nb_channels, 2), rate,
                             number_cast<std::int64_t>(seconds * rate + 0.5)};
    if (!format.playable()) return {};
    // The maker can run long after this call, so it holds copies of the path and the format.
    return Sound{format, [=] { return std::make_unique<VideoSoundDecoder>(path, format); }};
}

}  // namespace engine
