// The HTTP engine against a service of its own, with frames that the test runs, and what it logs.
#pragma once

#include <chrono>
#include <string>
#include <thread>
#include <vector>

#include "core/log/vlog.h"
#include "net/http/http_accessor.h"
#include "net/http/web_requests.h"
#include "tests/support/client_fixture.h"
#include "tools/studio_service/http_service.h"

namespace client {

class HttpTest : public ClientTest {
protected:
    HttpTest() { HttpAccessor::Instance().Start(); }
    ~HttpTest() override { end_client(); }  // before the service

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

    static Lines logged(std::string_view part) {
        Lines found = log();
        std::erase_if(found,
                      [part](const std::string& line) { return line.find(part) == line.npos; });
        return found;
    }

    service::HttpService studio;
};

}  // namespace client
