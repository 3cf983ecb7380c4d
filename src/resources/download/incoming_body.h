// `IncomingBody`: a download that is expected to be small. It is kept in memory, so that nothing is
// written before its digest is known. But a server may send any amount: what outgrows the limit
// goes on into a file beside its place, which is gone again unless it is asked for.
//
// Failures of the disk throw `std::system_error`.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "core/data/md5.h"
#include "core/files/files.h"

namespace client {

class IncomingBody {
public:
    static constexpr std::string_view kEnding = "whole";  // of the file, for `path_beside`

    IncomingBody(std::string place, std::int64_t limit) : place_(std::move(place)), limit_(limit) {}

    void add(std::span<const std::uint8_t> piece);

    // Once all has come, each at most once and in this order.
    std::string digits() { return md5_.digits(); }
    std::string leave_beside();           // writes it, and tells where
    std::optional<Bytes> take_content();  // none if it has outgrown the limit

    std::int64_t size() const { return size_; }

private:
    const std::string place_;
    const std::int64_t limit_;
    std::int64_t size_ = 0;
    Md5 md5_;
    std::optional<Bytes> content_ = Bytes();
    std::optional<NewFile> file_;

    void begin_file();
};

}  // namespace client
