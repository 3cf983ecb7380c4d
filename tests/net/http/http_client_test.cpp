#include "net/http/http_client.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "net/http/http_address.h"
#include "net/http/http_form.h"
#include "tools/studio_service/game_server.h"
#include "tools/studio_service/http_service.h"

namespace client {
namespace {

using namespace std::chrono_literals;
using service::Answer;
using service::Fate;
using service::HttpService;
using service::Packing;
using service::Ranges;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

std::string text_of(const HttpResponse& answer) { return {answer.body.begin(), answer.body.end()}; }

struct HttpClient : testing::Test {
    HttpService studio;

    HttpResponse fetch(std::string_view path) { return http_fetch({.url = studio.url(path)}); }
};

TEST_F(HttpClient, SendsAddressesAsWritten) {
    const std::pair<std::string, std::string> cases[] = {
        {"//a/../b.kessab?v=12", "//a/../b.kessab?v=12"},
        {"/a b?name=\"x\"&odds=50%&done=%41", "/a%20b?name=%22x%22&odds=50%25&done=%41"},
        {"/\xe4\xb8\xad?a=1\r\nHost: b", "/%E4%B8%AD?a=1%0D%0AHost:%20b"},
    };
    for (const auto& [written, sent] : cases) {
        fetch(written);
        EXPECT_EQ(studio.requests().back().target, sent);
    }
}

TEST_F(HttpClient, KeepsTheConnectionUntilAnAnswerFails) {
    studio.answer("/", {.body = "x"});
    for (const char* const path : {"/", "/missing", "/"}) fetch(path);
    const auto sent = studio.requests();
    EXPECT_EQ(sent.at(0).connection, sent.at(1).connection);
    EXPECT_NE(sent.at(1).connection, sent.at(2).connection);
}

TEST_F(HttpClient, HasAPostCarriedOutOnce) {
    studio.answer("/order", {.fate = Fate::kRefused});
    HttpRequest order{.url = studio.url("/order"), .post = HttpBody{"text/plain", "one"}};
    studio.answer("/", {.body = "x"});
    for (const std::size_t sent : {1, 2}) {
        fetch("/");  // leaves a connection behind
        EXPECT_TRUE(http_fetch(order).was_cut_off);
        EXPECT_EQ(studio.requests("/order").size(), sent);
        order.post.reset();
        order.goes_once = true;
    }
}

TEST_F(HttpClient, TakesAConnectionForAnOrderOnlyRightBehindItsLastAnswer) {
    studio.answer("/", {.body = "x"});
    const auto order = [&] {
        http_fetch({.url = studio.url("/"), .goes_once = true});
        return studio.requests().back().connection;
    };
    int last = 0;
    for (int i = 0; i < 20; ++i) last = order();
    EXPECT_LT(last, 20);
    std::this_thread::sleep_for(300ms);
    EXPECT_EQ(order(), last + 1);
}

TEST_F(HttpClient, SendsNoOrderWhereTheServerHasSaidGoodbye) {
    const service::Authority authority;
    set_http_trusted_roots(authority.root_file());
    HttpService secure(authority.issue(service::Certificate::kGood));
    secure.answer("/", {.body = "x", .ends_connection = true});
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(http_fetch({.url = secure.url("/"), .goes_once = true}).error, "");
        std::this_thread::sleep_for(50ms);
    }
    set_http_trusted_roots("");
}

TEST_F(HttpClient, KeepsTheStatusOfAnErrorAndDropsItsBody) {
    studio.answer("/broken", {.status = 500, .body = "a page"});
    const HttpResponse answer = fetch("/broken");
    EXPECT_EQ(answer.status, 500);
    EXPECT_THAT(answer.error, HasSubstr("500"));
    EXPECT_THAT(answer.body, IsEmpty());
}

TEST_F(HttpClient, EndsWhatGoesOnForEver) {
    const std::string endless(20 << 20, 'x');
    studio.answer("/body", {.body = endless});
    studio.answer("/packed", {.body = endless, .packing = Packing::kGzip});
    studio.answer("/failure", {.status = 404, .body = endless});
    studio.answer("/head",
                  {.headers = std::vector<std::string>(1000, "X: " + endless.substr(0, 20'000))});
    for (const std::string path : {"/body", "/packed", "/failure", "/head"}) {
        std::size_t taken = 0;
        const HttpResponse answer =
            http_fetch({.url = studio.url(path), .unpack = true, .longest = 100'000},
                       [&taken](auto piece) { taken += piece.size(); });
        EXPECT_THAT(answer.error, Not(IsEmpty())) << path;
        EXPECT_EQ(answer.is_too_long, path == "/body" || path == "/packed");
        EXPECT_EQ(taken, answer.is_too_long ? 100'000u : 0u);
        EXPECT_LT(studio.requests(path).back().sent, 15 << 20) << path;
    }
}

TEST_F(HttpClient, ReportsWhatNeverAnsweredOrWasCutOff) {
    const service::ClosedPort nobody;
    studio.answer("/refused", {.fate = Fate::kRefused});
    studio.answer("/cut", {.body = std::string(1000, 'x'), .cut_after = 10});
    EXPECT_EQ(http_fetch({.url = nobody.url("/")}).status, 0);
    EXPECT_THAT(http_fetch({.url = nobody.url("/")}).error, Not(IsEmpty()));
    EXPECT_THAT(fetch("/refused").error, Not(IsEmpty()));
    EXPECT_EQ(fetch("/cut").status, 200);
    EXPECT_THAT(fetch("/cut").error, Not(IsEmpty()));
    EXPECT_THAT(http_fetch({.url = "file:///etc/passwd"}).error, Not(IsEmpty()));
}

TEST_F(HttpClient, LimitsTheTimeInWhichNothingMoves) {
    studio.answer("/silent", {.fate = Fate::kSilent});
    studio.answer("/slow", {.body = std::string(500, 'x'), .pace = 1000});
    EXPECT_THAT(http_fetch({.url = studio.url("/silent"), .time_limit = 50ms}).error,
                HasSubstr("timed out"));
    const HttpResponse slow = http_fetch({.url = studio.url("/slow"), .time_limit = 200ms});
    EXPECT_THAT(slow.error, IsEmpty());
    EXPECT_LT(slow.longest_wait, 200ms);

    std::chrono::milliseconds patience = 60s;
    const auto shorter = [&patience] { return std::exchange(patience, 50ms); };
    const HttpResponse silent =
        http_fetch({.url = studio.url("/silent"), .time_limit = 60s, .patience = shorter});
    EXPECT_TRUE(silent.timed_out);
    EXPECT_LT(silent.longest_wait, 30s);

    // It lets one caller wait, and the next ones can't even connect.
    const tools::GameServer busy(0, "127.0.0.1", 0);
    const std::string url = "http://127.0.0.1:" + std::to_string(busy.port());
    for (int i = 0; i < 4; ++i) {
        EXPECT_TRUE(http_fetch({.url = url, .time_limit = 50ms}).timed_out) << i;
    }
}

TEST_F(HttpClient, StopsFromAnotherThread) {
    studio.answer("/silent", {.fate = Fate::kSilent});
    engine::StopSource stop;
    std::thread stopper([&] {
        while (studio.requests().empty()) std::this_thread::sleep_for(1ms);
        stop.request_stop();
    });
    const auto begin = std::chrono::steady_clock::now();
    const HttpResponse answer =
        http_fetch({.url = studio.url("/silent"), .time_limit = 60s, .stop = stop.get_token()});
    stopper.join();
    EXPECT_THAT(answer.error, HasSubstr("stopped"));
    EXPECT_LT(std::chrono::steady_clock::now() - begin, 30s);
}

TEST_F(HttpClient, UnpacksOnlyTheEncodingsThatItKnows) {
    const std::string text(100'000, 'x');
    studio.answer("/gzip", {.body = text, .packing = Packing::kGzip});
    studio.answer("/deflate", {.body = text, .packing = Packing::kDeflate});
    studio.answer("/capitals", {.headers = {"Content-Encoding: GZIP"}, .body = "no gzip"});
    studio.answer("/other", {.headers = {"Content-Encoding: br"}, .body = "as it came"});
    studio.answer("/cut", {.headers = {"Content-Encoding: gzip"}, .body = "\x1f\x8b"});
    studio.answer("/empty", {.headers = {"Content-Encoding: gzip"}, .body = ""});
    const auto unpacked = [&](const char* path) {
        return http_fetch({.url = studio.url(path), .unpack = true});
    };
    EXPECT_EQ(text_of(unpacked("/gzip")), text);
    EXPECT_EQ(text_of(unpacked("/deflate")), text);
    EXPECT_EQ(text_of(unpacked("/other")), "as it came");
    EXPECT_THAT(unpacked("/capitals").error, HasSubstr("damaged"));
    EXPECT_THAT(unpacked("/cut").error, HasSubstr("early"));
    EXPECT_THAT(unpacked("/empty").error, IsEmpty());
    EXPECT_LT(fetch("/gzip").body.size(), 1000u) << "nobody asked for unpacking";
}

TEST_F(HttpClient, FollowsRedirects) {
    const auto to = [](int status, const char* place) {
        return Answer{.status = status, .headers = {std::string("Location: ") + place}};
    };
    studio.answer("/moved", to(302, "/here//now"));
    studio.answer("/still", to(307, "/here//now"));
    studio.answer("/circle", to(301, "/circle"));
    studio.answer("/here//now", {.body = "found"});
    EXPECT_EQ(text_of(fetch("/moved")), "found");
    EXPECT_THAT(fetch("/circle").error, HasSubstr("redirects"));

    HttpRequest post{.post = HttpBody{"text/plain", "hello"}};
    for (const auto& [path, method] : {std::pair("/moved", "GET"), std::pair("/still", "POST")}) {
        post.url = studio.url(path);
        EXPECT_EQ(text_of(http_fetch(post)), "found");
        EXPECT_EQ(studio.requests().back().method, method);
    }
}

TEST_F(HttpClient, ChecksCertificates) {
    const service::Authority authority;
    set_http_trusted_roots(authority.root_file());
    for (const auto& [kind, accepted] : {std::pair(service::Certificate::kGood, true),
                                         std::pair(service::Certificate::kSelfSigned, false),
                                         std::pair(service::Certificate::kExpired, false),
                                         std::pair(service::Certificate::kWrongHost, false)}) {
        HttpService secure(authority.issue(kind));
        secure.answer("/", {.body = "secret"});
        const HttpResponse answer = http_fetch({.url = secure.url("/")});
        EXPECT_EQ(answer.error.empty(), accepted) << static_cast<int>(kind) << answer.error;
        EXPECT_EQ(secure.requests().size(), accepted ? 1u : 0u);
    }
    HttpService secure(authority.issue(service::Certificate::kGood));
    secure.answer("/", {.status = 302, .headers = {"Location: " + studio.url("/anybody")}});
    EXPECT_THAT(http_fetch({.url = secure.url("/")}).error, HasSubstr("away from https"));
    EXPECT_THAT(studio.requests(), IsEmpty());
    set_http_trusted_roots("");
}

TEST_F(HttpClient, PostsForms) {
    HttpForm form;
    form.add_field("a b", "1&2=3");
    form.add_field("empty", "");
    http_fetch({.url = studio.url("/form"), .post = form.encode()});
    EXPECT_EQ(studio.requests().back().body, "a%20b=1%262%3D3&empty=");
    EXPECT_EQ(studio.requests().back().header("content-type"), "application/x-www-form-urlencoded");

    const std::string path = testing::TempDir() + "form_file";
    std::ofstream(path, std::ios::binary) << "on the disk";
    form.add_file_at(path, "stored", "s", "text/plain");
    form.add_file("file\"\r\nX: y", "/tmp/\"head\".jpg", "image/jpg\r\nX: y", "\r\nbytes");
    http_fetch({.url = studio.url("/form"), .post = form.encode()});
    const std::string type = studio.requests().back().header("content-type");
    const std::string line = "\r\n--" + type.substr(type.find('=') + 1);
    EXPECT_EQ(studio.requests().back().body,
              line + "\r\nContent-Disposition: form-data; name=\"a b\"\r\n\r\n1&2=3" + line +
                  "\r\nContent-Disposition: form-data; name=\"empty\"\r\n\r\n" + line +
                  "\r\nContent-Disposition: form-data; name=\"stored\"; filename=\"s\"\r\n"
                  "Content-Type: text/plain\r\n\r\non the disk" +
                  line +
                  "\r\nContent-Disposition: form-data; name=\"file%22%0D%0AX: y\"; "
                  "filename=\"/tmp/%22head%22.jpg\"\r\nContent-Type: image/jpg\r\n\r\n\r\nbytes" +
                  line + "--\r\n");
}

TEST_F(HttpClient, ReadsAFileAsItGoesOut) {
    const std::string path = testing::TempDir() + "posted_file";
    const std::string content(HttpRequest::kFilePiece * 2 + 5, 'x');
    std::ofstream(path, std::ios::binary) << content;
    studio.answer("/moved", {.status = 307, .headers = {"Location: /here"}});
    studio.answer("/here", {.body = "thanks"});
    std::vector<std::size_t> pieces;
    HttpRequest request{.url = studio.url("/moved"),
                        .post = HttpBody{"text/plain", "before", path, "behind"},
                        .sending = [&](std::size_t length) { pieces.push_back(length); }};
    EXPECT_EQ(text_of(http_fetch(request)), "thanks");
    for (const char* const place : {"/moved", "/here"}) {
        EXPECT_TRUE(studio.requests(place).at(0).body == "before" + content + "behind");
    }
    constexpr std::size_t kPiece = HttpRequest::kFilePiece;
    EXPECT_THAT(pieces, testing::ElementsAre(kPiece, kPiece, 5, kPiece, kPiece, 5));

    std::filesystem::remove(path);
    EXPECT_THAT(http_fetch(request).error, HasSubstr(path));
}

TEST_F(HttpClient, EndsAConnectionThatIsNotToBeKept) {
    const HttpRequest request{.url = studio.url("/missing"), .keep_alive = false};
    EXPECT_EQ(http_fetch(request).status_text, "Not Found");
    http_fetch(request);
    const auto sent = studio.requests();
    EXPECT_EQ(sent.at(0).header("connection"), "close");
    EXPECT_NE(sent.at(0).connection, sent.at(1).connection);
}

struct HttpFile : HttpClient {
    const std::string folder =
        testing::TempDir() + testing::UnitTest::GetInstance()->current_test_info()->name();
    const std::string path = folder + "/file";
    const std::string content = [] {
        std::string text;
        while (text.size() < 300'000) text += std::to_string(text.size()) + ' ';
        return text;
    }();

    HttpFile() {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
    }

    HttpResponse fetch_to_file() { return http_fetch_to_file({.url = studio.url("/file")}, path); }
    std::string written() const {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
};

TEST_F(HttpFile, GoesOnWhereItWasCut) {
    studio.answer_in_turn("/file", {{.body = content, .cut_after = 100'000}, {.body = content}});
    EXPECT_THAT(fetch_to_file().error, Not(IsEmpty()));
    EXPECT_EQ(written(), content.substr(0, 100'000));
    EXPECT_THAT(fetch_to_file().error, IsEmpty());
    EXPECT_EQ(studio.requests().back().header("range"), "bytes=100000-");
    EXPECT_EQ(written(), content);
}

TEST_F(HttpFile, LosesNothingToAServerWithoutRanges) {
    std::ofstream(path) << content.substr(0, 100'000);
    studio.answer_in_turn("/file",
                          {{.body = content, .ranges = Ranges::kIgnored, .cut_after = 50'000},
                           {.body = content, .ranges = Ranges::kIgnored, .cut_after = 150'000},
                           {.body = content, .ranges = Ranges::kIgnored}});
    for (const std::size_t size : {100'000, 150'000}) {
        EXPECT_THAT(fetch_to_file().error, Not(IsEmpty()));
        EXPECT_EQ(written(), content.substr(0, size));
    }
    EXPECT_THAT(fetch_to_file().error, IsEmpty());
    EXPECT_EQ(written(), content);
}

TEST_F(HttpFile, StartsAgainWhereNothingFollows) {
    std::ofstream(path) << "an older file's beginning";
    studio.answer("/file", {.body = content, .ranges = Ranges::kRefused});
    EXPECT_THAT(fetch_to_file().error, IsEmpty());
    EXPECT_EQ(written(), content);
}

TEST_F(HttpFile, IsLeftAloneByErrorsAndMadeByAnEmptyBody) {
    studio.answer_in_turn("/file", {{.status = 404, .body = "a page"}, {.body = ""}});
    EXPECT_EQ(fetch_to_file().status, 404);
    EXPECT_FALSE(std::filesystem::exists(path));
    EXPECT_THAT(fetch_to_file().error, IsEmpty());
    EXPECT_TRUE(std::filesystem::exists(path));
    EXPECT_THAT(http_fetch_to_file({.url = studio.url("/file")}, "/dev/full/x").error,
                HasSubstr("can't write"));
}

TEST_F(HttpFile, ComesFromAFolderOfTheService) {
    std::ofstream(path) << content;
    studio.serve_folder("/res", folder);
    EXPECT_EQ(text_of(fetch("/res//file?v=12")), content);
    EXPECT_EQ(fetch("/res/../res/file").status, 404);
    EXPECT_EQ(fetch("/res/none").status, 404);
    studio.answer_in_turn("/res/file", {{.status = 500}, {}});
    EXPECT_EQ(fetch("/res/file").status, 500);
    EXPECT_EQ(text_of(fetch("/res/file")), content);
}

TEST(HttpAddress, IsMaskedForTheLog) {
    const std::pair<const char*, const char*> cases[] = {
        {"http://host/a//b.php", "http://host/a//b.php"},
        {"http://me:word@host/a?user=1&token=a=b&&c",
         "http://***@host/a?user=***&token=***&***&***"},
        {"http://host?word", "http://host?***"},
        {"/a@b?x=1#word", "/a@b?x=***"},
    };
    for (const auto& [address, masked] : cases) EXPECT_EQ(mask_address(address), masked);
}

}  // namespace
}  // namespace client
