// What the driver does in every frame.

#include "core/z_client_proxy.h"
#include "diag/console/tcp_remote_server.h"
#include "effects/manager/fx_manager.h"
#include "effects/pool_manager.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "model/model_data_manager.h"
#include "net/http/http_accessor.h"
#include "platform/input/cs_sleep_manager.h"
#include "render/effects/image_effect_manager.h"
#include "resources/loading/batch_manager.h"
#include "resources/pictures/tex_decoder.h"
#include "resources/store/res_service.h"
#include "resources/update/download_manager.h"
#include "resources/update/update_controller_ex.h"
#include "resources/update/zip_loader.h"
#include "scene/aoi.h"
#include "script/lua_loader.h"
#include "script/lua_script_mgr.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/framework/input_event_manager.h"
#include "ui/framework/windows/game_ui_manager.h"

namespace client {

void zClientProxy::update() {
    if (!mBInit || std::exchange(updated_in_, engine::Time::frame()) == engine::Time::frame()) {
        return;
    }
    LuaLoader::Instance().FrameRegister();
    TCPRemoteServer::run_received();
    Singleton<LuaScriptMgr>::Instance().Update();
    const float seconds = engine::Time::unscaled_delta();  // the game may be paused
    UpdateControllerEx::Instance().Update(seconds);
    ModelDataManager::Instance().OnUpdate();
    FxManager::Instance().OnUpdate();
    PoolManager::Instance().OnUpdate();
    InputEventManager::Instance().OnUpdate();
    Aoi::Instance().OnUpdate();
    HttpAccessor::Instance().OnUpdate();
    DownloadManager::Instance().Update();
    ResService::Instance().Update(seconds);
    ZipLoader::Instance().Update();
    TexDecoder::Instance().OnUpdate();
    UIResourceManager::instance()->OnUpdate();
    if (GameUIManager::instance) GameUIManager::instance->OnUpdate();
    ImageEffectManager::Update();
    CSSleepManager::Instance().OnTick();
    unload_check();
}

void zClientProxy::late_update() {
    if (!mBInit ||
        std::exchange(late_updated_in_, engine::Time::frame()) == engine::Time::frame()) {
        return;
    }
    ModelDataManager::Instance().OnLateUpdate();
    BatchManager::Instance().OnLateUpdate();
    if (GameUIManager::instance) GameUIManager::instance->OnLateUpdate();
}

void zClientProxy::describe(engine::Describe<zClientProxy>& c) {
    c.base<Component>()
        .handler<&zClientProxy::OnQuitGame>("OnQuitGame")
        .handler<&zClientProxy::OnCancleGameStart>("OnCancleGameStart")
        .handler<&zClientProxy::Restart>("Restart");
}

}  // namespace client
