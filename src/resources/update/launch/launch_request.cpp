#include "resources/update/launch/launch_request.h"

#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "net/http/confuse_param_util.h"
#include "platform/activity_helper.h"
#include "platform/zdevice.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

constexpr int kTimeout = 15000;  // milliseconds
constexpr int kRetries = 3;

bool is_enciphered() { return ClientInfo::IsPrivateCfuLink && ClientInfo::IsTimeCfuLink; }

}  // namespace

void request_launch_configuration(const std::string& config_url, HttpCallback callback) {
    const ZDevice& device = ZDevice::Instance();
    const std::string link = format(
        "{0}?ditch_name={1}&os_type={2}&local_res_version={3}&level={4}&real_local_res_version={5}"
        "&real_level={6}&sdk_version={7}&channel_id={8}&allow_download_sqlite={9}"
        "&engine_version={10}&package_name={11}&package_version={12}&res_config_ver={13}"
        "&allow_https=1",
        config_url, ClientInfo::DitchName, device.GetPlatForm(), ClientInfo::VersionForRequest(),
        ClientInfo::LevelForRequest(), ResService::Instance().GetGlobalVersion(),
        ClientInfo::ResLevel(), ClientInfo::LocalSDKVersion, device.getChannelId(),
        ClientInfo::AllowDownloadSqlite() ? 1 : 0, CommonConst::EngineVersion,
        ActivityHelper::getPackageName(), ActivityHelper::getPackageVersion(),
        ClientInfo::ResConfigVer);
    VLog::Log("[EngineKeyPath] no confuse mobile config  : {0}", link);

    HttpRequestData request{.Url = link,
                            .Timeout = kTimeout,
                            .RetryTime = kRetries,
                            .Callback = std::move(callback),
                            .Line = HttpLine::kLaunch};
    if (is_enciphered()) {
        request.Url = ConfuseParamUtil::ReplaceLinkInterfaceName(link.substr(0, link.find('?')));
        request.EncryptedForm = {ConfuseParamUtil::EncryptLinkParametersPost(link)};
        VLog::Log("[EngineKeyPath] confused mobile config ------->: {0}", request.Url);
    } else {
        VLog::Log("[EngineKeyPath] confusing http closed");
    }
    HttpAccessor::Instance().StartRequestGetEx(std::move(request));
}

std::optional<std::string> launch_configuration_text(const HttpRequestResult& answer) {
    if (is_enciphered()) return ConfuseParamUtil::GetResultFromBinaryEncryptData(answer.Buffer);
    return answer.Content();
}

}  // namespace client
