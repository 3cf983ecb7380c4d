/*
 * Destroys materials made by helpers once nothing else holds them: directly in `end_unshown`, or
 * after `give_up` from a list that all helpers share and one frame listener empties.
 */
#include "ui/framework/panels/material_copies.h"

#include <algorithm>

#include "engine/graphics/shading/material.h"
#include "engine/reset.h"
#include "engine/scene/frame.h"

namespace client {
namespace {

std::vector<Ref<Material>> given_up;
int listener = 0;

// The list's own `Ref` counts as one, so more than 1 means another holder.
bool is_held(const Ref<Material>& copy) { return copy && engine::Objects::references(*copy) > 1; }

void end_unheld() {
    // Clearing `listener` lets a later `give_up` register again.
    engine::Frame::events.remove(std::exchange(listener, 0));
    for (const Ref<Material>& copy : std::exchange(given_up, {})) {
        if (!is_held(copy)) engine::destroy(copy.get());
    }
}

const engine::Reset reset{[] { end_unheld(); }};

}  // namespace

void MaterialCopies::add(Material* copy) { copies_.emplace_back(copy); }

bool MaterialCopies::contains(const Ref<Material>& material) const {
    return std::ranges::find(copies_, material) != copies_.end();
}

void MaterialCopies::end_unshown() {
    std::erase_if(copies_, [](const Ref<Material>& copy) {
        if (is_held(copy)) return false;
        engine::destroy(copy.get());
        return true;
    });
}

void MaterialCopies::give_up() {
    for (Ref<Material>& copy : std::exchange(copies_, {})) given_up.push_back(std::move(copy));
    // One listener serves all that is given up before it runs.
    if (!given_up.empty() && listener == 0) listener = engine::Frame::events.add(end_unheld);
}

}  // namespace client
