// `GameUIPanelBase`: stands on the root of every window, and tells the scripts of its life:
//
//     OnWindowLoadCallback(index, object)     the layout is there, and still hidden
//     OnWindowDisplay(index)                  it shows; once, a frame after its pictures were asked
//                                             for at the earliest
//     OnWindowClose(index)                    it is about to be destroyed
#pragma once

#include <string>

#include "core/util/do_not_profiler.h"
#include "engine/lua/values.h"
#include "engine/scene/component.h"

namespace client {

class GameUIPanelBase : public engine::Component {
public:
    int PanelIndex = 0;
    std::string layoutName;
    int groupId = -1;
    bool mCanOpen = false;  // its group shows

    // Called in every frame from `ResourceReady` on, but for that of the display.
    DoNotProfiler engine::LuaFunction updateCall;

    // Its widgets have asked for their pictures.
    bool ResourceReady() const { return mResourceReady; }
    void set_ResourceReady(bool ready);

    void OnLoadCallback();
    void OnDisplay();
    void OnClose();

    void late_update() override;
    void end() override { updateCall = nullptr; }

    static void describe(engine::Describe<GameUIPanelBase>& c);

private:
    bool mDisplayed = false, mResourceReady = false;
    std::uint32_t dispayFrameCount = 0;
};

}  // namespace client
