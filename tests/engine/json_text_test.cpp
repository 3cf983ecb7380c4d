/*
 * Feeds parse_json texts just inside and just outside its limits and expects either no exception
 * or a parse_error. Covered are nesting, brackets inside strings, a cut-off escape and a flood of
 * tiny values.
 */
#include "engine/json_text.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

namespace engine {
namespace {

TEST(JsonText, RefusesOnlyWhatNobodyWrites) {
    const auto nested = [](int depth, const std::string& inmost) {
        return std::string(depth, '[') + inmost + std::string(depth, ']');
    };
    // Brackets within a string must not count as depth: 200 closing ones in a string leave the 400
    // real levels of that case too deep.
    const std::string opening(1000, '{'), closing(200, ']');
    std::string many = "[{}";
    // Three characters each, so the whole text has only about 3/80 of kLargestJson characters.
    for (std::size_t i = 0; i < kLargestJson / 80; ++i) many += ",{}";
    const struct {
        std::string text;
        bool taken;
    } cases[] = {
        {nested(kDeepestJson, "1"), true},
        {nested(kDeepestJson, "{}"), false},
        {nested(100'000, ""), false},
        {nested(200, nested(50, "") + "," + nested(50, "")), true},
        {nested(1, R"("\")" + opening + '"'), true},
        {nested(200, '"' + closing + R"(\\",)" + nested(200, "")), false},
        {R"(["\)", false},
        {many + ']', false},
    };
    for (const auto& [text, taken] : cases) {
        SCOPED_TRACE(text.substr(0, 600));
        if (taken) {
            EXPECT_NO_THROW(parse_json<nlohmann::json>(text));
        } else {
            EXPECT_THROW(parse_json<nlohmann::json>(text), nlohmann::json::parse_error);
        }
    }
}

}  // namespace
}  // namespace engine
