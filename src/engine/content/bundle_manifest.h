// `BundleManifest`: the record that tells which bundles there are and which others each needs.
//
//     {"class": "BundleManifest", "bundles": [{"name": "a.kessab", "needs": ["b.kessab"]}]}
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/content/asset.h"

namespace engine {

class BundleManifest : public Asset {
public:
    struct Entry {
        std::string name;
        std::vector<std::string> needs;  // directly, in order
        static void describe(Describe<Entry>& c);
    };

    std::vector<Entry> bundles;  // stays as it is once `needs` was asked

    std::vector<std::string> names() const;

    // Empty for a bundle that isn't listed.
    const std::vector<std::string>& needs(std::string_view bundle) const;

    static void describe(Describe<BundleManifest>& c);

private:
    mutable std::vector<std::size_t> by_name_;  // places in `bundles`
};

}  // namespace engine
