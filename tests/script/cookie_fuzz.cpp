// Any bytes as a saved table. The cipher and the checksum would hide the text's reader, so bytes
// without the files' mark are taken for the text itself.

#include <string>

#include "engine/lua/thunk.h"
#include "script/cookie_format.h"
#include "script/cookie_handler.h"
#include "script/cookie_reader.h"
#include "script/lua_script_mgr.h"

using namespace client;
using namespace client::CookieManagerSpace;

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    Singleton<LuaScriptMgr>::Instance();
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
    const engine::lua::Call call(*engine::lua::State::live());
    try {
        read_cookie_text(call.L, text);
    } catch (const std::runtime_error&) {
    }
    return 0;
}
