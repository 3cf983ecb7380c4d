// A host activity that answers what the test says, and what was asked of it and logged meanwhile.
#pragma once

#include <gmock/gmock.h>

#include <map>
#include <string>
#include <vector>

#include "core/log/vlog.h"
#include "core/z_client_proxy.h"
#include "platform/host_activity.h"
#include "platform/platform_sdk.h"
#include "platform/zdevice.h"

namespace client {

class HostTest : public testing::Test {
protected:
    struct Request {
        std::string key, data;
        bool operator==(const Request&) const = default;
        friend void PrintTo(const Request& request, std::ostream* out) {
            *out << request.key << " " << request.data;
        }
    };

    HostTest() {
        logged.clear();
        VLog::remote_echo = [](std::string_view line) {
            if (zClientProxy::IsInMainThread()) logged.emplace_back(line);
        };
        auto made = std::make_unique<Host>();
        host = made.get();
        HostActivity::install(std::move(made));
    }
    ~HostTest() override {
        HostActivity::install(nullptr);
        VLog::remote_echo = nullptr;
        PlatformSDK::DestroyInstance();
        PlatformSDK::login_result.clear();
    }

    struct Host : HostActivity {
        Answer CallPlatformFunc(const std::string& key, const std::string& data,
                                const std::string&) override {
            requests.push_back({key, data});
            const auto answer = answers.find(key);
            return answer == answers.end() ? Answer() : answer->second;
        }
        std::optional<Bytes> read_bytes(std::string_view, const std::string&) override {
            return std::nullopt;
        }
        void call_method(std::string_view, std::span<const Value>) override {}
        bool has_light_sensor() override { return true; }

        std::map<std::string, std::string> answers;
        std::vector<Request> requests;
    };

    Host* host;
    static inline std::vector<std::string> logged;  // on the main thread
};

}  // namespace client
