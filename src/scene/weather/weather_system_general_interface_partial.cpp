#include "scene/weather/weather_system_general_interface_partial.h"

#include "core/files/file_name.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "resources/loading/batch_manager.h"

namespace client {

void WeatherSystemGeneralInterfacePartial::LoadWeatherRes(WeatherAssets assets,
                                                          const std::string& streamingResPath,
                                                          WeatherLoaded callback) {
    BatchManager& loads = BatchManager::Instance();
    WWWLoaderBatch batch = loads.CreateBatchLoader(
        "LoadWeatherRes" + streamingResPath,
        [assets = std::move(assets), callback = std::move(callback)](WWWLoaderBatch done) mutable {
            if (!done.CheckBatchValid()) return;
            WeatherObjects objects;
            const bool complete =
                LoadWeatherResInternal(done.dependentLoaderQueue()[0].get(), assets, objects);
            callback(complete, std::move(objects));
        },
        {.patient = for_good});
    loads.AddDependentLoaderToBatch(batch, Util::GetAssetPath(streamingResPath),
                                    DownloadPRI_Common);
    batch.CmpInsertElementToBatch();
}

bool WeatherSystemGeneralInterfacePartial::LoadWeatherResInternal(const WWWLoader* loader,
                                                                  const WeatherAssets& assets,
                                                                  WeatherObjects& objects) {
    objects.clear();
    if (!loader) return false;
    std::string missing;
    for (const WeatherAsset& asset : assets) {
        std::string_view path = asset.path;
        path.remove_suffix(path.ends_with('/'));
        const std::string name(bare_file_name(path));
        objects.push_back(loader->Load(name, *asset.type));
        if (!objects.back()) missing += (missing.empty() ? "" : ", ") + name;
    }
    if (missing.empty()) return true;
    VLog::LogError("[WEATHER] Missing resources when try to load from 'StreamingAssets': " +
                   missing);
    return false;
}

}  // namespace client
