/*
 * Checks how HTTP requests are queued, retried, delivered and ended, against the local studio
 * service. Requests run on worker threads, while their callbacks run inside OnUpdate, which hands
 * over finished results frame by frame. Requests belong to separate lines, so a stuck one holds up
 * at most its own. Several tests make the service stay silent to keep a request running, then call
 * OnDestroy to end it.
 */
#include "net/http/http_accessor.h"
#include "tests/net/http/http_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

struct HttpEngine : HttpTest {
    std::vector<HttpRequestResult> results;

    int start(std::string_view path, int retry = 1, std::optional<HttpForm> form = {},
              std::optional<EncryptedForm> enciphered = {}) {
        return HttpAccessor::Instance().StartRequestGetEx(
            studio.url(path),
            [this](const HttpRequestResult& result) { results.push_back(result); }, 60000, retry,
            std::move(form), std::move(enciphered));
    }
    // Gives the oldest result, so a test that starts a second request has to clear results first.
    // The reference doesn't survive that clearing.
    const HttpRequestResult& result() {
        frames_until([&] { return !results.empty(); });
        return results.front();
    }
};

TEST_F(HttpEngine, HandsOverOneResultAFrame) {
    studio.answer("/", {.body = "x"});
    // All three responses are awaited before the first update, so that an update handing over
    // everything at once would be noticed.
    for (int i = 0; i < 3; ++i) start("/");
    while (logged("Http Response").size() < 3) std::this_thread::yield();
    for (std::size_t before = 0; before < 3; before = results.size()) {
        HttpAccessor::Instance().OnUpdate();
        ASSERT_LE(results.size(), before + 1);
    }
    for (int i = 0; i < 3; ++i) EXPECT_EQ(results[i].Id, i);
}

TEST_F(HttpEngine, SpendsItsAttemptsAndReportsOnlyTheLastFailure) {
    studio.answer("/secret", {.status = 500});
    // The 3 counts attempts in total: one first try and two retries, with a single result at the
    // end.
    start("/secret?token=word", 3);
    EXPECT_EQ(result().Status, 500);
    EXPECT_THAT(result().Error, Not(IsEmpty()));
    EXPECT_THAT(studio.requests(), SizeIs(3));
    EXPECT_THAT(logged("[KeyPath]Http Request Enqueue "), SizeIs(3));
    EXPECT_THAT(logged("[KeyPath]HttpAccessor Retry Request :"), SizeIs(2));
    EXPECT_THAT(logged("http request WebException "), SizeIs(3));
    EXPECT_THAT(logged("word"), IsEmpty()) << "tokens stay out of the log";
}

TEST_F(HttpEngine, EndsWithTheFirstSuccess) {
    // The first answer breaks off after 2 of its 4 bytes and counts as a failure. The second
    // succeeds, so three of the five attempts are never made and no error remains.
    studio.answer_in_turn("/", {{.body = "half", .cut_after = 2}, {.status = 204}});
    start("/", 5);
    EXPECT_EQ(result().Status, 204);
    EXPECT_THAT(result().Error, IsEmpty());
    EXPECT_THAT(studio.requests(), SizeIs(2));
}

TEST_F(HttpEngine, ReportsFailuresWithoutAStatusAs404) {
    studio.answer("/", {.body = "half", .cut_after = 2});
    start("/", 0);
    EXPECT_EQ(result().Status, 404);
    EXPECT_THAT(studio.requests(), SizeIs(1)) << "one attempt is always made";
}

TEST_F(HttpEngine, PostsTheEncipheredFormBeforeAnyOther) {
    HttpForm form;
    form.add_field("a", "1");
    // Both forms are given, and only the enciphered one is sent. The null in the middle shows that
    // the body goes by its length.
    start("/", 1, form, EncryptedForm{Bytes{1, 0, 2}});
    result();
    const service::Request sent = studio.requests().front();
    EXPECT_EQ(sent.method, "POST");
    EXPECT_EQ(sent.body, std::string("\1\0\2", 3));
    EXPECT_EQ(sent.header("accept-enversion"), "2.0");
    EXPECT_EQ(sent.header("accept-encoding"), "gzip,deflate");

    results.clear();
    // An enciphered form without content means that enciphering has failed. The request then ends
    // in an error without falling back to the plain form, so the service still counts one request.
    start("/", 1, form, EncryptedForm{});
    EXPECT_THAT(result().Error, HasSubstr("enciphered"));
    EXPECT_THAT(studio.requests(), SizeIs(1)) << "it must not go out in the clear";
}

TEST_F(HttpEngine, ReportsHoldUpNobody) {
    studio.answer("/errors", {.fate = service::Fate::kSilent});
    // This request occupies the line for reports. The ordinary request is started only once the
    // service has received it, and must finish regardless.
    HttpAccessor::Instance().StartRequestGetEx(
        {.Url = studio.url("/errors"), .Timeout = 60000, .Line = HttpLine::kReports});
    while (studio.requests().empty()) std::this_thread::yield();
    studio.answer("/", {.body = "x"});
    start("/");
    EXPECT_EQ(result().Content(), "x");
    HttpAccessor::Instance().OnDestroy();
}

TEST_F(HttpEngine, TheLaunchWaitsForNobodyAndAsksBothAddresses) {
    studio.answer("/silent", {.fate = service::Fate::kSilent});
    studio.answer("/", {.body = "x"});
    start("/silent");
    // A silent request already runs on the ordinary line, and the first launch request gets no
    // answer either. The 200 can only come from the second, so launch requests must run side by
    // side.
    for (const char* address : {"/silent", "/"}) {
        HttpAccessor::Instance().StartRequestGetEx(
            {.Url = studio.url(address),
             .Timeout = 60000,
             .Callback = [this](const HttpRequestResult& result) { results.push_back(result); },
             .Line = HttpLine::kLaunch});
    }
    EXPECT_EQ(result().Status, 200);
    HttpAccessor::Instance().OnDestroy();
}

TEST_F(HttpEngine, WhatIsAskedForAsTheGameQuitsStillGoesOut) {
    studio.answer("/silent", {.fate = service::Fate::kSilent});
    start("/silent");
    while (studio.requests().empty()) std::this_thread::yield();
    // These are asked for while the silent request is still running, and so are the reports below.
    for (int i = 0; i < 2; ++i) start("/");
    for (const char* const path : {"/silent", "/error", "/error"}) {
        HttpAccessor::Instance().StartRequestGetEx(
            {.Url = studio.url(path), .Timeout = 60000, .Line = HttpLine::kReports});
    }
    // The counts are checked right after this call, so it must return only when the waiting
    // requests have gone out, although the silent ones never finish.
    HttpAccessor::Instance().OnDestroy();
    EXPECT_THAT(studio.requests("/"), SizeIs(2));
    EXPECT_THAT(studio.requests("/error"), SizeIs(2));
}

TEST_F(HttpEngine, BreaksOffWhatRunsWhenTheGameQuits) {
    studio.answer("/", {.fate = service::Fate::kSilent});
    start("/");
    HttpAccessor::Instance().HttpUploadFile(studio.url("/"), "/dev/null", "file", "text/plain", {},
                                            {});
    // Both requests must have reached the service before the end begins, or nothing running would
    // be broken off. The limit of 30 seconds lies well below the 60-second timeout of the first
    // request, so merely waiting for that to expire would fail.
    const auto begin = std::chrono::steady_clock::now();
    while (studio.requests().size() < 2) std::this_thread::yield();
    HttpAccessor::Instance().OnDestroy();
    HttpAccessor::DestroyInstance();  // waits for the workers
    WebRequests::DestroyInstance();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(30));
}

}  // namespace
}  // namespace client
