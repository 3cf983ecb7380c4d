// Any text as a map's manifest: a line is a bundle and its needs, with blanks between them. The
// walk through it ends, and none of its paths leads out of the maps' folder.

#include <cstdlib>
#include <sstream>

#include "core/log/vlog.h"
#include "engine/content/bundle_manifest.h"
#include "scene/load/scene_bundles.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    client::VLog::m_record_level = -1;
    auto* const manifest = engine::make<engine::BundleManifest>();
    std::istringstream text({data, data + size});
    for (std::string line; std::getline(text, line);) {
        std::istringstream words(line);
        auto& [name, needs] = manifest->bundles.emplace_back();
        words >> name;
        for (std::string need; words >> need;) needs.push_back(need);
    }
    for (const std::string& path : client::all_paths_of_map(manifest, "a")) {
        if (!path.starts_with("/map/") || path.find("/../") != path.npos) std::abort();
    }
    client::paths_to_load(manifest, "a", "a.kessab");
    destroy_now(manifest);
    engine::Objects::end_frame();
    return 0;
}
