/*
 * Looks up FFmpeg's functions by name at run time, and turns its error codes into exceptions. The
 * first `find` loads the library, and each use of `FFMPEG` then keeps the pointer it got.
 */
#include "engine/video/ffmpeg.h"

#include <dlfcn.h>

#include <stdexcept>
#include <string>

namespace engine::ffmpeg {
namespace {

void* find_in(void* library, const char* function) {
    void* const found = dlsym(library, function);
    if (!found) throw std::runtime_error(std::string("FFmpeg has no ") + function);
    return found;
}

// The one for containers needs all the others, so their functions are found through it.
void* load() {
    // The major version is that of the headers, whose struct layouts this code is compiled with.
    void* const library =
        dlopen("libavformat.so." AV_STRINGIFY(LIBAVFORMAT_VERSION_MAJOR), RTLD_LAZY);
    if (!library) throw std::runtime_error(dlerror());
    reinterpret_cast<decltype(&av_log_set_level)>(find_in(library, "av_log_set_level"))(
        AV_LOG_QUIET);
    return library;
}

}  // namespace

void* find(const char* function) {
    // Threads that come here together load it once. If `load` throws, the next call tries again.
    static void* const library = load();
    return find_in(library, function);
}

int check(int result) {
    if (result >= 0) return result;
    char text[AV_ERROR_MAX_STRING_SIZE]{};
    FFMPEG(av_strerror)(result, text, sizeof text);
    throw std::runtime_error(text);
}

// FFmpeg nulls the pointer whose address it gets, here only the parameter.
void Free::operator()(AVFormatContext* input) const { FFMPEG(avformat_close_input)(&input); }
void Free::operator()(AVCodecContext* codec) const { FFMPEG(avcodec_free_context)(&codec); }
void Free::operator()(AVFrame* frame) const { FFMPEG(av_frame_free)(&frame); }
void Free::operator()(AVPacket* packet) const { FFMPEG(av_packet_free)(&packet); }
void Free::operator()(SwrContext* resampler) const { FFMPEG(swr_free)(&resampler); }

}  // namespace engine::ffmpeg
