/*
 * Finds how many draws at the front of a command list can be done as one. `gather` joins renderers
 * of the same mesh into an instanced draw and collects their matrices and per-instance vectors;
 * `count_neighbours` joins successive sub-meshes of a combined mesh. Both stop at the first
 * command that doesn't fit, so the order of drawing stays as recorded. Both need a renderer's draw
 * in front, with its renderer alive.
 */
#include "engine/graphics/commands/instances.h"

#include <algorithm>

#include "engine/affine.h"
#include "engine/graphics/meshes/renderer.h"

namespace engine {
namespace {

bool equal(const ShaderValue& a, const ShaderValue& b) {
    // Equal stamps save the comparison of the contents.
    return a.stamp() == b.stamp() ||
           (a.texture() == b.texture() && std::ranges::equal(a.rows(), b.rows()));
}

bool equal_but_for(std::span<const Property> free, const PropertyBlock* a, const PropertyBlock* b) {
    const auto within = [&](const PropertyBlock* some, const PropertyBlock* all) {
        return !some || std::ranges::all_of(some->entries(), [&](const auto& entry) {
            if (std::ranges::find(free, Property(entry.property)) != free.end()) return true;
            const ShaderValue* other = all ? all->find(entry.property) : nullptr;
            return other && equal(entry.value, *other);
        });
    };
    // Both directions are needed, as either block may have a property that the other lacks. If
    // only `a` sets `_Color`, `within(b, a)` holds but `within(a, b)` fails, unless `_Color` is
    // free. A null block counts as empty.
    return within(a, b) && within(b, a);
}

bool same_look(const command::DrawRenderer& a, const command::DrawRenderer& b) {
    return a.material == b.material && a.over == b.over && a.pass == b.pass &&
           a.replacement == b.replacement;
}

bool same_draw(const command::DrawRenderer& a, const command::DrawRenderer& b) {
    return same_look(a, b) && a.sub_mesh == b.sub_mesh;
}

}  // namespace

const Instances& Instances::gather(std::span<const Command> commands, DrawValues values) {
    static Instances found;  // kept for its memory
    found.places.clear();
    found.vectors.clear();

    const auto& first = std::get<command::DrawRenderer>(commands.front());
    const Mesh* const mesh = first.renderer->mesh();
    const bool mirrored = mirrors(first.renderer->place());
    const PropertyBlock* const block = values.block;
    const std::span<const Property> own = values.shader->per_instance();
    for (const Command& command : commands) {
        const auto* next = std::get_if<command::DrawRenderer>(&command);
        const Renderer* renderer = next && same_draw(first, *next) ? next->renderer.get() : nullptr;
        if (!renderer || renderer->mesh() != mesh || renderer->pose()) break;
        const Matrix4x4& place = renderer->place();
        // Culling is settled once for the whole draw from its first place, so mirrored and
        // unmirrored places can't share one.
        if (mirrors(place) != mirrored) break;
        values.block = renderer->property_block();
        // The first renderer has nothing to be compared with yet.
        if (!found.places.empty() && !equal_but_for(own, block, values.block)) break;
        found.places.push_back(place);
        // `values` is a copy whose block was just changed to this renderer's. With two
        // per-instance properties, the vectors of the third place are at 4 and 5.
        for (const Property property : own) found.vectors.push_back(values.first_row(property));
    }
    return found;
}

int count_neighbours(std::span<const Command> commands, int sub_mesh) {
    const auto& first = std::get<command::DrawRenderer>(commands.front());
    if (first.renderer->property_block()) return 1;
    const Mesh* const mesh = first.renderer->mesh();
    const Matrix4x4* const place = &first.renderer->place();
    int count = 1;
    for (const Command& command : commands.subspan(1)) {
        const auto* next = std::get_if<command::DrawRenderer>(&command);
        const Renderer* renderer = next && same_look(first, *next) ? next->renderer.get() : nullptr;
        if (!renderer || renderer->property_block() || renderer->mesh() != mesh) break;
        const std::span<const int> own = renderer->own_parts();
        const auto part = std::size_t(next->sub_mesh);
        // Parts must follow without a gap: from sub-mesh 4 on, the next command needs 5, then 6. A
        // negative index becomes huge as `std::size_t` and ends the run.
        if (part >= own.size() || own[part] != std::int64_t(sub_mesh) + count) break;
        // The addresses are compared, so renderers count as neighbours only if they share one
        // matrix object.
        if (&renderer->place() != place) break;
        ++count;
    }
    return count;
}

}  // namespace engine
