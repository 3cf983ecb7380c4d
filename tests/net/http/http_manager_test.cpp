#include "net/http/http_manager.h"

#include <filesystem>

#include "core/settings/client_info.h"
#include "engine/lua/state.h"
#include "engine/object/describe.h"
#include "net/http/confuse_param_util.h"
#include "tests/core/folders_fixture.h"
#include "tests/net/http/http_fixture.h"

namespace client {
namespace {

using service::Answer;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

struct Heard {
    int code;
    std::string text;
    int length;
    bool flag;
    bool operator==(const Heard&) const = default;
};

void PrintTo(const Heard& heard, std::ostream* out) {
    *out << heard.code << " \"" << heard.text << "\" " << heard.length << ' ' << heard.flag;
}

struct ScriptRequest : HttpTest {
    std::shared_ptr<HttpManager> request = std::make_shared<HttpManager>();
    std::vector<Heard> heard;

    ScriptRequest() {
        request->SetCallBackFunc([this](int code, std::string_view text, int length, bool flag) {
            heard.push_back({code, std::string(text), length, flag});
        });
    }

    Heard answer() {
        frames_until([&] { return !heard.empty(); });
        const Heard first = heard.front();
        heard.erase(heard.begin());
        return first;
    }
    Heard ask(std::string_view path) {
        request->SetUrl(studio.url(path));
        request->AsyncHttpRequest();
        return answer();
    }

    void encipher() {
        ClientInfo::IsPrivateCfuLink = ClientInfo::IsTimeCfuLink = true;
        ConfuseParamUtil::myKey = "0123456789abcdef0123456789abcdef";
        ConfuseParamUtil::myIV = "fedcba9876543210";
    }
    static std::string enciphered(std::string_view text) {
        const auto bytes =
            ConfuseParamUtil::AESEncrypt(text, ConfuseParamUtil::myKey, ConfuseParamUtil::myIV);
        return std::string(as_text(*bytes));
    }
};

TEST_F(ScriptRequest, SendsItsParametersInOrder) {
    studio.answer("/shop", {.body = "\xe4\xb8\xad\xf0\x9f\x98\x80"});
    request->SetParams("a", "1");
    request->SetParams("b", "2&3 4");
    request->SetParams("a", "3");
    EXPECT_EQ(ask("/shop"), (Heard{1, "\xe4\xb8\xad\xf0\x9f\x98\x80", 3, true}));
    EXPECT_EQ(studio.requests().back().target, "/shop?a=3&b=2&3%204");

    request->escape_params(true);
    ask("/shop");
    EXPECT_EQ(studio.requests().back().target, "/shop?a=3&b=2%263%204");

    request->SetIsPost(true);
    ask("/shop");
    EXPECT_EQ(studio.requests().back().target, "/shop");
    EXPECT_EQ(studio.requests().back().body, "a=3&b=2%263%204");
}

TEST_F(ScriptRequest, HearsTextWhateverBytesCame) {
    studio.answer("/odd", {.body = "ok \xff 好"});
    EXPECT_EQ(ask("/odd").text, "ok \uFFFD 好");
}

TEST_F(ScriptRequest, OutlivesItsScript) {
    studio.answer("/", {.body = "x"});
    request->SetUrl(studio.url("/"));
    request->AsyncHttpRequest();
    request.reset();
    EXPECT_EQ(answer(), (Heard{1, "x", 1, true}));
}

TEST_F(ScriptRequest, TreatsEveryOtherStatusAsAFailure) {
    studio.answer("/", {.status = 204});
    EXPECT_EQ(ask("/"), (Heard{-1, "", 0, true}));
    const Heard missing = ask("/missing?token=word");
    EXPECT_EQ(missing.code, -1);
    EXPECT_THAT(missing.text, HasSubstr("404"));
    EXPECT_THAT(logged("word"), IsEmpty());
}

TEST_F(ScriptRequest, GoesThroughTheGatewayWhenEnciphered) {
    encipher();
    studio.answer("/api/gateway_v2.php", {.body = enciphered("welcome")});
    request->SetParams("text", "a&b");
    request->SetIsPost(true);
    EXPECT_EQ(ask("/api/login.php"), (Heard{1, "welcome", 7, true}));
    const auto sent = ConfuseParamUtil::AESDecrypt(as_bytes(studio.requests().back().body),
                                                   ConfuseParamUtil::myKey, ConfuseParamUtil::myIV);
    EXPECT_THAT(sent.value_or(""), HasSubstr(R"("ts_module":"login","text":"a&b",)"));

    studio.answer("/api/gateway_v2.php", {.body = "error 7"});
    EXPECT_EQ(ask("/api/login.php"), (Heard{1, "error 7", 7, true}));
    studio.answer("/api/gateway_v2.php", {.body = "garbage"});
    EXPECT_EQ(ask("/api/login.php"), (Heard{-1, "", 0, true}));
    EXPECT_THAT(logged("welcome"), IsEmpty());

    ConfuseParamUtil::myKey.clear();
    studio.forget_requests();
    EXPECT_EQ(ask("/api/login.php").code, -1);
    EXPECT_THAT(studio.requests(), IsEmpty());
}

TEST_F(ScriptRequest, KeepsPlainAndEncipheredAnswersApart) {
    encipher();
    studio.answer("/api/gateway_v2.php", {.body = enciphered("first")});
    studio.answer("/plain", {.body = "second"});
    request->SetUrl(studio.url("/api/login.php"));
    request->AsyncHttpRequest();
    request->AsyncHttpRequest();
    request->SetUrl(studio.url("/plain"));
    request->AsyncHttpRequest();
    EXPECT_EQ(answer().text, "first");
    EXPECT_EQ(answer().text, "first");
    EXPECT_EQ(answer().text, "second");
}

TEST_F(ScriptRequest, IsMadeByScripts) {
    engine::lua::State state;
    lua_State* const L = state.main();
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    state.classes().bind(L, engine::class_of<HttpManager>(), "HttpManager");
    studio.answer("/", {.body = std::string("a\0b", 3)});
    const std::string script =
        "local request = HttpManager.New()\nrequest:SetUrl('" + studio.url("/") + R"(')
        request:SetCallBackFunc(function(...) heard = {...} end)
        request:AsyncHttpRequest())";
    ASSERT_EQ(luaL_dostring(L, script.c_str()), 0) << lua_tostring(L, -1);
    lua_gc(L, LUA_GCCOLLECT, 0);
    frames_until([&] {
        lua_getglobal(L, "heard");
        const bool heard = !lua_isnil(L, -1);
        lua_pop(L, 1);
        return heard;
    });
    ASSERT_EQ(luaL_dostring(L,
                            "assert(#heard == 4 and heard[1] == 1 and heard[2] == 'a\\0b' and "
                            "heard[3] == 3 and heard[4] == true)"),
              0)
        << lua_tostring(L, -1);
}

struct ScriptFile : ScriptRequest {
    const std::string folder = writable;
};

TEST_F(ScriptFile, SavesADownload) {
    studio.answer("/pack/data.bin", {.body = "content"});
    request->SetWriteFileMode(true);
    request->SetDownloadPath("dl");
    EXPECT_EQ(ask("/pack/data.bin"), (Heard{1, "data.bin", 8, true}));
    EXPECT_EQ(as_text(read_file(folder + "/dl/data.bin")), "content");

    studio.answer("/pack/other.bin", {.body = "other"});
    for (const char* path : {"/pack/data.bin", "/pack/other.bin"}) {
        request->SetUrl(studio.url(path));
        request->AsyncHttpRequest();
    }
    EXPECT_EQ(answer().text, "data.bin");
    EXPECT_EQ(answer().text, "other.bin");
    EXPECT_EQ(as_text(read_file(folder + "/dl/data.bin")), "content");

    EXPECT_FALSE(ask("/pack/missing").flag);
    request->SetDownloadPath("dl/data.bin");  // a file, so nothing can be written below it
    const Heard unwritten = ask("/pack/data.bin");
    EXPECT_EQ(unwritten.code, -1);
    EXPECT_THAT(unwritten.text, Not(IsEmpty()));
    EXPECT_FALSE(unwritten.flag);
}

TEST_F(ScriptFile, UploadsAFileAndHearsOnceHowItWent) {
    NewFile file(folder + "/voice");
    file.write(as_bytes("sound"));
    file.put_in_place();
    request->SetUpLoadPath("voice", folder + "/voice");
    request->SetContentType("audio/amr");
    request->SetParams("id", "7");
    request->SetUrl(studio.url("/upload"));

    studio.answer_in_turn("/upload", {{.body = "stored"}, {.status = 201}, {.status = 500}, {}});
    request->StartToUploadFile();
    EXPECT_EQ(answer(), (Heard{1, "stored", 6, true}));
    const std::string body = studio.requests().back().body;
    EXPECT_THAT(body, HasSubstr("name=\"id\"\r\n\r\n7\r\n"));
    EXPECT_THAT(body, HasSubstr("name=\"voice\"; filename=\"" + folder +
                                "/voice\"\r\nContent-Type: audio/amr\r\n\r\nsound\r\n"));

    for (const char* status : {"201", "500"}) {
        request->StartToUploadFile();
        const Heard failure = answer();
        EXPECT_EQ(failure.code, -1);
        EXPECT_THAT(failure.text, HasSubstr(status));
    }
    for (const std::string& path : {folder + "/none", std::string()}) {
        request->SetUpLoadPath("voice", path);
        request->StartToUploadFile();
        EXPECT_EQ(answer().code, -1);
    }
    EXPECT_THAT(studio.requests(), SizeIs(3)) << "failed uploads aren't repeated";
}

}  // namespace
}  // namespace client
