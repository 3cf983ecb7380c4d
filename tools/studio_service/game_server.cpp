/*
 * Takes clients' TCP connections and exchanges framed messages over them with blocking calls. The
 * constructor binds and listens, `accept` hands out one peer for each connection, and the peer
 * collects received bytes in a queue until they make up a whole message. System calls whose
 * failure matters go through `check`, which turns it into an exception.
 */
#include "tools/studio_service/game_server.h"

#include <netinet/tcp.h>

#include <cerrno>
#include <system_error>

#include "native/message_framing.h"

namespace tools {
namespace {

// Hands the result on unchanged, so it can wrap a call in place. The wrapped call must be the last
// to set `errno`.
template <typename Result>
Result check(Result result) {
    if (result < 0) throw std::system_error(errno, std::generic_category(), "game server");
    return result;
}

void set(const native::Socket& socket, int level, int option) {
    const int on = 1;
    check(setsockopt(socket.descriptor(), level, option, &on, sizeof on));
}

}  // namespace

std::optional<std::vector<std::uint8_t>> GamePeer::receive() {
    for (;;) {
        // The queue comes before the socket, because one `recv` may have brought several messages.
        if (const auto message = native::take_message(incoming_)) {
            return std::vector(message->begin(), message->end());
        }
        const auto room = incoming_.room(64 * 1024);
        const ssize_t length = check(recv(socket_.descriptor(), room.data(), room.size(), 0));
        // A close in the middle of a message also ends here, and the piece already received is not
        // reported.
        if (length == 0) return std::nullopt;
        incoming_.added(static_cast<std::size_t>(length));
    }
}

void GamePeer::send(std::span<const std::uint8_t> message) {
    native::ByteQueue framed;
    native::append_message(framed, message);
    send_bytes(framed.bytes());
}

void GamePeer::send_bytes(std::span<const std::uint8_t> bytes) {
    while (!bytes.empty()) {
        const ssize_t sent =
            check(::send(socket_.descriptor(), bytes.data(), bytes.size(), MSG_NOSIGNAL));
        bytes = bytes.subspan(static_cast<std::size_t>(sent));
    }
}

void GamePeer::reset() {
    // With a linger time of zero, closing sends a reset instead of the orderly end.
    const linger at_once{1, 0};
    check(setsockopt(socket_.descriptor(), SOL_SOCKET, SO_LINGER, &at_once, sizeof at_once));
    socket_.close();
}

void GamePeer::hang_up() { shutdown(socket_.descriptor(), SHUT_RDWR); }

GameServer::GameServer(std::uint16_t port, const char* address, int backlog) {
    auto endpoint = native::Endpoint::parse(AF_UNSPEC, address, port);
    if (!endpoint) throw std::system_error(EADDRNOTAVAIL, std::generic_category(), address);
    socket_ =
        native::Socket(check(::socket(endpoint->address.ss_family, SOCK_STREAM | SOCK_CLOEXEC, 0)));
    set(socket_, SOL_SOCKET, SO_REUSEADDR);
    check(bind(socket_.descriptor(), endpoint->get(), endpoint->length));
    check(listen(socket_.descriptor(), backlog));
    // For port 0 the system has picked one by now, so the address is read back.
    check(getsockname(socket_.descriptor(), endpoint->get(), &endpoint->length));
    port_ = endpoint->port();
}

GamePeer GameServer::accept() {
    native::Socket peer(check(accept4(socket_.descriptor(), nullptr, nullptr, SOCK_CLOEXEC)));
    set(peer, IPPROTO_TCP, TCP_NODELAY);
    return GamePeer(std::move(peer));
}

void GameServer::close() { shutdown(socket_.descriptor(), SHUT_RDWR); }

}  // namespace tools
