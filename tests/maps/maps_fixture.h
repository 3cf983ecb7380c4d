// A running game with small maps in real bundles, between which its scripts switch:
//
//     add_map("town", {40.7f, 3.2f});         // a group of two crates at each distance
//     install();
//     lua("go('town')");
//     wait_for("town filled");                // after "town ready" and "town changed"
//
// The floor is 20 x 20 about the origin.
#pragma once

#include "engine/graphics/textures/image_file.h"
#include "engine/scene/scene.h"
#include "scene/load/scene_load_manager.h"
#include "tests/support/game_fixture.h"
#include "tools/game_writer/manifests.h"

namespace client {

// Collects the contents of bundles in `bundles`, by asset path. They become files only through
// packed(), so a change to them reaches the game with the next install().
class MapsBase : public GameTest {
public:
    MapsBase() {
        // go() asks for the change before the preload is done, so the change has to wait for it.
        // The callbacks made by tell() are what events() and wait_for() later see, in the form
        // "town ready".
        install_script(R"(
            SkinQualityConfig = { MainRole = 4 }
            function preload(map) terrain:PreLoadScene(map, tell(map .. " ready")) end
            function change(map)
                terrain.LoadSceneOtherCompleteCallback = tell(map .. " filled")
                terrain:ChangeScene(tell(map .. " changed"), function(p) progress = p end, nil,
                    Vector3(0, 50, 0))
            end
            function go(map) preload(map) change(map) end
            function blocked(x, z) return MapInstance.Instance:IsMask(Vector2(x, z), 1) end
            function ray(from, direction, length)
                return #Engine.Physics.RaycastAll(from, direction, length or 100, -1) > 0
            end
            function start() terrain = TerrainHelper.Instance end
        )");
        // The bundle calls itself "bake", and materials refer to it by that name, not by its
        // file's.
        bundle("shader_bake") = {{"bundle.json", R"({"name": "bake"})"},
                                 {"stone.shader", "shader \"Map/Stone\"\npass\n"}};
        bundle("common/wood") = {
            {"wood.material.json", R"({"shader": {"asset": "stone", "bundle": "bake"}})"}};
    }

    // ---- Content ----

    std::map<std::string, tools::BundleFiles> bundles;
    static std::string path_of(const std::string& file) {
        return Util::GetAssetPath("map/" + file);
    }
    // Makes the entry if there is none, so tests add and replace a bundle alike by assigning to
    // it. "town/town" stands for map/town/town.kessab.
    tools::BundleFiles& bundle(const std::string& name) {
        return bundles[path_of(name + ".kessab")];
    }

    // A level square about the origin with sides of twice `half`: square(10) is the 20 x 20 floor.
    // Doubled braces are single ones after format().
    static std::string square(float half) {
        return format(R"({{"positions": [-{0}, 0, -{0}, -{0}, 0, {0}, {0}, 0, {0}, {0}, 0, -{0}],
            "normals": [0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0], "triangles": [[0, 1, 2, 0, 2, 3]]}})",
                      half);
    }
    // The two components that show a mesh of the map's "parts".
    static std::string showing(const std::string& map, const std::string& mesh) {
        return R"({"class": "MeshFilter", "mesh": )" + part(map, mesh) + R"(},
            {"class": "MeshRenderer", "materials": [{"asset": "wood", "bundle": "wood.kessab"}]})";
    }
    static std::string part(const std::string& map, const std::string& mesh) {
        return R"({"asset": ")" + mesh + R"(", "bundle": ")" + map + R"(_parts.kessab"})";
    }
    // One grey pixel for each cell, row by row from z = 0 with x rising in a row. The grey is the
    // cell's value itself, so it must fit a byte, and there must be width * height cells.
    static std::string walk_map(int width, int height, const std::vector<int>& cells) {
        engine::Image image{width, height, {}};
        for (const int cell : cells) {
            const auto grey = static_cast<std::uint8_t>(cell);
            image.pixels.push_back({grey, grey, grey, 255});
        }
        return std::string(as_text(engine::encode_png(image)));
    }

    // `more` are further children of "SceneRoot", each behind a comma.
    void add_map(const std::string& map, const std::vector<float>& distances = {5},
                 const std::string& more = "") {
        std::string groups;
        // Names count from 1: distances[0] belongs to "town_prefab_1", whose object is "group1".
        for (std::size_t i = 0; i < distances.size(); ++i) {
            const std::string name = format("{0}_prefab_{1}", map, i + 1);
            const std::string crate = R"("components": [)" + showing(map, "crate") + "]";
            // The saved position of 9, 9, 9 must not show in the game, where a group is expected
            // at the origin. Two crates give the combining something to join.
            bundle(map + "/" + name) = {
                {"group.object.json", R"({"name": "group)" + std::to_string(i + 1) +
                                          R"(", "position": [9, 9, 9], "children": [{)" + crate +
                                          R"(}, {"position": [2, 0, 0], )" + crate + "}]}"}};
            groups += format(R"({0}{{"prefabName": "{1}", "bounds": [[0, 0, {2}, 1, 1, 1]]}})",
                             i ? "," : "", name, distances[i]);
        }
        bundle(map + "/" + map + "_parts") = {{"crate.mesh.json", square(0.5f)},
                                              {"tile.mesh.json", square(1)},
                                              {"floor.mesh.json", square(10)}};
        bundle(map + "/" +
               map) = {{map + ".scene.json", R"({"objects": [
            {"name": "SceneRoot", "children": [
                {"name": "groups", "components": [
                    {"class": "DependsObject", "DependObjects": [)" +
                                                 groups + R"(]}]},
                {"name": "Terrain", "children": [{"name": "common", "components": [)" +
                                                 showing(map, "floor") + R"(,
                    {"class": "MeshCollider", "sharedMesh": )" +
                                                 part(map, "floor") + "}]}]}" + more + "]}]}"}};
        // The town blocks cell (0, 0) and leaves (1, 0) free, other maps the other way round, so
        // blocked(0, 0) tells whose walk map is loaded.
        const int own = map == "town";
        bundle("Data/" + map + "Data") = {{"a.walk.png", walk_map(2, 1, {own, 1 - own})}};
    }

    // The manifests are worked out on a copy at each call, so they fit the bundles of the moment
    // and `bundles` itself stays without them.
    std::map<std::string, std::string> packed() const {
        auto all = bundles;
        tools::add_manifests(all);
        std::map<std::string, std::string> files;
        for (const auto& [path, inside] : all) files[path] = as_text(tools::pack_bundle(inside));
        return files;
    }
    // As files that have been downloaded.
    void install() const {
        for (const auto& [path, content] : packed()) download(path, content);
    }

    // ---- Playing ----

    void wait_for_line(const std::string& text) {
        // A line already in the log ends the wait at once, so call forget_log() first where an
        // older one may be there.
        wait([&] { return logged(text) > 0; });
    }
    // `heard` is emptied first, or the "filled" of an earlier switch to the same map would end the
    // wait.
    void go(const std::string& map) {
        lua("heard = {} go('" + map + "')");
        wait_for(map + " filled");
    }
    // The children of "groups" in their order there, with "group1(Clone)" cut to "group1". The
    // current scene must have an object "groups".
    static std::vector<std::string> groups() {
        std::vector<std::string> names;
        for (const auto* child : engine::Scene::find("groups")->transform().children()) {
            names.push_back(child->name().substr(0, child->name().find('(')));
        }
        return names;
    }
};

// A started game with two maps installed. The town's distances are out of order on purpose: by
// nearness its groups are 2 (3.2), 3 (15.9) and 1 (40.7).
class Maps : public MapsBase {
public:
    explicit Maps(bool with_shaders = true) {
        SceneLoadManager::LateLoadShader = true;  // the test's own aren't there yet
        start_game();
        add_map("town", {40.7f, 3.2f, 15.9f});
        add_map("cave");
        install();
        if (with_shaders) lua("terrain:LoadSceneShader()");
        // Lines from the start would otherwise count in the tests' logged() checks.
        forget_log();
    }
};

}  // namespace client
