// The ring and its story, the strike, the dash and the lightning, as a player meets them.

#include "engine/fracture/fractured_object.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/graphics/particles/line_renderer.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "render/stack/hdr_helper.h"
#include "tests/sample_screens/screens.h"

namespace client {
namespace {

using engine::Scene;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// The three modules become Lua globals, by which the tests reach into the running game between
// frames. Everything is then driven by simulated time through pass() and frame().
class IslandEffects : public Screens {
public:
    IslandEffects() {
        lua(R"(hero, herd, story = require 'game/hero', require 'game/herd', require 'game/story'
               figures.still = false)");
    }

    // Time goes in eighths of a second, so pass(2) is 16 frames. The count is cut to a whole
    // number: pass(0.3) would run 2 frames, which is 0.25 s.
    void pass(double seconds) { frames(int(seconds * 8), 0.125); }

    // The list is a snapshot of the enabled components at the moment of the call, so it has to be
    // asked for again after each frame that may change them.
    template <typename T>
    static std::vector<T*> at_work() {
        std::vector<T*> all = Scene::components<T>(false);
        std::erase_if(all, [](T* one) { return !one->enabled(); });
        return all;
    }
    // The tests compare the whole list with one name, so a second camera left running with its
    // HDRHelper fails them just as a missing one does.
    static Lines cameras_with_a_stack() {
        Lines names;
        for (Camera* camera : at_work<Camera>()) {
            if (camera->object().component<HDRHelper>()) names.push_back(camera->name());
        }
        return names;
    }

    // Returns when the story's window has been displayed, and the times in the tests count from
    // there. The loop gives the hero up to 40 frames, 5 s, to get to the ring; if that isn't
    // enough it doesn't fail by itself but leaves that to the waits after it.
    void step_into_the_ring() {
        // Cleared before the tap, since a value left by an earlier window would end the last wait
        // at once.
        lua("displayed = nil");
        tap(place_in_world({1.2, 0, 4}));
        for (int left = 40; left > 0 && lua("story.playing") != "true"; --left) frame(0.125);
        wait_until("require('ui/windows').current() ~= nil");
        frames_until([this] { return lua("displayed") != "nil"; });
    }
};

// The checks fall at 2, 4, 10 and 16 s after the window: Wide, Shoulder, Flying and the main
// camera again. The second telling is broken off at 7 s, between the checks for Shoulder and
// Flying.
TEST_F(IslandEffects, TheRingTellsItsStoryAndSkipEndsIt) {
    const auto shards = [] { return Scene::components<engine::FracturedChunk>(false).size(); };
    step_into_the_ring();
    pass(2);
    EXPECT_THAT(cameras_with_a_stack(), ElementsAre("Wide"));
    EXPECT_THAT(texts(), Contains(HasSubstr("thousand years")));
    EXPECT_THAT(texts(), Not(Contains("Strike")));
    pass(2);
    EXPECT_THAT(cameras_with_a_stack(), ElementsAre("Shoulder"));
    pass(6);
    EXPECT_THAT(cameras_with_a_stack(), ElementsAre("Flying"));
    EXPECT_GT(shards(), 20u);
    pass(6);
    EXPECT_THAT(cameras_with_a_stack(), ElementsAre("Main Camera"));
    EXPECT_EQ(shards(), 0u);

    step_into_the_ring();
    pass(7);
    tap("Skip");
    EXPECT_THAT(cameras_with_a_stack(), ElementsAre("Main Camera"));
    EXPECT_THAT(texts(), Contains("Strike"));
    // The camera and the button are back straight after the skip, while the shards are given two
    // more seconds to go.
    pass(2);
    EXPECT_EQ(shards(), 0u);
}

TEST_F(IslandEffects, ABeastInReachDissolvesAtTheThirdHit) {
    tap("Strike");  // into the air
    // The hero is put on the line from the middle of the island to the beast, at 92 % of the way:
    // with a beast 5 units out he stands 0.4 short of it.
    lua(R"(beast = herd.beasts[8]
           beast:stop()
           beast.patience = 100
           hero.figure:put(beast.place * 0.92, Vector3.forward))");
    for (const char* hits : {"1", "2", "3"}) {
        // Asked before each blow, so the beast must outlast the first two. It is gone from its
        // slot a second after the third, whether or not another has taken the place.
        EXPECT_EQ(lua("herd.beasts[8] == beast"), "true");
        lua("herd.chosen = beast");
        tap("Strike");
        EXPECT_EQ(lua("beast.hits"), hits);
    }
    pass(1);
    EXPECT_EQ(lua("herd.beasts[8] == beast"), "false");
}

// The count before the dash is the measure: at least three bodies more must show after 20 frames,
// and two seconds later exactly the old number, so no afterimage may stay enabled.
TEST_F(IslandEffects, ADashLeavesAfterimagesForAWhile) {
    const auto bodies = [] { return at_work<engine::SkinnedMeshRenderer>().size(); };
    const std::size_t before = bodies();
    finger(engine::TouchPhase::kBegan, place_of("Dash"));
    finger(engine::TouchPhase::kEnded, place_of("Dash"));
    frames(20);
    EXPECT_GT(bodies(), before + 2);
    pass(2);
    EXPECT_EQ(bodies(), before);
}

// Looks at 48 frames, 6 s in all, and counts each enabled bolt in each of them. At least one must
// be seen, but fewer than 48, which a single bolt that never went out would reach.
TEST_F(IslandEffects, LightningJumpsFromCrystalToCrystal) {
    int flashes = 0;
    for (int i = 0; i < 48; ++i) {
        frame(0.125);
        for (engine::LineRenderer* bolt : at_work<engine::LineRenderer>()) {
            ++flashes;
            for (const Vector3 end : {bolt->positions().front(), bolt->positions().back()}) {
                // Both ends have to lie on a circle of radius 4 around the middle, whatever their
                // height.
                EXPECT_NEAR(std::hypot(end.x, end.z), 4, 0.01);
            }
            // On that circle a chord of 4 spans 60 degrees (2 * 4 * sin 30°), so a longer bolt
            // joins points that are further apart than this.
            EXPECT_GT(glm::distance(bolt->positions().front(), bolt->positions().back()), 4);
        }
    }
    EXPECT_GT(flashes, 0);
    EXPECT_LT(flashes, 48);
}

}  // namespace
}  // namespace client
