/*
 * Feeds single pairs of path and content to faults_in_sounds and compares the faults that come
 * back. Each row carries words that its one fault must hold, or an empty string where no fault may
 * come. The rows vary the extension, the codec, the channel count and the folder.
 */
#include "tools/media_writer/sound_check.h"

#include <gmock/gmock.h>

#include "tools/media_writer/sound_writer.h"

namespace tools {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

TEST(SoundCheck, ASoundThatTheGameCantPlayIsNamedWithAWayOut) {
    const std::vector<float> samples(48'000, 0.5f);
    const std::string ogg = ogg_file(samples), wav = wav_file(samples), place = "bundles/sound/x/x";
    std::string flac = ogg;
    // The literal is in two pieces because a hex escape takes every hex digit after it: in one
    // piece, the F of FLAC would belong to \x7f.
    flac.replace(flac.find("\1vorbis"), 7,
                 "\x7f"
                 "FLAC\1");
    const struct {
        std::string path, content, said;  // nothing, if it can be played
    } cases[]{
        {place + ".ogg", ogg, ""},
        {place + ".wav", wav, ""},
        {place + ".oga", ogg, "call it x.ogg"},
        {place + ".WAV", wav, "call it x.wav"},
        {place + ".mp3", "ID3", "neither an Ogg nor a WAV"},
        {place + ".ogg", ogg_file(samples, 4), "4 channels"},
        {place + ".ogg", flac, "neither Vorbis nor Opus"},
        {"package/platform/android/PlatformBundle.kessab/x.mp3", "ID3", "make it"},
        {"package/misc/ring.mp3", "the phone plays it", ""},
        {"bundles/sound/x/sound.json", "{}", ""},
    };
    for (const auto& [path, content, said] : cases) {
        const std::vector<std::string> faults = faults_in_sounds({{path, content}});
        if (said.empty()) {
            EXPECT_THAT(faults, IsEmpty()) << path;
        } else {
            // ElementsAre with a single matcher also demands that there is exactly one fault.
            EXPECT_THAT(faults, ElementsAre(testing::AllOf(HasSubstr(path), HasSubstr(said))));
        }
    }
}

}  // namespace
}  // namespace tools
