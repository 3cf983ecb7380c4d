/*
 * Checks how widgets and panels fade, lay themselves out, follow anchors or world targets, and
 * survive changes of their hierarchy. Most tests change a property, run a frame so that the root's
 * pass carries the change to geometry and draw calls, and then read vertex alphas or edges.
 * Changes that take effect at once, such as resizing or depth sorting, are read without a frame.
 * The last two tests drive the same classes from Lua, first in ordinary use and then with extreme
 * numbers.
 */
#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/physics/collider.h"
#include "panels_fixture.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using testing::IsEmpty;
using Widgets = PanelTest;
using Pivot = UIWidget::Pivot;

// Left, bottom, right and top in its parent's space.
Vector4 edges(UIWidget& widget) {
    // The sides come as left, top, right, bottom, so the indices 0, 3, 2, 1 put them in the order
    // of the result.
    const Sides sides = widget.GetSides(widget.transform().parent());
    return {sides[0].x, sides[3].y, sides[2].x, sides[1].y};
}

// -1 means that the widget is in no draw call, which sets it apart from one drawn with alpha 0.
// The draw call is tested first because the colours may be empty without one.
int drawn_alpha(UIWidget& widget) { return widget.drawCall() ? widget.geometry.cols[0].a : -1; }

TEST_F(Widgets, FadeWithoutAFillAndTakeTheirChildrenAlong) {
    auto* const group = add<UIWidget>();
    Patch* const child = patch(0, first, group);
    Patch* const in_panel = patch(0, first, panel(-1, group));
    group->set_alpha(0);
    frame();
    EXPECT_EQ(drawn_alpha(*child), -1);

    // From here the child must be filled exactly once. Later fades rewrite the alphas of the
    // vertices it already has.
    group->set_alpha(0.5f);
    frame();
    // A change of 0.0005 is too small to count, so the old value stays and no update is caused.
    group->set_alpha(0.5005f);
    EXPECT_EQ(group->alpha(), 0.5f);
    group->set_alpha(0.6f);
    frame();
    // 0.6 * 255 = 153. The group has no vertices of its own but still passes its alpha on, also
    // through the nested panel.
    EXPECT_EQ(drawn_alpha(*child), 153);
    EXPECT_EQ(child->fills, 1);
    EXPECT_EQ(drawn_alpha(*in_panel), 153);
    EXPECT_FALSE(group->hasVertices());
}

TEST_F(Widgets, AreFilledAnewToFadeWhenVerticesHaveAlphasOfTheirOwn) {
    Patch* const widget = patch(0, first);
    // The first vertex gets an alpha that doesn't follow the widget's. Overwriting all alphas on a
    // fade would lose this 0, so the widget has to be filled again, which runs the callback again.
    widget->onPostFill = [](UIWidget*, UIGeometry& geometry) { geometry.cols[0].a = 0; };
    frame();
    widget->set_alpha(0.6f);
    frame();
    EXPECT_EQ(widget->geometry.cols[0].a, 0);
    EXPECT_EQ(widget->geometry.cols[1].a, 153);
}

TEST_F(Widgets, AreNoLongerDrawnOnceTheirOwnerHasEmptiedThem) {
    Patch* const widget = patch(0, first);
    patch(1, first);
    frame();
    // With filling off, the cleared geometry stays empty. MarkAsChanged makes the panel notice,
    // and the one remaining quad belongs to the other widget.
    widget->fillGeometry = false;
    widget->geometry.Clear();
    widget->MarkAsChanged();
    frame();
    EXPECT_THAT(quads_by_draw_call(*root), testing::ElementsAre(1));
}

TEST_F(Widgets, AreHiddenByAPanelAlphaAboveThem) {
    UIPanel* const window = panel(1);
    Patch* const widget = patch(0, first, panel(2, window));
    // The zero has to reach the widget through the panel in between. The widget's own alpha
    // changes while it is hidden and must show as 153 once the window is back.
    window->set_panelAlpha(0);
    widget->set_alpha(0.6f);
    frame();
    EXPECT_EQ(drawn_alpha(*widget), -1);
    window->set_panelAlpha(1);
    frame();
    EXPECT_EQ(drawn_alpha(*widget), 153);
}

TEST_F(Widgets, InheritAlphasThroughOneThatIsSwitchedOffOrHasEnded) {
    UIPanel* const window = panel(1);
    Patch* const background = patch(0, first, window);
    background->set_enabled(false);
    Patch* const child = patch(1, first, background);
    // Each step starts from the state the one before left. A disabled background still hands its
    // 0.6 on, so toggling it changes nothing. Destroying it removes the component but not its
    // object, so the child lives on and inherits from the window alone: first 255, then 0.2 * 255
    // = 51.
    const std::pair<std::function<void()>, int> steps[]{{[&] { window->set_panelAlpha(0); }, -1},
                                                        {[&] { window->set_panelAlpha(1); }, 255},
                                                        {[&] { background->set_alpha(0.6f); }, 153},
                                                        {[&] { background->set_enabled(true); }, 153},
                                                        {[&] { background->set_enabled(false); }, 153},
                                                        {[&] { window->set_alpha(0); }, -1},
                                                        {[&] { window->set_alpha(1); }, 153},
                                                        {[&] { engine::destroy_now(background); }, 255},
                                                        {[&] { window->set_alpha(0.2f); }, 51}};
    for (const auto& step : steps) {
        step.first();
        frame();
        EXPECT_EQ(drawn_alpha(*child), step.second) << "step " << &step - steps;
    }
}

TEST_F(Widgets, MayTakeTheirFormerParentInAndHideIt) {
    Patch* const former = patch(0, first);
    Patch* const child = patch(1, first, former);
    frame();
    // The child must leave its former parent first, or the next line would make a cycle.
    // Afterwards the switched-off former parent lies below the child and must not affect how it is
    // drawn.
    child->transform().set_parent(&root->transform());
    former->transform().set_parent(&child->transform());
    former->object().set_active(false);
    child->set_alpha(0.6f);
    frame();
    EXPECT_EQ(drawn_alpha(*child), 153);
}

TEST_F(Widgets, KeepTheEdgesThatShouldStay) {
    using Change = std::function<void(UIWidget&)>;
    // Each widget starts as 100 x 100 around the origin. A new pivot keeps the edges, while a raw
    // pivot moves the rectangle. Widths have a minimum of 2, and 111 becomes 110 when the right
    // edge is pulled by 11. Pulling the left edge by 500 stops at 30 because 20 is given as the
    // smallest width. MoveRect rounds halves upwards: 0.5 to 1 and -1.5 to -1.
    const std::pair<Change, Vector4> cases[]{
        {[](UIWidget& w) { w.set_pivot(Pivot::TopLeft); }, {-50, -50, 50, 50}},
        {[](UIWidget& w) { w.set_rawPivot(Pivot::TopLeft); }, {0, -100, 100, 0}},
        {[](UIWidget& w) { w.set_width(-5); }, {-1, -50, 1, 50}},
        {[](UIWidget& w) { w.SetRect(10, 20, 30, 40); }, {10, 20, 40, 60}},
        {[](UIWidget& w) { WDGTMath::AdjustWidget(&w, 0, 0, 11, 0); }, {-50, -50, 60, 50}},
        {[](UIWidget& w) { WDGTMath::AdjustWidget(&w, 500, 0, 0, 0, 20); }, {30, -50, 50, 50}},
        {[](UIWidget& w) { WDGTMath::ResizeWidget(&w, Pivot::BottomRight, 10, 20); },
         {-50, -30, 60, 50}},
        {[](UIWidget& w) { WDGTMath::MoveRect(&w, 0.5f, -1.5f); }, {-49, -51, 51, 49}},
        {[](UIWidget& w) {
             // The width rules, so 40 / 2 = 20 is the height and the later 90 has no effect.
             w.keepAspectRatio = UIWidget::AspectRatioSource::BasedOnWidth;
             w.aspectRatio = 2;
             w.set_width(40);
             w.set_height(90);
         },
         {-20, -10, 20, 10}}};
    for (const auto& entry : cases) {
        auto* const widget = add<UIWidget>();
        // Set before the edit so that the collider follows it; its size and centre are compared
        // with the widget's afterwards, without a frame in between.
        widget->autoResizeBoxCollider = true;
        WDGTTools::AddWidgetCollider(&widget->object());
        entry.first(*widget);
        EXPECT_EQ(edges(*widget), entry.second) << &entry - cases;
        const auto* const box = widget->object().component<engine::BoxCollider>();
        EXPECT_EQ(Vector2(box->size()), widget->localSize());
        EXPECT_EQ(box->center(), widget->localCenter());
    }
}

TEST_F(Widgets, FollowTheirAnchorsWhenTheScreenChanges) {
    auto* const inner = add<UIWidget>();  // comes before its target
    auto* const outer = add<UIWidget>();
    outer->anchorType = UIRect::AnchorType::Unified;
    outer->leftAnchor.absolute = 10;
    outer->topAnchor.absolute = -20;
    inner->anchorType = UIRect::AnchorType::Advanced;
    inner->SetAnchor(&outer->object(), 2, 2, -2, -2);
    frame();
    // The screen spans -640 to 640 and -360 to 360. The left edge moves in by 10 and the top by
    // 20, and inner lies 2 further inside. Although inner was created first, it must already use
    // outer's new edges in this same frame.
    EXPECT_EQ(edges(*outer), Vector4(-630, -360, 640, 340));
    EXPECT_EQ(edges(*inner), Vector4(-628, -358, 638, 338));

    engine::Screen::set_size(800, 600);
    frame();
    EXPECT_EQ(edges(*inner), Vector4(-388, -298, 398, 278));

    // The width shrinks from 786 to 686 around the centre at x = 5, giving -338 and 348.
    // UpdateAnchors must keep these edges and not stretch the widget back to its target.
    inner->set_width(686);
    inner->UpdateAnchors();
    EXPECT_EQ(edges(*inner), Vector4(-338, -298, 348, 278));

    outer->SetAnchor(&inner->transform());  // a ring
    // Both widgets now wait for each other's edges, so the update has to end without following the
    // ring forever.
    frame();
}

TEST_F(Widgets, MayChangePlacesWithTheirParentsInSilence) {
    UIPanel* const outer = clipping({0, 0, 200, 200});
    UIPanel* const inner = clipping({0, 0, 100, 100}, outer);
    Patch* const widget = patch(0, first, outer);
    frame();
    // Inner goes to the root first, since outer can't be put below its own child. Only outer is
    // told about the change, yet inner's alpha and clip region must both reach the widget, hence
    // 153 and a clip count of 2.
    inner->transform().set_parent(&root->transform(), false);
    outer->transform().set_parent(&inner->transform(), false);
    WDGTTools::MarkParentAsChanged(&outer->object());
    inner->set_alpha(0.6f);
    frame();
    EXPECT_EQ(drawn_alpha(*widget), 153);
    EXPECT_EQ(outer->clipCount(), 2);
}

TEST_F(Widgets, FollowATargetOfTheWorld) {
    SceneObject* const eye = SceneObject::create();
    eye->set_tag("MainCamera");
    eye->add_component<Camera>()->set_layers(1);
    Transform& target = SceneObject::create()->transform();
    auto* const widget = add<UIWidget>();
    widget->SetFollowTarget(&target, false);

    // Half of the view's height at distance 10 is 10 * tan(30°). The target is halfway up that, so
    // the widget lands at half of 360, which is 180.
    target.set_position({0, 10 * std::tan(glm::radians(30.0f)) / 2, 10});
    frame();
    EXPECT_NEAR(widget->transform().local_position().y, 180, 0.2);
    // Behind the camera the widget is sent 10000 units below the screen's lower edge at -360, so
    // it can't appear as a mirrored point.
    target.set_position({0, 0, -10});
    frame();
    EXPECT_NEAR(widget->transform().local_position().y, -10360, 1);

    target.set_position({0, 0, 10});
    widget->SetFollowTarget(&target, true);
    frame();
    // In this mode the scale is half the view's height at the target's distance, 10 * tan(30°) or
    // about 5.77. Turning the mode off must restore a scale of 1 and clear the root's flag.
    EXPECT_NEAR(widget->transform().local_scale().x, 10 * std::tan(glm::radians(30.0f)), 0.01);
    EXPECT_TRUE(root->is3DHudFollow);
    widget->SetFollowTarget(&target, false);
    frame();
    EXPECT_EQ(widget->transform().local_scale(), Vector3(1));
    EXPECT_FALSE(root->is3DHudFollow);
}

TEST_F(Widgets, KeepTheirOrderWhenBroughtForward) {
    Patch *const other = patch(900, first), *const back = patch(5, first);
    Patch* const front = patch(7, first, back);
    // The child comes along with its parent, so 7 stays above 5 while both pass 900. The depths
    // are then packed to 0, 1 and 2.
    WDGTTools::BringForward(&back->object());
    EXPECT_EQ(std::tuple(other->depth(), back->depth(), front->depth()), std::tuple(0, 1, 2));
}

TEST_F(Widgets, AreMeasuredUpToAPanelThatClips) {
    auto* const content = add<UIWidget>(nullptr, {1000, 0});
    patch(0, first, content, {200, 0});
    patch(0, first, content, {0, 500})->object().set_active(false);
    patch(0, first, clipping({-100, 0, 20, 20}, content), {-900, 0});
    const auto measured = [&](bool inactive) {
        return WDGTMath::CalculateRelativeWidgetBounds(&content->transform(), inactive);
    };
    // Bounds are given as centre and half size: x runs from -110, the left edge of the clip
    // region, to 250, the right edge of the patch at 200. The patch inside the clipping panel at
    // -900 doesn't count. The inactive one reaches up to y = 550, so including it makes y run from
    // -50 to 550.
    EXPECT_EQ(measured(false), (Bounds{{70, 0, 0}, {180, 50, 0}}));
    EXPECT_EQ(measured(true), (Bounds{{70, 250, 0}, {180, 300, 0}}));
}

TEST_F(Widgets, AreCopiedWithTheirSettingsAndAnchors) {
    UIPanel* const original = clipping({0, 0, 300, 200});
    auto* const child = add<UIWidget>(original);
    child->set_color({1, 0, 0, 1});
    child->set_drawRegion({0, 0, 0.5f, 1});
    child->SetAnchor(&original->object(), 5, 5, -5, -5);
    SceneObject* const made = WDGTTools::AddChild(&root->object(), &original->object());
    // Only the copy's panel is made smaller. Edges at 45 show that the copied anchors point to the
    // copied panel, as the original's would give 145.
    made->component<UIPanel>()->set_baseClipRegion({0, 0, 100, 100});
    frame();
    auto* const copied = made->component_in_children<UIWidget>();
    EXPECT_EQ(copied->color(), child->color());
    EXPECT_EQ(copied->drawRegion(), child->drawRegion());
    EXPECT_EQ(edges(*copied), Vector4(-45, -45, 45, 45));
}

TEST_F(Widgets, AreWorkedByScripts) {
    expose("root", &root->object());
    // Clears what was logged so far, so that the check for errors at the end covers this script
    // alone.
    forget_log();
    lua(R"(
        panel = UIPanel.Create(root)
        panel.clipping = UIDrawCall.Clipping.SoftClip
        panel:SetRect(0, 0, 200, 100)
        widget = UIWidget.Create(panel.object)
        widget.depth = 2000
        widget.pivot = UIWidget.Pivot.Left
        changes = 0
        widget.onChange = function() changes = changes + 1 end
        widget.OnDestroyCallback = function() ended = true end
        widget.leftAnchor.target = panel.transform
        widget.leftAnchor.absolute = 10
        widget.rightAnchor:Set(panel.transform, 1, -10)
    )");
    frame();
    // Depth 2000 is limited to 950. The anchors leave 10 units free on both sides of the 200 wide
    // panel, so the width is 180.
    EXPECT_EQ(lua("widget.depth, widget.width, widget.panel == panel, changes > 0"),
              "950, 180, true, true");
    EXPECT_EQ(lua("widget.widgetType == UIWidget.WidgetType.Widget"), "true");
    EXPECT_EQ(lua("WDGTTools.GetHierarchy(widget.object)"), "UI Root\\Panel\\Widget");
    EXPECT_EQ(lua("UIRoot.list[1].activeHeight, UIPanel.nextUnusedDepth"), "720, 1");
    EXPECT_EQ(lua("WDGTTools.AddSprite(root, nil, 'gem').spriteName"), "gem");
    // The script keeps the anchor beyond the life of its widget. Reading it must then give 0 and
    // raise no error.
    lua("anchor = widget.leftAnchor WDGTTools.Destroy(panel.transform)");
    frame();
    EXPECT_EQ(lua("ended, anchor.absolute"), "true, 0");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Widgets, BearWrongValuesFromScripts) {
    draw(64, 64);
    UIPanel* const view = clipping({0, 0, 50, 50});
    expose("panel", view);
    expose("widget", patch(0, first, view));
    expose("top", root->root());
    // The values are NaN, infinity, a large negative float, both ends of the 32-bit integers, and
    // zero. Each is pasted into the script as text, and what one round sets stays in place for the
    // next.
    for (const std::string x : {"0/0", "1/0", "-1e30", "2^31-1", "-2^31", "0"}) {
        lua("local x = " + x + R"(
            local v = {x = x, y = x, z = x, w = x}
            widget:SetAnchor(panel.object, x, x, x, x)
            for _, name in ipairs{'width', 'height', 'depth', 'pivot', 'aspectRatio', 'alpha',
                                  'keepAspectRatio', 'panelAlpha'} do widget[name] = x end
            for _, name in ipairs{'depth', 'sortingOrder', 'startingRenderQueue', 'renderQueue'} do
                panel[name] = x
            end
            top.manualHeight, top.manualWidth, top.scalingStyle = x, x, x
            widget.drawRegion, panel.baseClipRegion, panel.clipOffset, panel.clipSoftness = v, v, v, v
            widget:SetRect(x, x, x, x) widget:SetDimensions(x, x) panel:SetRect(x, x, x, x)
            WDGTMath.AdjustWidget(widget, x, x, x, x, x, x, x, x)
            WDGTMath.MoveRect(widget, x, x)
            WDGTTools.AdjustDepth(widget.object, x) WDGTTools.AdjustDepth(panel.object, x)
            for _, name in ipairs{'ClampIndex', 'RepeatIndex', 'IntToBinary', 'SpringLerp'} do
                WDGTMath[name](x, x)
            end
            WDGTMath.WrapAngle(x) WDGTMath.AdjustByDPI(x) WDGTTools.KeyToCaption(x)
            WDGTTools.RandomRange(x, 0) WDGTTools.FindCameraForLayer(x) WDGTTools.CreateUI(false, x)
            local _ = widget.raycastDepth, UIPanel.nextUnusedDepth
            panel:AddWidget(nil) WDGTTools.SetActive(nil, true) WDGTTools.Destroy(nil)
        )");
        // Values may be stored without harm and fail only in layout or drawing, so frames have to
        // run after each script. Nothing is compared; the loop just has to get through.
        frames(2);
    }
}

}  // namespace
}  // namespace client
