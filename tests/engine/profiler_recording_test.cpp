/*
 * Records frames to a file with the Profiler and reads them back to check their number, order and
 * times. The fixture drives the frames, and a component that sleeps gives one phase a known least
 * duration. Recording covers the frames between record() and stop_recording(), and a file that
 * cannot be opened must be reported.
 */
#include <cstring>
#include <thread>

#include "engine/application/profiler.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "tests/support/client_fixture.h"

namespace engine {
namespace {

using testing::HasSubstr;
using testing::SizeIs;

struct SlowWorker : Component {
    // sleep_for waits at least this long, so 5 is a lower limit that a slow machine cannot break.
    void late_update() override { std::this_thread::sleep_for(std::chrono::milliseconds(5)); }
    static void describe(Describe<SlowWorker>& c) { c.base<Component>(); }
};

struct ProfilerRecording : client::ClientTest {
    const std::string file = writable + "/frames.log";

    // Expects the header and then raw Frame structs with no bytes left over. They are copied
    // because bytes within a string need not be aligned for a Frame.
    std::vector<Profiler::Frame> recorded() const {
        const std::string all = content(file);
        EXPECT_TRUE(all.starts_with(Profiler::kFileHeader));
        const std::string_view bytes = std::string_view(all).substr(Profiler::kFileHeader.size());
        std::vector<Profiler::Frame> frames(bytes.size() / sizeof(Profiler::Frame));
        EXPECT_EQ(frames.size() * sizeof(Profiler::Frame), bytes.size());
        std::memcpy(frames.data(), bytes.data(), bytes.size());
        return frames;
    }
};

TEST_F(ProfilerRecording, TellsWhatEachFrameSpendsItsTimeOn) {
    SceneObject::create("worker")->add_component<SlowWorker>();
    frames(2);
    EXPECT_TRUE(Profiler::record(file));
    frames(3);
    Profiler::stop_recording();
    frame();
    const std::vector<Profiler::Frame> frames = recorded();
    ASSERT_THAT(frames, SizeIs(3));
    for (int i = 0; i < 3; ++i) {
        // Two frames ran before recording, so the first one in the file is number 3.
        EXPECT_EQ(frames[i].number, 3u + i);
        EXPECT_GE(frames[i].phases[Profiler::kLateSteps], 5);
        for (const float phase : frames[i].phases) EXPECT_GE(phase, 0);
    }
}

TEST_F(ProfilerRecording, SaysWhenItCannotWrite) {
    EXPECT_FALSE(Profiler::record(writable + "/missing/frames.log"));
    frame();
    EXPECT_THAT(errors(), testing::ElementsAre(HasSubstr("/missing/frames.log")));
}

}  // namespace
}  // namespace engine
