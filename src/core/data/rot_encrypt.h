// `ROTEncrypt` scrambles the letters of names, each shifted by its own number from a generator that
// the key seeds. Everything else in a name stays as it is.
//
// Names that were scrambled once are read back by later versions, so both the generator and the way
// it is drawn from must never change. Any thread.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace client {

// A subtractive generator (Knuth) with the seeding that the stored names were made with.
class SubtractiveRandom {
public:
    explicit SubtractiveRandom(std::int32_t seed);

    double next();                                           // 0 to 1
    std::int32_t next(std::int32_t low, std::int32_t high);  // `high` itself is never drawn

private:
    std::array<std::int32_t, 56> state_{};
    std::size_t ahead_ = 0;
    std::size_t behind_ = 31;
};

class ROTEncrypt {
public:
    // `v` is 1 to scramble and -1 to unscramble.
    static std::string Do(std::string_view text, std::uint32_t key, int v);

    // The same under the text key; while enciphering is off the text stays as it is.
    static std::string Encode(std::string_view text);
    static std::string Decode(std::string_view text);
};

}  // namespace client
