/*
 * A reference made without content takes its name from a running counter, "#1", then "#2". In JSON
 * it is no more than its name, so reading one replaces the counted name.
 */
#include "engine/timeline/playable.h"

#include "engine/object/describe.h"

namespace engine {

ExposedReference::ExposedReference() {
    static std::uint64_t made = 0;
    name = "#" + std::to_string(++made);
}

void write_value(Json& out, const ExposedReference& reference, const References& refs) {
    write_value(out, reference.name, refs);
}

void read_value(const Json& in, ExposedReference& reference, const References& refs) {
    read_value(in, reference.name, refs);
}

void PlayableAsset::describe(Describe<PlayableAsset>& c) {
    c.base<Asset>().property<&PlayableAsset::duration>("duration");
}

void ClipAsset::describe(Describe<ClipAsset>& c) { c.base<PlayableAsset>(); }

}  // namespace engine
