// `Patch`: the least widget that draws: one quad in its colour, with any material.
#pragma once

#include "engine/color.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

// Fills one quad over its drawing area and counts how often it is asked to fill, to update and to
// fetch resources, so that a test can tell what a change has set off.
class Patch : public UIWidget {
public:
    int fills = 0, updates = 0, resource_updates = 0;

    WidgetType widgetType() const override { return WidgetType::Sprite; }
    Material* material() override { return material_.get(); }
    void set_material(Material* material) override {
        material_ = material;
        RebindPanel();
    }

    using UIWidget::request_resources, UIWidget::set_every_frame;

    static void describe(engine::Describe<Patch>& c) { c.base<UIWidget>(); }

protected:
    void UpdateRes() override { ++resource_updates; }
    void OnUpdate() override { ++updates; }
    void OnFill(BetterListVector3& verts, BetterListVector2& uvs,
                BetterListColor32& cols) override {
        ++fills;
        const Vector4 area = drawingDimensions();
        // Goes round the quad's edge, and each corner is its own texture coordinate, so the quad
        // shows the whole texture. (1, 0) takes `area.z` and `area.y`.
        for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
            verts.Add(corner.x > 0 ? area.z : area.x, corner.y > 0 ? area.w : area.y);
            uvs.Add(corner);
            // The alpha is `finalAlpha`, not that of `mColor`.
            cols.Add(engine::to_color32({mColor.r, mColor.g, mColor.b, finalAlpha}));
        }
    }

private:
    Ref<Material> material_;
};

}  // namespace client
