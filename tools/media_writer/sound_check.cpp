/*
 * Decodes the sounds that lie in bundles and turns each failure into a line of advice. Files are
 * chosen by ending and path, then read at their beginning and end. One that can be read but has an
 * ending that the client ignores gets a better name, chosen by its content. A `std::runtime_error`
 * from reading ends only that file's check, so the rest are still looked at.
 */
#include "tools/media_writer/sound_check.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "engine/audio/audio_clip.h"
#include "engine/audio/sound_file.h"

namespace tools {
namespace {

// Others than the first two the client takes for no sound, whatever they hold.
constexpr std::string_view kEndings[]{".ogg", ".wav", ".oga", ".opus", ".mp3", ".flac",
                                      ".m4a", ".aac", ".wma", ".aif",  ".aiff"};

bool is_sound(const std::filesystem::path& path) {
    std::string ending = path.extension();
    // `std::tolower` is undefined for negative values, hence the unsigned parameter.
    std::ranges::transform(ending, ending.begin(), [](unsigned char c) { return std::tolower(c); });
    return std::ranges::find(kEndings, ending) != std::end(kEndings);
}

bool is_in_bundle(const std::string& path) {
    return path.starts_with("bundles/") || path.find(".kessab/") != path.npos;
}

// Throws what the client would log. Of a long sound the beginning and the end have to do.
void play(const std::string& content) {
    const engine::Sound sound = engine::read_sound_file({content.begin(), content.end()});
    const std::unique_ptr<engine::SoundDecoder> decoder = sound.open();
    const engine::SoundFormat& format = sound.format;
    const auto frames =
        std::min(format.frames, std::int64_t(engine::AudioClip::kLongestDecoded * format.rate));
    std::vector<float> samples(std::size_t(frames * format.channels));
    // Both starts are 0 for a sound within the limit; a longer one is read from 0 and again so
    // that the window closes with its last frame.
    for (const std::int64_t first : {std::int64_t{0}, format.frames - frames}) {
        decoder->seek(first);
        decoder->read(samples);
    }
}

}  // namespace

std::vector<std::string> faults_in_sounds(const std::map<std::string, std::string>& files) {
    std::vector<std::string> faults;
    for (const auto& [path, content] : files) {
        const std::filesystem::path file = path;
        if (!is_sound(file) || !is_in_bundle(path)) continue;
        try {
            play(content);
            // Compared as written, so "click.OGG" is told to become "click.ogg" although
            // `is_sound` ignores case.
            if (file.extension() == kEndings[0] || file.extension() == kEndings[1]) continue;
            // The test's result is the index: a WAV file begins with "RIFF" and gets 1, ".wav";
            // others get 0, ".ogg".
            const std::string ending(kEndings[content.starts_with("RIFF")]);
            faults.push_back(path + " can't be played under that name: call it " +
                             file.stem().string() + ending);
        } catch (const std::runtime_error& error) {
            faults.push_back(path + " can't be played (" + error.what() +
                             "): make it an Ogg Vorbis file with one or two channels");
        }
    }
    return faults;
}

}  // namespace tools
