#include "engine/content/bundle_manifest.h"

namespace engine {

std::vector<std::string> BundleManifest::names() const {
    std::vector<std::string> names;
    for (const Entry& entry : bundles) names.push_back(entry.name);
    return names;
}

const std::vector<std::string>& BundleManifest::needs(std::string_view bundle) const {
    static const std::vector<std::string> none;
    for (const Entry& entry : bundles) {
        if (entry.name == bundle) return entry.needs;
    }
    return none;
}

void BundleManifest::Entry::describe(Describe<Entry>& c) {
    c.stored<&Entry::name>("name").stored<&Entry::needs>("needs");
}

void BundleManifest::describe(Describe<BundleManifest>& c) {
    c.base<Asset>()
        .stored<&BundleManifest::bundles>("bundles")
        .function<&BundleManifest::names>("GetAllBundles")
        .function<&BundleManifest::needs>("GetDirectDependencies");
}

}  // namespace engine
