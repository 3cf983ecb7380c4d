// `ProtocalAnalyze`: hands what arrives on the game-server connections to the scripts, inside
// `NetManager::Update`, on the main thread.
//
//     OnNetRecv(type, connection)                         a message, to be read by `Protocal`
//     OnNetAsyncConnected(success, manager, connection)   what became of a connect
//     OnNetDisconnect(connection)                         the other side is gone
//
// Messages that come before `RegisterRecvCallback` are dropped, and so are those of more than
// `MAX_MSG_LENGHT` bytes.
#pragma once

#include <cstdint>

#include "engine/lua/values.h"
#include "engine/reset.h"
#include "net/game_server/message_buffer.h"

namespace client {

class ProtocalAnalyze {
public:
    static constexpr std::int32_t MAX_MSG_LENGHT = MessageBuffer::kSize;

    // Once the game's scripts have run: fetches their "OnNetRecv", and keeps that one from then on.
    // Throws `ScriptError` when there is none.
    static void RegisterRecvCallback();

    static void OnAccept();
    static void OnRecv(std::uint32_t net_id, const std::uint8_t* bytes, std::int32_t length);
    static void OnDisconnect(std::uint32_t net_id);
    static void OnConnect(bool success, std::int32_t handle, std::uint32_t net_id,
                          std::uint32_t address, std::uint16_t port);

private:
    static inline engine::LuaFunction onNetRecv;
    static const engine::Reset reset_;
};

}  // namespace client
