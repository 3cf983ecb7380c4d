// `OutgoingBody`: reads a request's body with a file in it, while that goes out. Throws
// `std::system_error` when its file can't be read, also when that has become shorter since.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>

#include "net/http/http_client.h"

namespace client {

class OutgoingBody {
public:
    explicit OutgoingBody(const HttpBody& body);
    ~OutgoingBody();
    OutgoingBody(const OutgoingBody&) = delete;
    OutgoingBody& operator=(const OutgoingBody&) = delete;

    std::int64_t length() const { return file_end() + std::ssize(body_.content_behind); }

    // Fills the front of the room: what it gives comes from the file alone, or not from it at all.
    // `file_read` hears of the former.
    std::size_t read(std::span<char> room, const std::function<void(std::size_t)>& file_read);

private:
    std::int64_t file_begin() const { return std::ssize(body_.content); }
    std::int64_t file_end() const { return file_begin() + file_length_; }

    const HttpBody& body_;
    const int file_;
    std::int64_t file_length_ = 0;
    std::int64_t place_ = 0;
};

}  // namespace client
