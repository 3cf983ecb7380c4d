// Any format text over any message: a length byte, the format text of that length, the message.
// Files are left out, since they'd end up on the disk.

#include <algorithm>
#include <string>

#include "core/data/bytes.h"
#include "engine/lua/thunk.h"
#include "net/game_server/protocal.h"
#include "net/game_server/protocal_analyze.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static engine::lua::State state;
    static lua_State* const L = lua_newthread(state.main());
    if (size == 0) return 0;
    const std::size_t length = std::min<std::size_t>(data[0], size - 1);
    std::string format(data + 1, data + 1 + length);
    std::ranges::replace(format, 'F', 'f');

    client::ProtocalAnalyze::OnRecv(1, data + 1 + length,
                                    static_cast<std::int32_t>(size - 1 - length));
    lua_settop(L, 0);
    lua_pushlstring(L, format.data(), format.size());
    client::Protocal::ReadFMT(L);
    lua_settop(L, 0);
    return 0;
}
