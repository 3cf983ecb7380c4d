/*
 * Links scripts and game code with the host activity. Outgoing requests pass through
 * `CallPlatformFunc` as a name and a text, with several values packed as JSON. A login result
 * coming back goes to the callback of the last `OpenLogin`, or waits in `login_result` until
 * somebody asks for it. Other messages queue in `messages_` until the main scripts run, and
 * `tell_scripts` then passes them on in the order they came.
 */
#include "platform/platform_sdk.h"

#include <arpa/inet.h>
#include <ifaddrs.h>

#include <algorithm>
#include <system_error>
#include <utility>

#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/z_client_proxy.h"
#include "engine/object/describe.h"
#include "platform/bridge_text.h"
#include "platform/host_activity.h"
#include "platform/platform_msg_handler.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

// Requests whose data is nobody's secret. That of others may name the player, be what the player
// types, or hold an address that ends in a token.
constexpr std::string_view kHarmless[] = {"SetLanguage",
                                          "SaveLanguage",
                                          "ShowProgress",
                                          "SetLight",
                                          "GetPakFiles",
                                          "ExportResourceFile",
                                          "ExportResourceFile2OtherPath",
                                          "UnscheduleNotification",
                                          "VnkeyboardSetActive",
                                          "StartRecord",
                                          "PlayRecord",
                                          "VoiceSetPath",
                                          "SetVoiceUseOpencoreCodec"};

// After these the host may end the process before they return.
bool ends_process(std::string_view key) {
    // A request that ends the process has to be named here, or `CallPlatformFunc` sends it without
    // finishing the client's work first.
    return key == "RestartApp" || key == "RebootApplication";
}

}  // namespace

// A login result kept for later doesn't outlive a reset.
const engine::Reset PlatformSDK::reset_{login_result};

PlatformSDK::PlatformSDK() = default;
PlatformSDK::~PlatformSDK() = default;

std::optional<std::string> PlatformSDK::CallPlatformFunc(std::string_view key,
                                                         std::string_view data,
                                                         std::string_view lua_callback) const {
    if (!data.empty()) {
        // What isn't on the list is logged by length alone, so a new request keeps its data out of
        // the log until somebody adds it. "OpenPay", for one, shows just its length. Calls without
        // data leave no line here.
        const bool harmless = std::ranges::find(kHarmless, key) != std::end(kHarmless);
        VLog::Log("KeyPath: CallPlatformFunc key={0}, data={1}, lua_callback={2}", key,
                  harmless ? std::string(data) : length_only(data), lua_callback);
    }
    // This has to come before the host's call, as nothing after that call is sure to run.
    if (ends_process(key)) zClientProxy::finish_all();
    return HostActivity::current().CallPlatformFunc(std::string(key), std::string(data),
                                                    std::string(lua_callback));
}

void PlatformSDK::OpenLogin(TextCallback call_back) {
    // The callback stays after the first result, so later results reach it too, until another
    // `OpenLogin` replaces it.
    mCallback = std::move(call_back);
    if (login_result.empty()) {
        CallPlatformFunc("OpenLogin");
        return;
    }
    VLog::Log(" OpenLogin  login_result!= null");
    // Taken out first: the callback may ask for another login.
    nativeLoginCallback(std::exchange(login_result, {}));
    // Without a callback, `nativeLoginCallback` has just put the result back. A kept "abc" is
    // taken out, stored again and cleared here, so the next `OpenLogin` asks the host.
    if (!mCallback) login_result.clear();  // used up all the same
}

void PlatformSDK::nativeLoginCallback(const std::string& msg) {
    // A copy, because the callback may call `OpenLogin` and so replace `mCallback` while it runs.
    if (const TextCallback call_back = mCallback) {
        call_back(msg);
    } else if (!msg.empty()) {
        VLog::Log("nativeLoginCallback={0}", length_only(msg));
        login_result = msg;
    }
    // Told whether a callback took the result or it was kept for later.
    if (ClientInfo::login_in_loading) PlatformMsgHandler::WebLog("sdk_success");
}

void PlatformSDK::DYJBHS(const std::string& msg) {
    if (msg.empty()) return;
    // The word counts anywhere in the message. The kept result goes with it, so the next
    // `OpenLogin` asks the host instead of handing out the old account.
    if (msg.find("logout") != msg.npos) {
        login_result.clear();
        if (!zClientProxy::mLoadMainLua) {  // the scripts have nobody to log out yet
            if (!ClientInfo::login_in_loading) return;
            VLog::Log("DYJBHS openlogin");
            // With `login_result` just cleared, this goes to the host. It also drops the former
            // callback, so the new result is kept until a caller brings one.
            return OpenLogin(nullptr);
        }
    }
    // Queued even when the scripts are ready, so that it can't overtake messages still waiting.
    messages_.push_back(msg);
    tell_scripts();
}

void PlatformSDK::tell_scripts() {
    // Both flags are tested before every message, as the script just called may have changed them.
    // The rest then stays for a later frame.
    while (!messages_.empty() && zClientProxy::mLoadMainLua && !zClientProxy::mStartingLua) {
        const std::string msg = std::move(messages_.front());
        // Off the queue before the call: if the script causes another message, the nested
        // `tell_scripts` would otherwise deliver this one again.
        messages_.pop_front();
        Singleton<LuaScriptMgr>::Instance().CallLuaFunction("PlatformInterface.CallScriptFunc",
                                                            msg);
    }
}

void PlatformSDK::Logout(const char* username) const {
    CallPlatformFunc("Logout", compact_json({{"username", username}}));
}

void PlatformSDK::OpenUserPanel() const { CallPlatformFunc("OpenUserPanel"); }

// The host gets everything in one JSON object, so the keys are what it goes by, not the order of
// the arguments. `moneyName` goes out twice, as "moneyName" and as "mName".
void PlatformSDK::OpenPay(std::int32_t chargeId, std::int32_t amount, std::int32_t price,
                          std::int32_t pid, std::int32_t sid, std::int32_t rid,
                          const char* platformUserId, const char* platformUserName,
                          const char* serverName, const char* moneyName, float exchange,
                          const char* roleName, const char* extra, const char* ext1,
                          const char* ext2, const char* ext3) const {
    CallPlatformFunc("OpenPay", compact_json({{"chargeId", chargeId},
                                              {"amount", amount},
                                              {"price", price},
                                              {"pid", pid},
                                              {"sid", sid},
                                              {"rid", rid},
                                              {"platformUserId", platformUserId},
                                              {"platformUserName", platformUserName},
                                              {"serverName", serverName},
                                              {"moneyName", moneyName},
                                              {"mName", moneyName},
                                              {"exchange", exchange},
                                              {"roleName", roleName},
                                              {"extra", extra},
                                              {"ext1", ext1},
                                              {"ext2", ext2},
                                              {"ext3", ext3}}));
}

void PlatformSDK::setUserInfo(std::int32_t pid, std::int32_t sid, std::int32_t rid,
                              const char* platformUserId, const char* platformUserName,
                              const char* serverName, const char* roleName, std::int32_t roleLevel,
                              const char* extraInfo) const {
    // The host's name for it begins with a capital, unlike the method that scripts call.
    CallPlatformFunc("SetUserInfo", compact_json({{"pid", pid},
                                                  {"sid", sid},
                                                  {"rid", rid},
                                                  {"platformUserId", platformUserId},
                                                  {"platformUserName", platformUserName},
                                                  {"serverName", serverName},
                                                  {"roleName", roleName},
                                                  {"roleLevel", roleLevel},
                                                  {"extraInfo", extraInfo}}));
}

void PlatformSDK::SendStatistic(const char* type, const char* msg) const {
    // The type travels under the key "msgtype".
    CallPlatformFunc("SendStatistic", compact_json({{"msgtype", type}, {"msg", msg}}));
}

void PlatformSDK::WebLog(std::string_view message) const { PlatformMsgHandler::WebLog(message); }

void PlatformSDK::CallPauseEvent() const {
    // A copy again, since the callback may set another one while it runs. Without one, nothing
    // happens.
    if (const Callback call_back = PauseCallback) call_back();
}
void PlatformSDK::CallReBackEvent() const {
    if (const Callback call_back = RebackCallback) call_back();
}

void PlatformSDK::ShowLoadCircle(bool isShow) const {
    // Closing sends no data, so `CallPlatformFunc` logs nothing for it; "ShowProgress" is on the
    // harmless list and is logged in full.
    CallPlatformFunc(isShow ? "ShowProgress" : "CloseProgress", isShow ? "Loading..." : "");
}

std::string PlatformSDK::GetUserIPAddress() const {
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) throw std::system_error(errno, std::generic_category());
    std::string address;
    // Every IPv4 address replaces the one before, so the last in the system's list wins: with
    // loopback listed first and wifi second, the answer is that of wifi. With no IPv4 address it
    // is empty.
    for (const ifaddrs* at = list; at; at = at->ifa_next) {
        // An interface without an address has a null pointer here, which has to be tested before
        // the family is read.
        if (!at->ifa_addr || at->ifa_addr->sa_family != AF_INET) continue;
        // Long enough for the longest IPv4 address and its closing zero, so `inet_ntop` doesn't
        // fail for want of room.
        char text[INET_ADDRSTRLEN];
        const auto* ip = reinterpret_cast<const sockaddr_in*>(at->ifa_addr);
        address = inet_ntop(AF_INET, &ip->sin_addr, text, sizeof text);
    }
    freeifaddrs(list);
    return address;
}

// The first strings are the names that scripts call, so changing one breaks them. What the host
// and the engine drive, such as `DYJBHS`, `tell_scripts` and `CallPauseEvent`, isn't given to
// scripts here.
void PlatformSDK::describe(engine::Describe<PlatformSDK>& c) {
    c.base<Singleton<PlatformSDK>>()
        .function<&PlatformSDK::CallPlatformFunc>("CallPlatformFunc", "key, data, luaCallback")
        .function<&PlatformSDK::SetPauseCallback>("SetPauseCallback", "callBack")
        .function<&PlatformSDK::SetRebackCallback>("SetRebackCallback", "callBack")
        .function<&PlatformSDK::OpenLogin>("OpenLogin", "callBack")
        .function<&PlatformSDK::nativeLoginCallback>("nativeLoginCallback", "msg")
        .function<&PlatformSDK::OpenPay>(
            "OpenPay",
            "chargeId, amount, price, pid, sid, rid, platformUserId, platformUserName, serverName, "
            "moneyName, exchange, roleName, extra, ext1, ext2, ext3")
        .function<&PlatformSDK::setUserInfo>("setUserInfo",
                                             "pid, sid, rid, platformUserId, platformUserName, "
                                             "serverName, roleName, roleLevel, extraInfo")
        .function<&PlatformSDK::SendStatistic>("SendStatistic", "type, msg")
        .function<&PlatformSDK::OpenUserPanel>("OpenUserPanel")
        .function<&PlatformSDK::Logout>("Logout", "username")
        .function<&PlatformSDK::CheckClientUpdate>("CheckClientUpdate")
        .function<&PlatformSDK::ReStartResourceUpdate>("ReStartResourceUpdate")
        .function<&PlatformSDK::ShowLoadCircle>("ShowLoadCircle", "isShow")
        .function<&PlatformSDK::WebLog>("WebLog", "message")
        .function<&PlatformSDK::GetUserIPAddress>("GetUserIPAddress")
        .function<&PlatformSDK::GetPlatForm>("GetPlatForm")
        .function<&PlatformSDK::Free>("Free")
        .function<&PlatformSDK::OpenYYBLogin>("OpenYYBLogin", "type, callback");
}

}  // namespace client
