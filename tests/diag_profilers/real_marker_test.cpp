/*
 * Records timed sections frame by frame, then checks the frames kept, the JSON report and the same
 * data seen from Lua. Sections gather under a kind and a key until the panel update hook closes
 * the frame, which the tests call by hand in place of a real frame. The last tests turn to the
 * nesting of profiler samples and to the sort order of timing records.
 */
#include "diag/profilers/real_marker.h"

#include "core/data/json_helper.h"
#include "core/util/util.h"
#include "diag/profilers/timing_records.h"
#include "tests/support/client_fixture.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

struct RealMarkers : ClientTest {
    const std::string file = writable + "/RealTimeReporter.json";

    static void section(std::string_view key) {
        RealMarker::Begin(RealType::Protocal, key);
        RealMarker::End();
    }
    // The hook is unset as long as nothing has been recorded, hence the check before the call.
    static void finish_frame() {
        if (UIPanel::profilerUpdate) UIPanel::profilerUpdate();
    }
};

TEST_F(RealMarkers, RecordSectionsFromTheFrameAfterTheFirst) {
    section("off");
    EXPECT_FALSE(UIPanel::profilerUpdate);
    RealMarker::recording = true;
    // Recorded before the first call of the hook, which only starts the counting, so this key is
    // missing from the result.
    section("too early");
    finish_frame();
    section("move");
    section("hit");
    section("move");
    RealMarker::End();  // counts the last one again
    finish_frame();
    RealMarker::recording = false;
    // With recording off, this call adds no second frame.
    finish_frame();

    const std::vector<RealMarkerData> frames = RealMarker::GetData();
    ASSERT_THAT(frames, SizeIs(1));
    EXPECT_EQ(frames[0].frameCount, 0);
    EXPECT_FALSE(frames[0].GetData(int(RealType::MaxCount)));
    // "move" counts 3: two full sections and the extra End. The time of the kind is the sum over
    // its keys, and the keys keep the order in which they first came.
    const RealSingleData kind = frames[0].GetData(int(RealType::Protocal)).value();
    const std::vector<SingleDataPair> keys = kind.ToData();
    ASSERT_THAT(keys, SizeIs(2));
    EXPECT_EQ(keys[0].key, "move");
    EXPECT_EQ(keys[0].count, 3);
    EXPECT_EQ(keys[1].key, "hit");
    EXPECT_NEAR(kind.timeUse, keys[0].total + keys[1].total, 1e-9);
}

TEST_F(RealMarkers, KeepTheLastFrames) {
    RealMarker::recording = true;
    section("");
    // The first call closes no frame, so 400 calls make 399 frames, numbered 0 to 398. Of these
    // the last 350 stay, which makes 398 - 349 = 49 the oldest.
    for (int i = 0; i < 400; ++i) finish_frame();
    const std::vector<RealMarkerData> frames = RealMarker::GetData();
    ASSERT_THAT(frames, SizeIs(350));
    EXPECT_EQ(frames.front().frameCount, 49);
    EXPECT_EQ(frames.back().frameCount, 398);
}

TEST_F(RealMarkers, ReportEachFrame) {
    RealMarker::Report();
    EXPECT_EQ(content(file), "[]");

    RealMarkerData frame{.frameCount = 7};
    // The times are binary fractions, so the sums are exact and the dump can be compared as text:
    // "move" has 0.25 + 0.25 = 0.5 and the kind 0.25 + 0.5 + 0.25 = 1.0. Adding "move" again
    // without samples keeps the sample it already has.
    const auto sample = UIProfiler::ProfilerInfo::Get("layout");
    sample->set_cpuUsed(1.5);
    frame.Add(RealType::Protocal, "move", UIProfiler::Samples{*sample}, 0.25f);
    frame.Add(RealType::Protocal, "hit", {}, 0.5f);
    frame.Add(RealType::Protocal, "move", {}, 0.25f);
    RealMarker::markerDataQueue.push_back(frame);
    RealMarker::Report();
    EXPECT_EQ(JsonHelper::ToObjectByPath(file).dump(),
              R"([{"frameCount":7,"dicSingleDatas":{"0":{"timeUse":1.0,"dicDatas":{)"
              R"("move":{"total":0.5,"count":2,"profilerList":[)"
              R"({"cpuUsed":1.5,"UseCount":0,"Title":"layout"}]},)"
              R"("hit":{"total":0.5,"count":1,"profilerList":[]}}}}}])");

    std::string before = content(file);
    // The directory does not exist, so writing fails. The earlier file and the queued frame must
    // both outlast the exception; the path in the fixture was fixed before this change and still
    // names the old file.
    Util::m_persistent_data_path = writable + "/missing";
    EXPECT_THROW(RealMarker::Report(), std::system_error);
    EXPECT_EQ(content(file), before);
    EXPECT_THAT(RealMarker::GetData(), SizeIs(1));
}

TEST_F(RealMarkers, ServeScripts) {
    // The same object is queued twice, and the entry fetched before Clear is still readable after
    // it. Its total is 2 + 3 = 5 with a count of 2, while the one sample passed in gives a single
    // item. Clear empties the queue but leaves recording on.
    EXPECT_EQ(lua(R"(
        local data = RealMarkerData.New()
        data:Add(0, "move", nil, 2)
        data:Add(0, "move", { UIProfiler.ProfilerInfo.New() }, 3)
        RealMarker.markerDataQueue = { data, data }
        RealMarker.recording = true
        local pair = RealMarker.GetData()[2]:GetData(0):ToData()[1]
        local times = RealMarker.markerDataQueue[1].dicSingleDatas["0"].dicDatas.move
        RealMarker.Report()
        RealMarker.Clear()
        return pair.key, pair.count, #pair:ToData(), times.total, #RealMarker.GetData(),
               data:GetData(1)
    )"),
              "move, 2, 1, 5, 0, nil");
    EXPECT_TRUE(RealMarker::recording);
}

using Samples = ClientTest;

TEST_F(Samples, AddUpByTitle) {
    using Info = UIProfiler::ProfilerInfo;
    const auto outer = Info::Get("window"), inner = Info::Get("label"), again = Info::Get("label");
    // Started samples nest: stopping one makes the sample started before it current again.
    for (const auto& sample : {outer, inner, again}) sample->Start();
    EXPECT_EQ(UIProfiler::current(), again);
    again->Stop();
    EXPECT_EQ(UIProfiler::current(), inner);
    inner->Stop();
    EXPECT_EQ(UIProfiler::current(), outer);
    outer->Stop();
    outer->Start();
    outer->Stop();  // nothing is open any more
    EXPECT_EQ(UIProfiler::current(), nullptr);

    const auto& finished = UIProfiler::profilerInfo();
    // Finished samples are merged by title, so the two labels form one entry with both times. The
    // window was started twice on one object, which adds up on that object too.
    ASSERT_THAT(finished, SizeIs(2));
    EXPECT_EQ(finished.at("label").UseCount(), 2);
    EXPECT_DOUBLE_EQ(finished.at("label").cpuUsed(), inner->cpuUsed() + again->cpuUsed());
    EXPECT_EQ(outer->UseCount(), 2);
    EXPECT_DOUBLE_EQ(finished.at("window").cpuUsed(), outer->cpuUsed());
}

TEST(TimingRecords, SortStably) {
    // The durations are 1, 3 and 1: the longest comes first and the two equal ones keep their
    // order.
    std::vector<ResLoadMark> loads{{0, 1, "short"}, {5, 8, "long"}, {2, 3, "short too"}};
    sort_records(loads);
    EXPECT_THAT(loads, ElementsAre(testing::Field(&ResLoadMark::resName, "long"),
                                   testing::Field(&ResLoadMark::resName, "short"),
                                   testing::Field(&ResLoadMark::resName, "short too")));
    // The first panel lasts 8 and the second 1, so its place at the front can only come from its
    // later start.
    std::vector<PanelMarker> panels{{1, 9, 1}, {2, 3, 2}};
    sort_records(panels);
    EXPECT_EQ(panels[0].frame, 2) << "the latest start first";
    // Two equal marks compare as 1, not 0, so the result does not tell whether they are equal.
    EXPECT_EQ(NetMarker::Comparison({0, 1, ""}, {0, 1, ""}), 1);
}

}  // namespace
}  // namespace client
