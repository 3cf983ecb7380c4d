// `WindowMarker`: how long a window takes to open, stage by stage. Whoever opens windows marks the
// stages, in seconds:
//
//     const auto marker = WindowMarker::GetMarker("bag");
//     marker->layoutName = "bag";                         // "bag_Again_Open" for later openings
//     marker->MarkState(OPEN_WINDOW_START, now);
//     ...
//     marker->MarkState(OPEN_WINDOW_END, now);
//
//     WindowMarker.GetWindowRankList()[1].openUse         -- the slowest window, in milliseconds
//     WindowMarker.AnalysisData()                         -- "ProfilerReporter.json"
//
// A layout has one marker for its first opening, and another that all later ones share. They stay
// for good. Main thread.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "diag/profilers/by_name.h"
#include "diag/profilers/timing_records.h"

namespace engine {
class SceneObject;
}

namespace client {

enum WindowOpenStat : int {
    OPEN_WINDOW_START,
    LOADLAYOUT_START,
    LOADLAYOUT_END,
    LOAD_SCENEOBJECT_BEGIN,
    LOAD_SCENEOBJECT_END,
    LAYOUT_INSTANTIATE_START,
    LAYOUT_INSTANTIATE_END,
    LAYOUT_CALLBACK_BEGIN,
    LAYOUT_CALLBACK_END,
    LOAD_RELYDATLAS_BEGIN,
    LOAD_RELYATLAS_END,
    INIT_RELYATLAS_BEGIN,
    INIT_RELYATLAS_ENG,
    INIT_WIDGET_BEGIN,
    INIT_WIDGET_END,
    ON_DISPLAY_BEGIN,
    ON_DISPLAY_END,
    OPEN_WINDOW_END,
    MAX_STAT,
};

// Layouts that scripts name; nothing asks for them here.
struct WhiteList {
    static inline std::vector<std::string> sWhiteList;

    static void Add(std::string_view layoutName);
    static bool Contain(std::string_view layoutName);
};

class WindowMarker : public std::enable_shared_from_this<WindowMarker> {
public:
    struct WindowRankInfo {
        std::string layoutName;
        int openUse = 0, scriptCount = 0, loadUse = 0, layoutCallbackUse = 0;  // milliseconds

        static void describe(engine::Describe<WindowRankInfo>& c);
    };
    using Markers = std::vector<std::shared_ptr<WindowMarker>>;
    using MarkersByName = ByName<std::shared_ptr<WindowMarker>>;

    // ---- One opening ----

    std::array<double, MAX_STAT> WindowState{};
    int ScriptsCount = 0;
    std::string layoutName;
    int decodeFunction = 0;  // 1 once it began while textures were decoded on other threads
    std::vector<ResInitMarker> resMarkerList;
    UIProfiler::Samples layoutCallbackProfiler, onDisplayProfiler;
    std::vector<PanelMarker> panelUpdateList;
    std::vector<NetMarker> netUpdateList;
    std::vector<ScrollViewMarker::ScrollViewProfiler> scrollViewUpdateList;
    std::vector<ResLoadMark> resLoadList;
    int drawcallCount = 0, triangleCount = 0, vertCount = 0;
    double preTarxUseMemory = 0,
           endTarxUseMemory = 0;  // MB in use at the start, and when it showed

    // Throws `std::out_of_range` for what is no stage.
    void MarkState(WindowOpenStat st, float tm);

    double width() const { return between(OPEN_WINDOW_START, OPEN_WINDOW_END); }
    double loadLayoutBundleUse() const { return between(LOADLAYOUT_START, LOADLAYOUT_END); }
    double loadSceneObjectUse() const {
        return between(LOAD_SCENEOBJECT_BEGIN, LOAD_SCENEOBJECT_END);
    }
    double instantiateLayoutUse() const {
        return between(LAYOUT_INSTANTIATE_START, LAYOUT_INSTANTIATE_END);
    }
    double layoutCallbackUse() const { return between(LAYOUT_CALLBACK_BEGIN, LAYOUT_CALLBACK_END); }
    double loadRelyAtlasBundleUse() const {
        return between(LOAD_RELYDATLAS_BEGIN, LOAD_RELYATLAS_END);
    }
    double initRelyAtlasUse() const { return between(INIT_RELYATLAS_BEGIN, INIT_RELYATLAS_ENG); }
    double initWidgetUse() const { return between(INIT_WIDGET_BEGIN, INIT_WIDGET_END); }
    double onDisplayUse() const { return between(ON_DISPLAY_BEGIN, ON_DISPLAY_END); }
    bool finished() const { return WindowState[ON_DISPLAY_END] > 0; }

    static int Comparison(const WindowMarker& x, const WindowMarker& y) {  // the longest first
        return greater_first(x.width(), y.width());
    }

    // ---- All of them ----

    static inline bool recording = false, recordingDetail = false;     // only kept for scripts
    static inline bool needAutoStop = false, startCollectRes = false;  // a window is opening
    static inline Markers unFinishMarker;
    static inline Markers sortedMarkerList;  // the longest first, once one has ended
    static inline MarkersByName markerList, againMarketList;   // of first and of later openings
    static inline std::vector<std::string> againReadMarkList;  // layouts that have been open

    static std::shared_ptr<WindowMarker> GetMarker(std::string_view n);
    static void MarkScrollView(const ScrollViewMarker::ScrollViewProfiler& p);
    static void AddWhiteList(std::string_view layoutName) { WhiteList::Add(layoutName); }
    static std::vector<WindowRankInfo> GetWindowRankList();  // of those that have shown

    // Writes the openings that have ended, and forgets the others' place in the ranks. Throws when
    // the file can't be written; then nothing changes.
    static void AnalysisData();

    // Marks that this client doesn't record.
    static void Mark(std::string_view /*windowName*/, WindowOpenStat /*st*/) {}
    static void EnableMarker(std::string_view /*windowName*/, bool /*actived*/) {}
    static void CountObject(std::string_view /*windowName*/, engine::SceneObject* /*o*/) {}
    static void MarkResInit(std::string_view /*atlasName*/, ResStat, int /*width*/,
                            int /*height*/) {}
    void MarkResInit(std::string_view /*n*/, ResStat, float /*t*/, int /*width*/, int /*height*/) {}
    static void MarkDrawCallMessage(std::string_view /*windowName*/, int /*drawcalls*/,
                                    int /*trianglles*/, int /*verts*/) {}
    static void MartResLoad(std::string_view /*resName*/, float /*startTime*/, float /*endTime*/) {}
    static void MarkPanelUpdate(float /*s*/, float /*e*/) {}
    static void MarkNetRecv(std::string_view /*netid*/, float /*s*/, float /*e*/) {}

    static void describe(engine::Describe<WindowMarker>& c);

private:
    double between(WindowOpenStat earlier, WindowOpenStat later) const;
    void begin();
    void finish();

    static const engine::Reset reset_;
};

}  // namespace client
