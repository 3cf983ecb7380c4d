// Any bytes as a saved table. The cipher and the checksum would hide the text's reader, so bytes
// without the files' mark are taken for the text itself.

#include <string>

#include "script/cookie_handler.h"
#include "script/lua_script_mgr.h"

using namespace client;
using namespace client::CookieManagerSpace;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    auto& scripts = Singleton<LuaScriptMgr>::Instance();
    const CookieHandler cookies;
    const std::span bytes(data, size);
    std::string text(as_text(bytes));
    if (text.starts_with("KOOC")) {
        try {
            text = open_cookie(Bytes(bytes.begin(), bytes.end()));
        } catch (const std::runtime_error&) {
            return 0;
        }
    }
    run_cookie(text, "fuzz");
    scripts.Update();
    return 0;
}
