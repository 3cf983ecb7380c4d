/*
 * Hands one and the same Lua error text to the reporting call again and again, with both of its
 * switches on, and weighs that against hashing the text alone.
 */
#include <string>

#include "bench/ratio.h"
#include "diag/stats/stat_helper.h"

namespace {

using client::StatHelper;

const bench::Group group([] {
    const std::string error =
        "game/hero.lua:212: attempt to index field 'target' (a nil value)\nstack traceback:\n"
        "\tgame/hero.lua:212: in function 'strike'\n\tgame/fight.lua:40: in function 'update'";
    StatHelper::mErrorPrint = StatHelper::m_upload_lua_error = true;
    bench::ratio(
        "an error that was reported before, to its MD5", 2,
        [&] { StatHelper::AlertWindow("lua", error, true); }, [&] { StatHelper::StrToMD5(error); });
});

}  // namespace
