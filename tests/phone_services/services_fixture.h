// `ServicesTest`: a game that has nothing but `listen`, run by the real driver against the desktop.
// Other programs are scripts that note their words.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <optional>

#include "app/desktop/phone/desktop_activity.h"
#include "app/desktop/phone/programs.h"
#include "app/desktop/seat.h"
#include "tests/support/game_fixture.h"

namespace client {

class ServicesTest : public GameTest {
protected:
    ServicesTest() {
        // `select("#", ...)` counts nil arguments too, and the inner parentheses keep just the one
        // value. An empty last argument leaves a blank at the end, as in "picked false ".
        start_game_with(R"(
            function listen(name)
                return function(...)
                    local words = { name }
                    for i = 1, select("#", ...) do words[i + 1] = tostring((select(i, ...))) end
                    hear(table.concat(words, " "))
                end
            end)");
        forget_log();
        // Only programs installed by the test can be found, never those of the machine.
        setenv("PATH", (folder + "/bin").c_str(), 1);
    }
    ~ServicesTest() override {
        // `current` may point to this fixture's `player`, which is about to be destroyed.
        Seat::current = nullptr;
        setenv("PATH", path_.c_str(), 1);
    }

    static void settle(DesktopActivity::Settings settings) {
        HostActivity::install(std::make_unique<DesktopActivity>(std::move(settings)));
    }

    std::string wait_to_hear() {
        frames_until([this] { return lua("#heard") != "0"; });
        return news();
    }
    // Plays the host's part: sends a message by its method name and returns what scripts heard
    // within one frame.
    std::string told(const std::string& method, const std::string& text) {
        HostActivity::call_back(method, text);
        frame();
        return news();
    }

    // The player at the window: tests set what they look at and answer, and read back the light
    // and the last question.
    struct Player final : Seat {
        bool focused() const override { return looks; }
        bool agrees(const Question& question) override {
            asked = question.text;
            return says_yes;
        }
        void set_light(float share) override { light = share; }

        bool looks = false, says_yes = false;
        float light = 1;
        std::string asked;
    } player;
    void open_window() { Seat::current = &player; }

    void install_program(const std::string& name, const std::string& then = "") const {
        const std::string file = folder + "/bin/" + name;
        // printf repeats its format for each argument, so `a "b c"` is noted as [a][b c]. All
        // programs append to the same file, and `then` runs after the words are written.
        make_file(file, "#!/bin/sh\nprintf '[%s]' \"$@\" >> " + folder + "/words\n" + then);
        std::filesystem::permissions(file, std::filesystem::perms::owner_all);
    }
    // Of all its runs since the last time.
    std::string words_of(const std::string& name) {
        // A program still running might not have written its words yet. The name only says which
        // one to wait for, as the file is shared; removing it makes the next call start afresh.
        frames_until([&] { return !Programs::Instance().runs(name); });
        const std::string file = folder + "/words";
        const std::string words = std::filesystem::exists(file) ? content(file) : "";
        std::filesystem::remove(file);
        return words;
    }

private:
    // Read before the constructor's body changes PATH, so that the destructor can restore it.
    const std::string path_ = std::getenv("PATH");
};

}  // namespace client
