/*
 * Times the opening of windows through markers that are fetched by layout name and stamped with
 * states, then checks the ranking, the reuse of markers and the JSON report. A marker starts with
 * its opening state, which wipes what an earlier opening left, and counts as finished once its end
 * is stamped. The lists of markers are shared by the whole class, so one marker's state can show
 * up in the checks of another. Failed writes must leave those lists as they were.
 */
#include "diag/profilers/window_marker.h"

#include "core/data/json_helper.h"
#include "core/util/util.h"
#include "tests/support/client_fixture.h"
#include "ui/toolkit/bridge/ui_helper.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

struct WindowMarkers : ClientTest {
    using Marker = std::shared_ptr<WindowMarker>;
    const std::string file = writable + "/ProfilerReporter.json";

    // From 1 second on.
    static Marker open(const std::string& layout, float seconds, std::string_view ending = "") {
        // The marker is looked up by the bare layout name; the ending only changes the name it is
        // reported under.
        const Marker marker = WindowMarker::GetMarker(layout);
        marker->layoutName = layout + std::string(ending);
        // Has to come first, because it resets the states of an earlier opening.
        marker->MarkState(OPEN_WINDOW_START, 1);
        marker->MarkState(ON_DISPLAY_END, 1);
        marker->MarkState(OPEN_WINDOW_END, 1 + seconds);
        return marker;
    }
};

TEST_F(WindowMarkers, RankWindowsBySeconds) {
    open("bag", 0.25f);
    const Marker map = open("map", 0.5f);
    map->ScriptsCount = 3;
    // Stored in seconds and ranked in whole milliseconds: 0.0123456789 becomes 12, 0.002 becomes
    // 2, and an opening of 0.5 becomes 500.
    map->WindowState[LOADLAYOUT_END] = 0.0123456789;
    map->WindowState[LAYOUT_CALLBACK_END] = 0.002;
    const Marker hidden = open("hidden", 9);
    // Without a display time the window is left out of the ranking, although its 9 seconds would
    // put it first.
    hidden->WindowState[ON_DISPLAY_END] = 0;
    EXPECT_EQ(lua(R"(
        local words = {}
        for _, info in ipairs(WindowMarker.GetWindowRankList()) do
            table.insert(words, table.concat({info.layoutName, info.openUse, info.scriptCount,
                                              info.loadUse, info.layoutCallbackUse}, " "))
        end
        return table.concat(words, "; "))"),
              "map 500 3 12 2; bag 250 0 0 0");
}

TEST_F(WindowMarkers, ShareOneForAllLaterOpenings) {
    const Marker first = open("bag", 1);
    // The second opening gets a marker of its own and the third one shares it, so the name is
    // noted as opened again only once.
    const Marker second = open("bag", 2, "_Again_Open");
    EXPECT_NE(first, second);
    EXPECT_EQ(open("bag", 3, "_Again_Open"), second);
    EXPECT_THAT(WindowMarker::againReadMarkList, ElementsAre("bag"));
}

TEST_F(WindowMarkers, BeginAnew) {
    UIHelper::UIUseAsynDecode = false;
    const Marker marker = open("bag", 1);
    const Marker other = WindowMarker::GetMarker("map");
    // Neither marker is being opened here: one has ended and the other has not begun. The later
    // call reaches both, and each list then holds one entry, not two.
    WindowMarker::MarkScrollView({});  // nobody is opening
    marker->MarkState(OPEN_WINDOW_START, 5);
    other->MarkState(OPEN_WINDOW_START, 5);
    WindowMarker::MarkScrollView({.name = "list"});
    EXPECT_THAT(marker->scrollViewUpdateList, SizeIs(1));
    EXPECT_THAT(other->scrollViewUpdateList, SizeIs(1));
    EXPECT_TRUE(WindowMarker::needAutoStop);
    // The end stamped at 2 by the first opening is gone.
    EXPECT_EQ(marker->WindowState[OPEN_WINDOW_END], 0);
    EXPECT_EQ(marker->decodeFunction, 0);

    // The decode flag is read when an opening starts, so the change shows only after the next
    // start, which also empties the scroll list.
    UIHelper::UIUseAsynDecode = true;
    marker->MarkState(OPEN_WINDOW_START, 6);
    EXPECT_THAT(marker->scrollViewUpdateList, IsEmpty());
    EXPECT_EQ(marker->decodeFunction, 1);
    // These are the values just outside the range on either side; both are refused with an
    // exception.
    for (const int none : {-1, int(MAX_STAT)}) {
        EXPECT_THROW(marker->MarkState(WindowOpenStat(none), 7), std::out_of_range);
    }
}

TEST_F(WindowMarkers, ReportWhatHasEnded) {
    lua("WindowMarker.AnalysisData()");
    EXPECT_EQ(content(file), "[]");

    const Marker bag = open("bag", 0.5f);
    open("bag", 0.25f, "_Again_Open");
    // Started but not ended, so the map stays out of the report, which has two entries for three
    // markers.
    WindowMarker::GetMarker("map")->MarkState(OPEN_WINDOW_START, 1);
    bag->preTarxUseMemory = 100;
    bag->endTarxUseMemory = 101;
    bag->resMarkerList = {{1, 2, 64, 32, "icons"}};
    bag->panelUpdateList = {{1, 2, 7}};
    bag->netUpdateList = {{1, 2, "move"}};
    bag->scrollViewUpdateList = {{1, 2, "list", 1, 7, {}}};
    bag->resLoadList = {{1, 2, "bag.kessab"}};
    WindowMarker::AnalysisData();
    Json report = JsonHelper::ToObjectByPath(file);
    ASSERT_THAT(report, SizeIs(2));
    EXPECT_EQ(report[1]["layoutName"], "bag_Again_Open");
    // The width is 1.5 - 1 = 0.5. The display use is 1.0, as its end is stamped at 1 while the
    // states before it stay at 0. Each entry also carries the shared lists, where the list of
    // markers is already empty and the name opened again is still noted. The text comparison fixes
    // the order of the fields as well.
    EXPECT_EQ(report[0].dump(),
              R"({"width":0.5,"loadLayoutBundleUse":0.0,"loadSceneObjectUse":0.0,)"
              R"("instantiateLayoutUse":0.0,"layoutCallbackUse":0.0,"loadRelyAtlasBundleUse":0.0,)"
              R"("initRelyAtlasUse":0.0,"initWidgetUse":0.0,"onDisplayUse":1.0,"finished":true,)"
              R"("WindowState":[1.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,0.0,)"
              R"(1.0,1.5],"ScriptsCount":0,"layoutName":"bag","recording":false,)"
              R"("needAutoStop":true,"recordingDetail":false,"startCollectRes":true,)"
              R"("decodeFunction":1,"unFinishMarker":[],"markerList":{},"sortedMarkerList":[],)"
              R"("againReadMarkList":["bag"],"againMarketList":{},"resMarkerList":[)"
              R"({"initStartTime":1.0,"initEndTime":2.0,"width":64,"height":32,)"
              R"("resName":"icons"}],"layoutCallbackProfiler":[],"onDisplayProfiler":[],)"
              R"("panelUpdateList":[{"startTime":1.0,"endTime":2.0,"frame":7}],)"
              R"("netUpdateList":[{"startTime":1.0,"endTime":2.0,"label":"move"}],)"
              R"("scrollViewUpdateList":[{"startTime":1.0,"endTime":2.0,"name":"list",)"
              R"("totalTime":1.0,"frame":7,"profilerList":[]}],)"
              R"("resLoadList":[{"startTime":1.0,"endTime":2.0,"resName":"bag.kessab"}],)"
              R"("drawcallCount":0,"triangleCount":0,"vertCount":0,"preTarxUseMemory":100.0,)"
              R"("endTarxUseMemory":101.0})");

    // Once more, and the same are there.
    WindowMarker::AnalysisData();
    report = JsonHelper::ToObjectByPath(file);
    EXPECT_THAT(report, SizeIs(2));
    // The name was noted once before the first run, and after the second run it is there three
    // times. The map is still waiting among the unfinished ones, while the sorted list keeps just
    // the two that were reported.
    EXPECT_THAT(WindowMarker::againReadMarkList, ElementsAre("bag", "bag", "bag"));
    EXPECT_THAT(WindowMarker::unFinishMarker, SizeIs(1));
    EXPECT_THAT(WindowMarker::sortedMarkerList, SizeIs(2)) << "the map has lost its place";
}

TEST_F(WindowMarkers, StayWhenTheReportCannotBeWritten) {
    open("bag", 1);
    open("bag", 2, "_Again_Open");
    WindowMarker::GetMarker("map")->MarkState(OPEN_WINDOW_START, 1);
    // The missing directory makes the write throw. All three markers are still sorted, and the
    // maps by name keep bag and map in one and the second bag in the other, though a successful
    // report shows them empty.
    Util::m_persistent_data_path = writable + "/missing";
    EXPECT_THROW(WindowMarker::AnalysisData(), std::system_error);
    EXPECT_THAT(WindowMarker::sortedMarkerList, SizeIs(3));
    EXPECT_THAT(WindowMarker::againReadMarkList, ElementsAre("bag"));
    EXPECT_THAT(WindowMarker::markerList, SizeIs(2));
    EXPECT_THAT(WindowMarker::againMarketList, SizeIs(1));
    EXPECT_THAT(WindowMarker::unFinishMarker, SizeIs(1));
}

TEST_F(WindowMarkers, KeepAWhiteListWithoutDoubles) {
    // Adding the same name twice leaves one entry.
    lua("for _ = 1, 2 do WindowMarker.AddWhiteList('bag') end");
    EXPECT_THAT(WhiteList::sWhiteList, ElementsAre("bag"));
    EXPECT_FALSE(WhiteList::Contain("map"));
}

}  // namespace
}  // namespace client
