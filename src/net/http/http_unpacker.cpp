#include "net/http/http_unpacker.h"

#include <array>
#include <new>

#include "core/text/text.h"

namespace client {

bool HttpUnpacker::knows(std::string_view encoding) {
    const std::string name = in_lower_case(encoding);
    return name == "gzip" || name == "deflate";
}

HttpUnpacker::HttpUnpacker(std::string_view encoding) : gzip_(in_lower_case(encoding) == "gzip") {
    constexpr int kGzipHeader = 16;
    if (inflateInit2(&stream_, MAX_WBITS + (gzip_ ? kGzipHeader : 0)) != Z_OK) {
        throw std::bad_alloc();
    }
}

HttpUnpacker::~HttpUnpacker() { inflateEnd(&stream_); }

bool HttpUnpacker::write(std::span<const std::uint8_t> piece, const Sink& sink) {
    std::array<std::uint8_t, 32768> plain;
    stream_.next_in = const_cast<std::uint8_t*>(piece.data());
    stream_.avail_in = static_cast<unsigned>(piece.size());
    do {
        if (state_ == State::kEnded && stream_.avail_in > 0) {
            // A gzip body may be several members in a row; anything else behind the end is padding.
            const bool goes_on = gzip_ && *stream_.next_in == 0x1f;
            state_ = goes_on ? State::kInside : State::kPadding;
            inflateReset(&stream_);
        }
        if (state_ == State::kEnded || state_ == State::kPadding) return true;
        state_ = State::kInside;
        stream_.next_out = plain.data();
        stream_.avail_out = plain.size();
        const int result = inflate(&stream_, Z_NO_FLUSH);
        if (result != Z_OK && result != Z_STREAM_END && result != Z_BUF_ERROR) return false;
        if (result == Z_STREAM_END) state_ = State::kEnded;
        const std::size_t length = plain.size() - stream_.avail_out;
        if (length > 0 && !sink({plain.data(), length})) return false;
    } while (stream_.avail_in > 0 || stream_.avail_out == 0);
    return true;
}

}  // namespace client
