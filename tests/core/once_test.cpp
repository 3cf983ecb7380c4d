#include "core/once.h"

#include <gtest/gtest.h>

#include <optional>

namespace client {
namespace {

TEST(Once, IsOverBeforeItCalls) {
    int calls = 0;
    std::optional<Once<void(int)>> keeper;
    keeper = [&, own = std::make_unique<int>(2)](int value) {
        EXPECT_FALSE(*keeper);
        (*keeper)(value);  // once is all
        keeper.reset();    // its keeper may go; what it holds stays until it returns
        calls += *own * value;
    };
    (*keeper)(21);
    EXPECT_EQ(calls, 42);

    Once<void(int)> none;
    none(1);
    EXPECT_FALSE(std::exchange(none, {}));
}

}  // namespace
}  // namespace client
