#include "platform/classes.h"

#include "engine/object/describe.h"
#include "platform/activity_helper.h"
#include "platform/platform_msg_handler.h"
#include "platform/platform_sdk.h"
#include "platform/zdevice.h"
#include "script/lua_loader.h"

namespace client {

void add_platform_classes() {
    engine::Classes::add<PlatformMsgHandler, PlatformSDK, Singleton<PlatformSDK>, ZDevice,
                         Singleton<ZDevice>>();
    LuaLoader::GetPakFiles = &ActivityHelper::GetPakFiles;
    LuaLoader::ExportResourceFile = [](const std::string& source, const std::string& destination) {
        return ActivityHelper::ExportResourceFile2OtherPath(source, destination, true);
    };
}

}  // namespace client
