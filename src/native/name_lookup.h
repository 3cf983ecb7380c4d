// `NameLookup`: asks the system for a host's address. The answer may take many seconds, so a thread
// of its own waits for that; whoever ends the look-up doesn't.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "native/socket.h"

namespace native {

class NameLookup {
public:
    // Throws `std::system_error` when the system has no thread to give.
    NameLookup(std::string name, std::uint16_t port);

    struct Answer {
        std::optional<Endpoint> endpoint;  // the first address
        std::string error;                 // what is wrong without one
    };
    const Answer* answer() const;  // null until it is there

private:
    struct Shared;
    std::shared_ptr<Shared> shared_;
};

}  // namespace native
