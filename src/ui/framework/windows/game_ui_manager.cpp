/*
 * Sets up the UI's root, camera and pools once, and carries each window from its request to its
 * destruction. `OpenWindow` enters a window in `mLoadingWindow` and in a group;
 * `LoadWindowCallBack` copies the template below the root and moves the window to
 * `mUIStaticWindows`; the group decides when it shows. `CloseWindow` takes the index out of both
 * maps first, so a template that comes later is dropped. Scripts can run inside several of these
 * steps.
 */
#include "ui/framework/windows/game_ui_manager.h"

#include <cmath>

#include "core/data/json_helper.h"
#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/settings/client_info.h"
#include "core/settings/common_const.h"
#include "core/settings/common_proxy.h"
#include "core/util/util.h"
#include "engine/application/device.h"
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "platform/activity_helper.h"
#include "ui/framework/assets/template_store.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/framework/scrollview/ui_scroll_view_system.h"
#include "ui/framework/windows/game_ui_panel_base.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/controls/tweens/ui_tweener.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using engine::Screen;

constexpr float kCameraRange = 100;     // lists draw their cells well in front of the root
constexpr float kSmallScreen = 7.275f;  // inches

void log_no_instance(const StaticWindow& window, std::string_view why) {
    VLog::Log("[Key path: err happens!]Instantiate SceneObject Error: Window[{0}] err:{1}",
              window.LayoutName, why);
}

}  // namespace

Ref<GameUIManager> GameUIManager::instance;
const engine::Reset GameUIManager::reset_{instance};

// ---- The root ----

void GameUIManager::CreateInstance() {
    VLog::Log("GameUIManager Init");
    if (instance) return;
    if (SceneObject* const former = engine::Scene::find("UI Root")) former->set_active(false);
    UIPanel* const panel = WDGTTools::CreateUI(false);
    panel->transform().set_local_position({-2000, -2000, 0});
    panel->set_depth(2);
    panel->rebuildBoundingBox = true;
    panel->object().keep_across_scenes();

    SceneObject* const holder = SceneObject::create("Layout Template");
    holder->set_active(false);
    holder->keep_across_scenes();

    instance = panel->object().add_component<GameUIManager>();
    instance->uiTemplate = &holder->transform();
    instance->Init();
    UILabel::ChangeFontParent();
}

void GameUIManager::Init() {
    // Comes before `AdptScreen` below, which works with the size and rate read here.
    read_design_size();
    // Turns a getter of the pools into a free function. It reads `instance` anew at each call and
    // gives null without a manager, so a hook may outlive it.
    const auto pool = [](auto take) {
        return [take] { return instance ? (instance->pools_.*take)() : nullptr; };
    };
    ResCommon& hooks = ResCommon::instance();
    hooks.getButtonFromPool = pool(&WidgetPools::GetButtonFromPool);
    hooks.getSpriteFromPool = pool(&WidgetPools::GetSpriteFromPool);
    hooks.getLabelFromPool = pool(&WidgetPools::GetLabelFromPool);
    hooks.getUITexturePool = pool(&WidgetPools::GetUITextureFromPool);

    uiRoot = &object();
    uiRootComponent = object().component<UIRoot>();
    UIHelper::uiCamera = camera = uiRootComponent->camera();
    uiCamera = &camera->object();
    uiCamera->set_tag("GuiCamera");
    camera->set_clear_mode(engine::ClearMode::kColor);
    camera->set_background({0, 0, 0, 1});
    camera->set_depth(float(CommonConst::MainUICameraDepth));
    camera->set_near_plane(-kCameraRange);
    camera->set_far_plane(kCameraRange);
    camera->allow_hdr = camera->allow_msaa = false;

    uiPoolRoot = WDGTTools::AddChild(&object());
    uiPoolRoot->set_name("UIPoolRoot");
    uiPoolRoot->set_active(false);
    uiPoolRoot->add_component<UIPanel>();

    AdptScreen();
    resize_listener_ = Screen::resized.add([this] { AdptScreen(); });
}

// The listener holds a bare `this`, so it has to go before the component does.
void GameUIManager::end() { Screen::resized.remove(resize_listener_); }

// The size and rate change only after both numbers have passed the check, so a missing or damaged
// file leaves the defaults whole. A missing number counts as 0 and is reported like a parse error.
void GameUIManager::read_design_size() try {
    // Most games have none, and the usual read of a packaged file logs an error then.
    if (!file_exists(Util::GetWritablePath("screen.txt")) &&
        ActivityHelper::readBytesFromAssets4K("screen.txt").value_or(Bytes()).empty()) {
        return;
    }
    const std::string text = FileHelperEx::ReadAllText("screen.txt");
    if (text.empty()) return;
    const Json size = JsonHelper::ToObject(text);
    const int width = size.value("Width", 0), height = size.value("Height", 0);
    if (width < 1 || height < 1) throw std::runtime_error("it needs a Width and a Height");
    mWidth = width;
    mHeight = height;
    // The product with 1e6 is a double, so integer division cuts nothing off: 1280 x 720 gives
    // 1777777.8, rounded to 1777778, and so 1.777778.
    rate = float(std::round(1e6 * width / height) / 1e6);
    VLog::Log("mHeight = {0}, mWidth={1}, rate ={2}", mHeight, mWidth, rate);
} catch (const std::exception& error) {
    VLog::LogError("screen.txt is damaged: {0}", error.what());
}

void GameUIManager::ResetCameraClearFlag() {
    if (UIHelper::uiCamera) UIHelper::uiCamera->set_clear_mode(engine::ClearMode::kDepth);
}

void GameUIManager::AdptScreen() {
    if (!uiRoot || !uiRootComponent) return;
    // Sorted by length, so the ratio follows `IsHorizontal` even while the screen still reports
    // the other orientation.
    const auto shorter = float(std::min(Screen::width(), Screen::height()));
    const auto longer = float(std::max(Screen::width(), Screen::height()));
    UIRoot& root = *uiRootComponent;
    root.scalingStyle = UIRoot::Scaling::Constrained;
    root.manualWidth = mWidth;
    root.manualHeight = mHeight;
    // With the defaults, a horizontal 2400 x 1080 gives 2.222 > 1.778, so the height is fitted:
    // 900 units high and 2000 wide. 1024 x 768 gives 1.333, so the width is fitted: 1600 wide and
    // 1200 high.
    root.fitHeight = (ClientInfo::IsHorizontal ? longer / shorter : shorter / longer) > rate;
    root.fitWidth = !root.fitHeight;
    root.UpdateScale();
    VLog::Log("Key Path:Screen.width={0} height={1}", Screen::width(), Screen::height());
    VLog::Log("Key Path:uiroot.scalingStyle={0} \t fitWidth={1} \t fitHeight:{2}\t", "Constrained",
              root.fitWidth, root.fitHeight);
    VLog::Log("Key Path:uiroot width={0}\tHeight ={1}", root.manualWidth, root.manualHeight);
}

float GameUIManager::activeHeight() const {
    const auto w = float(Screen::width()), h = float(Screen::height());
    const auto W = float(mWidth), H = float(mHeight);
    const bool small = Screen::density == 0 || CommonProxy::GetDeviceScreenSize() < kSmallScreen;
    // With the defaults, 2400 x 1080 gives 900 on a small screen; on a large one it gives 1080,
    // with 1600 as the ceiling.
    if (w / h > rate) return small || h < H ? H : std::min(h, W);
    const float widest = rate * W;
    const float width = small ? widest : w < W ? W : std::min(w, widest);
    return width / std::max(1.0f, std::floor(w / h));
}

// ---- Each frame ----

void GameUIManager::OnUpdate() {
    UITweener::UpdateTweener();
    UIScrollViewSystem::UpdateAllScrollView();
    if (uiPoolRoot) pools_.update(*uiPoolRoot, UIPoolSize);
    if (!UIHelper::openWindowSyn) groups_.show_all();  // their widgets report no more
}

void GameUIManager::OnLateUpdate() {
    UIPanel::selfLateUpdate = false;
    UIPanel::UpdatePanel();
}

// ---- Windows ----

void GameUIManager::OpenWindow(const std::optional<std::string>& layout, int panelIndex,
                               float timeOut, const std::optional<Names>& dependAtlas,
                               const std::optional<Names>& dependIcon) {
    if (!layout || layout->empty()) return VLog::Log("[key path err!]layout is empty!");
    // An entry without a group waits for a download that failed for now. The same layout again
    // makes it retry; another layout falls through and takes over the entry, so that the older
    // window fails `is_loading`. An entry with a group keeps its layout.
    if (const auto loading = mLoadingWindow.find(panelIndex); loading != mLoadingWindow.end()) {
        const bool is_late = loading->second->WindowGroup == StaticWindow::kNoGroup;
        if (!is_late || loading->second->LayoutName == *layout) {
            loading->second->TimeOut = timeOut;
            if (is_late) TemplateStore::try_again(*layout);
            return;
        }
    }
    const auto window = std::make_shared<StaticWindow>();
    window->LayoutName = *layout;
    window->PanelIndex = panelIndex;
    window->TimeOut = timeOut;
    window->ShowTime = engine::Time::real();
    // Both entries are made before the request, which may call back at once and then looks for
    // them.
    groups_.join(window, ShowWindowSameTimeLimit);
    mLoadingWindow[panelIndex] = window;

    const Ref<GameUIManager> self = this;
    TemplateStore::Instance().request(
        *layout, timeOut, uiTemplate.get(),
        [self, window](SceneObject* original) {
            if (self) self->LoadWindowCallBack(window, original);
        },
        [self, window] { return self && self->waits_for(window); });
    // The group is read when this runs, as a late window may have none by then.
    // `PanelResourceReady` stays set for the group that it joins later.
    const auto PanelResourceReadyCallback = [self, window] {
        window->PanelResourceReady = true;
        if (self) self->groups_.CheckWindowGroup(window->WindowGroup);
    };
    if (!UIHelper::openWindowSyn) return PanelResourceReadyCallback();
    UIResourceManager::instance()->GetAtlases(
        dependAtlas.value_or(Names()), dependIcon.value_or(Names()), PanelResourceReadyCallback);
}

bool GameUIManager::is_loading(const Window& window) const {
    const auto loading = mLoadingWindow.find(window->PanelIndex);
    // Compares the window itself, not only its index, because the index may have been closed and
    // opened again since.
    return loading != mLoadingWindow.end() && loading->second == window;
}

// Its layout comes late. The others of its group go on.
bool GameUIManager::waits_for(const Window& window) {
    if (!is_loading(window)) return false;
    // `leave` finds the group by `WindowGroup`, so the number is cleared only afterwards.
    groups_.leave(window);
    window->WindowGroup = StaticWindow::kNoGroup;
    return true;
}

void GameUIManager::LoadWindowCallBack(const Window& window, SceneObject* original) {
    // Closed, or replaced by another layout, while the template was on its way.
    if (!is_loading(window)) {
        if (original) log_no_instance(*window, "windowList.Count=0");
        return;
    }
    mLoadingWindow.erase(window->PanelIndex);
    if (!original) return forget(window);
    if (window->WindowGroup == StaticWindow::kNoGroup) {
        // `join` measures from `ShowTime`. With its old time, a window opened at 10 s would differ
        // by -30 s from one opened at 40 s, which is below the limit, and would slip into that
        // group.
        window->ShowTime = engine::Time::real();
        groups_.join(window, ShowWindowSameTimeLimit);
    }
    // `TimeOut` is read now, as a repeated `OpenWindow` may have changed it while the layout
    // loaded.
    TemplateStore::Instance().use_kept(window->LayoutName, window->TimeOut);
    SceneObject* const made = uiRoot ? engine::copy(original, &uiRoot->transform()) : nullptr;
    if (!made || !uiRoot) {
        log_no_instance(*window, "windoObj = null");
        return forget(window);
    }
    made->set_name(window->LayoutName);
    made->set_layer(uiRoot->layer());
    window->InitWindow(*made);

    std::vector<Window>& placed = mUIStaticWindows[window->PanelIndex];
    std::erase_if(placed, [](const Window& other) { return !other->OBJ; });
    if (!placed.empty()) {
        VLog::Log("[Key path: err happens!]Warning...........Show Panel may error {0}",
                  window->LayoutName);
    }
    // Entered before the script is called, so that it can already find or close the window by its
    // index.
    placed.push_back(window);
    window->PanelBase->OnLoadCallback();
    // Follows the script's filling of the window, as this may show it at once when `openWindowSyn`
    // is off.
    groups_.CheckWindowGroup(window->WindowGroup);
}

void GameUIManager::CloseWindow(int panelIndex) {
    const auto loading = mLoadingWindow.extract(panelIndex);
    const Ref<GameUIPanelBase> panel = GetWindow(panelIndex);
    const auto placed = mUIStaticWindows.extract(panelIndex);
    if (loading) forget(loading.mapped());
    if (!placed) return;
    // Both entries are gone by now, so a script that opens this index again here gets a new window
    // that the loop below doesn't touch. Of several windows only the last is announced.
    if (panel) panel->OnClose();
    for (const Window& window : placed.mapped()) forget(window);
    UIResourceManager::instance()->TryUnloadUIResouce(false);
}

void GameUIManager::forget(const Window& window) {
    // Tells a `CheckWindowGroup` that is walking over its own copy of the group to skip this
    // window.
    window->LayoutReady = false;
    engine::destroy_now(window->PanelBase.get());        // or it might yet tell of its display
    if (window->OBJ) UICamera::TakeLeave(*window->OBJ);  // this frame may show the next window
    engine::destroy(window->OBJ.get());
    // Last, because it can start the rest of the group and run scripts, which must find this
    // window already taken down.
    groups_.leave(window);
}

StaticWindow* GameUIManager::GetStaticWindow(int panelIndex) const {
    const auto placed = mUIStaticWindows.find(panelIndex);
    // A list in this map is never empty: `LoadWindowCallBack` adds a window right after it makes
    // or thins one.
    return placed == mUIStaticWindows.end() ? nullptr : placed->second.front().get();
}

GameUIPanelBase* GameUIManager::GetWindow(int panelIndex) const {
    const auto placed = mUIStaticWindows.find(panelIndex);
    return placed == mUIStaticWindows.end() ? nullptr : placed->second.back()->PanelBase.get();
}

void GameUIManager::describe(engine::Describe<GameUIManager>& c) {
    using M = GameUIManager;
    c.base<Component>()
        .collection<&M::mLoadingWindow>("mLoadingWindow")
        .collection<&M::mUIStaticWindows>("mUIStaticWindows")
        .property<[] { return instance.get(); }>("instance")
        .property<&M::uiRoot>("uiRoot")
        .property<&M::uiCamera>("uiCamera")
        .property<&M::camera>("camera")
        .property<&M::uiTemplate>("uiTemplate")
        .property<&M::uiRoot3D>("uiRoot3D")
        .property<&M::asserUrl>("asserUrl")
        .property<&M::UIPoolSize>("UIPoolSize")
        .property<&M::PreloadCachTime>("PreloadCachTime")
        .property<&M::autoGC>("autoGC")
        .property<&M::ShowWindowSameTimeLimit>("ShowWindowSameTimeLimit")
        .property<&M::activeHeight>("activeHeight")
        .function<&M::OpenWindow>("OpenWindow",
                                  "layout, panelIndex, timeOut, dependAtlas, dependIcon")
        .function<&M::CloseWindow>("CloseWindow", "panelIndex");
}

}  // namespace client
