#include "net/http/outgoing_body.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <string_view>
#include <system_error>

namespace client {
namespace {

[[noreturn]] void fail(int error, const std::string& path) {
    throw std::system_error(error, std::generic_category(), path);
}

}  // namespace

OutgoingBody::OutgoingBody(const HttpBody& body)
    : body_(body), file_(::open(body.file.c_str(), O_RDONLY | O_CLOEXEC)) {
    if (file_ < 0) fail(errno, body.file);
    file_length_ = std::max<std::int64_t>(::lseek(file_, 0, SEEK_END), 0);
}

OutgoingBody::~OutgoingBody() { ::close(file_); }

std::size_t OutgoingBody::read(std::span<char> room,
                               const std::function<void(std::size_t)>& file_read) {
    const bool in_file = place_ >= file_begin() && place_ < file_end();
    std::size_t length;
    if (in_file) {
        length = std::min<std::size_t>(room.size(), file_end() - place_);
        if (file_read) file_read(length);
        const ssize_t found = ::pread(file_, room.data(), length, place_ - file_begin());
        if (found <= 0) fail(found < 0 ? errno : EIO, body_.file);
        length = found;
    } else {
        const std::string_view text =
            place_ < file_begin()
                ? std::string_view(body_.content).substr(place_)
                : std::string_view(body_.content_behind).substr(place_ - file_end());
        length = text.copy(room.data(), room.size());
    }
    place_ += std::int64_t(length);
    return length;
}

}  // namespace client
