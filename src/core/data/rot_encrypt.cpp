/*
 * Shifts the ASCII letters of a text by amounts that a seeded generator draws, one draw for each
 * letter. The same key gives the same run of draws, so decoding repeats the run and applies it
 * with the opposite sign. Any change in how many draws are made, or in which order, makes stored
 * texts unreadable.
 */
#include "core/data/rot_encrypt.h"

#include <limits>

#include "core/data/data_encrypt.h"

namespace client {
namespace {

constexpr std::int32_t kMost = std::numeric_limits<std::int32_t>::max();

// The difference wraps at 32 bits, then is brought back above 0.
std::int32_t difference(std::int32_t a, std::int32_t b) {
    const auto wrapped =
        static_cast<std::int32_t>(static_cast<std::uint32_t>(a) - static_cast<std::uint32_t>(b));
    // For example, 3 - 5 gives -2, which becomes 2147483645.
    return wrapped < 0 ? wrapped + kMost : wrapped;
}

char shifted(char letter, char first, int by) {
    // The added 26 keeps the left side of % from going negative: 'A' shifted by -3 gives (0 + 26 -
    // 3) % 26 = 23, an 'X'.
    return static_cast<char>((letter - first + 26 + by) % 26 + first);
}

}  // namespace

SubtractiveRandom::SubtractiveRandom(std::int32_t seed) {
    // The smallest value has no positive counterpart, so negating it would overflow.
    const std::int32_t size = seed == std::numeric_limits<std::int32_t>::min() ? kMost
                              : seed < 0                                       ? -seed
                                                                               : seed;
    std::int32_t last = 161803398 - size;
    std::int32_t value = 1;
    state_[55] = last;
    for (std::size_t i = 1; i < 55; ++i) {
        // 21 and 55 share no factor, so the places 21, 42, 8 and so on reach each of 1 to 54 once.
        const std::size_t place = 21 * i % 55;
        state_[place] = value;
        value = difference(last, value);
        last = state_[place];
    }
    for (int round = 0; round < 4; ++round) {
        for (std::size_t i = 1; i < 56; ++i) {
            state_[i] = difference(state_[i], state_[1 + (i + 30) % 55]);
        }
    }
}

double SubtractiveRandom::next() {
    // Both indexes run through 1 to 55 and then start at 1 again; the first draw uses places 1 and
    // 32.
    ahead_ = ahead_ % 55 + 1;
    behind_ = behind_ % 55 + 1;
    state_[ahead_] = difference(state_[ahead_], state_[behind_]);
    return static_cast<double>(state_[ahead_]) / kMost;
}

std::int32_t SubtractiveRandom::next(std::int32_t low, std::int32_t high) {
    // Returns without a draw, so the generator doesn't advance.
    if (high - low < 2) return low;
    return low + static_cast<std::int32_t>(next() * (high - low));
}

std::string ROTEncrypt::Do(std::string_view text, std::uint32_t key, int v) {
    SubtractiveRandom random(static_cast<std::int32_t>(key));
    std::string out(text);
    for (char& c : out) {
        if (c >= 'A' && c <= 'Z') {
            // Other characters take no draw. A shifted letter stays a letter of the same case, so
            // decoding draws at the same positions.
            c = shifted(c, 'A', v * random.next(1, 26));
        } else if (c >= 'a' && c <= 'z') {
            c = shifted(c, 'a', v * random.next(1, 26));
        }
    }
    return out;
}

std::string ROTEncrypt::Encode(std::string_view text) {
    return TextEncrypt::Enabled ? Do(text, TextEncrypt::Key, 1) : std::string(text);
}

std::string ROTEncrypt::Decode(std::string_view text) {
    return TextEncrypt::Enabled ? Do(text, TextEncrypt::Key, -1) : std::string(text);
}

}  // namespace client
