// The host's side of the weather: how its assets are loaded, from one bundle at a time.
//
// The callback comes in a later frame. A missing asset is logged, and the callback gets false with
// those that are there; after a bundle that can't be opened it isn't called. Main thread.
#pragma once

#include "scene/weather/weather_system_general_interface.h"

namespace client {

class WWWLoader;

class WeatherSystemGeneralInterfacePartial {
public:
    // `streamingResPath` is the bundle's: "model/weather/weather_rainy.kessab"
    static void LoadWeatherRes(WeatherAssets assets, const std::string& streamingResPath,
                               WeatherLoaded callback);

    // Takes them out of a loaded bundle. Whether all are there.
    static bool LoadWeatherResInternal(const WWWLoader* loader, const WeatherAssets& assets,
                                       WeatherObjects& objects);
};

}  // namespace client
