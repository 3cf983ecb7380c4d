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

    // ---- The two configuration scripts (app/configuration.cpp) ----
    //
    // "platform/platform.lua" says where this client comes from and whom it asks, and
    // "scriptspak/engineconfig.lua" tunes it. Whatever is wrong with them is logged, and the client
    // goes on with what it has. Reading them again forgets the keys that are gone.

    static void ReadAllConfig(bool reload);
    static void ReadPlatformConfig();
    static void LoadEngineConfig();
    static void ReadEngineConfig();

    // ---- Keys of the engine's configuration (script/config_keys.cpp) ----
    //
    // "EngineModule.http_thread" is a field of a table inside `ConfigTable`, a key without a dot
    // one of `ConfigTable` itself. A key that can't be read is logged and changes nothing.

    static void ReadConfigNumber(std::string_view key, int& value);     // leaves it for a 0 too
    static int ReadConfigNumber(std::string_view key);                  // 0 when missing
    static void ReadConfigBool(std::string_view key, bool& value);      // leaves it when missing
    static bool ReadConfigBool(std::string_view key);                   // false when missing
    static void ReadConfigFloat(std::string_view key, float& value);    // 0 when missing
    static void ReadConfigDouble(std::string_view key, double& value);  // 0 when missing
    static void ReadConfigString(std::string_view key, std::string& value);
    // The first four entries of the table "ConfigTable.<key>"; left alone when there is none.
    static void ReadConfigVector4(std::string_view key, float (&value)[4]);
};

}  // namespace client
