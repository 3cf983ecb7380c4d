#include "resources/loading/bundle_needs.h"

#include <unordered_set>

#include "engine/content/bundle_manifest.h"

namespace client {
namespace {

struct Search {
    const engine::BundleManifest& manifest;
    std::vector<std::string> found = {};
    std::unordered_set<std::string> seen = {};  // two bundles may need each other

    void add_needs_of(std::string_view bundle) {
        for (const std::string& need : manifest.needs(bundle)) {
            if (!seen.insert(need).second) continue;
            add_needs_of(need);
            found.push_back(need);
        }
    }
};

}  // namespace

std::vector<std::string> all_needs(const engine::BundleManifest& manifest,
                                   std::string_view bundle) {
    Search search{manifest};
    search.seen.emplace(bundle);
    search.add_needs_of(bundle);
    return std::move(search.found);
}

std::string without_detour(const std::string& path) {
    constexpr std::string_view kBack = "/..";
    const std::size_t back = path.find(kBack);
    if (back == path.npos || back == 0) return path;
    const std::size_t step = path.rfind('/', back - 1);
    if (step == path.npos) return path;
    return path.substr(0, step) + path.substr(back + kBack.size());
}

}  // namespace client
