// A socket that closes itself, and addresses in their numeric text form. Nothing here looks up a
// name, and sockets don't wait, so nothing here does.
#pragma once

#include <netinet/in.h>
#include <sys/socket.h>

#include <cstdint>
#include <optional>
#include <string>
#include <utility>

#include "native/byte_queue.h"

namespace native {

class Socket {
public:
    Socket() = default;
    explicit Socket(int descriptor) : descriptor_(descriptor) {}
    Socket(Socket&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}
    Socket& operator=(Socket&& other) noexcept {
        std::swap(descriptor_, other.descriptor_);
        return *this;
    }
    ~Socket() { close(); }

    void close();
    int descriptor() const { return descriptor_; }
    explicit operator bool() const { return descriptor_ >= 0; }

private:
    int descriptor_ = -1;
};

// Whether a call has failed only since the socket isn't ready.
bool would_wait(int error);

// Hands the system as much as it takes. False when the connection is broken.
bool flush(const Socket& socket, ByteQueue& outgoing);

// Bytes that the system was handed, and that the peer's hasn't confirmed.
std::size_t unconfirmed(const Socket& socket);

struct Endpoint {
    sockaddr_storage address{};
    socklen_t length = sizeof(sockaddr_storage);

    static Endpoint of(const void* address, socklen_t length);  // as the system gives it
    // The address that such a text stands for; none for a name.
    static std::optional<Endpoint> parse(int family, const char* address, std::uint16_t port);
    static Endpoint ipv4(std::uint32_t address, std::uint16_t port);

    sockaddr* get() { return reinterpret_cast<sockaddr*>(&address); }
    const sockaddr* get() const { return reinterpret_cast<const sockaddr*>(&address); }

    std::uint32_t ipv4_address() const;  // 0 for other families
    std::uint16_t port() const;
    std::string text() const;  // "192.0.2.1:80", "[2001:db8::1]:80"
};

}  // namespace native
