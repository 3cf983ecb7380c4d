// `UIResourceManager`: loads all that the UI shows out of bundles, and gives it back in time.
//
//     local resources = UIResourceManager.instance
//     resources:PreLoadAtlas("common")                        -- stays until the next `Reload`
//     resources:PreLoadDefaultAtlas("spare", "unknown")       -- stands in for what is missing
//     resources:LoadTemplate("toast", function(copy) ... end, { "common" })
//
// Widgets never name it: they reach it through the hooks of `ResCommon`, which it installs when it
// is made. It is the face of the stores beside it, of templates, atlases, icons and dynamic
// pictures, and of `ResourceHolders`, which counts who shows what.
//
// Nothing goes when its last holder lets go: it becomes due after its cache time, and the release
// pass frees what is due, once a second. Main thread.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/lua/values.h"
#include "engine/reset.h"
#include "engine/scene/component.h"
#include "ui/framework/assets/ui_records.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UITexture;

class UIResourceManager : public engine::Component {
public:
    using Names = std::vector<std::string>;

    // For scripts to fill and keep.
    struct LoadingDynamicTemplate {
        Ref<UITexture> uiTexture;
        std::string dynamicPath, iconName;
        voidDelegate loadComplete;

        static void describe(engine::Describe<LoadingDynamicTemplate>& c);
    };

    // On the object "UI_Resource", whose children the atlases are.
    static UIResourceManager* instance();
    static void CreateInstance();

    // ---- Seconds ----

    // For what has never been shown, and for icons, frame atlases and dynamic bundles after their
    // last use. An atlas has a `CacheTime` of its own for that.
    static double ResCacheTime() { return mResCacheTime; }
    static void set_ResCacheTime(double seconds);  // kept between the next two
    static inline double MinResCacheTime = 60, MaxResCacheTime = 180;
    static inline double IconCacheTime = 5;          // for a bundle of icons, from its loading
    static inline double DynamicCacheTime = 5;       // for the pictures of the next dynamic atlas
    static inline double AtlasRemoveRepeatrate = 1;  // between two passes that aren't forced
    static inline int ForceUnloadCnt = 5;            // only kept for scripts

    // That the widgets' vertex buffers lie idle in their pools.
    float betterListTimeout() const { return mBetterListTimeout; }
    void set_betterListTimeout(float seconds);

    // ---- Loading: see the stores ----

    // The atlases and bundles of icons that aren't there yet, in one batch. `fun` hears when all
    // are ready or have failed; within the call if none is missing.
    void GetAtlases(const Names& atlases, const Names& iconPaths, voidDelegate fun);
    void LoadTemplate(const std::string& name, engine::LuaFunction callback,
                      const std::optional<Names>& dependAtlas);

    // ---- Releasing ----

    void OnUpdate() { TryUnloadUIResouce(false); }
    // Frees what is due, or with `force` all that nobody holds; and one template that has timed
    // out.
    void TryUnloadUIResouce(bool force);
    void ForceUnLoadWindowTemplate();
    // After an update: frees everything, also what is pinned or shown, which its widgets fetch
    // anew, and runs the scripts' "panel_setting.lua".
    void Reload();
    void Clear();      // forgets `panelData`, the default atlas and the default icon
    void OnDestory();  // the same, after giving the toolkit its offline hooks back
    void ResetGCTime();

    std::optional<UIPanelData> panelData;
    bool mNeedGC = false;
    double mGCTick = 0;

    // A script error that names the place in the UI, if the file is missing.
    static void CheckUIResExist(const Transform* node, const std::string& fullPath);
    static void CheckUIResExist(std::string_view hierarchy, const std::string& fullPath);
    static std::string DumpHierarchyTreeEndWith(const Transform* node);  // "root->window->node"

    void start() override;

    static void describe(engine::Describe<UIResourceManager>& c);

private:
    static void install_hooks();

    static inline Ref<engine::Component> mInstance;
    static inline double mResCacheTime = 60;
    static const engine::Reset reset_;

    double mLastTickTime = 0;
    float mBetterListTimeout = 30;
};

}  // namespace client
