// What layouts store of rects, widgets, panels and draw calls, and what scripts see of them.
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/lua/boxed.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/script_members.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

using AnchorPoint = UIRect::AnchorPoint;

// An anchor in a script's hands: one side of a rect, which is told of what is written to it; or one
// that stands alone, to be assigned to a side.
class ScriptAnchor {
public:
    // With no rect it stands alone: its data is `alone_`, made from the number given, or from 0
    // when the script gives none.
    explicit ScriptAnchor(std::optional<float> relative = {}) : alone_(relative.value_or(0)) {}
    // Holds no copy of the side, just which rect and which member, so later reads through it show
    // what the rect has by then.
    ScriptAnchor(UIRect& rect, AnchorPoint UIRect::*side) : rect_(&rect), side_(side) {}

    // The getters, setters and calls below go through here. The rect is tested at each call, so if
    // the reference has become empty they fall back to `alone_`. The result points into the rect
    // or into this object and must not be kept longer than either.
    AnchorPoint& point() { return rect_ ? (*rect_).*side_ : alone_; }

    // Has to follow each write through `point()`, which by itself tells the rect nothing. An
    // anchor that stands alone has nobody to tell: its values count once they are assigned to a
    // side.
    void changed() {
        if (rect_) rect_->ResetAnchors();
    }

    static void describe(engine::Describe<ScriptAnchor>& c);

private:
    // A script may hold the anchor longer than the rect lives, hence a reference that can be
    // tested.
    Ref<UIRect> rect_;
    AnchorPoint UIRect::*side_ = nullptr;
    // Untouched while the anchor belongs to a rect, so if that goes, it holds the defaults rather
    // than the side's last values.
    AnchorPoint alone_;
};

// `Field` is a pointer to a data member, so one template serves the five fields. It returns by
// plain `auto`, a copy, so a script cannot use the result to write to the field past `changed`.
template <auto Field>
constexpr auto get = [](ScriptAnchor& anchor) { return anchor.point().*Field; };

// `T` is given apart from `Field`, as what a script passes need not be the type of the member: a
// plain `Transform*` for `target`, for instance.
template <auto Field, typename T>
constexpr auto set = [](ScriptAnchor& anchor, T value) {
    anchor.point().*Field = value;
    // After the write, so that `ResetAnchors` runs with the new value in place.
    anchor.changed();
};

// Wraps a method of the anchor so that the rect is told after it. The argument types come first,
// on a template of their own, because `Set` is overloaded: `Changing<float, float>` fixes the
// signature, and `&A::Set` can then mean just the one with two numbers, while
// `Changing<Transform*, float, float>` picks the one with a target.
template <typename... Args>
struct Changing {
    template <void (AnchorPoint::*Call)(Args...)>
    static constexpr auto call = [](ScriptAnchor& anchor, Args... args) {
        (anchor.point().*Call)(args...);
        anchor.changed();
    };
};

// Scripts know this class as `AnchorPoint`, the name of the struct it stands in for. `rect` and
// `targetCam` have a getter and no setter, so they are there to be read. Writing 0.5 to `relative`
// on a side runs `set`, which stores 0.5 in the rect's own member and ends in its `ResetAnchors`.
void ScriptAnchor::describe(engine::Describe<ScriptAnchor>& c) {
    using A = AnchorPoint;
    c.name("AnchorPoint")
        .constructor<std::optional<float>>("relative")
        .property<get<&A::target>, set<&A::target, Transform*>>("target")
        .property<get<&A::relative>, set<&A::relative, float>>("relative")
        .property<get<&A::absolute>, set<&A::absolute, int>>("absolute")
        .property<get<&A::rect>>("rect")
        .property<get<&A::targetCam>>("targetCam")
        .function<Changing<float, float>::call<&A::Set>>("Set", "relative, absolute")
        .function<Changing<Transform*, float, float>::call<&A::Set>>("Set",
                                                                     "target, relative, absolute")
        .function<Changing<float, float, float>::call<&A::SetToNearest>>(
            "SetToNearest", "fromLow, fromMiddle, fromHigh")
        .function<Changing<Transform*, float>::call<&A::SetHorizontal>>("SetHorizontal",
                                                                        "parent, localPos")
        .function<Changing<Transform*, float>::call<&A::SetVertical>>("SetVertical",
                                                                      "parent, localPos")
        .function<[](ScriptAnchor& anchor, Transform* relativeTo) {
            // `GetSides` fills this in and says whether it could. A script gets the sides as a
            // result, or nothing when the answer is false, so it does not see unfilled ones.
            Sides sides;
            return anchor.point().GetSides(relativeTo, sides) ? std::optional(sides) : std::nullopt;
        }>("GetSides", "relativeTo");
}

// Each read makes a new `ScriptAnchor` bound to the side. That is what lets a chain like
// `rect.leftAnchor.absolute = 5` work: the getter hands out the handle, and `set` then writes 5
// into the rect itself, not into a copy, and resets its anchors.
template <AnchorPoint UIRect::*Side>
constexpr auto get_anchor = [](UIRect& rect) { return ScriptAnchor(rect, Side); };

// Copies the values and not the tie: after `a.leftAnchor = b.leftAnchor` a later write to one side
// leaves the other as it was. The anchor passed in also stays what it was, alone or bound to its
// own rect.
template <AnchorPoint UIRect::*Side>
constexpr auto set_anchor = [](UIRect& rect, ScriptAnchor& anchor) {
    rect.*Side = anchor.point();
    // Written straight to the member, past `changed`, so the rect has to be told here.
    rect.ResetAnchors();
};

}  // namespace

// What a layout keeps of one side. `rect` and `targetCam`, which scripts can read, are not stored,
// so a layout does not carry them.
void UIRect::AnchorPoint::describe(engine::Describe<AnchorPoint>& c) {
    using R = AnchorPoint;
    c.stored<&R::target>("target")
        .stored<&R::relative>("relative")
        .stored<&R::absolute>("absolute");
}

// The four anchors appear twice, in two shapes: stored as the plain struct, and for scripts as a
// `ScriptAnchor`, so that a write from a script resets the rect's anchors. Where a method is
// overloaded, as `SetAnchor` is, each form gets a lambda, since the bare name would not say which
// is meant. `CalculateFinalAlpha` takes a frame from scripts and ignores it.
void UIRect::describe(engine::Describe<UIRect>& c) {
    using R = UIRect;
    c.base<Component>()
        .nested<ScriptAnchor>()
        .enumeration<AnchorType>("AnchorType", {{"None", AnchorType::None},
                                                {"Unified", AnchorType::Unified},
                                                {"Advanced", AnchorType::Advanced}})
        .enumeration<AnchorUpdate>("AnchorUpdate", {{"OnEnable", AnchorUpdate::OnEnable},
                                                    {"OnUpdate", AnchorUpdate::OnUpdate},
                                                    {"OnStart", AnchorUpdate::OnStart}})
        .stored<&R::anchorType>("anchorType")
        .stored<&R::leftAnchor>("leftAnchor")
        .stored<&R::rightAnchor>("rightAnchor")
        .stored<&R::bottomAnchor>("bottomAnchor")
        .stored<&R::topAnchor>("topAnchor")
        .stored<&R::updateAnchors>("updateAnchors")
        .property<get_anchor<&R::leftAnchor>, set_anchor<&R::leftAnchor>>("leftAnchor")
        .property<get_anchor<&R::rightAnchor>, set_anchor<&R::rightAnchor>>("rightAnchor")
        .property<get_anchor<&R::bottomAnchor>, set_anchor<&R::bottomAnchor>>("bottomAnchor")
        .property<get_anchor<&R::topAnchor>, set_anchor<&R::topAnchor>>("topAnchor")
        .property<[](R& rect) { return rect.updateAnchors; },
                  [](R& rect, AnchorUpdate when) {
                      rect.updateAnchors = when;
                      // A plain property would store the value and stop there; the lambda adds
                      // this call, after the write, so that the rect hears of the change.
                      rect.anchors_became_due();
                  }>("updateAnchors")
        .property<&R::alpha, &R::set_alpha>("alpha")
        .property<&R::panelAlpha, &R::set_panelAlpha>("panelAlpha")
        .property<get_callback<&R::OnDestroyCallback>, set_callback<&R::OnDestroyCallback>>(
            "OnDestroyCallback")
        .property<&R::anchorType>("anchorType")
        .property<&R::autoClearAnchor>("autoClearAnchor")
        .property<&R::finalAlpha>("finalAlpha")
        .property<[](R& rect) { return rect.hasBeenDestroyed; }>("hasBeenDestroyed")
        .property<[](R& rect) { return rect.WidgetActived; }>("WidgetActived")
        .property<&R::transformPath>("transformPath")
        .property<&R::cachedSceneObject>("cachedSceneObject")
        .property<&R::cachedTransform>("cachedTransform")
        .property<&R::parent>("parent")
        .property<&R::root>("root")
        .property<&R::anchorCamera>("anchorCamera")
        .property<&R::isAnchored>("isAnchored")
        .property<&R::isFullyAnchored>("isFullyAnchored")
        .property<&R::isAnchoredHorizontally>("isAnchoredHorizontally")
        .property<&R::isAnchoredVertically>("isAnchoredVertically")
        .property<&R::canBeAnchored>("canBeAnchored")
        .property<&R::localCorners>("localCorners")
        .property<&R::worldCorners>("worldCorners")
        .function<&R::GetSides>("GetSides", "relativeTo")
        .function<&R::SetRect>("SetRect", "x, y, width, height")
        .operation<&R::ResetAnchors>("ResetAnchors")
        .operation<&R::UpdateAnchors>("UpdateAnchors")
        .operation<&R::ResetAndUpdateAnchors>("ResetAndUpdateAnchors")
        .operation<&R::ParentHasChanged>("ParentHasChanged")
        .function<&R::AddChild>("AddChild", "parent")
        .function<[](R& rect, std::optional<int>) { return rect.CalculateFinalAlpha(); }>(
            "CalculateFinalAlpha", "frame")
        .function<[](R& rect, Transform* target) { rect.SetAnchor(target); }>("SetAnchor", "target")
        .function<[](R& rect, SceneObject& target) { rect.SetAnchor(&target.transform()); }>(
            "SetAnchor", "target")
        .function<[](R& rect, SceneObject* target, int left, int bottom, int right, int top) {
            rect.SetAnchor(target, left, bottom, right, top);
        }>("SetAnchor", "target, left, bottom, right, top");
}

// Layouts store the fields themselves, such as `mWidth`, while scripts reach the same things
// through `width` and `set_width`. `pivot` and `rawPivot` share a getter and differ in the setter.
// A new field that has to be kept in a layout needs a `stored` line; a `property` line alone shows
// it to scripts.
void UIWidget::describe(engine::Describe<UIWidget>& c) {
    using R = UIWidget;
    // Fields given by the same pointer in both lists, `hideIfOffScreen` for one, are bound without
    // a setter, so no code of the widget runs when a script touches them.
    c.base<UIRect>()
        .enumeration<Pivot>("Pivot", {{"TopLeft", Pivot::TopLeft},
                                      {"Top", Pivot::Top},
                                      {"TopRight", Pivot::TopRight},
                                      {"Left", Pivot::Left},
                                      {"Center", Pivot::Center},
                                      {"Right", Pivot::Right},
                                      {"BottomLeft", Pivot::BottomLeft},
                                      {"Bottom", Pivot::Bottom},
                                      {"BottomRight", Pivot::BottomRight}})
        .enumeration<AspectRatioSource>("AspectRatioSource",
                                        {{"Free", AspectRatioSource::Free},
                                         {"BasedOnWidth", AspectRatioSource::BasedOnWidth},
                                         {"BasedOnHeight", AspectRatioSource::BasedOnHeight}})
        .enumeration<WidgetType>("WidgetType", {{"Widget", WidgetType::Widget},
                                                {"Sprite", WidgetType::Sprite},
                                                {"Label", WidgetType::Label},
                                                {"Texture", WidgetType::Texture},
                                                {"Polygon", WidgetType::Polygon},
                                                {"Particle", WidgetType::Particle}})
        .stored<&R::mColor>("mColor")
        .stored<&R::mPivot>("mPivot")
        .stored<&R::mWidth>("mWidth")
        .stored<&R::mHeight>("mHeight")
        .stored<&R::mDepth>("mDepth")
        .stored<&R::mDrawRegion>("mDrawRegion")
        .stored<&R::autoResizeBoxCollider>("autoResizeBoxCollider")
        .stored<&R::hideIfOffScreen>("hideIfOffScreen")
        .stored<&R::keepAspectRatio>("keepAspectRatio")
        .stored<&R::aspectRatio>("aspectRatio")
        .stored<&R::LogicTag>("LogicTag")
        .property<&R::autoResizeBoxCollider>("autoResizeBoxCollider")
        .property<&R::hideIfOffScreen>("hideIfOffScreen")
        .property<&R::keepAspectRatio>("keepAspectRatio")
        .property<&R::aspectRatio>("aspectRatio")
        .property<&R::LogicTag>("LogicTag")
        .property<&R::width, &R::set_width>("width")
        .property<&R::height, &R::set_height>("height")
        .property<&R::pivot, &R::set_pivot>("pivot")
        .property<&R::depth, &R::set_depth>("depth")
        .property<&R::color, &R::set_color>("color")
        .property<&R::drawRegion, &R::set_drawRegion>("drawRegion")
        .property<&R::material, &R::set_material>("material")
        .property<&R::shader, &R::set_shader>("shader")
        .property<&R::border, &R::set_border>("border")
        .property<&R::pivot, &R::set_rawPivot>("rawPivot")
        .property<get_callback<&R::onChange>, set_callback<&R::onChange>>("onChange")
        .property<&R::hitCheck>("hitCheck")
        .property<&R::sizeofThreeDElement>("sizeofThreeDElement")
        .property<&R::useSpecialMatrix>("useSpecialMatrix")
        .property<&R::widgetType>("widgetType")
        .property<&R::pivotOffset>("pivotOffset")
        .property<&R::raycastDepth>("raycastDepth")
        .property<&R::isVisible>("isVisible")
        .property<&R::hasVertices>("hasVertices")
        .property<&R::localSize>("localSize")
        .property<&R::localCenter>("localCenter")
        .property<&R::worldCenter>("worldCenter")
        .property<&R::drawingDimensions>("drawingDimensions")
        .property<&R::minWidth>("minWidth")
        .property<&R::minHeight>("minHeight")
        .property<&R::panel>("panel")
        .property<&R::drawCall>("drawCall")
        .function<&R::SetDimensions>("SetDimensions", "width, height")
        .operation<&R::MakePixelPerfect>("MakePixelPerfect")
        .function<&R::BringtoFront>("BringtoFront")
        .function<&R::Create>("Create", "parent");
}

// Clip settings, depth and sorting order are stored as fields and reach scripts through setters;
// plain options such as `widgetsAreStatic` are the same member in both lists. `mAlpha` is stored
// here, but a script's `alpha` is described with `UIRect`. Several functions are lambdas, some to
// choose one overload, as with `IsVisible` for a widget or a point, and `Find` to fill in
// arguments that a script leaves out.
void UIPanel::describe(engine::Describe<UIPanel>& c) {
    using R = UIPanel;
    c.base<UIRect>()
        .enumeration<RenderQueue>("RenderQueue", {{"Automatic", RenderQueue::Automatic},
                                                  {"StartAt", RenderQueue::StartAt},
                                                  {"Explicit", RenderQueue::Explicit}})
        .enumeration<CalculateAlphaType>("CalculateAlphaType",
                                         {{"Normal", CalculateAlphaType::Normal},
                                          {"AllIsVisible", CalculateAlphaType::AllIsVisible},
                                          {"SpecialVisible", CalculateAlphaType::SpecialVisible}})
        .stored<&R::mClipTexture>("mClipTexture")
        .stored<&R::mAlpha>("mAlpha")
        .stored<&R::mClipping>("mClipping")
        .stored<&R::mClipRange>("mClipRange")
        .stored<&R::mClipSoftness>("mClipSoftness")
        .stored<&R::mDepth>("mDepth")
        .stored<&R::mSortingOrder>("mSortingOrder")
        .stored<&R::mClipOffset>("mClipOffset")
        .stored<&R::calculateAlphaType>("calculateAlphaType")
        .stored<&R::showInPanelTool>("showInPanelTool")
        .stored<&R::generateNormals>("generateNormals")
        .stored<&R::widgetsAreStatic>("widgetsAreStatic")
        .stored<&R::cullWhileDragging>("cullWhileDragging")
        .stored<&R::alwaysOnScreen>("alwaysOnScreen")
        .stored<&R::anchorOffset>("anchorOffset")
        .stored<&R::softBorderPadding>("softBorderPadding")
        .stored<&R::renderQueue>("renderQueue")
        .stored<&R::startingRenderQueue>("startingRenderQueue")
        .stored<&R::rebuildBoundingBox>("rebuildBoundingBox")
        .stored<&R::bMustTrimBuffer>("bMustTrimBuffer")
        .property<&R::calculateAlphaType>("calculateAlphaType")
        .property<&R::showInPanelTool>("showInPanelTool")
        .property<&R::generateNormals>("generateNormals")
        .property<&R::widgetsAreStatic>("widgetsAreStatic")
        .property<&R::cullWhileDragging>("cullWhileDragging")
        .property<&R::alwaysOnScreen>("alwaysOnScreen")
        .property<&R::anchorOffset>("anchorOffset")
        .property<&R::softBorderPadding>("softBorderPadding")
        .property<&R::renderQueue>("renderQueue")
        .property<&R::startingRenderQueue>("startingRenderQueue")
        .property<&R::rebuildBoundingBox>("rebuildBoundingBox")
        .property<&R::bMustTrimBuffer>("bMustTrimBuffer")
        .property<&R::depth, &R::set_depth>("depth")
        .property<&R::sortingOrder, &R::set_sortingOrder>("sortingOrder")
        .property<&R::clipping, &R::set_clipping>("clipping")
        .property<&R::baseClipRegion, &R::set_baseClipRegion>("baseClipRegion")
        .property<&R::clipOffset, &R::set_clipOffset>("clipOffset")
        .property<&R::clipSoftness, &R::set_clipSoftness>("clipSoftness")
        .property<&R::clipTexture, &R::set_clipTexture>("clipTexture")
        .property<get_callback<&R::onGeometryUpdated>, set_callback<&R::onGeometryUpdated>>(
            "onGeometryUpdated")
        .property<get_callback<&R::onClipMove>, set_callback<&R::onClipMove>>("onClipMove")
        .property<&R::IsRemoveWidgetHitRebuild>("IsRemoveWidgetHitRebuild")
        .property<&R::widgetListChanged>("widgetListChanged")
        .property<&R::drawBB>("drawBB")
        .property<&R::finalClipRegion>("finalClipRegion")
        .property<&R::clipCount>("clipCount")
        .property<&R::hasClipping>("hasClipping")
        .property<&R::hasCumulativeClipping>("hasCumulativeClipping")
        .property<&R::drawCallCount>("drawCallCount")
        .property<&R::width>("width")
        .property<&R::height>("height")
        .property<&R::parentPanel>("parentPanel")
        .property<&R::nextUnusedDepth>("nextUnusedDepth")
        .function<&R::GetAllChildrenDrawCallCount>("GetAllChildrenDrawCallCount")
        .function<[](R& panel, UIWidget* widget) {
            // A null widget is passed over, and one that is in this panel already does not join a
            // second time.
            if (widget && widget->panel() != &panel) widget->JoinPanel(panel);
        }>("AddWidget", "widget")
        .function<&R::SortWidgets>("SortWidgets")
        .function<&R::SetDirty>("SetDirty")
        .function<&R::RebuildAllDrawCalls>("RebuildAllDrawCalls")
        .function<&R::Invalidate>("Invalidate", "includeChildren")
        .function<&R::Affects>("Affects", "widget")
        .function<&R::Create>("Create", "parent")
        .function<[](UIPanel* a, UIPanel* b) { return CompareFunc(a, b); }>("CompareFunc", "a, b")
        .function<&R::CalculateConstrainOffset>("CalculateConstrainOffset", "min, max")
        .function<&R::GetWindowSize>("GetWindowSize")
        .function<&R::GetViewSize>("GetViewSize")
        .function<&R::GetBoundingBox>("GetBoundingBox")
        .function<&R::Refresh>("Refresh")
        .function<[](R& panel, UIWidget* widget) { return panel.IsVisible(widget); }>("IsVisible",
                                                                                      "widget")
        .function<[](R& panel, Vector3 point) { return panel.IsVisible(point); }>("IsVisible",
                                                                                  "point")
        .function<[](Transform* transform, std::optional<bool> create, std::optional<int> layer) {
            // Left out, `create` counts as false and `layer` as -1, so `Find(transform)` from a
            // script becomes `Find(transform, false, -1)`.
            return Find(transform, create.value_or(false), layer.value_or(-1));
        }>("Find", "transform, create, layer")
        .function<[](R& panel, Transform* target, bool immediate) {
            return panel.ConstrainTargetToBounds(target, immediate);
        }>("ConstrainTargetToBounds", "target, immediate")
        .function<[](R& panel, Transform* target, Bounds bounds, bool immediate) {
            // `bounds` is this lambda's own copy. The call stands apart because whatever it does
            // to `bounds` has to be complete before the pair is built: inside `std::pair(...)` the
            // order in which the two arguments are evaluated is not fixed.
            const bool moved = panel.ConstrainTargetToBounds(target, bounds, immediate);
            // A script gets two results: the call's answer, and the bounds as it left them, which
            // would otherwise be lost with the copy.
            return std::pair(moved, bounds);
        }>("ConstrainTargetToBounds", "target, bounds, immediate");
}

// No field is stored and no method is offered: scripts get the clipping names, the filter and the
// renderer.
void UIDrawCall::describe(engine::Describe<UIDrawCall>& c) {
    using R = UIDrawCall;
    c.base<Component>()
        .enumeration<Clipping>("Clipping",
                               {{"None", Clipping::None},
                                {"TextureMask", Clipping::TextureMask},
                                {"SoftClip", Clipping::SoftClip},
                                {"ConstrainButDontClip", Clipping::ConstrainButDontClip}})
        .property<&R::mFilter>("mFilter")
        .property<&R::mRenderer>("mRenderer");
}

}  // namespace client
