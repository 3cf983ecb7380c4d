// `EffectDependInfo`: which bundles each bundle of the effects needs, as `effect.json` says.
//
//     {"m_ResourcesInfo": {"hit_prefab": ["spark_mat"], "spark_mat": ["spark_png"],
//                          "Shader": ["effects"]}}
#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace client {

struct EffectDependInfo {
    using Names = std::vector<std::string>;
    static constexpr std::size_t kMostNames = 10'000;

    std::unordered_map<std::string, Names> m_ResourcesInfo;

    // Throws when the text is anything else.
    static EffectDependInfo parse(std::string_view json);

    // All that the bundle needs, the deepest first; what is needed in two ways comes twice. A
    // cycle, and a list beyond `kMostNames`, is cut with a logged error.
    Names GetAllDepenList(const std::string& bundle) const;
};

}  // namespace client
