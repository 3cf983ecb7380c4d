#include "platform/core_host.h"

#include "core/host.h"
#include "engine/application/application.h"
#include "engine/application/device.h"
#include "platform/activity_helper.h"

namespace client {

void connect_core_to_host() {
    using engine::Application;
    using engine::Screen;
    host() = {
        .data_path = [] { return Application::folders.packaged; },
        .persistent_data_path = [] { return Application::folders.persistent; },
        .streaming_assets_path = [] { return Application::folders.packaged; },
        .temporary_cache_path = [] { return Application::folders.temporary; },
        .package_name = ActivityHelper::getPackageName,
        .screen =
            [] {
                return Host::Screen{Screen::width(), Screen::height(), Screen::density};
            },
        .read_packaged = ActivityHelper::readBytesFromAssets,
        .find_packaged = ActivityHelper::readBytesFromAssets4K,
    };
}

}  // namespace client
