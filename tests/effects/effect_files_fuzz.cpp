// Reads any bytes as effect.json, and as a material's property map.
#include <cstdint>
#include <cstdlib>

#include "core/log/vlog.h"
#include "effects/manager/effect_bundles.h"
#include "effects/manager/effect_depend_info.h"

using namespace client;

// Feeds the same bytes to both readers: the property map has to cope with them without throwing,
// while the dependency file may be refused by an exception.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    VLog::m_out_to_file = false;
    const std::string_view text(reinterpret_cast<const char*>(data), size);
    EffectBundles::read_property_map(text, "fuzzed");
    EffectDependInfo info;
    try {
        info = EffectDependInfo::parse(text);
    } catch (const std::exception&) {
        return 0;
    }
    for (const auto& [bundle, needs] : info.m_ResourcesInfo) {
        // However the bundles refer to each other, the list for one of them must stay within the
        // limit.
        if (info.GetAllDepenList(bundle).size() > EffectDependInfo::kMostNames) std::abort();
    }
    return 0;
}
