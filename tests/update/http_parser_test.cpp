/*
 * Checks how an answer is split into state and data, which are joined here with "|" to compare
 * both at once.
 */
#include "resources/update/launch/http_parser.h"

#include <gtest/gtest.h>

#include <string>

namespace client {
namespace {

TEST(HTTPParser, TellsStateAndData) {
    const auto parts = [](std::string_view response) {
        std::string parts;
        HTTPParser::ParseToJson(response, [&](std::string_view state, std::string_view json) {
            parts.append(state).append("|").append(json);
        });
        return parts;
    };
    // The data keeps its own "=".
    EXPECT_EQ(parts("0&data=a=b"), "0|a=b");
    EXPECT_EQ(parts("ok"), "ok|");
    // Eight characters of three bytes each, 24 in all; 21 are kept, so a long state is cut between
    // characters, not within one.
    EXPECT_EQ(parts("错误错误错误错误"), "错误错误错误错|");
}

}  // namespace
}  // namespace client
