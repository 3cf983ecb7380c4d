#include "platform/classes.h"

#include "engine/object/describe.h"
#include "platform/platform_msg_handler.h"
#include "platform/platform_sdk.h"
#include "platform/zdevice.h"

namespace client {

void add_platform_classes() {
    engine::Classes::add<PlatformMsgHandler, PlatformSDK, Singleton<PlatformSDK>, ZDevice,
                         Singleton<ZDevice>>();
}

}  // namespace client
