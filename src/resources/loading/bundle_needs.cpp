/*
 * Works out which bundles have to be opened before another one, and tidies the paths that lead
 * from one folder to the next.
 */
#include "resources/loading/bundle_needs.h"

#include <span>
#include <unordered_set>
#include <utility>

#include "engine/content/bundle_manifest.h"

namespace client {

// Walks depth first with its own stack instead of recursion. If a needs b and c, and b needs c,
// the result is c, b; the bundle asked for is left out.
std::vector<std::string> all_needs(const engine::BundleManifest& manifest,
                                   std::string_view bundle) {
    struct Visit {
        std::string_view name;
        std::span<const std::string> needs_left;
    };
    std::vector<std::string> found;
    std::unordered_set<std::string_view> seen{bundle};         // two bundles may need each other
    std::vector<Visit> way{{bundle, manifest.needs(bundle)}};  // as long as a manifest likes
    while (true) {
        auto& [name, needs_left] = way.back();
        if (!needs_left.empty()) {
            const std::string& need = std::exchange(needs_left, needs_left.subspan(1)).front();
            // push_back may move the visits, so name and needs_left aren't used after it.
            if (seen.insert(need).second) way.push_back({need, manifest.needs(need)});
            continue;
        }
        if (way.size() == 1) return found;
        found.emplace_back(name);
        way.pop_back();
    }
}

std::string without_detour(const std::string& path) {
    constexpr std::string_view kBack = "/../";
    const std::size_t back = path.find(kBack);
    if (back == path.npos || back == 0) return path;
    // In "x/kelvo/../y", back is 7 and step is 1, which gives "x" and "/y". Without a slash before
    // the folder, the path stays as it is.
    const std::size_t step = path.rfind('/', back - 1);
    if (step == path.npos) return path;
    return path.substr(0, step) + path.substr(back + kBack.size() - 1);
}

}  // namespace client
