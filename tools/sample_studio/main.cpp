// The studio behind the sample game, in one program:
//
//     sample_studio PACKAGE NEWEST [KEY]
//
// It updates installed packages to the newest one, whose scripts it signs if it has a release key,
// has news to tell, runs the game server, and shows the errors that clients report. Who asks for
// "/hang_up" ends all connections to the game server. The first line that it prints is its address;
// it ends when its input does.
#include <chrono>
#include <iostream>
#include <limits>

#include "tools/sample_studio/mira.h"
#include "tools/sample_studio/sample_releases.h"
#include "tools/sample_studio/sample_server.h"

namespace {

// Bytes a second, of what comes while one plays: as with a phone out of doors.
constexpr int kPace = 100'000;

// The second in which it was written, so that a change reaches those who have played before.
int number_of(const std::filesystem::path& package) {
    const auto written = std::filesystem::last_write_time(package / "version/version.txt");
    const auto since_epoch = std::chrono::file_clock::to_sys(written).time_since_epoch();
    return static_cast<int>(std::chrono::duration_cast<std::chrono::seconds>(since_epoch).count());
}

// Onto the terminal: whoever has started this reads its output only for the address.
service::Answer show_report(const service::Request& report) {
    std::string text = "\nThe studio got an error report:\n";
    for (const auto& [name, value] : report.form()) text += "  " + name + ": " + value + '\n';
    std::cerr << text + '\n';
    return {};
}

}  // namespace

int main(int argc, char** argv) try {
    if (argc != 3 && argc != 4) {
        std::cerr << "usage: sample_studio PACKAGE NEWEST [KEY]\n";
        return 2;
    }
    service::Studio studio;
    if (argc == 4) studio.key.emplace(argv[3]);
    tools::SampleServer server;
    const tools::Mira mira(server);

    studio.http.answer("/events", service::Answer());
    studio.http.answer("/news", service::Answer{.body = "the island has changed its colours"});
    studio.http.answer("/error", show_report);
    studio.http.answer("/hang_up", [&server](const service::Request&) {
        server.hang_up();
        return service::Answer();
    });
    const auto address = [&studio](const std::string& name) {
        return name + "_url = \"" + studio.http.url("/" + name) + "\", ";
    };
    studio.settings = address("news") + address("error") + address("hang_up") +
                      "game_host = \"127.0.0.1\", game_port = " + std::to_string(server.port());
    tools::release_sample(studio, argv[1], argv[2], number_of(argv[2]));
    for (const std::string& path : studio.remaining) {
        studio.http.answer(studio.at(path), {.body = studio.files[path].content, .pace = kPace});
    }

    std::cout << studio.http.url() << std::endl;
    std::cin.ignore(std::numeric_limits<std::streamsize>::max());
    std::_Exit(0);  // with whoever is connected
} catch (const std::exception& error) {
    std::cerr << "sample_studio: " << error.what() << '\n';
    return 1;
}
