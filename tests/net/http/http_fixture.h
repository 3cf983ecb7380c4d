// The HTTP engine against a service of its own, with frames that the test runs, and what it logs.
#pragma once

#include <gmock/gmock.h>

#include <chrono>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "core/log/vlog.h"
#include "net/http/http_accessor.h"
#include "net/http/web_requests.h"
#include "tools/studio_service/http_service.h"

namespace client {

class HttpTest : public testing::Test {
protected:
    HttpTest() {
        lines.clear();
        VLog::remote_echo = [](std::string_view line) {
            const std::lock_guard guard(lock);
            lines.emplace_back(line);
        };
        HttpAccessor::Instance().Start();
    }
    ~HttpTest() override {
        HttpAccessor::Instance().OnDestroy();
        HttpAccessor::DestroyInstance();
        WebRequests::DestroyInstance();
        VLog::remote_echo = nullptr;
    }

    // Runs frames until the condition holds. Returns how many it took.
    template <typename Condition>
    static int frames_until(Condition holds) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        int frames = 0;
        for (; !holds() && std::chrono::steady_clock::now() < end; ++frames) {
            HttpAccessor::Instance().OnUpdate();
            if (!holds()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        EXPECT_TRUE(holds());
        return frames;
    }

    static std::vector<std::string> logged(std::string_view part) {
        const std::lock_guard guard(lock);
        std::vector<std::string> found;
        for (const std::string& line : lines) {
            if (line.find(part) != line.npos) found.push_back(line);
        }
        return found;
    }

    service::HttpService studio;

private:
    static inline std::mutex lock;
    static inline std::vector<std::string> lines;
};

}  // namespace client
