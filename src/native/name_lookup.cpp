/*
 * Resolves a host name on a detached thread. The thread writes the answer first and sets the flag
 * after it; the reader looks at the answer only once it has seen the flag.
 */
#include "native/name_lookup.h"

#include <netdb.h>

#include <atomic>
#include <thread>

namespace native {
namespace {

NameLookup::Answer look_up(const std::string& name, std::uint16_t port) {
    addrinfo hints{};
    hints.ai_socktype = SOCK_STREAM;
    addrinfo* found = nullptr;
    const int error = getaddrinfo(name.c_str(), std::to_string(port).c_str(), &hints, &found);
    if (error != 0) return {{}, gai_strerror(error)};
    const Endpoint endpoint = Endpoint::of(found->ai_addr, found->ai_addrlen);
    freeaddrinfo(found);
    return {endpoint, {}};
}

}  // namespace

struct NameLookup::Shared {
    Answer answer;
    std::atomic<bool> done = false;  // nobody writes the answer any more
};

NameLookup::NameLookup(std::string name, std::uint16_t port) : shared_(std::make_shared<Shared>()) {
    // The thread has its own reference to the shared part and its own name, so the object may go
    // first.
    std::thread([shared = shared_, name = std::move(name), port] {
        shared->answer = look_up(name, port);
        shared->done = true;
    }).detach();
}

const NameLookup::Answer* NameLookup::answer() const {
    return shared_->done ? &shared_->answer : nullptr;
}

}  // namespace native
