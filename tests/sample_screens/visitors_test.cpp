// The island's other visitors, as the game server tells of them.
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene.h"
#include "tests/sample_screens/screens.h"
#include "tools/sample_studio/sample_server.h"

namespace client {
namespace {

using testing::Contains;
using testing::Not;

// Joins two sides: the client plays Ada, while the test moves a guest directly on a server of its
// own and collects what that guest is told.
class Visitors : public Screens {
protected:
    using News = tools::SampleServer::News;

    // The server is a member and so exists before this body runs, which is why its port can be
    // written into the Lua table before Ada joins.
    Visitors() {
        lua("studio = require 'game/studio' figures.still = false "
            "MobileTable.game_host = '127.0.0.1' MobileTable.game_port = " +
            std::to_string(server.port()) + " studio.join('Ada')");
        wait_until("studio.joined");
    }

    void hear(const News& news) {
        const std::lock_guard guard(lock);
        heard += news.kind == News::kWent   ? news.name + " in the " + news.place.map + ". "
                 : news.kind == News::kSaid ? news.name + ": " + news.words + ". "
                                            : "Gone. ";
    }
    // Frames pass until the guest has heard that.
    void wait_for(const std::string& news) {
        // Nothing is taken out of heard, so a sentence that came earlier counts as well. The lock
        // is let go between frames, so that news can get in.
        frames_until([&] {
            const std::lock_guard guard(lock);
            return heard.find(news) != std::string::npos;
        });
    }

    std::mutex lock;
    std::string heard;  // by the guest
    // Declared last and therefore destroyed first, while lock and heard still exist for a late
    // call of hear.
    tools::SampleServer server;
};

TEST_F(Visitors, WalkAndSpeakAndAreBackAfterTheServerWasLost) {
    const auto mira = server.enter("Mira", [this](const News& news) { hear(news); });
    server.go(mira, {"island", 1.5, -2});
    wait_for("Ada in the island. ");
    frames_until([] { return testing::Value(texts(), Contains("Mira")); });

    server.go(mira, {"island", 3, -2});
    server.say(mira, "[b]Hello[/b], Ada!");
    frames_until([] { return testing::Value(texts(), Contains("[b]Hello[/b], Ada!")); });
    // Eight seconds, after which the spoken words have to be gone.
    frames(64, 0.125);
    EXPECT_THAT(texts(), Not(Contains("[b]Hello[/b], Ada!")));

    lua("studio.send(3, 's128', 'Here I am')");
    wait_for("Ada: Here I am. ");

    server.hang_up();
    wait_for("Gone. ");
    frames_until([] { return !testing::Value(texts(), Contains("Mira")); });
    EXPECT_THAT(texts(), Contains("The island's server can't be reached. Trying again ..."));
    frames(32, 0.125);
    frames_until([] { return testing::Value(texts(), Contains("Mira")); });
    EXPECT_THAT(texts(), Not(Contains("The island's server can't be reached. Trying again ...")));

    server.leave(mira);
    frames_until([] { return !testing::Value(texts(), Contains("Mira")); });
}

TEST_F(Visitors, NeverWalkThroughAStory) {
    const auto bodies = [] {
        return std::ranges::count_if(engine::Scene::components<engine::SkinnedMeshRenderer>(false),
                                     [](const auto* body) { return body->enabled(); });
    };
    // Counted before Mira comes, as the measure for the rest: she adds to it, the story has to
    // bring the count back to it, and leaving the story has to raise it again.
    const auto alone = bodies();
    server.go(server.enter("Mira", [](const News&) {}), {"island", 1.5, -2});
    frames_until([&] { return bodies() > alone; });
    lua("story = require 'game/story' story.play(world.crystal(1))");
    wait_until("story.camera() ~= nil");
    frames(2);
    EXPECT_EQ(bodies(), alone);
    lua("require('ui/windows').back()");
    frames(2);
    EXPECT_GT(bodies(), alone);
}

}  // namespace
}  // namespace client
