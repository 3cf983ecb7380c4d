#include "ui/framework/panels/material_copies.h"

#include "engine/graphics/shading/material.h"
#include "engine/reset.h"
#include "engine/scene/frame.h"

namespace client {
namespace {

std::vector<Ref<Material>> given_up;
int listener = 0;

void end_unheld() {
    engine::Frame::events.remove(std::exchange(listener, 0));
    for (const Ref<Material>& copy : std::exchange(given_up, {})) {
        if (copy && engine::Objects::references(*copy) == 1) engine::destroy(copy.get());
    }
}

const engine::Reset reset{[] { end_unheld(); }};

}  // namespace

void MaterialCopies::add(Material* copy) { copies_.emplace_back(copy); }

void MaterialCopies::give_up() {
    for (Ref<Material>& copy : std::exchange(copies_, {})) given_up.push_back(std::move(copy));
    if (!given_up.empty() && listener == 0) listener = engine::Frame::events.add(end_unheld);
}

}  // namespace client
