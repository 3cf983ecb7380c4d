#include "net/game_server/protocal_analyze.h"

#include "core/log/vlog.h"
#include "net/game_server/net_manager.h"
#include "net/game_server/protocal.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

template <typename... Args>
void call_scripts(std::string_view function, const Args&... args) {
    if (LuaScriptMgr* const scripts = LuaScriptMgr::Instance()) {
        scripts->CallLuaFunction(function, args...);
    }
}

}  // namespace

const engine::Reset ProtocalAnalyze::reset_{onNetRecv};

void ProtocalAnalyze::RegisterRecvCallback() {
    onNetRecv = Singleton<LuaScriptMgr>::Instance().GetLuaFunction("OnNetRecv");
}

void ProtocalAnalyze::OnAccept() { VLog::Log("ProtocalAnalyze OnAccept"); }

void ProtocalAnalyze::OnRecv(std::uint32_t net_id, const std::uint8_t* bytes, std::int32_t length) {
    if (length < 0 || length > MAX_MSG_LENGHT) return;
    Protocal::take({bytes, static_cast<std::size_t>(length)});
    onNetRecv.call(Protocal::g_read_msg_type, net_id);
}

void ProtocalAnalyze::OnDisconnect(std::uint32_t net_id) {
    VLog::Log("ProtocalAnalyze OnDisconnect");
    VLog::LogWarning("OnDisconnect ErrorCode {0}", NetManager::Instance().GetErrorCode());
    call_scripts("OnNetDisconnect", net_id);
}

void ProtocalAnalyze::OnConnect(bool success, std::int32_t handle, std::uint32_t net_id,
                                std::uint32_t address, std::uint16_t port) {
    const std::string ip = format("{0}.{1}.{2}.{3}", address >> 24, address >> 16 & 255,
                                  address >> 8 & 255, address & 255);
    VLog::Log("ProtocalAnalyze OnConnect handle :{0} is_suc : {1} net_id:{2} ip:{3} port:{4}",
              handle, success, net_id, ip, port);
    if (!success && port == 0) NetManager::Instance().log_no_address();
    call_scripts("OnNetAsyncConnected", success, handle, net_id);
}

}  // namespace client
