#include "diag/console/tcp_remote_server.h"

#include "core/log/vlog.h"
#include "core/singleton.h"
#include "diag/console/console_server.h"
#include "engine/application/log.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

// Not destroyed with the process: threads may log until its very end.
ConsoleServer* server = nullptr;

}  // namespace

const engine::Reset TCPRemoteServer::reset_{listenerPort, Started,
                                            [] { delete std::exchange(server, nullptr); }};

void TCPRemoteServer::StartListener() {
    if (std::exchange(Started, true)) return;
    server = ConsoleServer::open(listenerPort).release();
    if (!server) return;
    listenerPort = server->port();
    VLog::remote_echo = SendBackMsg;
    engine::log_info("Server is listening");
}

void TCPRemoteServer::SendBackMsg(std::string_view line) {
    if (server) server->send(line);
}

void TCPRemoteServer::run_received() {
    if (!server) return;
    for (const std::string& text : server->take_texts()) LuaCall(text);
}

void TCPRemoteServer::LuaCall(std::string_view text) {
    Singleton<LuaScriptMgr>::Instance().DoString(text);
}

}  // namespace client
