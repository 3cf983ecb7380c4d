// `UIDepthHelper`: lets meshes, particles and 2D skeletons stand between the widgets of a panel.
//
//     UIDepthHelper.Begin(gull, false).depth = 5      -- over widgets of depth 4, under those of 6
//
// It is a widget with invisible quads, and so has a draw call in its panel's order; the renderers
// at and below its object get that draw call's queue. It looks for them whenever it is enabled,
// when there are more or fewer objects or renderers below it, when one has taken another's place,
// and when a figure there changes its clothes, unless it shares those with others. They show only
// while it does, and once they have their place among the widgets, so they wait for their window. A
// skeleton on its own object also fades with it, and is clipped as its panel is, by the twin
// "Hidden/NAME 1" of its shader: by that one panel only, and as long as the skeleton isn't turned
// against it.
#pragma once

#include <vector>

#include "ui/framework/panels/material_copies.h"
#include "ui/toolkit/ui_widget.h"

namespace engine {
class Renderer;
class SkeletonRenderer;
}  // namespace engine

namespace client {

class UIDepthHelper : public UIWidget {
public:
    // True: the renderers get no copies of their materials, and only their first gets the queue.
    bool isShareMaterial = false;
    bool isRefreshDrawCall = true;  // only kept for scripts

    // A helper that this adds to an active object has made its copies before the flag is set.
    static UIDepthHelper* Begin(SceneObject& object, bool shareMaterial);
    static void End(SceneObject& object);  // at once; the renderers stay as they are

    void SetEnable(bool isEnable);  // switches the children of its object
    void Init();
    bool isSkeletalAnim() const { return bool(skeletalAnim); }

    WidgetType widgetType() const override { return WidgetType::Particle; }
    Material* material() override;  // of the first renderer that has one

    void ReChangeAlpha() override;

    void awake() override;
    void enable() override;
    void disable() override;

    static void describe(engine::Describe<UIDepthHelper>& c);

protected:
    void OnUpdate() override;
    void OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) override;
    void OnRelease() override { copies_.give_up(); }

private:
    void find_content();
    std::size_t look_of_figures() const;
    void copy_materials(const std::vector<engine::Renderer*>& renderers);
    void follow(UIDrawCall* drawCall);
    void apply_queue(int queue);
    void apply_clipping(const UIDrawCall& drawCall);
    void place_in_clip_range();
    void follow_alpha();
    void set_renderers_hidden(bool hidden);

    std::vector<Ref<engine::Renderer>> renderList;
    Ref<engine::SkeletonRenderer> skeletalAnim;
    MaterialCopies copies_;
    int objects_ = 0;       // at and below its own, when it last looked
    std::size_t look_ = 0;  // likewise
    int renderQueue = -1;   // that the renderers were given last
    bool placed_ = false;   // they have been given one since it was enabled
};

}  // namespace client
