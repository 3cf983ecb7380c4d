/*
 * Encodes computed pictures and optional samples with FFmpeg into an MP4 file in memory. `Output`
 * owns the container and its buffer, and each `Track` owns an encoder and one frame that it fills
 * again and again. The order matters: all tracks must exist before `begin` writes the header that
 * describes them, and each must be finished, which empties its encoder, before the output is.
 */
#include "tools/media_writer/video_writer.h"

#include <algorithm>
#include <stdexcept>

#include "engine/video/ffmpeg.h"

namespace tools {
namespace {

namespace ffmpeg = engine::ffmpeg;
using ffmpeg::check;

// An MP4 file in memory.
class Output {
public:
    Output() {
        check(FFMPEG(avformat_alloc_output_context2)(&file, nullptr, "mp4", nullptr));
        // Keeps changeable data, such as the library's version, out of the file.
        file->flags |= AVFMT_FLAG_BITEXACT;
        check(FFMPEG(avio_open_dyn_buf)(&file->pb));
    }
    ~Output() {
        std::uint8_t* bytes = nullptr;
        // Hands the buffer over, so it has to be freed here, and needs `file->pb`, so it comes
        // before the context goes.
        FFMPEG(avio_close_dyn_buf)(file->pb, &bytes);
        FFMPEG(av_free)(bytes);
        FFMPEG(avformat_free_context)(file);
    }
    Output(const Output&) = delete;

    void begin(std::size_t room_for_contents) {
        AVDictionary* options = nullptr;
        // Reserves space at the front, where the trailer later puts the table of contents. If that
        // doesn't fit, writing the trailer fails.
        FFMPEG(av_dict_set_int)(&options, "moov_size", std::int64_t(room_for_contents), 0);
        const int result = FFMPEG(avformat_write_header)(file, &options);
        // Freed before the check, which may throw.
        FFMPEG(av_dict_free)(&options);
        check(result);
    }
    std::string finish() {
        check(FFMPEG(av_write_trailer)(file));
        std::uint8_t* bytes = nullptr;
        // The buffer still belongs to the context; the returned string is a copy.
        const int size = FFMPEG(avio_get_dyn_buf)(file->pb, &bytes);
        return {bytes, bytes + size};
    }

    AVFormatContext* file = nullptr;
};

class Track {
public:
    template <typename Settle>
    Track(Output& output, AVCodecID id, Settle settle)
        : file_(output.file),
          codec_(FFMPEG(avcodec_alloc_context3)(FFMPEG(avcodec_find_encoder)(id))),
          stream_(FFMPEG(avformat_new_stream)(file_, nullptr)) {
        // MP4 keeps the encoder's setup data in its header rather than in the packets.
        codec_->flags |= AV_CODEC_FLAG_GLOBAL_HEADER | AV_CODEC_FLAG_BITEXACT;
        // Must set formats and sizes now: opening the encoder and allocating the frame's buffer
        // depend on them.
        settle(*codec_, *frame_);
        check(FFMPEG(avcodec_open2)(codec_.get(), nullptr, nullptr));
        check(FFMPEG(avcodec_parameters_from_context)(stream_->codecpar, codec_.get()));
        // Only a wish: writing the header may choose another time base, which is why `send`
        // converts the times.
        stream_->time_base = codec_->time_base;
        check(FFMPEG(av_frame_get_buffer)(frame_.get(), 0));
    }

    template <typename Fill>
    void add(std::int64_t time, Fill fill) {
        // The encoder may still hold the last frame's data; then this gives the frame a buffer of
        // its own.
        check(FFMPEG(av_frame_make_writable)(frame_.get()));
        frame_->pts = time;
        fill(*frame_);
        send(frame_.get());
    }
    // A null frame tells the encoder that no more come, so it gives out what it held back.
    void finish() { send(nullptr); }

private:
    void send(const AVFrame* next) {
        check(FFMPEG(avcodec_send_frame)(codec_.get(), next));
        const ffmpeg::Packet packet(FFMPEG(av_packet_alloc)());
        // A negative result usually means that the encoder wants more input or has ended, so it
        // just ends the loop.
        while (FFMPEG(avcodec_receive_packet)(codec_.get(), packet.get()) >= 0) {
            if (packet->duration == 0) packet->duration = 1;
            FFMPEG(av_packet_rescale_ts)(packet.get(), codec_->time_base, stream_->time_base);
            packet->stream_index = stream_->index;
            check(FFMPEG(av_interleaved_write_frame)(file_, packet.get()));
        }
    }

    AVFormatContext* file_;
    const ffmpeg::Codec codec_;
    AVStream* stream_;
    const ffmpeg::Frame frame_{FFMPEG(av_frame_alloc)()};
};

constexpr int kSamplesAtOnce = 1024;  // as AAC wants them

void settle_pictures(const Video& video, AVCodecContext& codec, AVFrame& frame) {
    constexpr int kCoarseness = 3;
    frame.width = codec.width = video.width;
    frame.height = codec.height = video.height;
    frame.format = codec.pix_fmt = AV_PIX_FMT_YUV420P;
    frame.quality = codec.global_quality = kCoarseness * FF_QP2LAMBDA;
    // Asks for a fixed quality instead of a bit rate.
    codec.flags |= AV_CODEC_FLAG_QSCALE;
    codec.time_base = {1, video.frame_rate};
    codec.colorspace = AVCOL_SPC_BT709;
    codec.color_primaries = AVCOL_PRI_BT709;
    codec.color_trc = AVCOL_TRC_BT709;
    codec.color_range = AVCOL_RANGE_MPEG;
}

void settle_sound(AVCodecContext& codec, AVFrame& frame) {
    FFMPEG(av_channel_layout_default)(&codec.ch_layout, 1);
    frame.ch_layout = codec.ch_layout;
    frame.format = codec.sample_fmt = AV_SAMPLE_FMT_FLTP;
    frame.nb_samples = kSamplesAtOnce;
    codec.sample_rate = Video::kSoundRate;
    // One unit is one sample, so `mp4_file` can pass the count of samples done as the time.
    codec.time_base = {1, Video::kSoundRate};
    codec.bit_rate = 64'000;
}

void paint(const Video& video, int number, AVFrame& frame) {
    for (int row = 0; row < video.height; ++row) {
        for (int x = 0; x < video.width; ++x) {
            // Frames are stored from the top row down, while `colour` counts from the bottom.
            const engine::Color32 c = video.colour(number, x, video.height - 1 - row);
            const float y = 0.2126f * c.r + 0.7152f * c.g + 0.0722f * c.b;
            // Video range: black becomes 16 and white 16 + 219 = 235; the half rounds.
            frame.data[0][row * frame.linesize[0] + x] = std::uint8_t(16.5f + y * 219 / 255);
            // Colour planes have half the width and height; each 2 by 2 block takes the colour of
            // its upper left pixel.
            if (row % 2 || x % 2) continue;
            const auto put = [&](int plane, float difference) {
                frame.data[plane][row / 2 * frame.linesize[plane] + x / 2] =
                    std::uint8_t(128.5f + difference * 224 / 255);
            };
            // The divisors are 2 * (1 - 0.0722) and, for red, 2 * (1 - 0.2126). They bring a
            // difference to at most 127.5 either way: pure blue gives 128.5 + 112, stored as 240.
            put(1, (c.b - y) / 1.8556f);
            put(2, (c.r - y) / 1.5748f);
        }
    }
}

}  // namespace

std::string mp4_file(const Video& video) {
    Output output;
    Track pictures(output, AV_CODEC_ID_MPEG4,
                   [&](auto& codec, auto& frame) { settle_pictures(video, codec, frame); });
    std::optional<Track> sound;
    if (!video.sound.empty()) sound.emplace(output, AV_CODEC_ID_AAC, settle_sound);
    // Room for 32 bytes per picture or sound block: 96 pictures and 192,000 samples make 2048 + 32
    // * (96 + 187) = 11,104.
    output.begin(2048 + 32 * (std::size_t(video.frames) + video.sound.size() / kSamplesAtOnce));

    for (int number = 0; number < video.frames; ++number) {
        pictures.add(number, [&](AVFrame& frame) { paint(video, number, frame); });
    }
    pictures.finish();
    for (std::size_t done = 0; done < video.sound.size(); done += kSamplesAtOnce) {
        sound->add(std::int64_t(done), [&](AVFrame& frame) {
            // Only the last block may be shorter: of 192,000 samples it has 512.
            frame.nb_samples =
                int(std::min<std::size_t>(kSamplesAtOnce, video.sound.size() - done));
            std::copy_n(&video.sound[done], frame.nb_samples,
                        reinterpret_cast<float*>(frame.data[0]));
        });
    }
    if (sound) sound->finish();
    return output.finish();
}

}  // namespace tools
