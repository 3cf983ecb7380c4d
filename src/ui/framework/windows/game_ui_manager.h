// `GameUIManager`: owns the UI's root and camera, steps the whole UI, and opens and closes windows.
//
//     GameUIManager.instance:OpenWindow("bag", 7, 30, { "common" }, { "items" })
//     function OnWindowLoadCallback(index, window) ... end        -- fill it; it is still hidden
//     function OnWindowDisplay(index) ... end
//     GameUIManager.instance:CloseWindow(7)                       -- OnWindowClose(7)
//
// A window is a copy of its layout, the object of the bundle "gui/UI/<layout>", and is known by the
// index that the scripts chose. It shows only when each of its pictures has come or is known to be
// missing, together with the windows that were opened with it (`window_groups.h`). One whose layout
// can't be downloaded just now follows alone, unless it is closed. Any of the scripts' functions
// may open and close windows, and the first may be called within `OpenWindow`. Main thread.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/reset.h"
#include "engine/scene/component.h"
#include "ui/framework/windows/widget_pools.h"
#include "ui/framework/windows/window_groups.h"

namespace client {

class UIRoot;

class GameUIManager : public engine::Component {
public:
    using Names = std::vector<std::string>;

    static Ref<GameUIManager> instance;  // none before `CreateInstance`
    // Makes the root, far from the world's origin, where no other camera comes upon it.
    static void CreateInstance();

    Ref<SceneObject> uiRoot, uiCamera;
    Ref<Camera> camera;
    Ref<Transform> uiTemplate;  // the inactive holder of the layouts
    int UIPoolSize = 100;
    // Openings with fewer seconds between them form a group.
    static inline float ShowWindowSameTimeLimit = 0.05f;

    // Only kept for scripts.
    Ref<SceneObject> uiRoot3D;
    std::string asserUrl;
    int PreloadCachTime = 20;
    bool autoGC = true;

    // The camera clears the screen to black until this.
    void ResetCameraClearFlag();
    // Keeps all of the designed screen in sight: 1600 x 900, unless "screen.txt" says otherwise.
    void AdptScreen();
    float activeHeight() const;

    void OnUpdate();      // tweens, lists and the pools
    void OnLateUpdate();  // the panels' pass

    // The layout is kept for `timeOut` seconds. The atlases and bundles of icons are loaded beside
    // it, and waited for. For an index that is still loading, only `timeOut` counts; but another
    // layout takes the place of one that can't be downloaded just now.
    void OpenWindow(const std::optional<std::string>& layout, int panelIndex, float timeOut,
                    const std::optional<Names>& dependAtlas = {},
                    const std::optional<Names>& dependIcon = {});
    // All that was opened under this index. Scripts hear nothing of a window that is still loading.
    void CloseWindow(int panelIndex);
    void CheckWindowOpen(int groupIndex) { groups_.CheckWindowOpen(groupIndex); }

    // Null until its layout is in place. Of several under one index: the first, and the last.
    StaticWindow* GetStaticWindow(int panelIndex) const;
    GameUIPanelBase* GetWindow(int panelIndex) const;

    void end() override;

    static void describe(engine::Describe<GameUIManager>& c);

private:
    using Window = WindowGroups::Window;

    void Init();
    void read_design_size();
    bool is_loading(const Window& window) const;
    bool waits_for(const Window& window);
    void LoadWindowCallBack(const Window& window, SceneObject* original);
    void forget(const Window& window);

    Ref<UIRoot> uiRootComponent;
    Ref<SceneObject> uiPoolRoot;
    int mWidth = 1600, mHeight = 900;
    float rate = 1.778f;
    int resize_listener_ = 0;

    std::map<int, Window> mLoadingWindow;
    std::map<int, std::vector<Window>> mUIStaticWindows;
    WindowGroups groups_;
    WidgetPools pools_;
    static const engine::Reset reset_;
};

}  // namespace client
