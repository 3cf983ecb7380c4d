/*
 * Answers two of `Util`'s questions about the device by passing them to the platform's classes.
 */
#include "core/util/util.h"
#include "platform/activity_helper.h"
#include "platform/platform_sdk.h"

namespace client {

float Util::GetMemoryVail() { return ActivityHelper::memory_vail(); }

std::string Util::GetLocalIp() { return PlatformSDK::Instance().GetUserIPAddress(); }

}  // namespace client
