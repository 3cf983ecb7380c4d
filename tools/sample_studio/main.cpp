// The studio behind the sample game, in one program:
//
//     sample_studio PACKAGE NEWEST
//
// It updates installed packages to the newest one, has news to tell, and greets everybody who joins
// the game server. The first line that it prints is its address; it ends when its input does.
#include <chrono>
#include <cstdint>
#include <cstring>
#include <iostream>
#include <limits>
#include <system_error>
#include <thread>

#include "tools/sample_studio/sample_releases.h"
#include "tools/studio_service/game_server.h"

namespace {

enum Message : std::uint32_t { kJoin = 1, kGreeting = 2 };  // as in game/studio.lua
constexpr std::size_t kNameSize = 32, kGreetingSize = 64;

void greet(tools::GamePeer visitor) try {
    while (const auto message = visitor.receive()) {
        std::uint32_t type = 0;
        if (message->size() != sizeof type + kNameSize) continue;
        std::memcpy(&type, message->data(), sizeof type);
        if (type != kJoin) continue;
        const char* const name = reinterpret_cast<const char*>(message->data() + sizeof type);
        std::string greeting = "welcome, " + std::string(name, strnlen(name, kNameSize));
        greeting.resize(kGreetingSize);

        type = kGreeting;
        std::vector<std::uint8_t> answer(sizeof type);
        std::memcpy(answer.data(), &type, sizeof type);
        answer.insert(answer.end(), greeting.begin(), greeting.end());
        visitor.send(answer);
    }
} catch (const std::system_error&) {
    // The visitor is gone.
}

// The second in which it was written, so that a change reaches those who have played before.
int number_of(const std::filesystem::path& package) {
    const auto written = std::filesystem::last_write_time(package / "version/version.txt");
    const auto since_epoch = std::chrono::file_clock::to_sys(written).time_since_epoch();
    return static_cast<int>(std::chrono::duration_cast<std::chrono::seconds>(since_epoch).count());
}

}  // namespace

int main(int argc, char** argv) try {
    if (argc != 3) {
        std::cerr << "usage: sample_studio PACKAGE NEWEST\n";
        return 2;
    }
    service::Studio studio;
    tools::GameServer server;
    std::thread([&server] {
        for (;;) std::thread(greet, server.accept()).detach();
    }).detach();

    studio.http.answer("/events", service::Answer());
    studio.http.answer("/news", service::Answer{.body = "the island has changed its colours"});
    studio.settings = "news_url = \"" + studio.http.url("/news") +
                      "\", game_host = \"127.0.0.1\", game_port = " + std::to_string(server.port());
    tools::release_sample(studio, argv[1], argv[2], number_of(argv[2]));

    std::cout << studio.http.url() << std::endl;
    std::cin.ignore(std::numeric_limits<std::streamsize>::max());
    std::_Exit(0);  // with whoever is connected
} catch (const std::exception& error) {
    std::cerr << "sample_studio: " << error.what() << '\n';
    return 1;
}
