/*
 * Keeps one walk map for the whole program and tells whether a cell of it carries given bits.
 * LoadSceneObstacleConfig numbers a request and queues a bundle; when the batch calls back,
 * take_from puts the loaded map into `present`, which TerrainLoader::IsMask reads.
 * MapInstance::IsMask takes float positions and passes whole cells on. WalkMapKind builds such a
 * map from a picture in two steps, read and then make.
 */
#include "scene/load/walk_map.h"

#include "core/util/util.h"
#include "engine/content/bundle.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/object/describe.h"
#include "resources/loading/batch_manager.h"
#include "resources/store/res_service.h"
#include "scene/load/scene_bundles.h"
#include "scene/load/switch_log.h"

namespace client {
namespace {

engine::Ref<MapConfig> present;
unsigned requests = 0;    // only the last one counts
std::string without_one;  // the present map, until a script has heard of it
const engine::Reset reset{present, without_one};

std::string path_of(const std::string& id) { return "map/Data/" + id + "Data.kessab"; }

void take_from(WWWLoaderBatch batch, const std::string& id) {
    if (!keep_if_valid(batch)) return;
    log_switch("Begin read scene obstacle config, scene = {0}", id);
    engine::Bundle* const bundle = batch.dependentLoaderQueue()[0]->assetBundle();
    if (auto* const map = bundle ? bundle->main_asset<MapConfig>() : nullptr) {
        // The old map goes only once a new one is in hand. If the bundle yields the very object
        // already present, destroying it would leave `present` with a dead map, hence the
        // comparison.
        if (map != present.get()) destroy_now(present.get());
        log_switch("load scene config width:{0} height:{1}", map->width, map->height);
        present = map;
    } else {
        log_switch("load scene config null");
    }
    log_switch("End read scene obstacle config");
}

}  // namespace

WalkCells WalkMapKind::read(std::span<const std::uint8_t> file) {
    const auto image = engine::decode_image(file);
    if (!image) throw engine::ContentError("no picture");
    WalkCells cells{image->width, image->height, {}};
    cells.data.reserve(image->pixels.size());
    for (const engine::Color32 pixel : image->pixels) {
        // Only red is kept, so a pixel whose channels differ would lose something; the whole file
        // is refused instead. Alpha isn't looked at.
        if (pixel.r != pixel.g || pixel.r != pixel.b) throw engine::ContentError("it isn't grey");
        cells.data.push_back(pixel.r);
    }
    return cells;
}

MapConfig* WalkMapKind::make(WalkCells& cells) {
    MapConfig* const map = engine::make<MapConfig>();
    static_cast<WalkCells&>(*map) = std::move(cells);
    return map;
}

void MapConfig::describe(engine::Describe<MapConfig>& c) { c.base<Asset>(); }

const MapConfig* TerrainLoader::map() { return present.get(); }

bool TerrainLoader::IsMask(int i, int j, std::uint8_t mask) const {
    // The exchange empties `without_one`, so the warning comes once per failed lookup and not once
    // per cell asked for.
    if (!present && !without_one.empty()) {
        VLog::LogWarning("IsMask is always false here: there is no {0}",
                         path_of(std::exchange(without_one, {})));
    }
    return present && (present->at(i, j) & mask);
}

void TerrainLoader::forget() {
    present = nullptr;
    without_one.clear();
    // Makes the number of a pending request stale, so that its callback drops the map and
    // `patient` answers false.
    ++requests;
}

void TerrainLoader::LoadSceneObstacleConfig(const std::string& sceneConfigID) {
    if (sceneConfigID.empty()) return;
    const std::string path = path_of(sceneConfigID);
    if (!ResService::Instance().GetResLoadInfo(Util::GetAssetPath(path)).Exist()) {
        without_one = sceneConfigID;
        return log_switch("could not find data.bytes {0}", sceneConfigID);
    }
    log_switch("Begin Load scene obstacle config assetbundle, scene = {0}, time = {1}",
               sceneConfigID, real_time());
    // Both lambdas compare this number with the count. If maps A and B are asked for as 1 and 2,
    // A's callback finds 1 against 2 and only logs.
    const unsigned request = ++requests;
    WWWLoaderBatch batch = BatchManager::Instance().CreateBatchLoader(
        "SceneConfigLoad",
        [id = sceneConfigID, request](WWWLoaderBatch batch) {
            log_switch("End Load scene obstacle config assetbundle, scene = {0}, time = {1}", id,
                       real_time());
            if (request == requests) take_from(std::move(batch), id);
        },
        {.immediateCallBack = true,
         .patient = [request] { return request == requests; },
         .bears_refusals_for = kAsLongAsWanted});
    AddDependToBatch(batch, path, false, DownloadPRI_FromFile);
    batch.CmpInsertElementToBatch();
}

bool MapInstance::IsMask(engine::Vector2 pos, std::uint8_t mask) const {
    constexpr float kBeyondAny = 1e9f;
    // Converting a float that doesn't fit an int is undefined, and 1e9 is below the limit of about
    // 2.1e9. Being a negation, the test also turns NaN away. (3.9, 2.2) becomes cell 3, 2, which
    // in a map 10 wide is byte 23.
    if (!(std::abs(pos.x) < kBeyondAny && std::abs(pos.y) < kBeyondAny)) return false;
    return TerrainLoader::Instance().IsMask(int(pos.x), int(pos.y), mask);
}

void MapInstance::describe(engine::Describe<MapInstance>& c) {
    c.base<Singleton<MapInstance>>().function<&MapInstance::IsMask>("IsMask", "pos, mask");
}

}  // namespace client
