#include "diag/console/console_server.h"

#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdint>
#include <functional>
#include <thread>
#include <utility>

namespace client {
namespace {

bool is_ascii(char c) { return static_cast<unsigned char>(c) < 0x80; }

// With one mark for each character.
void append_as_ascii(std::string& to, std::string_view utf8) {
    if (std::ranges::all_of(utf8, is_ascii)) {
        to += utf8;
        return;
    }
    for (const char c : utf8) {
        const bool continues = (c & 0xC0) == 0x80;
        if (!continues) to += is_ascii(c) ? c : '?';
    }
}

}  // namespace

std::unique_ptr<ConsoleServer> ConsoleServer::open(int port) {
    if (!std::in_range<std::uint16_t>(port)) return nullptr;
    native::Socket listener(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0));
    const int on = 1;
    ::setsockopt(listener.descriptor(), SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    native::Endpoint here = native::Endpoint::ipv4(INADDR_LOOPBACK, std::uint16_t(port));
    if (::bind(listener.descriptor(), here.get(), here.length) != 0 ||
        ::listen(listener.descriptor(), SOMAXCONN) != 0) {
        return nullptr;
    }
    return std::unique_ptr<ConsoleServer>(new ConsoleServer(std::move(listener)));
}

ConsoleServer::ConsoleServer(native::Socket listener)
    : listener_(std::move(listener)), waker_(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
    thread_.emplace("console", engine::Thread::kUsualStack, [this] { serve(); });
}

ConsoleServer::~ConsoleServer() {
    ending_ = true;
    wake();
    thread_.reset();
}

int ConsoleServer::port() const {
    native::Endpoint here;
    ::getsockname(listener_.descriptor(), here.get(), &here.length);
    return here.port();
}

void ConsoleServer::wake() const {
    const std::uint64_t once = 1;
    [[maybe_unused]] const auto written = ::write(waker_.descriptor(), &once, sizeof once);
}

void ConsoleServer::send(std::string_view line) {
    const std::lock_guard guard(lock_);
    if (!newest_) return;
    const bool first = newest_->waiting.empty();
    append_as_ascii(newest_->waiting, line);
    if (newest_->waiting.size() > kMostWaiting) {
        // The thread sees its connection end.
        ::shutdown(newest_->socket.descriptor(), SHUT_RDWR);
        newest_ = nullptr;
    } else if (first) {
        wake();
    }
}

void ConsoleServer::serve() {
    std::vector<pollfd> watched;
    while (!ending_) {
        watched = {{waker_.descriptor(), POLLIN, 0}, {listener_.descriptor(), POLLIN, 0}};
        for (const Peer& peer : peers_) {
            const bool is_full = peer.sent < peer.taken.size();
            watched.push_back({peer.socket.descriptor(),
                               short((peer.talks ? POLLIN : 0) | (is_full ? POLLOUT : 0)), 0});
        }
        ::poll(watched.data(), watched.size(), -1);

        std::uint64_t times;
        [[maybe_unused]] const auto known = ::read(waker_.descriptor(), &times, sizeof times);
        auto seen = watched.cbegin() + 2;
        std::erase_if(peers_, [&](Peer& peer) {
            const bool has_news = seen++->revents != 0;
            if (has_news && peer.talks) read(peer);
            return !write(peer);
        });
        if (watched[1].revents != 0) accept();
    }
}

void ConsoleServer::accept() {
    native::Socket socket(
        ::accept4(listener_.descriptor(), nullptr, nullptr, SOCK_CLOEXEC | SOCK_NONBLOCK));
    if (!socket) {
        // Without a free descriptor the connection goes on waiting, and would be seen at once.
        if (errno != EAGAIN) std::this_thread::sleep_for(std::chrono::milliseconds(100));
        return;
    }
    const int on = 1;
    ::setsockopt(socket.descriptor(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    Peer& peer = peers_.emplace_back();
    peer.socket = std::move(socket);
    const std::lock_guard guard(lock_);
    newest_ = &peer;
}

void ConsoleServer::read(Peer& peer) {
    char text[4096];
    const ssize_t length = ::recv(peer.socket.descriptor(), text, sizeof text, 0);
    if (length > 0) {
        std::replace_if(text, text + length, std::not_fn(is_ascii), '?');
        texts_.put({text, std::size_t(length)});
    } else if (length == 0 || errno != EAGAIN) {
        peer.talks = false;
        forget(peer);
    }
}

bool ConsoleServer::write(Peer& peer) {
    while (peer.sent < peer.taken.size() || take_waiting(peer)) {
        const ssize_t length = ::send(peer.socket.descriptor(), peer.taken.data() + peer.sent,
                                      peer.taken.size() - peer.sent, MSG_NOSIGNAL);
        if (length < 0 && errno == EAGAIN) return true;
        if (length < 0) {
            forget(peer);
            return false;
        }
        peer.sent += length;
    }
    return peer.talks;
}

bool ConsoleServer::take_waiting(Peer& peer) {
    peer.taken.clear();
    peer.sent = 0;
    const std::lock_guard guard(lock_);
    std::swap(peer.taken, peer.waiting);
    return !peer.taken.empty();
}

void ConsoleServer::forget(const Peer& peer) {
    const std::lock_guard guard(lock_);
    if (newest_ == &peer) newest_ = nullptr;
}

}  // namespace client
