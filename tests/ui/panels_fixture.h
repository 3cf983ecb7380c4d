// Panels full of patches, and what their draw calls hold.
#pragma once

#include "engine/graphics/meshes/renderer.h"
#include "tests/support/patch.h"
#include "tests/support/ui_fixture.h"

namespace client {

// Without a parent, everything made here hangs under the fixture's root.
class PanelTest : public UiTest {
public:
    // Two distinct materials, so patches that use them can't share a draw call.
    Ref<Material> first = new_material(), second = new_material();

    Patch* patch(int depth, const Ref<Material>& material,
                 const engine::Component* parent = nullptr, Vector2 position = {0, 0}) {
        auto* const made = add<Patch>(parent, position);
        made->set_depth(depth);
        made->set_material(material.get());
        return made;
    }

    UIPanel* panel(int depth, const engine::Component* parent = nullptr) {
        auto* const made = add<UIPanel>(parent);
        made->set_depth(depth);
        return made;
    }

    UIPanel* clipping(Vector4 region, const engine::Component* parent = nullptr) {
        // Counts up from 1, so no two panels made here start with the same depth.
        UIPanel* const made = panel(++clipping_panels_, parent);
        made->set_clipping(UIPanel::Clipping::SoftClip);
        made->set_baseClipRegion(region);
        return made;
    }

    static std::vector<int> quads_by_draw_call(const UIPanel& panel) {
        std::vector<int> counts;
        // A quad is two triangles, so six triangles count as 3.
        for (UIDrawCall* call : panel.drawCalls()) counts.push_back(call->triangles() / 2);
        return counts;
    }

private:
    int clipping_panels_ = 0;
};

}  // namespace client
