// `TrackDecoder`: the pictures or the sound of an MP4 file, frame by frame. It opens nothing but a
// plain local file, and takes it for no other container. Times are seconds from the first picture.
//
// Everything throws `std::runtime_error` when the file is missing or damaged. One thread at a time.
#pragma once

#include <string>

#include "engine/video/ffmpeg.h"

namespace engine {

class TrackDecoder {
public:
    TrackDecoder(const std::string& path, AVMediaType kind);

    const AVStream& track() const { return *track_; }
    const AVStream* find_track(AVMediaType kind) const;  // null when the file has none

    // Null at the end. It lasts until the next call.
    const AVFrame* next();
    double time_of(const AVFrame& frame) const;

    // The next frame is the one of that time, or an earlier one.
    void seek(double seconds);

private:
    void open_file(const std::string& path);
    void refuse_cut_file(std::int64_t size);
    void send_packet();

    ffmpeg::Input file_;
    AVStream* track_;
    double origin_ = 0;
    ffmpeg::Codec codec_;
    ffmpeg::Packet packet_;
    ffmpeg::Frame frame_;
};

}  // namespace engine
