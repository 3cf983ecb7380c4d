/*
 * Appends a tagged line to each file that the scripts' globals name, then logs all that the file
 * holds. A failure travels as an exception from the helper to the loop, so it ends the attempt on
 * one path only.
 */
#include "diag/records/test_android_path_authority.h"

#include <algorithm>
#include <cerrno>
#include <fstream>
#include <system_error>

#include "core/log/vlog.h"
#include "core/util/util.h"
#include "engine/number_text.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

constexpr const char* kTag = "[Zequo TestAndroidPathAuthority]";

void add_line_and_log(const std::string& path, const std::string& line) {
    const auto check = [&](const std::ios& file) {
        // A stream only tells that it failed. The cause is taken from errno, so nothing else may
        // run between a step and its check.
        if (!file) throw std::system_error(errno, std::generic_category(), path);
    };
    std::ofstream out(path, std::ios::app | std::ios::binary);
    check(out);
    out << kTag << line << "\r\n";
    // Closing flushes the buffer, so a failed write may show only here. The line also has to be in
    // the file before it is read below.
    out.close();
    check(out);

    std::ifstream in(path, std::ios::binary);
    check(in);
    for (std::string text; std::getline(in, text);) {
        // getline() removes the \n of a \r\n ending and leaves the \r.
        if (text.ends_with('\r')) text.pop_back();
        VLog::Log("{0}, Text contents: {1}", kTag, text);
    }
}

// Scripts write it as a number or as text.
int path_count(const LuaTable& globals) {
    constexpr const char* kName = "testPathCount";
    if (const auto count = globals.get<int>(kName)) return *count;
    // The text "2" gives 2; a count that is missing or no number gives 0, and no path is tried.
    return engine::parse_number<int>(globals.get<std::string>(kName).value_or("")).value_or(0);
}

}  // namespace

TestAndroidPathAuthority& TestAndroidPathAuthority::Instance() {
    static TestAndroidPathAuthority the_one;
    return the_one;
}

void TestAndroidPathAuthority::runTest() const {
    VLog::Log("{0}, This is 'TestAndroidPathAuthority'.", kTag);
    const LuaTable globals = Singleton<LuaScriptMgr>::Instance().GetLuaTable("_G");
    for (int i = 0; i < path_count(globals); ++i) {
        const auto file = globals.get<std::string>("AndroidTestPath" + std::to_string(i));
        // A gap in the numbering is passed over, and later paths still get their turn.
        if (!file) continue;
        std::string path = Util::m_persistent_data_path + "/" + *file;
        // On Android a backslash would be part of a file's name and not divide folders.
        std::ranges::replace(path, '\\', '/');
        VLog::Log("{0}, The testPath is {1}.", kTag, path);
        try {
            add_line_and_log(path, globals.get<std::string>("AndroidTestContents").value_or(""));
        } catch (const std::exception& error) {
            VLog::Log(error.what());
        }
    }
}

}  // namespace client
