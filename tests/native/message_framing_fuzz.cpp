// Any stream, cut into pieces of any size, gives the same messages as in one piece.

#include <cstdlib>
#include <vector>

#include "native/message_framing.h"

using Message = std::vector<std::uint8_t>;

namespace {

// Takes out every complete message after each piece. Each is copied before the stream changes
// again, and a broken stream ends the reading, since nothing behind the break counts.
std::vector<Message> messages(std::span<const std::uint8_t> bytes, std::size_t piece) {
    native::ByteQueue stream;
    std::vector<Message> taken;
    while (!bytes.empty()) {
        const auto next = bytes.first(std::min(piece, bytes.size()));
        stream.append(next);
        bytes = bytes.subspan(next.size());
        while (const auto message = native::take_message(stream)) {
            taken.emplace_back(message->begin(), message->end());
        }
        if (native::is_broken(stream)) break;
    }
    return taken;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0) return 0;
    const std::span stream(data + 1, size - 1);
    // The first input byte chooses pieces of 1 to 256 bytes; without the + 1 a zero would never
    // shorten the stream.
    if (messages(stream, data[0] + 1) != messages(stream, stream.size())) std::abort();
    return 0;
}
