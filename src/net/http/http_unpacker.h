// Unpacks the body of an HTTP answer piece by piece, as its "Content-Encoding" names it: "gzip"
// or "deflate" (a zlib stream).
#pragma once

#include <zlib.h>

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>

namespace client {

class HttpUnpacker {
public:
    using Sink = std::function<bool(std::span<const std::uint8_t>)>;

    // In any case of letters.
    static bool knows(std::string_view encoding);

    explicit HttpUnpacker(std::string_view encoding);
    ~HttpUnpacker();
    HttpUnpacker(const HttpUnpacker&) = delete;
    HttpUnpacker& operator=(const HttpUnpacker&) = delete;

    // Hands what the piece unpacks to on to `sink`. False when it is damaged or the sink refuses.
    bool write(std::span<const std::uint8_t> piece, const Sink& sink);

    // Whether everything so far was a whole body; an empty one is.
    bool is_whole() const { return state_ != State::kInside; }

private:
    enum class State { kEmpty, kInside, kEnded, kPadding };
    z_stream stream_{};
    State state_ = State::kEmpty;
    bool gzip_;
};

}  // namespace client
