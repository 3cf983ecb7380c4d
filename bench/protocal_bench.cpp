/*
 * Times a message of 20 fields written and read through `Protocal`'s format strings against one C
 * function call for each field. Both sides are Lua functions that loop 100 times and return the
 * last field, which the caller checks. They are tied by one static buffer: `by_field` leaves a
 * whole message in it, and `receive` hands that to `Protocal` for `by_format` to read. So
 * `by_field` has to run once before `by_format`.
 */
#include <algorithm>
#include <cstdlib>
#include <limits>
#include <lua.hpp>

#include "bench/ratio.h"
#include "engine/lua/state.h"
#include "engine/object/describe.h"
#include "net/game_server/protocal.h"

namespace {

// The yardstick: one C function for each field, which keeps to the field's range and the message's
// end as the codec does, and does nothing else.
client::MessageBuffer message;

template <typename Number>
int put(lua_State* L) {
    using Range = std::numeric_limits<Number>;
    const double value = lua_tonumber(L, 1);
    // Casting a double that is out of an integer's range is undefined, so it is clamped first:
    // 40000 as a 16-bit field becomes 32767. `lowest()` is used since `min()` of a double is its
    // smallest positive value.
    message.put(static_cast<Number>(std::clamp<double>(value, Range::lowest(), Range::max())));
    return 0;
}

template <typename Number>
int get(lua_State* L) {
    // Reads at the buffer's current place, so the calls must come in the order and with the types
    // of the writing. A Lua number, a double, holds every 32-bit integer exactly.
    lua_pushnumber(L, static_cast<lua_Number>(message.get<Number>()));
    return 1;
}

// One place serves writing and reading, so `by_field` calls this before each of the two.
int rewind(lua_State*) {
    message.set_place(0);
    return 0;
}

// The same fields as one message of the client's, its type in front.
int receive(lua_State*) {
    // `by_field` ends its reading behind the twentieth field, and the script of `by_format` calls
    // nothing that moves this buffer's place, so the same message can be taken again on each turn
    // of its loop.
    client::Protocal::take(message.passed());
    return 0;
}

const char* const kScripts = R"(
    local WriteBegin, WriteFMT, ReadFMT = Protocal.WriteBegin, Protocal.WriteFMT, Protocal.ReadFMT
    local rewind, receive = rewind, receive
    local i4, i2, u4, f8 = put_i4, put_i2, put_u4, put_f8
    local get_i4, get_i2, get_u4, get_f8 = get_i4, get_i2, get_u4, get_f8

    function by_format()
        local a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t
        for _ = 1, 100 do
            WriteBegin(7)
            WriteFMT("iihhddIIiiiihhddIIii", 1, 2, 3, 4, 5, 6, 7, 8, 9, 10,
                     11, 12, 13, 14, 15, 16, 17, 18, 19, 20)
            receive()
            a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t =
                ReadFMT("iihhddIIiiiihhddIIii")
        end
        return t
    end

    function by_field()
        local a, b, c, d, e, f, g, h, i, j, k, l, m, n, o, p, q, r, s, t, type
        for _ = 1, 100 do
            rewind()
            u4(7) i4(1) i4(2) i2(3) i2(4) f8(5) f8(6) u4(7) u4(8) i4(9) i4(10)
            i4(11) i4(12) i2(13) i2(14) f8(15) f8(16) u4(17) u4(18) i4(19) i4(20)
            rewind()
            type, a, b, c, d = get_u4(), get_i4(), get_i4(), get_i2(), get_i2()
            e, f, g, h = get_f8(), get_f8(), get_u4(), get_u4()
            i, j, k, l = get_i4(), get_i4(), get_i4(), get_i4()
            m, n, o, p = get_i2(), get_i2(), get_f8(), get_f8()
            q, r, s, t = get_u4(), get_u4(), get_i4(), get_i4()
        end
        return t
    end)";

const bench::Group group([] {
    engine::lua::State state;
    lua_State* const L = state.main();
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    state.classes().bind(L, engine::class_of<client::Protocal>(), "Protocal");
    const std::pair<const char*, lua_CFunction> functions[] = {
        {"put_i4", put<std::int32_t>},
        {"put_i2", put<std::int16_t>},
        {"put_u4", put<std::uint32_t>},
        {"put_f8", put<double>},
        {"get_i4", get<std::int32_t>},
        {"get_i2", get<std::int16_t>},
        {"get_u4", get<std::uint32_t>},
        {"get_f8", get<double>},
        {"rewind", rewind},
        {"receive", receive},
    };
    // Has to come before the script runs, because its first lines copy these globals into locals,
    // which would otherwise stay nil.
    for (const auto& [name, function] : functions) lua_register(L, name, function);
    if (luaL_dostring(L, kScripts) != 0) std::abort();

    lua_getglobal(L, "by_field");
    lua_call(L, 0, 0);  // leaves its message for the other to read
    const auto run = [L](const char* name) {
        // Captures by value, as the returned function outlives the call that made it.
        return [L, name] {
            lua_getglobal(L, name);
            lua_call(L, 0, 1);
            // 20 is the last field's value, so a field lost or read with the wrong size on the way
            // is likely to show here. The pop keeps the stack level over many calls.
            if (lua_tonumber(L, -1) != 20) std::abort();
            lua_pop(L, 1);
        };
    };
    bench::ratio("message of 20 fields, to a C call for each", 0.4, run("by_format"),
                 run("by_field"));
});

}  // namespace
