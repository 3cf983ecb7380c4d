// Mira, a visitor whom the game server moves: she walks from place to place on the island, greets
// whoever comes there, and answers those who speak.
#pragma once

#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <thread>

#include "tools/sample_studio/sample_server.h"

namespace tools {

class Mira {
public:
    explicit Mira(SampleServer& server);
    ~Mira();

private:
    using Clock = std::chrono::steady_clock;

    SampleServer& server_;
    std::mutex lock_;
    std::condition_variable changed_;
    std::multimap<Clock::time_point, std::string> words_;  // that she is about to say, and when
    std::set<SampleServer::Visitor> greeted_;
    std::size_t answers_ = 0;
    SampleServer::Visitor self_;
    bool ended_ = false;
    std::thread thread_;

    void hear(const SampleServer::News& news);
    void stroll();
    bool speak_until(Clock::time_point time);  // false once she is to end
};

}  // namespace tools
