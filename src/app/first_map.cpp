/*
 * Keeps the time of the first fault that belongs to the first map, fed by two listeners: one for
 * finished loads, one for reported gaps. `hear` learns the map's name from the address of its
 * manifest and collects the names of its bundles, by which the other listener tells this map's
 * gaps from others. Once another map's manifest arrives, both fall silent, but a gap already noted
 * stays.
 */
#include "app/first_map.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/util/util.h"
#include "engine/application/time.h"
#include "engine/content/bundle.h"
#include "engine/content/gap_found.h"
#include "resources/loading/www_loader.h"

namespace client {
namespace {

constexpr double kSecondsForMore = 5;

}  // namespace

FirstMap::FirstMap()
    : loads_(WWWLoader::done.add([this](const WWWLoader& loader) { hear(loader); })),
      gaps_(engine::gap_found.add([this](const std::string& bundle, const std::string& gap) {
          if (!over_ && bundles_.contains(bundle)) tell(gap);
      })) {}

FirstMap::~FirstMap() {
    // Both listeners hold `this`, so they must go before the object does.
    WWWLoader::done.remove(loads_);
    engine::gap_found.remove(gaps_);
}

bool FirstMap::is_given_up() const {
    return first_gap_ && engine::Time::unscaled_now() - *first_gap_ > kSecondsForMore;
}

void FirstMap::tell(const std::string& gap) {
    VLog::LogError("The first map lacks content: {0}", gap);
    // Later gaps are only logged; they don't prolong the wait.
    if (!first_gap_) first_gap_ = engine::Time::unscaled_now();
}

void FirstMap::hear(const WWWLoader& loader) {
    const std::string maps = Util::GetAssetPath("map/");
    if (over_ || !loader.url().starts_with(maps)) return;
    // An address that ends in "map/town/town.kessab" gives the path "town/town.kessab" and the
    // name "town".
    const std::string path = loader.url().substr(maps.size());
    // A map begins with its manifest, "town/town".
    const std::string name = path.substr(0, path.find('/'));
    if (path == name + "/" + name) {
        over_ = !name_.empty() && name != name_;
        name_ = name;
    }
    if (over_) return;
    const engine::Bundle* const bundle = loader.assetBundle();
    if (!bundle) return tell(loader.url());
    bundles_.insert(bundle->name());
    if (path == name + "/" + name + ".kessab" && !std::ranges::count(bundle->scene_names(), name)) {
        tell(loader.url() + " has no scene \"" + name + "\"");
    }
}

}  // namespace client
