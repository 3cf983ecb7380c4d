// The TCP connections to game servers. Messages go out and come in whole; message_framing.h says
// how they lie in the stream.
//
//     handle = native::NetworkManager_Init(handle);
//     native::NetworkManager_RegisterCallback(handle, accept, receive, disconnect, connect);
//     native::NetworkManager_Start(handle);
//     native::NetworkManager_ConnectAsynByDotted(handle, "192.0.2.1", 9000, id, 5000);
//     every frame: native::NetworkManager_Update(handle);
//
// There is no thread behind it: `Update`, the pump, does what the sockets are ready for, and calls
// back from nowhere else. No call waits, but for `Connect`. Everything runs on the thread of the
// pump, and may be called inside a callback; only `Send` may be called on any thread.
//
// - Each connection has a new id, never used again. Its last callback is `disconnect`, unless it
//   was closed from this side: by `Disconnect`, or by `Stop`, which closes all.
// - A connection's messages all arrive before its `disconnect`, at most as many in one pump as
//   `SetFrameDealCount` says (1000 at first, never less than 1), for all connections together.
// - What was sent before a connection is closed from this side still arrives, while the line
//   allows it (`farewell.h`).
// - A peer that closes inside a message or announces one beyond the limit loses its connection.
// - Time-outs are in milliseconds; 0 leaves it to the system, which gives up after minutes.
// - Returned texts stay valid until the same call is made again.
#pragma once

#include <cstdint>

namespace native {

using AcceptCallback = void (*)();
// The bytes are valid until the callback returns or pumps.
using ReceiveCallback = void (*)(std::uint32_t id, const std::uint8_t* bytes, std::int32_t length);
using DisconnectCallback = void (*)(std::uint32_t id);
// The outcome of an asynchronous connect. An IPv4 address has its first byte highest; it is 0 for
// an IPv6 peer.
using ConnectCallback = void (*)(bool success, std::int32_t handle, std::uint32_t id,
                                 std::uint32_t address, std::uint16_t port);

// A manager for this handle, stopped: a new one for 0, otherwise the one that it names.
std::int32_t NetworkManager_Init(std::int32_t& handle);
void NetworkManager_RegisterCallback(std::int32_t& handle, AcceptCallback accept,
                                     ReceiveCallback receive, DisconnectCallback disconnect,
                                     ConnectCallback connect);
void NetworkManager_Start(std::int32_t& handle);
void NetworkManager_Update(std::int32_t& handle);
void NetworkManager_Stop(std::int32_t& handle);

// These answer false and leave `id` alone when the address is none, the manager is stopped, or the
// system has no socket to give. An empty address to listen on means all of this machine's.
bool NetworkManager_Listen(std::int32_t handle, std::uint16_t port, std::int32_t backlog,
                           std::int32_t& id, const char* bind_address);
bool NetworkManager_Connect(std::int32_t& handle, std::uint32_t address, std::uint16_t port,
                            std::int32_t& id, std::uint64_t time_out);
bool NetworkManager_ConnectAsynByDotted(std::int32_t& handle, const char* address,
                                        std::uint16_t port, std::int32_t& id,
                                        std::uint64_t time_out);
bool NetworkManager_ConnectAsynByWithDns(std::int32_t& handle, const char* ipv6_address,
                                         std::uint16_t port, std::int32_t& id,
                                         std::uint64_t time_out);
bool NetworkManager_ConnectAsynByWithDnsOld(std::int32_t& handle, const char* ipv6_address,
                                            std::uint16_t port, std::int32_t& id,
                                            std::uint64_t time_out);
// Looks the name up on the way: a failure of that arrives by the connect callback too.
bool NetworkManager_ConnectAsynByName(std::int32_t& handle, const char* name, std::uint16_t port,
                                      std::int32_t& id, std::uint64_t time_out);

// False when there is no open connection of that id. What the peer isn't ready for is kept and
// goes out with later calls.
bool NetworkManager_Send(std::int32_t& handle, std::uint32_t id, const std::uint8_t* bytes,
                         std::int32_t length);
void NetworkManager_Disconnect(std::int32_t& handle, std::uint32_t id);

const char* NetworkManager_GetPeerName(std::int32_t handle, std::uint32_t id, std::int32_t& length);
void NetworkManager_SetFrameDealCount(std::int32_t count);
const char* NetworkManager_GetErrorString(std::int32_t& handle, std::int32_t& length);

// Gives what was sent two seconds to arrive, and goes on: the process may end then.
void finish_sending();

// The same before the program ends, with all managers stopped first.
void finish_connections();

}  // namespace native
