#include "platform/bridge_text.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(BridgeText, CompactJsonIsWrittenByteForByteAsTheHostKnowsIt) {
    const char* const missing = nullptr;
    EXPECT_EQ(compact_json({{"count", 12},
                            {"on", true},
                            {"rate", 0.5f},
                            {"whole", 10.0f},
                            {"tenth", 0.1f},
                            {"huge", 1e20f},
                            {"none", missing},
                            {"text", "a/b \"c\"\\\n\t\x7f"},
                            {"name", "é你😀"}}),
              R"({"count":"12","on":"True","rate":0.5,"whole":10.0,"tenth":0.10000000149011612,)"
              R"("huge":1.0000000200408773E+20,"none":null,"text":"a/b \"c\"\\\n\t\u007F",)"
              R"("name":"\u00E9\u4F60\uD83D\uDE00"})");
    EXPECT_EQ(compact_json({}), "{}");
}

template <typename T>
std::optional<T> read(const std::optional<std::string>& answer) {
    try {
        return read_answer<T>("Key", answer);
    } catch (const AnswerError&) {
        return std::nullopt;
    }
}

TEST(BridgeText, AnswersAreReadStrictly) {
    EXPECT_EQ(read<bool>(" tRUE\n"), true);
    EXPECT_EQ(read<bool>("False"), false);
    for (const char* text : {"", "1", "yes", "true false"})
        EXPECT_EQ(read<bool>(text), std::nullopt);

    EXPECT_EQ(read<std::int32_t>(" +8 "), 8);
    EXPECT_EQ(read<std::int32_t>("-8"), -8);
    EXPECT_EQ(read<std::int64_t>("137438953472"), 137438953472);
    for (const char* text : {"", "+", "+-8", "8 cores", "8.0", "2147483648", "0x8"}) {
        EXPECT_EQ(read<std::int32_t>(text), std::nullopt) << text;
    }

    EXPECT_EQ(read<float>("6.5"), 6.5f);
    EXPECT_EQ(read<float>("1920"), 1920.0f);
    for (const char* text : {"", "nan", "inf", "6,5", "1e99"}) {
        EXPECT_EQ(read<float>(text), std::nullopt) << text;
    }

    EXPECT_EQ(read<bool>(std::nullopt), std::nullopt);
}

}  // namespace
}  // namespace client
