// Voice notes and speech.
#include "engine/audio/sound_file.h"
#include "tests/media/ear.h"
#include "tests/phone_services/services_fixture.h"

namespace client {
namespace {

namespace fs = std::filesystem;
using testing::MatchesRegex;

class Voice : public ServicesTest {
protected:
    Voice() {
        lua("recorder, speech = SoundRecorder.GetInstance(), IflytekVoiceHelper.GetInstance()");
    }
    const std::string records = writable + "/record/";
};

TEST_F(Voice, ANoteIsRecordedFiledAndPlayed) {
    // Three seconds are ready to be spoken, but the test stops after about two, and the note must
    // report 2.
    const std::vector<float> spoken = engine::tone(440, 3, 16'000);
    make_file(folder + "/spoken.wav",
              as_text(write_sound_file(engine::SoundFileKind::kWav, 1, 16'000, spoken)));
    settle({{"Microphone", folder + "/spoken.wav"}});
    // The first function keeps the file's name in a global for the move below, and the second
    // keeps the latest volume, a percentage of the peak.
    lua(R"(recorder:StartRecord(function(ok, file, seconds) name = file listen('note')(ok, file, seconds) end,
                                function(now) volume = now end))");
    frames(128);
    EXPECT_NEAR(std::stoi(lua("volume")), 100 * engine::Ear::peak(spoken), 1);
    // The second stop must not bring a second result.
    lua("recorder:StopRecord() recorder:StopRecord()");
    EXPECT_THAT(wait_to_hear(), MatchesRegex("note true local/[0-9a-f]+\\.ogg 2"));

    engine::Ear ear;
    // Moving creates the folders it needs, and a name means the same with or without a leading
    // slash.
    lua("recorder:MoveRecord(name, 'guild/7/note.ogg') recorder:PlayRecord('/guild/7/note.ogg')");
    EXPECT_TRUE(fs::is_empty(records + "local"));
    // Playing doesn't start at once, so frames run until the first sound is heard.
    frames_until([&] { return ear.peak() > 0; });
    frames(64);
    EXPECT_NEAR(ear.hertz(), 440, 5);
    lua("recorder:EndRecord()");
    frames(2);
    ear.forget();
    frames(8);
    EXPECT_LT(ear.peak(), 0.001);
}

TEST_F(Voice, TheDesktopRefusesWhatItLacks) {
    lua("recorder:StartRecord(listen('note'), nil) recorder:StopRecord()");
    EXPECT_EQ(wait_to_hear(), "note false error 0");
    EXPECT_EQ(logged("no microphone"), 1);
    lua(R"(speech:VoiceSetPath() speech:SetVoiceUseOpencoreCodec(true)
           speech:VoiceStart(listen('speech'), nil) speech:VoiceStop() speech:VoiceCancel())");
    // The blank at the end is the empty text, which speech passes on as a fourth value.
    EXPECT_EQ(wait_to_hear(), "speech false error 0 ");
    EXPECT_EQ(logged("no speech recognition"), 1);
    EXPECT_EQ(logged(R"({"isUseOpenCore":"True"})"), 1);
}

TEST_F(Voice, ResultsReachScriptsByTheirFields) {
    const char* const kSpeech = "IflytekVoiceHelper_OnVoiceFinish";
    const char* const kNote = "SoundRecorderHelper_OnRecordFinish";
    EXPECT_EQ(told(kSpeech, "a@1@b"), "");  // nobody listens yet
    // Speech gets its functions by starting, while the recorder's are set directly. Starting is
    // refused on the desktop, so that answer is taken out of the way first; the functions stay in
    // place for the cases below.
    lua(R"(speech:VoiceStart(listen('speech'), listen('loud'))
           SoundRecorder.m_record_finish_handler = listen('note')
           SoundRecorder.m_volume_change_handler = listen('volume'))");
    wait_to_hear();
    // Fields are split at '@', and what follows a third '@' is dropped. Only the exact word
    // "error" means failure; "Error" is a name like others. Speech accepts an error with a missing
    // or unreadable number as 0, but a note needs its number even then. 4294967296 is 2^32, too
    // large for the number. An empty expectation means that no script is called.
    const struct {
        const char *method, *text, *expected;
    } cases[] = {{kSpeech, "clip@4@good@day", "speech true clip 4 good"},
                 {kSpeech, "clip@4", "speech true clip 4 "},
                 {kSpeech, "error", "speech false error 0 "},
                 {kSpeech, "error@x@why", "speech false error 0 "},
                 {kSpeech, "clip@x@text", ""},
                 {kSpeech, "", ""},
                 {kNote, "Error@-3@more", "note true Error -3"},
                 {kNote, "error@5", "note false error 5"},
                 {kNote, "error", ""},
                 {kNote, "clip@4294967296", ""},
                 {"IflytekVoiceHelper_OnVolumeChange", "12", "loud 12"},
                 {"IflytekVoiceHelper_OnVolumeChange", "1.5", ""},
                 {"SoundRecorderHelper_VolumeChanged", "70", "volume 70"},
                 {"SoundRecorderHelper_VolumeChanged", "", ""}};
    for (const auto& [method, text, expected] : cases)
        EXPECT_EQ(told(method, text), expected) << text;
    // Malformed results are passed over without an error in the log.
    EXPECT_THAT(errors(), testing::IsEmpty());
}

TEST_F(Voice, NamesStayWithinTheRecords) {
    make_file(records + "a.ogg", "a");
    make_file(records + "b.ogg", "b");
    make_file(writable + "/save", "mine");
    // Names that lead out of the records, even by way of a folder that doesn't exist, raise a Lua
    // error, and so does moving a missing file.
    for (const char* call : {"RemoveRecord('../save')", "MoveRecord('../save', 'c')",
                             "MoveRecord('a.ogg', 'x/../../save')", "PlayRecord('../save')",
                             "MoveRecord('none', 'b.ogg')"}) {
        EXPECT_NE(lua_failure(std::string("recorder:") + call), "") << call;
    }
    // A leading slash starts at the records, so the full path names nothing there. The empty name
    // would be the records folder itself, which has to stay.
    lua("recorder:RemoveRecord('" + writable + "/save') recorder:RemoveRecord('')");
    EXPECT_EQ(content(writable + "/save"), "mine");

    // Source and target are the same file, the second time spelled differently; the move must not
    // delete it.
    lua("recorder:MoveRecord('a.ogg', 'a.ogg') recorder:MoveRecord('a.ogg', '/./a.ogg')");
    lua("recorder:MoveRecord('a.ogg', 'b.ogg')");
    EXPECT_EQ(content(records + "b.ogg"), "a");
    lua("recorder:RemoveRecord('/b.ogg')");
    EXPECT_TRUE(fs::is_empty(records));
}

}  // namespace
}  // namespace client
