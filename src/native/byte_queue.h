// Bytes on their way, as between a socket and the program: added behind, taken from the front,
// always in one piece. Its memory grows with need and is used again.
//
//     const auto room = queue.room(4096);
//     queue.added(recv(socket, room.data(), room.size(), 0));
//     queue.drop(used(queue.bytes()));
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

namespace native {

class ByteQueue {
public:
    bool empty() const { return begin_ == end_; }

    // All that is queued. It stays readable, even when dropped, until the next `room` or `append`.
    std::span<const std::uint8_t> bytes() const {
        return {memory_.data() + begin_, memory_.data() + end_};
    }

    void drop(std::size_t count) {
        begin_ += count;
        if (empty()) begin_ = end_ = 0;
    }

    // Free memory behind the last byte, at least so much; `added` says how much of it was filled.
    std::span<std::uint8_t> room(std::size_t least) {
        if (memory_.size() - end_ < least && begin_ >= memory_.size() / 2) {
            std::copy(memory_.data() + begin_, memory_.data() + end_, memory_.data());
            end_ -= begin_;
            begin_ = 0;
        }
        if (memory_.size() - end_ < least) {
            memory_.resize(std::max(2 * memory_.size(), end_ + least));
        }
        return std::span(memory_).subspan(end_);
    }
    void added(std::size_t count) { end_ += count; }

    void append(std::span<const std::uint8_t> bytes) {
        std::copy_n(bytes.data(), bytes.size(), room(bytes.size()).data());
        added(bytes.size());
    }

private:
    std::vector<std::uint8_t> memory_;
    std::size_t begin_ = 0;
    std::size_t end_ = 0;
};

}  // namespace native
