// One run of a client, up to the end of its update, in a process that can be killed:
//
//     updating_client PACKAGE HOME CONFIG_URL [CUTS ONE_IN]
//
// It prints each step that it comes to as "step NAME", and the log's lines on errors. The exit code
// is 0 when the game would begin, and 1 when the update failed. With the last two words it leaves
// what power cuts would (`power_cuts.h`); the one at its end is named "last".
#include <chrono>
#include <cstdio>
#include <string_view>
#include <thread>

#include "core/log/vlog.h"
#include "resources/download/www_downloader2.h"
#include "script/lua_script_mgr.h"
#include "tests/update/power_cuts.h"
#include "tests/update/updating_client.h"

namespace {

void print_progress(std::string_view line) {
    constexpr std::string_view kStep = "Enter State: ";
    const char* mark = "step ";
    if (const std::size_t at = line.find(kStep); at != line.npos) {
        line.remove_prefix(at + kStep.size());
    } else if (line.find("ResourceCheck begin") != line.npos) {
        line = "ResourceCheck";
    } else if (line.find("rror") != line.npos) {
        mark = "";
    } else {
        return;
    }
    std::printf("%s%.*s\n", mark, static_cast<int>(line.size()), line.data());
    std::fflush(stdout);
}

}  // namespace

int main(int count, char** words) {
    using namespace client;
    if (count != 4 && count != 6) return 2;
    if (count == 6) power_cuts::begin(words[2], words[4], std::stoul(words[5]));
    WWWDownloader2::sizeAllowResumeDownload = 30'000;  // some files take the road of the large ones
    VLog::m_out_to_file = false;
    VLog::remote_echo = print_progress;
    UpdatingClient client({.package = words[1], .home = words[2], .config_url = words[3]});
    LuaScriptMgr::Instance()->DoString(
        "ConfigTable = {EngineModule = {temp_remain_list_update_per_file = 20}}");
    while (!client.finished() && !client.failed()) {
        client.run_frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    if (count == 6) power_cuts::cut("last");
    std::_Exit(client.finished() ? 0 : 1);
}
