/*
 * Lists the bundles below `kFolder` with the paths of those they refer to, and stores that list as
 * one more bundle. References hold names, so `add_skeleton_manifest` first maps the names of all
 * bundles to their paths; `needs_of` then looks up what `collect_references` found in a bundle's
 * JSON files. `bundles` is changed by the last step alone, so an exception from a damaged file or
 * an unknown name leaves it as it was.
 */
#include "tools/game_writer/skeleton_manifest.h"

#include <filesystem>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>

#include "engine/json_text.h"

namespace tools {
namespace {

using Bundles = std::map<std::string, BundleFiles>;
using nlohmann::json;

const std::string kFolder = "/assetbundle/android/kelvo/";

// Callers pass the bundle's path so that the error says where the damage is, with the path first
// and then the file.
json parsed(const std::string& bundle, const BundleFiles::value_type& file) try {
    return engine::parse_json<json>(file.second);
} catch (const json::exception& error) {
    throw std::runtime_error(bundle + ", " + file.first + ": " + error.what());
}

// What other bundles call it.
std::string name_of(const Bundles::value_type& bundle) {
    for (const auto& file : bundle.second) {
        if (file.first != "bundle.json") continue;
        const json about = parsed(bundle.first, file);
        if (about.contains("name")) return about["name"];
    }
    return std::filesystem::path(bundle.first).filename();
}

// Goes through arrays and objects at any depth, and also into a reference's own members. The set
// keeps a name once, however often files repeat it.
void collect_references(const json& value, std::set<std::string>& names) {
    if (!value.is_structured()) return;
    if (value.contains("asset") && value.contains("bundle")) {
        names.insert(value["bundle"].get<std::string>());
    }
    for (const json& inner : value) collect_references(inner, names);
}

// A path outside the folder begins with "..": "/assetbundle/android/effect/star.kessab" becomes
// "../effect/star.kessab".
std::string within_folder(const std::string& path) {
    return std::filesystem::path(path).lexically_relative(kFolder).generic_string();
}

json needs_of(const Bundles::value_type& bundle, const std::map<std::string, std::string>& paths) {
    std::set<std::string> names;
    for (const auto& file : bundle.second) {
        if (file.first.ends_with(".json")) collect_references(parsed(bundle.first, file), names);
    }
    json needs = json::array();
    for (const std::string& name : names) {
        const auto path = paths.find(name);
        if (path == paths.end()) {
            throw std::runtime_error(bundle.first + " refers to a bundle \"" + name +
                                     "\", but none has that name");
        }
        // A bundle that refers to itself needs nothing more for that.
        if (path->second != bundle.first) needs.push_back(within_folder(path->second));
    }
    return needs;
}

}  // namespace

void add_skeleton_manifest(Bundles& bundles) {
    const auto is_inside = [](const auto& bundle) { return bundle.first.starts_with(kFolder); };
    if (std::ranges::none_of(bundles, is_inside)) return;

    std::map<std::string, std::string> paths;  // by name; the folder's own go before others
    for (const auto& bundle : bundles) {
        // Names are read from every bundle, even outside the folder, since a reference may lead to
        // any of them.
        std::string& path = paths[name_of(bundle)];
        if (path.empty() || is_inside(bundle)) path = bundle.first;
    }
    json listed = json::array();
    for (const auto& bundle : bundles) {
        if (!is_inside(bundle)) continue;
        listed.push_back(
            {{"name", within_folder(bundle.first)}, {"needs", needs_of(bundle, paths)}});
    }
    const json manifest = {{"class", "BundleManifest"}, {"bundles", listed}};
    bundles[kFolder + "kelvo.xxx"] = {{"AssetBundleManifest.record.json", manifest.dump(1)}};
}

}  // namespace tools
