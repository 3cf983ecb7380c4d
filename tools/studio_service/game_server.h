// The other end of the client's connection: a game server that tests and the sample game talk to.
//
//     tools::GameServer server;                      // some free port of this machine
//     tools::GamePeer client = server.accept();
//     while (const auto message = client.receive()) client.send(*message);
//
// All calls wait until they are done, and throw `std::system_error` when they can't be.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "native/byte_queue.h"
#include "native/socket.h"

namespace tools {

// One client's connection.
class GamePeer {
public:
    explicit GamePeer(native::Socket socket) : socket_(std::move(socket)) {}

    // The next message, or none when the client has closed the connection.
    std::optional<std::vector<std::uint8_t>> receive();
    void send(std::span<const std::uint8_t> message);

    // Bytes as they are, for messages in pieces, many at once, or none at all.
    void send_bytes(std::span<const std::uint8_t> bytes);
    // Breaks the connection off, so that the client sees an error and not its end.
    void reset();
    // Ends it in order. Another thread may call this: `receive` has no further message then.
    void hang_up();

private:
    native::Socket socket_;
    native::ByteQueue incoming_;
};

class GameServer {
public:
    explicit GameServer(std::uint16_t port = 0, const char* address = "127.0.0.1",
                        int backlog = 16);

    std::uint16_t port() const { return port_; }
    GamePeer accept();
    // Another thread may call this, too: `accept` throws from then on.
    void close();

private:
    native::Socket socket_;
    std::uint16_t port_;
};

}  // namespace tools
