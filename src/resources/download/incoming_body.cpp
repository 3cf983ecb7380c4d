/*
 * Hashes pieces as they come and keeps them in memory or, beyond the limit, in a file.
 */
#include "resources/download/incoming_body.h"

#include <filesystem>

namespace client {

void IncomingBody::add(std::span<const std::uint8_t> piece) {
    md5_.add(piece);
    size_ += std::ssize(piece);
    // With a limit of 100 and 80 bytes held, a piece of 30 first sends the 80 into the file and
    // then follows them; exactly 100 would stay in memory.
    if (!file_ && size_ > limit_) {
        begin_file();
        content_.reset();
    }
    if (file_) {
        file_->write(piece);
    } else {
        content_->insert(content_->end(), piece.begin(), piece.end());
    }
}

void IncomingBody::begin_file() {
    std::filesystem::create_directories(std::filesystem::path(place_).parent_path());
    file_.emplace(place_, kEnding).write(*content_);
}

std::string IncomingBody::leave_beside() {
    if (!file_) begin_file();
    return file_->leave_beside();
}

std::optional<Bytes> IncomingBody::take_content() { return std::move(content_); }

}  // namespace client
