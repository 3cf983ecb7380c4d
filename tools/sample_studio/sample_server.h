// The sample's game server: the island's visitors see each other walk, and hear each other's words.
//
//     SampleServer server;                                   // lets in every client that comes
//     const auto guest = server.enter("Mira", hear);         // one of the server's own
//     server.go(guest, {"island", 2, -1.5});
//     server.say(guest, "What a fine day!");
//
// A client joins with its name, and tells where it goes and what it says. All visitors hear of
// that, the speaker of its own words too; a newcomer hears where the others are. Any thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>
#include <thread>

#include "tools/studio_service/game_server.h"

namespace tools {

class SampleServer {
public:
    using Visitor = std::uint32_t;  // from 1

    struct Place {
        std::string map;  // none before the visitor's first `go`
        float x = 0, z = 0;
    };
    struct News {
        enum Kind { kWent, kSaid, kLeft } kind;
        Visitor who = 0;  // 0 for whoever hears its own words
        std::string name;
        Place place;        // where the visitor goes to
        std::string words;  // up to 128 bytes
    };
    // Mustn't call the server.
    using Hear = std::function<void(const News& news)>;

    SampleServer();
    ~SampleServer();

    std::uint16_t port() const { return server_.port(); }

    Visitor enter(std::string name, Hear hear);
    void go(Visitor visitor, Place place);
    void say(Visitor visitor, std::string words);
    void leave(Visitor visitor);

    void hang_up();  // on all clients; they may come again

private:
    struct Guest {
        std::string name;
        Place place;
        Hear hear;
    };
    struct Client {
        explicit Client(GamePeer peer) : peer(std::move(peer)) {}
        ~Client() { thread.join(); }

        GamePeer peer;
        std::atomic<bool> gone = false;
        std::thread thread;
    };

    GameServer server_;
    std::mutex guests_lock_, clients_lock_;
    std::map<Visitor, Guest> guests_;
    std::list<Client> clients_;
    Visitor last_ = 0;
    std::thread thread_;

    void let_in();
    void serve(GamePeer& peer);
    void tell_all(const News& news);  // while the guests are locked
};

}  // namespace tools
