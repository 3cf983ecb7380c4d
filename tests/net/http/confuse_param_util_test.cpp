/*
 * Checks how a link and its parameters become one enciphered JSON object for posting, and how
 * answers are deciphered. The tests decipher the body again with the same key and vector and
 * compare the JSON inside. Key and vector are static members that the fixture sets before each
 * test, so a test may change them freely.
 */
#include "net/http/confuse_param_util.h"

#include <gtest/gtest.h>

#include <ctime>

#include "tests/support/client_fixture.h"

namespace client {
namespace {

struct ConfuseParams : ClientTest {
    ConfuseParams() {
        ConfuseParamUtil::myKey = "0123456789abcdef0123456789abcdef";
        ConfuseParamUtil::myIV = "fedcba9876543210";
    }

    // The JSON up to the time, which is checked here.
    static std::string posted(std::string_view link, const HttpParams& params = {}) {
        const auto body = ConfuseParamUtil::EncryptLinkParametersPost(link, params);
        if (!body) return "none";
        const auto json =
            ConfuseParamUtil::AESDecrypt(*body, ConfuseParamUtil::myKey, ConfuseParamUtil::myIV);
        if (!json) return "not deciphered";
        const std::string_view mark = "\"request_time\":\"";
        const std::size_t time = json->find(mark);
        // The time is the last member, and stod stops at its closing quote. Cutting the text off
        // before it leaves the comma that ends the expected strings.
        EXPECT_NEAR(std::stod(json->substr(time + mark.size())), std::time(nullptr), 5);
        EXPECT_TRUE(json->ends_with("\"}"));
        return json->substr(0, time);
    }
};

TEST_F(ConfuseParams, BuildsOneObjectFromAddressAndParameters) {
    // The module is the last part of the path without its extension. A value in a complete pair of
    // braces goes in as raw JSON, while {x becomes a string. Each parameter is split at its first
    // equals sign, which keeps b64== whole, and quotes are escaped so that a value can't add
    // members of its own. A parameter without an equals sign, even an empty one after a trailing
    // &, spoils the whole link.
    const std::pair<const char*, const char*> cases[] = {
        {"http://host/api/login.php", R"({"ts_module":"login",)"},
        {"http://host/api/login.php?", R"({"ts_module":"login",)"},
        {R"(/login.php?a=1&b={"x":1}&c={x)",
         R"({"ts_module":"login","a":"1","b":{"x":1},"c":"{x",)"},
        {"/login.php?a=b64==&e=", R"({"ts_module":"login","a":"b64==","e":"",)"},
        {R"(/login.php?name=","admin":")", R"({"ts_module":"login","name":"\",\"admin\":\"",)"},
        {"/login.php?a=1&", "none"},
        {"/login.php?a", "none"},
        {"http://host/", "none"},
        {"http://host", "none"},
        {"", "none"},
    };
    for (const auto& [link, json] : cases) EXPECT_EQ(posted(link), json) << link;

    HttpParams params;
    // Parameters passed separately aren't split, so & and = stay part of the value.
    params.set("text", "a&b=c");
    EXPECT_EQ(posted("/login.php", params), R"({"ts_module":"login","text":"a&b=c",)");
}

TEST_F(ConfuseParams, NeedsKeyAndVector) {
    ConfuseParamUtil::myIV.clear();
    EXPECT_EQ(posted("/login.php"), "none");
}

TEST_F(ConfuseParams, ReplacesOnlyTheInterface) {
    // The word login also occurs in the host and the folder, and only the last part of the path
    // may change.
    const std::pair<const char*, const char*> cases[] = {
        {"http://login.host/login/login.php", "http://login.host/login/gateway_v2.php"},
        {"http://host/", "http://host/"},
        {"http://host", "http://host"},
        {"", ""},
    };
    for (const auto& [link, replaced] : cases) {
        EXPECT_EQ(ConfuseParamUtil::ReplaceLinkInterfaceName(link), replaced);
    }
}

TEST_F(ConfuseParams, EnciphersAsTheServerDoes) {
    // From `openssl enc -aes-256-cbc` with the same key and vector.
    const Bytes expected{0x43, 0x69, 0xf2, 0x52, 0xd1, 0x1f, 0xc8, 0xb9,
                         0x35, 0x4b, 0x69, 0x70, 0x83, 0x87, 0xbd, 0x81};
    EXPECT_EQ(
        ConfuseParamUtil::AESEncrypt("hello", ConfuseParamUtil::myKey, ConfuseParamUtil::myIV),
        expected);
    EXPECT_EQ(ConfuseParamUtil::GetResultFromBinaryEncryptData(expected), "hello");
    EXPECT_EQ(ConfuseParamUtil::GetResultFromBinaryEncryptData(as_bytes("an error")), "an error");
    EXPECT_EQ(ConfuseParamUtil::GetResultFromBinaryEncryptData(as_bytes("garbage")), std::nullopt);
}

}  // namespace
}  // namespace client
