/*
 * Draws the walk map as flat coloured meshes, one for each kind of area that has cells. The static
 * functions find or create the helper and mostly set its `showMapInfo` flag; `update` notices the
 * change in the next frame it runs and builds or hides the meshes. `awake` has to come first,
 * since it makes the materials that painting and building use. The static references to the root
 * and to the helper's own object decide which helper is in charge.
 */
#include "scene/load/show_map_info_helper.h"

#include "core/settings/common_const.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "resources/shaders/shader_manager.h"
#include "scene/load/scene_config.h"
#include "scene/load/scene_load_manager.h"
#include "scene/load/walk_map.h"

namespace client {
namespace {

struct Area {
    const char* name;
    std::uint8_t bit;
};
// The order is tied to `colors` and `materials_`, which are read with the same index: entry 1,
// "road", is drawn with the second colour, green. A new area needs an entry in all three.
constexpr Area kAreas[]{
    {"block", SceneConfig::ZONE_TYPE_BLOCK},   {"road", SceneConfig::ZONE_TYPE_WAY},
    {"shadow", SceneConfig::ZONE_TYPE_SHADOW}, {"fly", SceneConfig::ZONE_TYPE_FLY},
    {"water", SceneConfig::ZONE_TYPE_SWIM},    {"safe", SceneConfig::ZONE_TYPE_SAFE}};

engine::SceneObject* make_root() {
    engine::SceneObject* const root = engine::SceneObject::create("mapInfoRoot");
    root->keep_across_scenes();
    root->transform().set_position({0, float(CommonConst::TerrainHeight) + 10, 0});
    return root;
}

// A strip for each run of such cells in a row.
engine::MeshData cells_with(const WalkCells& map, std::uint8_t bit, engine::Vector3 cell) {
    engine::MeshData data;
    // One list of triangles for all strips, so the whole area becomes a single mesh with one
    // material.
    std::vector<std::int32_t>& corners = data.triangles.emplace_back();
    for (int j = 0; j < map.height; ++j) {
        for (int i = 0; i < map.width; ++i) {
            // A run in cells 2 to 4 of row 7 gives `from` = 2 and leaves `i` at 5, so its corners
            // are (2,7), (2,8), (5,8) and (5,7). The loop's own step then skips cell 5, which is
            // already known to lack the bit.
            const int from = i;
            while (map.at(i, j) & bit) ++i;
            if (i == from) continue;
            // Corners are counted from the positions already there: the second strip starts at 4
            // and adds 4, 5, 6, 4, 6, 7.
            const auto first = std::int32_t(data.positions.size());
            for (const int corner : {0, 1, 2, 0, 2, 3}) corners.push_back(first + corner);
            for (const auto& [x, z] : {std::pair{from, j}, {from, j + 1}, {i, j + 1}, {i, j}}) {
                data.positions.push_back(engine::Vector3(x, 0, z) * cell);
            }
        }
    }
    return data;
}

}  // namespace

const engine::Reset ShowMapInfoHelper::reset_{mapInfoRoot, componentParentObject, meshWidth,
                                              meshHeight};

void ShowMapInfoHelper::CreateInstance() {
    if (!mapInfoRoot) mapInfoRoot = make_root();
    if (!GetInstance()) mapInfoRoot->add_component<ShowMapInfoHelper>();
}

// A helper placed by content has noted its object in `awake`. If that isn't the root, the root's
// own helper is destroyed at once and the placed one is returned. May be null when neither exists.
ShowMapInfoHelper* ShowMapInfoHelper::GetInstance() {
    auto* const of_root = mapInfoRoot ? mapInfoRoot->component<ShowMapInfoHelper>() : nullptr;
    if (!componentParentObject || componentParentObject == mapInfoRoot) return of_root;
    destroy_now(of_root);
    return componentParentObject->component<ShowMapInfoHelper>();
}

void ShowMapInfoHelper::ShowInfo() {
    CreateInstance();
    if (auto* const helper = GetInstance()) helper->showMapInfo = true;
}

void ShowMapInfoHelper::HideInfo() {
    if (auto* const helper = GetInstance()) helper->showMapInfo = false;
}

// Leaves `showMapInfo` as it is, so a map that was showing comes back only after it has been
// hidden and shown again.
void ShowMapInfoHelper::DestroyObject() {
    if (auto* const helper = GetInstance()) helper->destroy_meshes();
}

// Used at the next build; meshes already made keep their size.
void ShowMapInfoHelper::SetMeshSize(float width, float height) {
    meshWidth = width;
    meshHeight = height;
}

void ShowMapInfoHelper::awake() {
    componentParentObject = &object();
    // A helper placed by content can wake before anyone has called `CreateInstance`, so the root
    // may still have to be made.
    if (!mapInfoRoot) mapInfoRoot = make_root();
    auto* const shader = ShaderManager::Instance().FindShader("V/Character/Unlit/Transparent");
    for (auto& material : materials_) material = engine::make<engine::Material>(shader);
    paint();
}

void ShowMapInfoHelper::update() {
    // Repeated each frame while shown, so changes to `colors` or `alpha` are seen without a
    // rebuild.
    if (showMapInfo) paint();
    // The exchange returns the previous state and stores the present one. On the first frame after
    // `ShowInfo` it gives false against true and the meshes are built; on the next both are true
    // and nothing more is done.
    if (showMapInfo == std::exchange(curShowState, showMapInfo)) return;
    if (showMapInfo) {
        CreateAllMeshForMap();
    } else if (mapInfoSceneRoot) {
        mapInfoSceneRoot->set_active(false);
    }
}

void ShowMapInfoHelper::end() {
    destroy_meshes();
    for (const auto& material : materials_) destroy_now(material.get());
}

void ShowMapInfoHelper::paint() const {
    for (std::size_t i = 0; i < colors.size(); ++i) {
        const auto [r, g, b, a] = colors[i];
        // The one `alpha` stands in for the alpha of each colour, which is ignored.
        if (materials_[i]) materials_[i]->set("_Color", engine::Color{r, g, b, alpha});
    }
}

void ShowMapInfoHelper::CreateAllMeshForMap() {
    // The old meshes go first, so that showing again never leaves two sets.
    destroy_meshes();
    if (!mapInfoRoot) mapInfoRoot = make_root();
    mapInfoSceneRoot =
        engine::SceneObject::create(SceneLoadManager::Instance().GetCurrentSceneId());
    mapInfoSceneRoot->transform().set_parent(&mapInfoRoot->transform(), false);
    // Without a map the loop doesn't run, and an empty scene root remains.
    const MapConfig* const map = TerrainLoader::map();
    for (std::size_t i = 0; map && i < std::size(kAreas); ++i) {
        engine::MeshData data = cells_with(*map, kAreas[i].bit, {meshWidth, 0, meshHeight});
        if (data.positions.empty()) continue;
        engine::SceneObject* const area = engine::SceneObject::create(kAreas[i].name);
        area->transform().set_parent(&mapInfoSceneRoot->transform(), false);
        area->add_component<engine::MeshFilter>()->set_mesh(engine::MeshKind::make(data));
        area->add_component<engine::MeshRenderer>()->set_shared_material(materials_[i].get());
    }
}

void ShowMapInfoHelper::destroy_meshes() {
    if (!mapInfoSceneRoot) return;
    // The meshes are reached through their filters, so they must go before the object does. The
    // argument takes in inactive objects, as the scene root is inactive while hidden.
    for (const auto* filter : mapInfoSceneRoot->components_in_children<engine::MeshFilter>(true)) {
        destroy_now(filter->mesh());
    }
    destroy_now(mapInfoSceneRoot.get());
}

void ShowMapInfoHelper::describe(engine::Describe<ShowMapInfoHelper>& c) {
    c.base<Component>()
        .stored<&ShowMapInfoHelper::showMapInfo>("showMapInfo")
        .stored<&ShowMapInfoHelper::alpha>("alpha");
}

}  // namespace client
