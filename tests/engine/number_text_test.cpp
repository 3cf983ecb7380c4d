/*
 * Checks which texts parse_number accepts as a whole number or a fraction, and that it gives
 * nullopt for the rest. The whole view has to be a number, without spaces, a plus sign or a
 * hexadecimal prefix.
 */
#include "engine/number_text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace engine {
namespace {

using namespace std::string_view_literals;

TEST(NumberText, ReadsDecimalNumbers) {
    // The last view ends in the middle of "1234", so reading must stop at the view's end and not
    // at a terminator.
    const std::pair<std::string_view, double> cases[] = {
        {"0.1", 0.1},        {"-1.5E+3", -1500},
        {".5", 0.5},         {"5.", 5},
        {"-inf", -HUGE_VAL}, {"5e-324", std::numeric_limits<double>::denorm_min()},
        {"0e999", 0},        {"1234"sv.substr(0, 2), 12}};
    for (const auto& [text, number] : cases) EXPECT_EQ(parse_number<double>(text), number) << text;
    EXPECT_TRUE(std::isnan(parse_number<float>("NaN").value()));
    // By way of a double it would be rounded twice, to 1.
    EXPECT_EQ(parse_number<float>("1.00000005960464477539062501"), std::nextafter(1.f, 2.f));
    EXPECT_EQ(parse_number<int>("-12"), -12);
}

TEST(NumberText, RefusesAllElse) {
    // The view "1\0" has two characters, so its zero byte is refused like other trailing text.
    // 1e39 and 1e-46 lie outside what a float can hold.
    for (const std::string_view text :
         {""sv, "-"sv, "."sv, " 1"sv, "1 "sv, "+1"sv, "--1"sv, "1,5"sv, "1e"sv, "0x10"sv, "-0X1"sv,
          "1\0"sv, "1e39"sv, "1e-46"sv}) {
        EXPECT_EQ(parse_number<float>(text), std::nullopt) << text;
        EXPECT_EQ(parse_number<int>(text), std::nullopt) << text;
    }
}

}  // namespace
}  // namespace engine
