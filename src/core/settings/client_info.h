// `ClientInfo`: how this client is set up, by its configuration and by the launch configuration
// service. Main thread.
//
// What low layers need too is owned by `CommonProxy`: the download switches, the resource level,
// the player's level and the address for errors. What has to last is kept by the resource service.
#pragma once

#include <string>
#include <string_view>

#include "core/settings/common_proxy.h"
#include "engine/reset.h"

namespace client {

enum class ForceUpdateOption { NO_UPDATE, NEED_CONFIRM_UPDATE, FORCE_UPDATE };

class ClientInfo {
public:
    // ---- From the configuration ----
    static inline std::string DitchName;        // who distributes this client
    static inline std::string LocalSDKVersion;  // of the distributor's kit
    static inline std::string ConfigUrl;        // the launch configuration service,
    static inline std::string ConfigUrl2;       // and the one that is asked beside it
    static inline std::string StaticUrl;        // the studio's statistics of devices
    static inline int ResConfigVer = 2;         // what the launch configuration service is told
    static inline int LoginMode = 0;
    static inline bool login_in_loading = false;      // the player logs in on the loading screen
    static inline bool nowifi_download_tips = false;  // asks before it downloads over mobile data
    static inline bool bIsAppstore = false;
    static inline bool bNoLoadingLogo = false;
    static inline int logoPositionX = 0, logoPositionY = 90;
    static inline bool open_report_statics = false;
    static inline bool IsHorizontal = false;

    // ---- From the launch configuration ----
    static inline std::string resRoot;     // where resources are downloaded from
    static inline std::string resRootBak;  // the same, when that one fails
    static inline int remoteResVersion = 0;
    static inline bool bOpenUrlRewrite = false;  // download addresses name the version's folder
    static inline ForceUpdateOption UpdateOption = ForceUpdateOption::NO_UPDATE;
    static inline std::string forceUpdateUrl;       // where a newer application is to be had
    static inline bool IsUpdateAfterLogin = false;  // nothing is updated before that
    static inline bool bSkipUpdate = false;         // this time; the configuration may say so too
    static inline bool IsOpenDllUpdate = false;     // the client's own code is updated
    static inline bool IsCheckServer = false;       // talks to the servers for store reviews
    static inline std::string sdkVersion;
    static inline std::string upLoad_clientLog_url;        // takes the log of the run before,
    static inline bool upLoad_last_clientLog_flag = true;  // if that is wanted

    // Requests to the studio's interfaces are enciphered while both switches are on.
    static inline bool IsPrivateCfuLink = false;
    static inline bool IsTimeCfuLink = false;
    static constexpr std::string_view EnVersion = "2.0";        // of the enciphering
    static constexpr std::string_view Egateway = "gateway_v2";  // the interface that takes them

    // ---- How much of the game is here (resources/store/client_info.cpp) ----
    //
    // At level 40 the client holds every resource; one at level 1 was installed with the least.
    static int ResLevel() { return CommonProxy::ResLevel; }
    static void SetResLevel(int level);  // lasts
    static bool IsFullPackage() { return CommonProxy::IsFullPackage(); }
    static bool IsMiniPackage() { return ResLevel() == 1; }
    static void SetIsFullPackage(bool full);

    // What the launch configuration service is told of it.
    static int LevelForRequest();
    static int VersionForRequest();
    static bool AllowDownloadSqlite();

    // ---- The application's own update (resources/update/application_update.cpp) ----
    //
    // Tells the player of a newer application. True when the game can't go on without it.
    static bool CheckClientNeedUpdate();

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

private:
    static const engine::Reset reset_;
};

}  // namespace client
