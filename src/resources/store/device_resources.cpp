/*
 * Answers the device layer's questions about resource version and level from `ResService`.
 */
#include "platform/zdevice.h"
#include "resources/store/res_service.h"

namespace client {

int ZDevice::GetLocalResVersion() const { return ResService::Instance().GetGlobalVersion(); }
int ZDevice::GetResLevel() const { return ResService::Instance().GetLocalLevel(); }

}  // namespace client
