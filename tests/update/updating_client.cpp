/*
 * Runs the real update services as singletons, with a desktop host activity in place of a phone.
 * The constructor sets folders, host and addresses first, then starts the services, and last opens
 * the update panel. From there run_frame() pushes the work on, frame by frame, until the
 * controller calls Reload, which sets finished_. The destructor takes the services down again, so
 * that another client can start in the same process.
 */
#include "tests/update/updating_client.h"

#include "app/desktop/phone/desktop_activity.h"
#include "app/whole_client.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/application/application.h"
#include "engine/application/time.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "net/http/http_accessor.h"
#include "platform/core_host.h"
#include "platform/host_activity.h"
#include "platform/platform_sdk.h"
#include "resources/store/content_place.h"
#include "resources/store/new_package.h"
#include "resources/store/res_service.h"
#include "resources/update/download_manager.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_controller_ex.h"
#include "resources/update/zip_loader.h"
#include "script/lua_loader.h"

namespace client {

UpdatingClient::UpdatingClient(const Settings& settings) {
    engine::Application::folders = {
        .persistent = settings.home, .packaged = settings.package, .temporary = settings.home};
    HostActivity::install(std::make_unique<DesktopActivity>(settings.host));
    connect_core_to_host();
    Util::Initpath();
    content_folders = {"/"};  // tests name files as they like
    make_way_for_new_package();
    ClientInfo::ConfigUrl = ClientInfo::ConfigUrl2 = settings.config_url;
    zClientProxy::instance = &engine::SceneObject::create("driver")->transform();

    UILoadPanel::Instance()->OpenView();
    ResService::Instance().Reset();
    LuaLoader::Instance().Init();
    HttpAccessor::Instance().Start();
    // Reload holds this object's address, so it is set before the controller starts and the
    // destructor sets it back to null. Until it is called, finished() stays false.
    UpdateControllerEx::Reload = [this] {
        DownloadManager::Instance().go_on();
        finished_ = true;
    };
    UpdateControllerEx::Instance().Init();
    UpdateControllerEx::Instance().ToShowPanel();
}

UpdatingClient::~UpdatingClient() {
    UILoadPanel::Instance()->Destroy();
    ResService::Instance().OnDestroy();
    HttpAccessor::Instance().OnDestroy();
    end_objects_and_services();
    UpdateControllerEx::Reload = nullptr;
}

void UpdatingClient::run_frame() {
    engine::Frame::run();
    HttpAccessor::Instance().OnUpdate();
    ResService::Instance().Update(engine::Time::delta());
    UpdateControllerEx::Instance().Update(engine::Time::delta());
    DownloadManager::Instance().Update();
    ZipLoader::Instance().Update();
}

void UpdatingClient::restart() {
    // The flag still says true from the first update. Without this, a loop that runs until
    // finished() would end before the second update had run a frame.
    finished_ = false;
    UILoadPanel::Instance()->Destroy();
    PlatformSDK::Instance().ReStartResourceUpdate();
}

bool UpdatingClient::failed() { return UpdateControllerEx::Instance().IsUpdateError(); }

}  // namespace client
