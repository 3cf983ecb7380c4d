/*
 * Lists the bundles of a manifest and looks up what each needs directly, through an index of
 * places sorted by name that is built on the first question.
 */
#include "engine/content/bundle_manifest.h"

#include <algorithm>
#include <numeric>

#include "engine/object/describe.h"

namespace engine {

std::vector<std::string> BundleManifest::names() const {
    std::vector<std::string> names;
    for (const Entry& entry : bundles) names.push_back(entry.name);
    return names;
}

const std::vector<std::string>& BundleManifest::needs(std::string_view bundle) const {
    static const std::vector<std::string> none;
    const auto name_at = [this](std::size_t i) -> std::string_view { return bundles[i].name; };
    // Only a change in the number of bundles rebuilds the index, so renaming one after a question
    // would leave the order wrong. Places break ties between equal names, which makes the first
    // one listed the one found.
    if (by_name_.size() != bundles.size()) {
        by_name_.resize(bundles.size());
        std::iota(by_name_.begin(), by_name_.end(), 0);
        std::ranges::sort(by_name_, {}, [&](std::size_t i) { return std::pair(name_at(i), i); });
    }
    const auto found = std::ranges::lower_bound(by_name_, bundle, {}, name_at);
    return found != by_name_.end() && name_at(*found) == bundle ? bundles[*found].needs : none;
}

void BundleManifest::Entry::describe(Describe<Entry>& c) {
    c.stored<&Entry::name>("name").stored<&Entry::needs>("needs");
}

void BundleManifest::describe(Describe<BundleManifest>& c) {
    c.base<Asset>()
        .stored<&BundleManifest::bundles>("bundles")
        .function<&BundleManifest::names>("GetAllBundles")
        .function<&BundleManifest::needs>("GetDirectDependencies", "bundle");
}

}  // namespace engine
