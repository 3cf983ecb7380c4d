/*
 * Builds manifests out of the references that JSON files in bundles make to each other.
 * `add_manifests` first picks the folders that get one, then has `manifest_of` make each from the
 * unchanged bundles, and stores them at the end. A reference holds a bundle's name while a
 * manifest holds paths, so each folder gets its own table from names to paths. What a map may not
 * refer to goes into the faults instead of its manifest.
 */
#include "tools/game_writer/manifests.h"

#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>

#include "engine/json_text.h"

namespace tools {
namespace {

using Bundles = std::map<std::string, BundleFiles>;
using nlohmann::json;

const std::string kSkeletons = "/assetbundle/android/kelvo/";
const std::string kMaps = "/assetbundle/android/map/";

// Damaged text gives null, in which `contains` and `is_structured` are false, so callers go on as
// if the file said nothing.
json parsed(const std::string& text) try {
    return engine::parse_json<json>(text);
} catch (const json::exception&) {
    return {};
}

void collect_references(const json& value, std::set<std::string>& names) {
    if (!value.is_structured()) return;
    if (value.contains("asset") && value.contains("bundle") && value["bundle"].is_string()) {
        names.insert(value["bundle"].get<std::string>());
    }
    for (const json& inner : value) collect_references(inner, names);
}

using Paths = std::map<std::string, std::string>;  // by name

// The folder's own go before others.
Paths paths_seen_from(const std::string& folder, const Bundles& bundles) {
    Paths paths;
    for (const auto& bundle : bundles) {
        // `[]` makes an empty path for a new name, so the first bundle in path order takes it. A
        // later one replaces it just when it lies in `folder`: seen from "map/town/", a "rock"
        // there wins over one in "map/glade/".
        std::string& path = paths[name_of_bundle(bundle.first, bundle.second)];
        if (path.empty() || bundle.first.starts_with(folder)) path = bundle.first;
    }
    return paths;
}

std::vector<std::string> needs_of(const Bundles::value_type& bundle, const Paths& paths) {
    std::set<std::string> names;
    for (const auto& [file, text] : bundle.second) {
        if (file.ends_with(".json")) collect_references(parsed(text), names);
    }
    std::vector<std::string> needs;
    for (const std::string& name : names) {
        const auto path = paths.find(name);
        if (path != paths.end() && path->second != bundle.first) needs.push_back(path->second);
    }
    return needs;
}

BundleFiles manifest_of(const std::string& folder, const Bundles& bundles,
                        std::multimap<std::string, std::string>& faults) {
    const bool of_map = folder.starts_with(kMaps);
    const auto relative = [&](const std::string& path) {
        return std::filesystem::path(path).lexically_relative(folder).generic_string();
    };
    const Paths paths = paths_seen_from(folder, bundles);
    std::vector<std::string> due;
    for (const auto& [path, files] : bundles) {
        if (path.starts_with(folder)) due.push_back(path);
    }
    json listed = json::array();
    // By index, as `due` grows within the loop, which would invalidate iterators. `bundles.find`
    // can't fail, since the paths in `due` are keys of `bundles`.
    for (std::size_t i = 0; i < due.size(); ++i) {
        json needs = json::array();
        for (const std::string& need : needs_of(*bundles.find(due[i]), paths)) {
            if (of_map && !need.starts_with(kMaps)) {
                if (need.find("shader") == need.npos) faults.emplace(due[i], need);
                continue;
            }
            needs.push_back(relative(need));
            // A path is added once, so bundles that need each other still come to an end.
            if (of_map && std::ranges::find(due, need) == due.end()) due.push_back(need);
        }
        listed.push_back({{"name", relative(due[i])}, {"needs", needs}});
    }
    const json manifest = {{"class", "BundleManifest"}, {"bundles", listed}};
    return {{"AssetBundleManifest.record.json", manifest.dump(1)}};
}

}  // namespace

std::string name_of_bundle(const std::string& path, const BundleFiles& files) {
    for (const auto& [file, text] : files) {
        if (file != "bundle.json") continue;
        const json about = parsed(text);
        if (about.contains("name") && about["name"].is_string()) return about["name"];
    }
    return std::filesystem::path(path).filename();
}

std::multimap<std::string, std::string> add_manifests(Bundles& bundles) {
    Paths folders;  // by the path of their manifest
    for (const auto& [path, files] : bundles) {
        // "/assetbundle/android/map/town/town.kessab" has the name "town", so its manifest gets
        // the path "/assetbundle/android/map/town/town".
        const std::string name = std::filesystem::path(path).stem(), folder = kMaps + name + "/";
        if (path == folder + name + ".kessab") folders[folder + name] = folder;
        if (path.starts_with(kSkeletons)) folders[kSkeletons + "kelvo.xxx"] = kSkeletons;
    }
    Bundles manifests;
    std::multimap<std::string, std::string> faults;
    for (const auto& [path, folder] : folders) {
        manifests[path] = manifest_of(folder, bundles, faults);
    }
    // Stored after all are built, or the file name of one, such as "town", would count as a
    // bundle's name while the next is made.
    for (auto& [path, files] : manifests) bundles[path] = std::move(files);
    return faults;
}

}  // namespace tools
