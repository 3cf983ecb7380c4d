// FFmpeg's libraries, which are loaded when the first of their functions is called: they bring more
// than a hundred others with them, and most runs of a game show no video.
//
//     const ffmpeg::Frame frame(FFMPEG(av_frame_alloc)());
//     ffmpeg::check(FFMPEG(avcodec_receive_frame)(codec.get(), frame.get()));
//
// Any thread. Where the libraries are missing, every call throws `std::runtime_error`.
#pragma once

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
}

#include <memory>

#define FFMPEG(function)                                                                \
    ([] {                                                                               \
        static const auto found =                                                       \
            reinterpret_cast<decltype(&::function)>(::engine::ffmpeg::find(#function)); \
        return found;                                                                   \
    }())

namespace engine::ffmpeg {

void* find(const char* function);

// Gives the result back, unless it is an error: then it throws that as `std::runtime_error`.
int check(int result);

struct Free {
    void operator()(AVFormatContext* input) const;
    void operator()(AVCodecContext* codec) const;
    void operator()(AVFrame* frame) const;
    void operator()(AVPacket* packet) const;
    void operator()(SwrContext* resampler) const;
};
using Input = std::unique_ptr<AVFormatContext, Free>;
using Codec = std::unique_ptr<AVCodecContext, Free>;
using Frame = std::unique_ptr<AVFrame, Free>;
using Packet = std::unique_ptr<AVPacket, Free>;
using Resampler = std::unique_ptr<SwrContext, Free>;

}  // namespace engine::ffmpeg
