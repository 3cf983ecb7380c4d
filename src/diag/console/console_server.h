// `ConsoleServer`: the sockets of the remote console. They listen on this device alone, and one
// thread serves them all.
//
//     const auto server = ConsoleServer::open(9096);      // null when the port can't be used
//     server->send("a line");                             // any thread
//     for (const std::string& text : server->take_texts()) run(text);
//
// What peers send comes as it was read, up to 4096 bytes at a time, with nothing between that
// parts one text from the next. Lines go to the peer that connected last, without line ends; those
// of several threads never mix. Both are ASCII, with "?" for whatever else there is.
//
// Sending never waits for the peer. Its lines are kept until it reads them: once 16 MiB wait, it is
// hung up on.
#pragma once

#include <atomic>
#include <list>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/threads/inbox.h"
#include "engine/threads/thread.h"
#include "native/socket.h"

namespace client {

class ConsoleServer {
public:
    static constexpr std::size_t kMostWaiting = 16 << 20;

    static std::unique_ptr<ConsoleServer> open(int port);  // 0 takes a free one
    ~ConsoleServer();                                      // hangs up on everybody

    int port() const;
    void send(std::string_view line);
    std::vector<std::string> take_texts() { return texts_.take(); }  // oldest first

private:
    struct Peer {
        native::Socket socket;
        bool talks = true;    // until it closes its side
        std::string waiting;  // under the lock
        std::string taken;    // of that, what is being sent, and how far
        std::size_t sent = 0;
    };

    explicit ConsoleServer(native::Socket listener);
    void wake() const;

    // The thread's.
    void serve();
    void accept();
    void read(Peer& peer);
    bool write(Peer& peer);  // false when there is nothing left to do for it
    bool take_waiting(Peer& peer);
    void forget(const Peer& peer);

    const native::Socket listener_, waker_;
    std::atomic<bool> ending_ = false;
    std::list<Peer> peers_;  // the thread's

    std::mutex lock_;  // guards the newest peer, and what waits for each
    Peer* newest_ = nullptr;
    engine::Inbox<std::string> texts_;

    std::optional<engine::Thread> thread_;
};

}  // namespace client
