// `VideoTest`: a game with the video "count", whose pictures show their number, and which beeps at
// each full second.
#pragma once

#include <filesystem>
#include <fstream>

#include "engine/video/video_player.h"
#include "tests/media/media_fixture.h"
#include "tools/media_writer/video_writer.h"

namespace client {

class VideoTest : public MediaTest {
protected:
    // 75 pictures at 25 a second make three seconds, so the number on a picture is its time
    // multiplied by 25.
    static constexpr int kWidth = 128, kHeight = 64, kRate = 25, kFrames = 75;
    static constexpr Color32 kTop{200, 60, 30, 255}, kBottom{30, 160, 220, 255};
    static constexpr const char* kStored = "/assetbundle/android/videos/count.kessab";

    VideoTest() : MediaTest(kStored) {
        make_file(package + kStored, counting());
        expose("parent", &add<UIPanel>()->object());
        // Both callbacks count their calls, so a test can tell a load that answers once from one
        // that answers twice or in both ways.
        lua(R"(prepared, failed = 0, 0
               function load(name)
                   Util.LoadVideo(name, parent,
                                  function(w, p) widget, player, prepared = w, p, prepared + 1 end,
                                  function() failed = failed + 1 end)
               end)");
        forget_log();
    }

    // Between two bands of colour, a bar for each bit of the number.
    static std::string counting(int frames = kFrames, bool beeps = true) {
        tools::Video video{kWidth,
                           kHeight,
                           kRate,
                           frames,
                           [](int frame, int x, int y) {
                               // Row 0 is the lowest one, which is why the small values of y get
                               // the bottom colour.
                               if (y < 16 || y >= 48) return y < 16 ? kBottom : kTop;
                               // Bar i, 16 pixels wide and counted from the left, is white if bit
                               // i is set. Picture 52 is 110100 in binary and lights the bars 2, 4
                               // and 5.
                               const std::uint8_t grey = frame >> x / 16 & 1 ? 255 : 0;
                               return Color32{grey, grey, grey, 255};
                           },
                           {}};
        std::vector<tools::Note> notes;
        for (const double at : {0, 1, 2})
            notes.push_back({.hertz = 1000, .at = at, .seconds = 0.1});
        if (beeps) video.sound = tools::play_notes(notes, double(frames) / kRate, 48'000);
        return tools::mp4_file(video);
    }

    void load(const std::string& name = "count") {
        lua("prepared, failed = 0, 0 load('" + name + "')");
        // A failure ends the wait as well, so callers that expect a video have to check which of
        // the two counts rose.
        wait([this] { return lua("prepared + failed") != "0"; });
    }
    std::string exported() const { return writable + "/assetbundle/android/videos/count.mp4"; }

    // Linux lists each thread of the process as a folder whose file "comm" holds the thread's
    // name. If a thread ends before its file is read, the name stays empty and isn't counted.
    static int video_threads() {
        int count = 0;
        for (const auto& task : std::filesystem::directory_iterator("/proc/self/task")) {
            std::string name;
            std::ifstream(task.path() / "comm") >> name;
            count += name == "video";
        }
        return count;
    }
};

}  // namespace client
