/*
 * Owns one descriptor, -1 when there is none, and a buffer that is used again for each line.
 * Prefix, text and line break are joined there first, so that they can go out together.
 */
#include "native/line_file.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <utility>

namespace native {

LineFile::LineFile(const std::string& path)
    : file_(::open(path.c_str(), O_WRONLY | O_APPEND | O_CREAT | O_CLOEXEC, 0644)) {}

LineFile::LineFile(LineFile&& other) noexcept
    : file_(std::exchange(other.file_, -1)), line_(std::move(other.line_)) {}

LineFile& LineFile::operator=(LineFile&& other) noexcept {
    // The old file passes to `other`, whose destructor closes it.
    std::swap(file_, other.file_);
    std::swap(line_, other.line_);
    return *this;
}

LineFile::~LineFile() {
    if (is_open()) ::close(file_);
}

bool LineFile::write(std::string_view prefix, std::string_view text) {
    line_.assign(prefix).append(text) += '\n';
    std::string_view left = line_;
    while (!left.empty()) {
        const ssize_t written = ::write(file_, left.data(), left.size());
        if (written > 0) {
            // After a partial write the loop goes on with the rest; an interrupted call is
            // repeated.
            left.remove_prefix(written);
        } else if (written == 0 || errno != EINTR) {
            return false;
        }
    }
    return true;
}

}  // namespace native
