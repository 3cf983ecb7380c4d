/*
 * Compares 100,000 log lines sent by the remote console to a connected peer with as many plain
 * sends over a second loopback connection. Each side's receiver is drained by a thread of its own,
 * and a run ends when the last byte has been read. Before the timing, the console's connection is
 * brought to life with short messages, whose remains are then read away.
 */
#include <netinet/in.h>
#include <sys/socket.h>

#include <cstdlib>
#include <string>
#include <thread>
#include <vector>

#include "bench/ratio.h"
#include "diag/console/tcp_remote_server.h"
#include "native/socket.h"

namespace {

using client::TCPRemoteServer;

constexpr std::size_t kLines = 100'000;
const std::string line =
    "[2024-05-31 18:05:09.123] Engine (Info): KeyPath: the map island is there, and 12 models";

native::Socket connected_to(int port) {
    native::Socket socket(::socket(AF_INET, SOCK_STREAM, 0));
    auto there = native::Endpoint::ipv4(INADDR_LOOPBACK, std::uint16_t(port));
    if (::connect(socket.descriptor(), there.get(), there.length) != 0) std::abort();
    return socket;
}

// Both sides have a reader, and are through when it has everything.
void send_all(const native::Socket& reader, const std::function<void()>& send_line) {
    // Reading has to go on during the sends: the lines are more than socket buffers can be relied
    // on to hold, and a full buffer would block the sender.
    std::thread reading([&] {
        std::vector<char> room(1 << 20);
        // Counts bytes, not lines, since a recv may end in the middle of one.
        for (std::size_t left = kLines * line.size(); left > 0;) {
            left -= ::recv(reader.descriptor(), room.data(), std::min(room.size(), left), 0);
        }
    });
    for (std::size_t i = 0; i < kLines; ++i) send_line();
    reading.join();
}

const bench::Group group([] {
    // Port 0 asks for one that is free. The listener's real port is read from the same variable
    // afterwards.
    TCPRemoteServer::listenerPort = 0;
    TCPRemoteServer::StartListener();
    const native::Socket peer = connected_to(TCPRemoteServer::listenerPort);
    // The console knows its peer once a line has arrived.
    for (char first; ::recv(peer.descriptor(), &first, 1, MSG_DONTWAIT) != 1;) {
        TCPRemoteServer::SendBackMsg("x");
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    // Several "x" may have been sent before the first was seen. Left in the socket, they would be
    // counted as bytes of the first run's lines.
    for (char rest[4096]; ::recv(peer.descriptor(), rest, sizeof rest, MSG_DONTWAIT) > 0;) {
    }

    const native::Socket listener(::socket(AF_INET, SOCK_STREAM, 0));
    auto here = native::Endpoint::ipv4(INADDR_LOOPBACK, 0);
    if (::bind(listener.descriptor(), here.get(), here.length) != 0 ||
        ::listen(listener.descriptor(), 1) != 0 ||
        ::getsockname(listener.descriptor(), here.get(), &here.length) != 0) {
        std::abort();
    }
    const native::Socket receiver = connected_to(here.port());
    const native::Socket sender(::accept(listener.descriptor(), nullptr, nullptr));

    bench::ratio(
        "100,000 lines to the remote console's peer, to one `send` for each", 1,
        [&] { send_all(peer, [] { TCPRemoteServer::SendBackMsg(line); }); },
        [&] {
            send_all(receiver, [&] {
                if (::send(sender.descriptor(), line.data(), line.size(), 0) < 0) std::abort();
            });
        });
});

}  // namespace
