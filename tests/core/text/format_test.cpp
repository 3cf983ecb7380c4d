/*
 * Pins the text that format makes from numbered placeholders with optional width and number form.
 * One table pairs calls with their exact results; the other test lists malformed or unsuitable
 * placeholders, which must throw FormatError instead of giving partial text.
 */
#include "core/text/format.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <limits>

namespace client {
namespace {

TEST(Format, PrintsEveryKindOfValueAndForm) {
    enum Kind { kThird = 3 };
    const char* const missing = nullptr;
    const std::pair<std::string, std::string> cases[] = {
        {format("plain"), "plain"},
        {format("{1}{0}{1}", "a", std::string("b")), "bab"},
        {format("{{{0}}} }}{{", 7), "{7} }{"},
        {format("{0} {1} [{2}] {3}", true, false, missing, kThird), "True False [] 3"},
        {format("{0} {1}", std::numeric_limits<std::int64_t>::min(), ~std::uint64_t{0}),
         "-9223372036854775808 18446744073709551615"},
        {format("[{0,5}|{0,-5}|{0,1}]", "ab"), "[   ab|ab   |ab]"},
        {format("[{0,4}|{1,-4}]", "é😀", 7), "[ é😀|7   ]"},
        {format("{0:N2} {1:N} {2:N0}", 1234567.891, -1234, 999.5), "1,234,567.89 -1,234.00 1,000"},
        {format("{0:f2} {1:F3} {2:F0}", 0.125, 2, 0.4), "0.13 2.000 0"},
        {format("{0:F2} {1:F2} {2:F1}", -0.001, 0.005f, 0.05), "0.00 0.01 0.1"},
        {format("{0:F1} {1:F2}", 9.96, 0.0001), "10.0 0.00"},
        {format("{0:D} {0:D4} {1:D3}", 42, -7), "42 0042 -007"},
        {format("{0:X} {0:x4} {1:X}", 255, -1), "FF 00ff FFFFFFFFFFFFFFFF"},
        {format("{0:000} {1:#0.000} {2:#.##} {3:0.0#}", 7, 12.3456, 0.5, 3), "007 12.346 .5 3.0"},
        {format("{0} {1} {2} {3}", 0.1f, 100000.0, 1.0 / 3, -2.5f),
         "0.1 100000 0.3333333333333333 -2.5"},
        {format("{0} {1} {2} {3} {4}", 1e20, 1.5e-7, 0.0001, 0.00001, -0.0),
         "1E+20 1.5E-07 0.0001 1E-05 0"},
        {format("{0} {1:N2}", std::numeric_limits<double>::quiet_NaN(),
                -std::numeric_limits<float>::infinity()),
         "NaN -Infinity"},
    };
    for (const auto& [actual, expected] : cases) EXPECT_EQ(actual, expected);
}

TEST(Format, RefusesWhatDoesNotFit) {
    // There is one argument, so index 1 is already out of range.
    for (const char* text : {"{1}", "{-1}", "{", "}", "{0", "{}", "{a}", "{0 1}", "{0,x}",
                             "{0,9999999999}", "{0:Q}", "{0:N100}", "{0:N2x}"}) {
        EXPECT_THROW(format(text, 1), FormatError) << text;
    }
    EXPECT_THROW(format("{0:D}", 1.5), FormatError);
}

}  // namespace
}  // namespace client
