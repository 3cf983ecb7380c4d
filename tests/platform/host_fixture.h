// A host activity that answers what the test says, and what was asked of it.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "core/host.h"
#include "core/log/vlog.h"
#include "core/z_client_proxy.h"
#include "platform/host_activity.h"
#include "platform/platform_sdk.h"
#include "platform/zdevice.h"
#include "tests/support/client_fixture.h"

namespace client {

class HostTest : public ClientTest {
protected:
    struct Request {
        std::string key, data;
        bool operator==(const Request&) const = default;
        friend void PrintTo(const Request& request, std::ostream* out) {
            *out << request.key << " " << request.data;
        }
    };

    HostTest() {
        client::host().read_packaged = client::Host().read_packaged;  // from the folder
        auto made = std::make_unique<Host>();
        host = made.get();
        HostActivity::install(std::move(made));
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
};

}  // namespace client
