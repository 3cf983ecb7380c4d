// `TemplateStore`: the layouts of windows, kept for a while so that opening one again only copies
// it. They sleep below an inactive object. A template's end leaves its copies whole.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/once.h"
#include "core/singleton.h"
#include "engine/lua/values.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class TemplateStore : public Singleton<TemplateStore> {
public:
    ~TemplateStore();

    // Gives the template, within the call if it is kept, and keeps it below `holder` for `timeOut`
    // seconds from then. Null when it can't be loaded, which is logged. When it can't be downloaded
    // just now, `waits` says whether to wait for it: it is asked at once, and before each new try.
    void request(const std::string& layout, float timeOut, Transform* holder,
                 Once<void(SceneObject* original)> done, std::function<bool()> waits = nullptr);
    // Somebody asks anew for one that is waited for: so it needn't rest until its next download.
    static void try_again(const std::string& layout);
    // Only one that is kept.
    SceneObject* use_kept(const std::string& layout, float timeOut);

    // A copy for the script to own, or nil when the bundle has no such object. Nothing is kept, and
    // a bundle that fails isn't answered.
    static void LoadTemplate(const std::string& name, engine::LuaFunction callback);

    // Each destroys one at most: the oldest that has timed out, or the oldest.
    void unload_one_expired();
    void unload_first();
    void unload_all();

private:
    friend class Singleton<TemplateStore>;
    TemplateStore();

    struct WindowTemplateInfo {
        std::string windowName;
        Ref<SceneObject> windowObj;
        float timeOut;
        double startTime;  // of its last use
    };
    using Templates = std::vector<WindowTemplateInfo>;

    void unload(Templates::iterator kept);

    Templates WindowTemplate;
};

}  // namespace client
