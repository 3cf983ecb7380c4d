/*
 * Keeps the resource level through `ResService` and derives from it what a request should state.
 */
#include "core/settings/client_info.h"

#include "engine/application/time.h"
#include "resources/store/res_service.h"

namespace client {

void ClientInfo::SetResLevel(int level) { ResService::Instance().SetLocalLevel(level); }

void ClientInfo::SetIsFullPackage(bool full) {
    if (full) {
        VLog::Log("vn_log_extended_fullpackage_player:{0}", CommonProxy::PlayerLevel);
        VLog::Log("vn_log_extended_fullpackage_time:{0}", engine::Time::real());
    }
    SetResLevel(full ? CommonProxy::kFullPackage : 0);
}

// Without the full package, 0 is given only if both download flags are set; if either is off, the
// answer is `kFullPackage`.
int ClientInfo::LevelForRequest() {
    if (IsFullPackage()) return ResLevel();
    return CommonProxy::bSceneResDownload && CommonProxy::bPlayResDownload
               ? 0
               : CommonProxy::kFullPackage;
}

int ClientInfo::VersionForRequest() {
    return IsFullPackage() ? ResService::Instance().GetGlobalVersion() : 0;
}

// Only a negative level permits it; 0, as stored for a package that isn't full, already rules it
// out.
bool ClientInfo::AllowDownloadSqlite() {
    const ResService& service = ResService::Instance();
    return ResLevel() < 0 && !service.VerifyDataDB() && !service.NeverDownloadSqlite();
}

}  // namespace client
