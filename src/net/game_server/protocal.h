// `Protocal`: the messages between scripts and the game server. It holds one message that is being
// written and one that is being read, each at most 131,072 bytes.
//
//     Protocal.WriteBegin(301)                              -- the message's type
//     Protocal.WriteFMT("is16C", 7, "name", 255)
//     Protocal.Send(connection)
//
//     function OnNetRecv(type, connection)
//         local id, name, level = Protocal.ReadFMT("is16C")
//
// A format text has a letter for each field:
//
//     c C   8-bit integer, signed and unsigned        f   single-precision number
//     h H   16-bit                                    d   double-precision number
//     i I   32-bit                                    s8  text in 8 bytes, zeros behind it
//     l L   64-bit                                    F   a file of the writable folder
//
// Values go straight between Lua's stack and the message. `WriteFMT` takes what scripts give it:
// numbers are cut toward zero and to the field's range, a text that is too long leaves zeros.
// `WriteFmt` is strict: it rounds, and a value that doesn't fit is an error. An error is logged and
// ends the pass; the fields before it stay. Main thread only.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "engine/reset.h"
#include "net/game_server/message_buffer.h"

struct lua_State;

namespace engine {
template <typename T>
class Describe;
}

namespace client {

class Protocal {
public:
    static int WriteBegin(std::uint32_t type);
    // Both return how far in the format text they came.
    static int WriteFMT(lua_State* L);
    static int WriteFmt(lua_State* L);
    // The message is zeros afterwards, and as long as before.
    static int Send(std::uint32_t net_id);

    // Makes this the message that is read next.
    static void take(std::span<const std::uint8_t> message);
    static int ReadFMT(lua_State* L);

    // Where received files are put, below the writable folder (at first there itself), and how
    // their names end.
    static void SetFileSavePath(std::string_view folder);
    static void SetFileSaveFormate(std::string_view format) { g_cur_savefile_format = format; }

    static inline std::uint32_t g_write_msg_type = 0;
    static inline std::int32_t g_read_msg_type = 0;
    static inline std::string g_cur_savefile_path;
    static inline std::string g_cur_savefile_format = "tmp";

    // For scripts to keep numbers in.
    static inline std::int32_t g_gs_id = 0;
    static inline std::int32_t g_cur_read_length = 0;
    static inline std::int32_t g_write_msg_length = 0;

    static void describe(engine::Describe<Protocal>& c);

private:
    static const engine::Reset reset_;
};

}  // namespace client
