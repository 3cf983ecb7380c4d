// `UIHelper`: the switches of the whole UI, the hooks to scripts and the shader registry, and a few
// aids for developers. Scripts may change a switch at any time: read it where it is used.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "ui/toolkit/ui_types.h"

namespace engine {
class LuaFunction;
class LuaValue;
class Value;
}  // namespace engine

namespace client {

class UIHelper {
public:
    static inline bool GameRunning = false;     // from the driver's first step on
    static inline bool UIUseAsynDecode = true;  // atlases are decoded on the decoder's threads
    static inline bool openWindowSyn = true;    // a window shows only with all its pictures
    static inline bool IsHorizontal = false;
    static bool& IsCheckServer;  // `ClientInfo`'s
    static inline bool betterListTrimNeverDown = false;
    static inline bool openInterceptChar = false;  // rich text logs what its font lacks
    static inline bool is_open_hook = false;       // clicks also go to "HookOnClickHelp"
    static inline Ref<Camera> uiCamera;

    // Only kept for scripts, which may wrap a record's function: `beginRecord = BeginRecord(f)`.
    static inline int isOpenRecord = 0, ForceOpenFrameCount = 25;
    static inline bool openUIProfiler = false, openDetailProfiler = false,
                       openPanelProfiler = false, openUIRectProfiler = false,
                       openUIRichLabelProfiler = false, openReportStatics = false;
    static inline std::function<void(std::string name, int type)> beginRecord;
    static inline std::function<void(std::string tips)> endRecord;

    // The first two reach the running Lua state until something else is installed.
    static std::function<void(std::string_view source)> doLuaString;
    static std::function<void(const engine::LuaFunction&, const std::vector<engine::Value>&)>
        callLuaFunction;
    static inline std::function<Shader*(Shader*)> getTransparentVersion;
    static inline std::function<Shader*(std::string_view name)> findShader;

    // The Lua functions that are running, outermost first: "start()->open()".
    static std::string GetStackTraceModelName();
    static void PrintLuaStack();

    // Opens the console window, "LuaTestPanel" under the first root, or closes it: its button runs
    // what was typed into it as Lua.
    static void ShowLuaTestWindow();
    static inline bool showLuaWindow = false;

    static void describe(engine::Describe<UIHelper>& c);
};

}  // namespace client
