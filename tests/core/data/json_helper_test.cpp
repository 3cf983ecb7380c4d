#include "core/data/json_helper.h"

#include <gtest/gtest.h>

#include <sstream>

#include "core/data/data_encrypt.h"

namespace client {
namespace {

struct Entry {
    std::string md5;
    int size = 0;
    friend bool operator==(const Entry&, const Entry&) = default;
};
void to_json(Json& json, const Entry& entry) { json = {{"md5", entry.md5}, {"size", entry.size}}; }
void from_json(const Json& json, Entry& entry) {
    json.at("md5").get_to(entry.md5);
    json.at("size").get_to(entry.size);
}

TEST(JsonHelper, ReadsWhatItWrites) {
    const std::map<std::string, Entry> list{{"/a", {"ff", 1}}, {"/中", {"", -2}}};
    const std::string text = JsonHelper::ToJson(list);
    EXPECT_EQ((JsonHelper::ToObject<std::map<std::string, Entry>>(text)), list);
    std::istringstream reader("\xEF\xBB\xBF" + text);  // with a byte order mark
    EXPECT_EQ((JsonHelper::ToObject<std::map<std::string, Entry>>(reader)), list);
}

TEST(JsonHelper, KeepsTheOrderOfMembers) {
    const std::string text = R"({"z":1,"a":{"y":[],"b":null},"m":"x"})";
    EXPECT_EQ(JsonHelper::ToObject(text).dump(), text);
}

TEST(JsonHelper, ReadsAnyNumberAsAWholeOne) {
    const Json numbers = JsonHelper::ToObject("[1.9, 3e32, -3e32, -7]");
    EXPECT_EQ(numbers.get<std::vector<int>>(), (std::vector{1, 0, 0, -7}));
    EXPECT_EQ(numbers[1].get<std::int64_t>(), 0);
}

TEST(JsonHelper, UnwrapsEncipheredText) {
    TextEncrypt::Enabled = true;
    const Bytes buffer = DataEncrypt::MakeEncryptBuffer(as_bytes(R"({"a":1})"));
    EXPECT_EQ(JsonHelper::ToObject(as_text(buffer))["a"], 1);
    EXPECT_EQ(JsonHelper::ToObject(R"({"a":2})")["a"], 2);
    TextEncrypt::Enabled = false;
}

TEST(JsonHelper, RaisesWhatIsWrong) {
    EXPECT_THROW(JsonHelper::ToObject("{\"a\":"), JsonError);
    EXPECT_THROW(JsonHelper::ToObject<Entry>(R"({"md5":"","size":"many"})"), JsonError);
    EXPECT_THROW(JsonHelper::ToObjectByPath("/no/such/file"), std::system_error);
}

TEST(JsonHelper, FindsMembersOfObjectsOnly) {
    EXPECT_TRUE(JsonHelper::JsonDataContainsKey(JsonHelper::ToObject(R"({"a":null})"), "a"));
    EXPECT_FALSE(JsonHelper::JsonDataContainsKey(JsonHelper::ToObject(R"(["a"])"), "a"));
    EXPECT_FALSE(JsonHelper::JsonDataContainsKey(Json(), "a"));
}

TEST(OrderedMembers, StayRightWhileTheyGrowAndShrink) {
    Json object = Json::object();
    const auto name = [](int i) { return "member " + std::to_string(i); };
    for (int i = 0; i < 1000; ++i) object[name(i)] = i;
    for (int i = 0; i < 1000; i += 2) object.erase(name(i));
    object[name(1)] = "again";
    const Json copy = object;

    EXPECT_EQ(copy.size(), 500u);
    EXPECT_EQ(copy.begin().key(), name(1));
    EXPECT_EQ(copy.at(name(1)), "again");
    for (int i = 2; i < 1000; ++i) ASSERT_EQ(copy.contains(name(i)), i % 2 == 1) << i;
    EXPECT_THROW(copy.at("member"), JsonError);
}

}  // namespace
}  // namespace client
