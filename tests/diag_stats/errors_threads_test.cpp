/*
 * Four threads log the same 25 error texts at once, and a test service counts the posts: one for
 * each text, not one for each thread. The main thread has to keep calling OnUpdate while it waits
 * for the answers, and the threads are joined before the requests are counted. A last loop then
 * finds the limit on uploads.
 */
#include <thread>

#include "core/log/vlog.h"
#include "core/settings/common_proxy.h"
#include "diag/stats/stat_helper.h"
#include "net/http/http_accessor.h"
#include "tests/support/client_fixture.h"
#include "tools/studio_service/http_service.h"

namespace client {
namespace {

class ErrorsOfThreads : public ClientTest {
public:
    ~ErrorsOfThreads() override { end_client(); }  // before the service
    service::HttpService studio;
};

TEST_F(ErrorsOfThreads, ArePostedOnceEach) {
    constexpr int kThreads = 4, kErrors = 25;
    studio.answer("/error.php", {.body = "ok"});
    CommonProxy::error_url = studio.url("/error.php");
    HttpAccessor::Instance().Start();
    StatHelper::Instance().SetNeedShowErrorWindow(true);
    StatHelper::m_upload_lua_error = true;

    std::vector<std::thread> threads;
    for (int i = 0; i < kThreads; ++i) {
        threads.emplace_back([] {
            for (int n = 0; n < kErrors; ++n) VLog::LuaLog(kError, "error " + std::to_string(n));
        });
    }
    const auto answered = [] {
        return logged("upload error log success, Http Status Code: 200") >= kErrors;
    };
    frames_until([&] {
        HttpAccessor::Instance().OnUpdate();
        return answered();
    });
    for (std::thread& thread : threads) thread.join();
    frames(3);
    EXPECT_EQ(studio.requests("/error.php").size(), std::size_t(kErrors));
    EXPECT_EQ(logged("start upload lua error"), kErrors);

    // The 25 texts above count towards the limit, so 175 of these 999 new ones start an upload and
    // the rest do not.
    for (int frame = 0; frame < 999; ++frame) VLog::LuaLog(kError, "in " + std::to_string(frame));
    EXPECT_EQ(logged("start upload lua error"), 200);
}

}  // namespace
}  // namespace client
