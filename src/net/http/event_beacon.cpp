#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "net/http/http_manager.h"
#include "platform/platform_msg_handler.h"
#include "platform/zdevice.h"

namespace client {

void PlatformMsgHandler::WebLog(std::string_view ac) {
    if (CommonConst::IsIosShenhe && ac != "init_loading") return;
    const ZDevice& device = ZDevice::Instance();
    const auto request = std::make_shared<HttpManager>();
    request->SetUrl(ClientInfo::StaticUrl);
    request->SetParams("ditch_name", ClientInfo::DitchName);
    request->SetParams("client_uid", device.getDeviceId());
    request->SetParams("static_deviceid", device.getStaticDeviceid());
    request->SetParams("client_type", device.getDeviceModel());
    request->SetParams("ac", ac);
    request->escape_params(true);
    request->is_report(true);
    request->SetConnectTimeOut(10);
    request->SetRetryCount(3);
    request->AsyncHttpRequest();
}

}  // namespace client
