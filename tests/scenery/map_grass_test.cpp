// Grass as a script gets it: out of the map that the switch has loaded.

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/graphics.h"
#include "scene/grass/grass_gpu_manager.h"
#include "tests/maps/maps_fixture.h"

namespace client {
namespace {

// Grass comes from bundles named after their map, and `ask()` requests it as a game script would.
// It sets `bRenderAll`, so distance from a role, which is nil here, plays no part in the counts.
class MapGrass : public Maps {
public:
    MapGrass() {
        sow("town", 2);
        lua(R"(function ask(map)
            grass = Engine.SceneObject.New("grass"):AddComponent(GrassGPUManager)
            grass.bRenderAll = true
            grass:InitGrass(map, Engine.Camera.main, nil)
        end)");
    }

    // The record lists three matrices whatever the count, so `blades` can be at most 3. The files
    // are returned by reference for a test to damage them, after which it has to call `install()`
    // again.
    tools::BundleFiles& sow(const std::string& map, int blades) {
        const std::string blade = "[[1, 0, 0, 0], [0, 1, 0, 0], [0, 0, 1, 0], [0, 0, 0, 1]]";
        tools::BundleFiles& files = bundle(map + "/" + map + "_grassres") = {
            {"grass.object.json",
             R"({"components": [{"class": "GrassGPUManager", "mGrassData": {"asset": "data"}}],
                 "children": [{"components": [)" +
                 showing(map, "tile") + "]}]}"},
            {"data.record.json", format(R"({{"class": "GrassData",
                         "mGrassGroupList": [{{"count": {0}, "matrixArray": [{1}, {1}, {1}]}}]}})",
                                        blades, blade)}};
        install();
        return files;
    }

    void wait_for_grass() { wait_until("grass.mGrassData ~= nil"); }
    // Those that hang on the main camera, and are really drawn.
    std::size_t blades() {
        frame(0);
        // Runs the camera's buffers once more through a recorder, after a frame has let the
        // manager fill them.
        engine::Recorder& recorder = engine::Recorder::install();
        for (const auto& buffer :
             engine::Camera::main()->commands(engine::CameraEvent::kAfterOpaque)) {
            engine::Graphics::run(*buffer);
        }
        std::size_t count = 0;
        for (const auto& draw : recorder.draws()) count += draw.places.size();
        return count;
    }
};

TEST_F(MapGrass, GrowsOnceInEachMapAndEndsWithIt) {
    sow("cave", 3);
    lua("on['town changed'] = function() ask('town') end");
    go("town");
    wait_for_grass();
    EXPECT_EQ(blades(), 2u);

    // A second manager asks for the same map. The sum stays at 2, not 4, so the map's grass is not
    // drawn twice.
    lua("ask('town')");
    frames(10, 0);
    EXPECT_EQ(blades(), 2u);

    // Counted before anything is asked for in the cave, so blades of the town would show here.
    go("cave");
    EXPECT_EQ(blades(), 0u);
    lua("heard = {} preload('town')");
    wait_for("town ready");
    lua("ask('cave')");  // by its own manifest, not the preloaded one
    wait_for_grass();
    EXPECT_EQ(blades(), 3u);
    EXPECT_THAT(errors(), testing::IsEmpty());
}

TEST_F(MapGrass, WrongContentCostsOnlyTheGrassAndIsGoodOnTheNextVisit) {
    // Entry 1 is the data record. A number in place of the list of matrices makes the record
    // unreadable, while the bundle itself can still be opened.
    sow("town", 2)[1].second = R"({"class": "GrassData", "mGrassGroupList": [{"matrixArray": 5}]})";
    install();
    go("town");
    lua("ask('town')");
    wait_for_line("load grassdata is null");
    EXPECT_THAT(errors(),
                testing::Contains(testing::StartsWith("bundle \"town_grassres")).Times(1));
    EXPECT_EQ(lua("grass.transform.childCount"), "0");

    go("cave");
    sow("town", 2);
    // This time the bundle file is damaged, not the record inside it, and the script gets a
    // different message.
    download(path_of("town/town_grassres.kessab"), "damaged");
    frames(3, 100);  // until the bundle is closed
    go("town");
    lua("ask('town')");
    wait_for_line("Load Scene grass Error");

    go("cave");
    // Puts the good files back. A failure remembered from the earlier visits would keep the grass
    // from coming now.
    install();
    go("town");
    lua("ask('town')");
    wait_for_grass();
    EXPECT_EQ(blades(), 2u);
}

TEST_F(MapGrass, IsDroppedWhenItComesAfterItsMap) {
    lua("preload('town')");
    wait_for("town ready");
    // Without this the manager would end with its map, and nothing would be left to receive the
    // late grass.
    lua("ask('town') grass.object:KeepAcrossScenes()");
    go("cave");
    EXPECT_EQ(lua("grass.mGrassData"), "nil");
}

}  // namespace
}  // namespace client
