// `ClientInfo`: how this client is set up, by its configuration and by the launch configuration
// service. Written on the main thread.
#pragma once

#include <string>
#include <string_view>

namespace client {

class ClientInfo {
public:
    static inline std::string DitchName;             // who distributes this client
    static inline std::string StaticUrl;             // the studio's statistics of devices
    static inline bool login_in_loading = false;     // the player logs in on the loading screen
    static inline std::string upLoad_clientLog_url;  // takes the log of the run before,
    static inline bool upLoad_last_clientLog_flag = true;  // if that is wanted

    static inline std::string resRoot;     // where resources are downloaded from
    static inline std::string resRootBak;  // the same, when that one fails
    static inline int LoginMode = 0;
    static inline int remoteResVersion = 0;
    static inline bool bOpenUrlRewrite = false;  // download addresses name the version's folder

    // Requests to the studio's interfaces are enciphered while both switches are on.
    static inline bool IsPrivateCfuLink = false;
    static inline bool IsTimeCfuLink = false;
    static constexpr std::string_view EnVersion = "2.0";        // of the enciphering
    static constexpr std::string_view Egateway = "gateway_v2";  // the interface that takes them
};

}  // namespace client
