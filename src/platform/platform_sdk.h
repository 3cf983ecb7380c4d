// `PlatformSDK`: the way to the host activity, and the player's account behind it.
//
//     PlatformSDK::Instance().CallPlatformFunc("GetDeviceId")
//
// Logging in takes two sides: scripts ask with `OpenLogin`, and the host answers later. An answer
// that comes before any script asked is kept in `login_result` and handed to the first that does.
// The scripts' callbacks stay until they are replaced. What else the account's service tells, such
// as of a payment, waits while the game starts, and reaches the scripts in its order.
//
// Requests block until the host answers. When there is no host, or it fails, the call throws. In
// the log, data is told by its length only, except for requests that are known to carry no secret.
// Main thread.
#pragma once

#include <cstdint>
#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "core/singleton.h"
#include "engine/reset.h"

namespace client {

class PlatformSDK : public Singleton<PlatformSDK> {
public:
    PlatformSDK();
    ~PlatformSDK();

    using Callback = std::function<void()>;
    using TextCallback = std::function<void(const std::string& text)>;

    static inline std::string login_result;

    std::optional<std::string> CallPlatformFunc(std::string_view key, std::string_view data = "",
                                                std::string_view lua_callback = "") const;

    // ---- The account; the host sees a missing text as null ----
    void OpenLogin(TextCallback call_back);
    void nativeLoginCallback(const std::string& msg);  // the host's answer
    void DYJBHS(const std::string& msg);               // anything else the account's service tells
    void tell_scripts();                               // what waits, each frame
    void Logout(const char* username) const;
    void OpenUserPanel() const;
    void OpenPay(std::int32_t chargeId, std::int32_t amount, std::int32_t price, std::int32_t pid,
                 std::int32_t sid, std::int32_t rid, const char* platformUserId,
                 const char* platformUserName, const char* serverName, const char* moneyName,
                 float exchange, const char* roleName, const char* extra, const char* ext1,
                 const char* ext2, const char* ext3) const;
    void setUserInfo(std::int32_t pid, std::int32_t sid, std::int32_t rid,
                     const char* platformUserId, const char* platformUserName,
                     const char* serverName, const char* roleName, std::int32_t roleLevel,
                     const char* extraInfo) const;
    void SendStatistic(const char* type, const char* msg) const;
    void WebLog(std::string_view message) const;

    // ---- Going to the background and coming back ----
    void SetPauseCallback(Callback call_back) { PauseCallback = std::move(call_back); }
    void SetRebackCallback(Callback call_back) { RebackCallback = std::move(call_back); }
    void CallPauseEvent() const;
    void CallReBackEvent() const;

    // ---- Updates behind the login (resources/update/application_update.cpp) ----
    // True when the game can't go on without a newer application.
    bool CheckClientUpdate() const;
    void ReStartResourceUpdate() const;

    void ShowLoadCircle(bool isShow) const;
    std::string GetUserIPAddress() const;  // the last IPv4 address of the device; may be empty
    bool GetPlatForm() const { return true; }

    // Scripts made for other platforms call these.
    void Free() const {}
    void OpenYYBLogin(std::int32_t /*type*/, const TextCallback& /*call_back*/) const {}

    static void describe(engine::Describe<PlatformSDK>& c);

private:
    std::deque<std::string> messages_;  // for the scripts
    TextCallback mCallback;
    Callback PauseCallback;
    Callback RebackCallback;
    static const engine::Reset reset_;
};

}  // namespace client
