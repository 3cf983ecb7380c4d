/*
 * Times getting a script back from its enciphered, deflated form, against inflating the same bytes
 * when they were never enciphered, so that the ratio shows what deciphering adds.
 */
#include <cstdlib>
#include <random>
#include <string>

#include "bench/ratio.h"
#include "core/data/data_deflate.h"
#include "core/data/data_encrypt.h"

namespace {

using client::Bytes;
using client::DataDeflate;
using client::DataEncrypt;

// As repetitive as scripts are.
std::string script(std::size_t size) {
    const char* const words[] = {"local ", "function ", "end\n",  "self.", "return ",
                                 "if ",    " then\n",   "(",      ")",     " = ",
                                 "\n    ", "nil",       "window", "name"};
    // A fixed seed gives the same text in each run, and so comparable ratios.
    std::mt19937 random(1);
    std::string text;
    while (text.size() < size) {
        text += words[random() % std::size(words)];
        if (random() % 4 == 0) text += std::to_string(random() % 10000);
    }
    return text;
}

const bench::Group group([] {
    constexpr std::uint32_t kSeed = 0x12345678;
    const std::string text = script(1 << 20);
    const Bytes packed = *DataDeflate::Deflate(client::as_bytes(text));
    Bytes enciphered = packed;
    DataEncrypt::EncryptHashTableData(enciphered, kSeed);

    // Has its full size beforehand, so neither side pays for growing it.
    Bytes plain(text.size());
    const auto inflate = [&](const Bytes& from) {
        if (!DataDeflate::Inflate(from, plain)) std::abort();
    };
    bench::ratio(
        "decipher and inflate, to inflate alone", 1.5,
        [&] {
            // Deciphering works in place, so each run needs a fresh copy. Its cost counts on this
            // side.
            Bytes bytes = enciphered;
            DataEncrypt::DecryptHashTableData(bytes, kSeed);
            inflate(bytes);
        },
        [&] { inflate(packed); });
});

}  // namespace
