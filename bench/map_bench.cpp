/*
 * Measures a map switch and static combining. The first group packs a made-up town into a
 * temporary folder, then times the scene manager's switch against opening the same bundles,
 * loading the scene and copying the groups by hand. The naming helpers serve both the writing of
 * the bundles and the opening by hand, so a change to a name or to the spread of meshes over
 * groups has to hold for both. The second group draws the same grid of props combined and apart,
 * told apart by layer.
 */
#include <GLES3/gl3.h>

#include <filesystem>
#include <random>

#include "app/desktop/phone/desktop_activity.h"
#include "app/whole_client.h"
#include "bench/ratio.h"
#include "core/files/files.h"
#include "core/host.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/content/bundle.h"
#include "engine/content/unused_assets.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/gles/gles_device.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/meshes/static_combining.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"
#include "resources/loading/batch_manager.h"
#include "resources/store/res_service.h"
#include "scene/load/scene_load_manager.h"
#include "scene/load/terrain_helper.h"
#include "tools/game_writer/manifests.h"

namespace {

using namespace client;
using namespace engine;

// 50 groups and 150 meshes make the 200 bundles of the bench's name; the bundle of the scene
// itself comes on top.
constexpr int kGroups = 50, kMeshes = 150;  // a bundle each: three meshes for a group

// About 50 KiB once it is packed.
std::string rock(std::mt19937& random) {
    constexpr int kVertices = 7000;
    std::string positions, corners;
    for (int i = 0; i < kVertices * 3; ++i) positions += std::to_string(random() % 10000) + ",";
    // Dividing and multiplying by 3 rounds down to whole triangles: 7000 gives 6999 corners, 0 to
    // 6998, so the last vertex is in none.
    for (int i = 0; i < kVertices / 3 * 3; ++i) corners += std::to_string(i) + ",";
    // Each number was followed by a comma, and JSON allows none before the closing bracket.
    positions.pop_back();
    corners.pop_back();
    return R"({"positions": [)" + positions + R"(], "triangles": [[)" + corners + "]]}";
}

// The result is the bundle's key in `town()` and, put behind the folder's path, the name of its
// file.
std::string in_town(const std::string& name) {
    return Util::GetAssetPath("map/town/" + name + ".kessab");
}
std::string rock_name(int number) { return "rock" + std::to_string(number); }
// Groups count from 1 in their names: number 0 is "town_prefab_1".
std::string group_name(int number) { return "town_prefab_" + std::to_string(number + 1); }

std::map<std::string, tools::BundleFiles> town() {
    std::map<std::string, tools::BundleFiles> bundles;
    // A fixed seed gives the same rocks in each process, so runs can be compared.
    std::mt19937 random(1);
    std::string groups;
    for (int group = 0; group < kGroups; ++group) {
        std::string children;
        // Steps through the meshes by the number of groups: group 0 takes rocks 0, 50 and 100,
        // group 49 takes 49, 99 and 149. So each rock belongs to exactly one group.
        for (int mesh = group; mesh < kMeshes; mesh += kGroups) {
            bundles[in_town(rock_name(mesh))] = {{"rock.mesh.json", rock(random)}};
            children += R"({"components": [{"class": "MeshRenderer"}, {"class": "MeshFilter",
                "mesh": {"asset": "rock", "bundle": ")" +
                        rock_name(mesh) + R"(.kessab"}}]},)";
        }
        children.pop_back();
        bundles[in_town(group_name(group))] = {
            {"group.object.json", R"({"children": [)" + children + "]}"}};
        groups += R"({"prefabName": ")" + group_name(group) + R"("},)";
    }
    groups.pop_back();
    bundles[in_town("town")] = {{"town.scene.json", R"({"objects": [{"name": "SceneRoot",
        "components": [{"class": "DependsObject", "DependObjects": [)" +
                                                        groups + "]}]}]}"}};
    tools::add_manifests(bundles);
    return bundles;
}

const bench::Group switching([] {
    const auto folder = std::filesystem::temp_directory_path() / "map_bench";
    std::filesystem::create_directories(folder / "assetbundle/android/map/town");
    HostActivity::install(std::make_unique<DesktopActivity>());
    // The lambda holds a reference to the local `folder`, so it must not be called once this group
    // has returned.
    host().persistent_data_path = [&] { return folder.string(); };
    Util::Initpath();
    VLog::m_out_to_file = false;
    ResService::Instance().Reset();
    add_all_classes();
    SceneObject* const driver = SceneObject::create("driver");
    // The proxy points at this object's transform, so the object has to outlive the scene
    // switches.
    driver->keep_across_scenes();
    zClientProxy::instance = &driver->transform();
    for (const auto& [path, files] : town()) {
        NewFile file(folder.string() + path);
        file.write(tools::pack_bundle(files));
        file.put_in_place();
        ResService::Instance().UpdateRes(path, 1, "");
    }

    SceneLoadManager& scenes = SceneLoadManager::Instance();
    TerrainHelper& terrain = TerrainHelper::GetInstance();
    terrain.openSceneStaticBatching = false;
    scenes.LoadSceneShader();
    // False while there is no root yet, so it can be asked from the first frame on. The scene's
    // own file gives the root no children; it is full once all 50 groups hang under it.
    const auto is_filled = [] {
        const SceneObject* const root = Scene::find("SceneRoot");
        return root && root->transform().children().size() == kGroups;
    };
    bench::ratio(
        "a switch to a map of 200 bundles, to loading and copying by hand", 1.5,
        [&] {
            scenes.PreLoadScene("town");
            scenes.LoadScene({});
            // Nothing else drives frames here, so the loop runs them by hand until the switch is
            // complete. The manager is asked about the previous scene only when the root is full,
            // as `||` stops at the first true side.
            while (!is_filled() || !scenes.StopLoadingPrevScene()) {
                Frame::run();
                BatchManager::Instance().OnLateUpdate();
            }
        },
        [&] {
            std::vector<Bundle*> open;
            const auto take = [&](const std::string& name) {
                // emplace_back gives a reference into the vector, but the lambda returns a copy of
                // the pointer, which stays good when the vector grows.
                return open.emplace_back(Bundle::open(folder.string() + in_town(name)));
            };
            take("town");
            load_scene("town");
            Transform& root = Scene::find("SceneRoot")->transform();
            for (int group = 0; group < kGroups; ++group) {
                // The group's mesh references name these three bundles, so they are opened before
                // the group is taken from its own.
                for (int mesh = group; mesh < kMeshes; mesh += kGroups) take(rock_name(mesh));
                copy(take(group_name(group))->main_asset<SceneObject>(), &root);
            }
            for (Bundle* bundle : open) bundle->unload(false);
        },
        [] {
            // Runs after each call of either side and outside the measured time, so that every
            // call starts with the scene cleared and unused assets unloaded.
            Scene::clear();
            Objects::end_frame();
            unload_unused_assets();
            Objects::end_frame();
        });
    end_objects_and_services();
    std::filesystem::remove_all(folder);
});

constexpr std::string_view kShader = R"(
shader Bench
property _Color color 1 1 1 1
pass
vertex
    void main() { gl_Position = to_clip(position); }
end
fragment
    uniform vec4 _Color;
    void main() { color_out = _Color; }
end
)";

const bench::Group combining([] {
    add_all_classes();
    Graphics::set_device(std::make_unique<gles::GlesDevice>(gles::open_offscreen()));
    MeshData shape;
    shape.positions = {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}, {1, 0, 0}};
    // Two triangles that share the diagonal from corner 0 to corner 2 make the square.
    shape.triangles = {{0, 1, 2, 0, 2, 3}};
    Mesh* const mesh = MeshKind::make(shape);
    Shader* const shader = make<Shader>(ShaderDescription::parse(kShader));
    std::vector<Material*> materials;
    // Props take the materials in turn, prop 13 the one at index 3, so each of the ten is used by
    // 300 props of a set.
    for (int i = 0; i < 10; ++i) materials.push_back(make<Material>(shader));

    const auto props = [&] {
        SceneObject* const root = SceneObject::create();
        for (int i = 0; i < 3000; ++i) {
            SceneObject* const prop = SceneObject::create();
            prop->transform().set_parent(&root->transform());
            // A grid 60 wide and 50 high around the middle, all at depth 100: prop 0 is at (-30,
            // -25), prop 61 at (-29, -24).
            prop->transform().set_position({i % 60 - 30, i / 60 - 25, 100});
            prop->add_component<MeshFilter>()->set_mesh(mesh);
            prop->add_component<MeshRenderer>()->set_shared_material(
                materials[std::size_t(i % 10)]);
        }
        return root;
    };
    SceneObject *const combined = props(), *const apart = props();
    combine_static(*combined);
    // Both sets stand in the same places, so the layer is what separates them: `draw(1)` shows
    // these and `draw(0)` the combined ones.
    for (Transform* prop : apart->transform().children()) prop->object().set_layer(1);
    Camera* const camera = SceneObject::create()->add_component<Camera>();
    camera->set_target(make<RenderTexture>(RenderTextureFormat{64, 64, 24}));
    const auto draw = [&](int layer) {
        camera->set_layers(1u << layer);
        camera->render();
        // GL may return before the drawing is done. Waiting for it here puts the whole cost inside
        // the measured time.
        glFinish();
    };
    bench::ratio(
        "3000 props combined, to the same apart", 0.5, [&] { draw(0); }, [&] { draw(1); });
    // With no working shader both sides would draw nothing useful and their ratio would mean
    // nothing. The exception isn't caught in this program, so the process ends badly and the group
    // is reported as failed.
    if (!shader->supported()) throw std::runtime_error("the shader wasn't built");
    Graphics::set_device(nullptr);
});

}  // namespace
