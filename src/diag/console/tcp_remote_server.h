// `TCPRemoteServer`: the remote console. While it is on, a developer types Lua into the running
// client and watches its log:
//
//     nc 127.0.0.1 9096
//     VLog.Log(tostring(Util.GetLuaObjectCount()))
//
// The engine configuration switches it on (`enable_remote_debug`, `remote_listener_port`); then any
// program on the device can run Lua here. It stays on for the rest of the process. What peers send
// and get, and how: `console_server.h`.
#pragma once

#include <string_view>

#include "engine/reset.h"

namespace client {

class TCPRemoteServer {
public:
    static inline int listenerPort = 9096;  // 0 takes a free one, which then stands here
    static inline bool Started = false;

    // Once; later calls do nothing. Nobody listens when the port is in use. Main thread, like all
    // but `SendBackMsg`.
    static void StartListener();

    // Each line of the log comes here while the console listens. Any thread.
    static void SendBackMsg(std::string_view line);

    // Runs what has come in since the last time, in its order.
    static void run_received();
    static void LuaCall(std::string_view text);

private:
    static const engine::Reset reset_;
};

}  // namespace client
