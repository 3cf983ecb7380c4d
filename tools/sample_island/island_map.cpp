/*
 * Generates the files of an island map and its shrines, keyed by path. Meshes and pictures come
 * from other makers, while the scenery is put together here as JSON: things are sorted into five
 * groups by where they stand, a lighthouse makes the sixth, and the meadow becomes one record full
 * of matrices. `island_files` gathers it all. The dice used here start from fixed seeds.
 */
#include "tools/sample_island/island_map.h"

#include <array>
#include <cmath>
#include <nlohmann/json.hpp>

#include "tools/sample_island/land.h"
#include "tools/sample_island/models.h"

namespace tools {
namespace {

using land::Thing;
using nlohmann::json;

// Rounds to millimetres as a double, so that the JSON says 0.1 and not the long tail of the
// nearest float.
double rounded(float value) { return std::round(double(value) * 1000) / 1000; }

json asset(const std::string& name, const std::string& bundle) {
    return {{"asset", name}, {"bundle", "island_" + bundle + ".kessab"}};
}

json array_of(const auto&... numbers) { return json::array({numbers...}); }
// A braced list can only mean this overload, since the template can't deduce a type from braces.
json array_of(Vector3 v) { return array_of(rounded(v.x), rounded(v.y), rounded(v.z)); }
json upright(float turn) {
    // A quaternion as x, y, z, w for a turn in radians about the vertical: a quarter turn gives 0,
    // 0.707, 0, 0.707.
    return array_of(0, rounded(std::sin(turn / 2)), 0, rounded(std::cos(turn / 2)));
}

json mesh_object(const std::string& name, const char* layer, const json& mesh,
                 const json& materials) {
    return {{"name", name},
            {"layer", layer},
            {"components", json::array({{{"class", "MeshFilter"}, {"mesh", mesh}},
                                        {{"class", "MeshRenderer"}, {"materials", materials}}})}};
}

json shown(const Thing& thing) {
    // Indexed by `kind`, so the order has to match the values of that enum.
    constexpr const char* kNames[]{"oak", "pine", "bush", "rock"};
    const std::string name = kNames[thing.kind], mesh = name + std::to_string(thing.variant);
    json object =
        thing.kind == Thing::kRock
            ? mesh_object(name, "SeneItem", asset(mesh, "things"),
                          json::array({asset("ground", "land")}))
            : mesh_object(name, "Plants", asset(mesh, "plants"),
                          json::array({asset("bark", "plants"),
                                       asset(thing.kind == Thing::kPine ? "needles" : "leaves",
                                             "plants")}));
    object["position"] = array_of(land::on_ground(thing.at));
    object["rotation"] = upright(glm::radians(thing.turn));
    object["scale"] = array_of(Vector3(thing.size));
    return object;
}

// The scene's `DependsObject` says where each group stands.
int group_of(const Thing& thing) {
    // The shore comes first, whatever the distance. Further inland, a thing at (10, -5) is 11.2 m
    // from the middle and has a negative second coordinate, so it gets 1 + 1 = 2.
    if (land::inland(thing.at) < 3) return 5;
    return (glm::length(thing.at) < 17 ? 1 : 3) + (thing.at.y < 0);
}

json lighthouse() {
    const Vector3 place(-26, land::kSea + 0.9f, -21);
    json parts = json::array();
    Dice dice(4);
    for (int i = 0; i < 6; ++i) {
        // The first rock is the large one in the middle. The other five stand at 60 to 300
        // degrees, which leaves the side towards the island open.
        const float turn = 1.047f * float(i), out = i ? 1.5f : 0.0f,
                    size = i ? dice.between(1.0f, 1.7f) : 2.4f;
        json rock = shown({Thing::kRock, i % 3, {0, 0}, dice.between(0.0f, 360.0f), size});
        // Replaces the place on the ground that `shown` gave. The -0.9 goes back down to the sea's
        // level, and a quarter of the rock's size sinks below that: 0.6 for the size of 2.4.
        rock["position"] =
            array_of({std::sin(turn) * out, -0.9f - 0.25f * size, std::cos(turn) * out});
        parts.push_back(rock);
    }
    for (const auto& [mesh, material] :
         {std::pair("lighthouse", "paint"), {"lantern", "lantern"}}) {
        parts.push_back(mesh_object(mesh, "Building", asset(mesh, "things"),
                                    json::array({asset(material, "things")})));
    }
    return {{"name", "Lighthouse"},
            {"position", array_of(place)},
            {"rotation", upright(std::atan2(-place.x, -place.z))},  // it looks at the island
            {"children", parts}};
}

// By squares of the meadow; tall under the trees, and with a flower here and there.
json meadow() {
    constexpr int kSide = 4, kTufts = 150;
    Dice dice(9);
    json groups = json::array();
    for (int kind = 0; kind < 2; ++kind) {
        for (int x = -28; x < 28; x += kSide) {
            for (int z = -28; z < 28; z += kSide) {
                json blades = json::array();
                // Starts outside the expected heights, so that the first root replaces both; this
                // holds for ground between -9 and 9.
                float low = 9, high = -9;
                for (int i = 0; i < (kind ? 26 : kTufts); ++i) {
                    const Vector2 at{float(x) + dice.share() * kSide,
                                     float(z) + dice.share() * kSide};
                    // All four draws happen before the test, so a rejected place uses up as many
                    // as an accepted one, and a change to the rules for growing leaves the other
                    // places as they were.
                    const float turn = dice.between(0.0f, 6.283f), size = dice.between(0.7f, 1.3f);
                    const bool grows = glm::length(at) > land::kPaved + 0.15f &&
                                       glm::distance(at, land::kShelter) > 2.5f &&
                                       land::inland(at) > 5 && land::path(at) < 0.2f &&
                                       (!kind || noise(at * 0.25f + 9.0f) > 0.62f);
                    if (!grows) continue;
                    const float tall = size * (0.7f + 0.75f * noise(at * 0.3f));
                    const Vector3 root = land::on_ground(at);
                    const float c = std::cos(turn) * size, s = std::sin(turn) * size;
                    // A matrix by columns: the turned and scaled x axis, the height, the z axis,
                    // and the root's place on the map. The second coordinate of `at` is z there.
                    blades.push_back(
                        array_of(array_of(rounded(c), 0, rounded(s), 0),
                                 array_of(0, rounded(kind ? size : tall), 0, 0),
                                 array_of(rounded(-s), 0, rounded(c), 0),
                                 array_of(rounded(at.x), rounded(root.y), rounded(at.y), 1)));
                    low = std::min(low, root.y);
                    high = std::max(high, root.y);
                }
                // Also keeps out empty squares, whose `low` and `high` still have their starting
                // values.
                if (blades.size() < 4) continue;
                groups.push_back({{"assetIndex", kind},
                                  {"position", array_of(x + kSide / 2, rounded((low + high) / 2),
                                                        z + kSide / 2)},
                                  {"boundRadius", rounded(kSide * 0.72f + (high - low) / 2)},
                                  {"count", blades.size()},
                                  {"matrixArray", blades}});
            }
        }
    }
    return {{"class", "GrassData"}, {"mGrassGroupList", groups}};
}

}  // namespace

FolderFiles island_files() {
    const std::string island = "map/island/island_";
    FolderFiles files{{"map/Data/islandData/island.walk.png", land::walk_map()},
                      {island + "land/ground.mesh.glb", land::ground_mesh()},
                      {island + "land/sea.mesh.glb", land::sea_mesh()},
                      {island + "land/grain.png", ground_picture()},
                      {island + "grassres/meadow.record.json", meadow().dump()}};
    const auto add = [&files](const std::string& folder, const FolderFiles& made) {
        // A later file replaces an earlier one at the same path, so the two makers that fill
        // "things/" must not share a name.
        for (const auto& [name, content] : made) files[folder + name] = content;
    };
    add(island + "plants/", plants());
    add(island + "things/", stones());
    add(island + "things/", shelter());
    add("world/shrine/", shrine());

    // Each starts as null and becomes an array with its first `push_back`.
    std::array<json, 6> groups;
    for (const Thing& thing : land::things())
        groups[std::size_t(group_of(thing) - 1)].push_back(shown(thing));
    groups[5].push_back(lighthouse());
    for (std::size_t i = 0; i < groups.size(); ++i) {
        const json group{{"name", "group"}, {"children", groups[i]}};
        // Groups count from 1 in the paths, as in `group_of`, but from 0 in the array.
        files[island + "prefab_" + std::to_string(i + 1) + "/group.object.json"] = group.dump(1);
    }
    return files;
}

}  // namespace tools
