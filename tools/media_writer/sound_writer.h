// Sounds out of notes, and files of them. Equal samples give equal files.
//
//     const std::string chime = ogg_file(play_notes({{.hertz = 880, .decay = 0.2}}, 1, 44'100));
#pragma once

#include <span>
#include <string>
#include <vector>

namespace tools {

// `media_writer.h` says what these mean.
struct Note {
    double hertz = 440, at = 0, seconds = 1, volume = 0.5, attack = 0.01, decay = 0;
    std::vector<double> overtones = {};
    bool roars = false;
};

// One channel. In a loop, what rings beyond the end comes in at the start.
std::vector<float> play_notes(const std::vector<Note>& notes, double seconds, int rate,
                              bool loop = false);

std::string ogg_file(std::span<const float> samples, int channels = 1, int rate = 44'100);
std::string wav_file(std::span<const float> samples, int channels = 1, int rate = 44'100);

}  // namespace tools
