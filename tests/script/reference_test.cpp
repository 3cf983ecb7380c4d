/*
 * Checks the text that script_reference() writes about the classes scripts can use, from two
 * sides: the registered members must carry parameter names, and the written lines must say what
 * callbacks receive and which enumeration a number belongs to.
 */
#include "script/reference.h"

#include <sstream>

#include "engine/lua/type.h"
#include "engine/object/class_info.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using ReferenceTest = ClientTest;

TEST_F(ReferenceTest, NamesEveryParameter) {
    const std::string reference = script_reference();
    std::string nameless;
    for (const engine::ClassInfo* info : engine::Classes::all()) {
        for (const engine::lua::Member& member : info->members()) {
            // Only function members that take parameters but have no names for them go on; those
            // without parameters have nothing to name.
            if (member.type->kind != engine::lua::Type::kFunction || !member.parameters.empty() ||
                member.type->parameters().empty()) {
                continue;
            }
            if (member.kind == engine::lua::Member::kFunction ||
                member.kind == engine::lua::Member::kStaticFunction) {
                nameless += info->name() + "." + std::string(member.name) + " ";
            }
        }
    }
    EXPECT_EQ(nameless, "");
    for (const char* numbered : {"number2", "text2", "flag2"}) {
        EXPECT_THAT(reference, testing::Not(testing::HasSubstr(numbered)));
    }
}

TEST_F(ReferenceTest, SaysWhatCallbacksReceiveAndWhichEnumerationANumberIsOf) {
    const std::string reference = script_reference();
    std::istringstream lines(reference);
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with("---@return")) continue;  // gives back what it was given
        // A line such as "---@param call function" fails, since it leaves the callback's arguments
        // open; fun(state: boolean) or a note after "function #" passes.
        EXPECT_FALSE(line.ends_with(" function") || line.find(" function #") != line.npos) << line;
    }
    for (const char* line : {"---@field onValueChange fun(state: boolean)\n",
                             "---@param eType ModelData.EntityType\n"}) {
        EXPECT_THAT(reference, testing::HasSubstr(line));
    }
}

}  // namespace
}  // namespace client
