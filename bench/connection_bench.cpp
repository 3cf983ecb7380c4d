/*
 * Sends small messages over loopback through the network manager, and the same number of bytes
 * through a bare pair of TCP sockets, to show what the manager adds. Both go in rounds: 500
 * messages are sent, then received to the last one before the next round starts. The manager's
 * receive callback counts arrivals, while the bare side counts bytes.
 */
#include <netinet/tcp.h>
#include <sys/socket.h>

#include <cstdlib>
#include <utility>
#include <vector>

#include "bench/ratio.h"
#include "native/network_manager.h"
#include "native/socket.h"
#include "tools/studio_service/game_server.h"

namespace {

// Both sides send message by message and receive as much as there is, in rounds that the system's
// buffers hold.
constexpr int kMessages = 100'000;
constexpr int kRound = 500;
constexpr std::size_t kMessageBytes = 28;

// Set to 0 for each round, after its sends and before the updates that wait for the count.
int arrived;

std::pair<int, int> bare_sockets() {
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    const int sender = socket(AF_INET, SOCK_STREAM, 0);
    // Port 0 lets the system choose one. getsockname then writes it back into the endpoint, which
    // connect needs.
    native::Endpoint endpoint = native::Endpoint::ipv4(0x7F000001, 0);
    const int on = 1;
    if (bind(listener, endpoint.get(), endpoint.length) != 0 || listen(listener, 1) != 0 ||
        getsockname(listener, endpoint.get(), &endpoint.length) != 0 ||
        connect(sender, endpoint.get(), endpoint.length) != 0 ||
        setsockopt(sender, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on) != 0) {
        std::abort();
    }
    return {sender, accept(listener, nullptr, nullptr)};
}

const bench::Group group([] {
    std::int32_t handle = 0;
    std::int32_t id = -1;
    native::NetworkManager_Init(handle);
    native::NetworkManager_RegisterCallback(
        handle, [] {}, [](std::uint32_t, const std::uint8_t*, std::int32_t) { ++arrived; },
        [](std::uint32_t) {}, [](auto...) {});
    native::NetworkManager_Start(handle);
    // The temporary server is gone at the closing brace, leaving a port number that was free a
    // moment ago.
    std::uint16_t port;
    { port = tools::GameServer().port(); }
    if (!native::NetworkManager_Listen(handle, port, 1, id, "127.0.0.1") ||
        !native::NetworkManager_Connect(handle, 0x7F000001, port, id, 0)) {
        std::abort();
    }
    const std::vector<std::uint8_t> message(kMessageBytes, 'x');
    const auto messages = [&] {
        for (int sent = 0; sent < kMessages; sent += kRound) {
            for (int i = 0; i < kRound; ++i) {
                native::NetworkManager_Send(handle, id, message.data(), kMessageBytes);
            }
            for (arrived = 0; arrived < kRound;) native::NetworkManager_Update(handle);
        }
    };

    const auto [sender, receiver] = bare_sockets();
    // Four more bytes than the message, for the manager's framing: 500 * 32 = 16,000 bytes in a
    // round.
    const std::vector<std::uint8_t> framed(4 + kMessageBytes, 'x');
    std::vector<std::uint8_t> buffer(64 * 1024);
    const auto bytes = [&] {
        for (int sent = 0; sent < kMessages; sent += kRound) {
            for (int i = 0; i < kRound; ++i) send(sender, framed.data(), framed.size(), 0);
            // TCP keeps no message borders, so one recv may bring many messages or part of one.
            for (std::size_t left = kRound * framed.size(); left > 0;) {
                left -= static_cast<std::size_t>(recv(receiver, buffer.data(), buffer.size(), 0));
            }
        }
    };
    bench::ratio("100,000 messages, to their bytes through bare sockets", 1.5, messages, bytes);
});

}  // namespace
