#include <gtest/gtest.h>

#include <thread>

#include "net/http/http_client.h"
#include "tools/studio_service/http_service.h"

namespace client {
namespace {

TEST(HttpClientThreads, NeverOpenMoreThan50ConnectionsToAHost) {
    service::HttpService studio;
    studio.answer("/", {.body = "x", .delay = std::chrono::milliseconds(100)});
    std::vector<std::thread> callers;
    std::atomic<int> answered = 0;
    for (int i = 0; i < 80; ++i) {
        callers.emplace_back([&] {
            for (int j = 0; j < 3; ++j)
                answered += http_fetch({.url = studio.url("/")}).body.size();
        });
    }
    for (std::thread& caller : callers) caller.join();
    EXPECT_EQ(answered, 240);
    EXPECT_EQ(studio.most_connections(), 50);
}

}  // namespace
}  // namespace client
