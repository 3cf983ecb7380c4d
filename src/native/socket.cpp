/*
 * Closes sockets once, sends from a queue until the system takes no more, and turns addresses from
 * numbers or numeric text into the system's structures and back. Both ways of making an endpoint
 * end in `Endpoint::of`, which copies the structure together with its length.
 */
#include "native/socket.h"

#include <netdb.h>
#include <sys/ioctl.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>

namespace native {
namespace {

template <typename Address>
Address as(const Endpoint& endpoint) {
    // Copying the bytes, rather than casting the pointer, keeps to the aliasing rules.
    Address address;
    std::memcpy(&address, &endpoint.address, sizeof address);
    return address;
}

}  // namespace

void Socket::close() {
    // The exchange leaves -1 behind, so that a second call, such as the destructor's, can't close
    // a number that the system has given out again.
    if (descriptor_ >= 0) ::close(std::exchange(descriptor_, -1));
}

bool would_wait(int error) { return error == EAGAIN || error == EWOULDBLOCK || error == EINTR; }

// True doesn't mean that the queue is empty: when the socket isn't ready, the rest stays queued
// for a later call. Only what the system took is dropped.
bool flush(const Socket& socket, ByteQueue& outgoing) {
    while (!outgoing.empty()) {
        const auto bytes = outgoing.bytes();
        const ssize_t sent = ::send(socket.descriptor(), bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent < 0) return would_wait(errno);
        outgoing.drop(static_cast<std::size_t>(sent));
    }
    return true;
}

std::size_t unconfirmed(const Socket& socket) {
    int sent = 0;
    ::ioctl(socket.descriptor(), TIOCOUTQ, &sent);
    // Still 0 when the system can't tell.
    return static_cast<std::size_t>(sent);
}

Endpoint Endpoint::of(const void* address, socklen_t length) {
    Endpoint endpoint;
    endpoint.length = length;
    std::memcpy(&endpoint.address, address, length);
    return endpoint;
}

std::optional<Endpoint> Endpoint::parse(int family, const char* address, std::uint16_t port) {
    addrinfo hints{};
    hints.ai_family = family;
    hints.ai_socktype = SOCK_STREAM;
    // With both flags the texts have to be numeric, so a name fails at once instead of being
    // looked up.
    hints.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
    addrinfo* found = nullptr;
    if (getaddrinfo(address, std::to_string(port).c_str(), &hints, &found) != 0) {
        return std::nullopt;
    }
    const Endpoint endpoint = of(found->ai_addr, found->ai_addrlen);
    freeaddrinfo(found);
    return endpoint;
}

Endpoint Endpoint::ipv4(std::uint32_t address, std::uint16_t port) {
    sockaddr_in in{};
    in.sin_family = AF_INET;
    in.sin_addr.s_addr = htonl(address);
    in.sin_port = htons(port);
    return of(&in, sizeof in);
}

std::uint32_t Endpoint::ipv4_address() const {
    return address.ss_family == AF_INET ? ntohl(as<sockaddr_in>(*this).sin_addr.s_addr) : 0;
}

std::uint16_t Endpoint::port() const {
    return ntohs(address.ss_family == AF_INET6 ? as<sockaddr_in6>(*this).sin6_port
                                               : as<sockaddr_in>(*this).sin_port);
}

std::string Endpoint::text() const {
    char host[NI_MAXHOST];
    if (getnameinfo(get(), length, host, sizeof host, nullptr, 0, NI_NUMERICHOST) != 0) return {};
    // The brackets keep the colons of an IPv6 address apart from the one before the port.
    const std::string name = address.ss_family == AF_INET6 ? "[" + std::string(host) + "]" : host;
    return name + ":" + std::to_string(port());
}

}  // namespace native
