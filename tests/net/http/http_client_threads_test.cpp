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

TEST(HttpClientThreads, ACrowdLeavesRoomForOthers) {
    service::HttpService studio;
    studio.answer("/silent", {.fate = service::Fate::kSilent});
    engine::StopSource stop;
    std::vector<std::thread> crowd;
    for (int i = 0; i < 60; ++i) {
        crowd.emplace_back([&] {
            http_fetch({.url = studio.url("/silent"),
                        .time_limit = std::chrono::minutes(1),
                        .leaves_room = true,
                        .stop = stop.get_token()});
        });
    }
    while (studio.requests().size() < 45) std::this_thread::yield();
    EXPECT_EQ(http_fetch({.url = studio.url("/other")}).status, 404);
    EXPECT_EQ(studio.requests("/silent").size(), 45u);
    stop.request_stop();
    for (std::thread& one : crowd) one.join();
}

}  // namespace
}  // namespace client
