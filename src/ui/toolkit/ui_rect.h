// `UIRect`: what widgets and panels share: a place in the tree of rects, an alpha that those below
// inherit, and four sides that can be anchored to other things.
//
// A rect's life, with the hooks that subclasses override:
//
//     awake
//     enable     then `OnInit`, if it has started before
//     start      `OnInit`, then `OnStart`
//     disable
//     end        `OnDestroyCallback` comes last
//
// Whoever overrides one of these calls the base's. A rect keeps its parent and root until it is
// enabled anew: after moving one that is active, call `WDGTTools::MarkParentAsChanged`.
#pragma once

#include <string>

#include "engine/scene/component.h"
#include "ui/toolkit/callback_field.h"
#include "ui/toolkit/changing_list.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIRoot;

class UIRect : public engine::Component {
public:
    enum class AnchorType { None, Unified, Advanced };
    enum class AnchorUpdate { OnEnable, OnUpdate, OnStart };

    // Ties one side to a target: a rect, a camera's view, or any other object's place on screen.
    struct AnchorPoint {
        explicit AnchorPoint(float relative = 0) : relative(relative) {}

        Ref<Transform> target;
        float relative;    // 0 is the target's left or bottom side, 1 its right or top side
        int absolute = 0;  // pixels from there

        // Found from `target` by `ResetAnchors`.
        Ref<UIRect> rect;
        Ref<Camera> targetCam;  // that draws a target which is no rect
        Ref<Camera> view;       // the target itself, when it is a camera

        void Set(float relative, float absolute);
        void Set(Transform* target, float relative, float absolute);
        // To the one of the target's two sides and its middle that is nearest, by these distances.
        void SetToNearest(float fromLow, float fromMiddle, float fromHigh);
        // The offset that leaves the side at that position in the parent's space.
        void SetHorizontal(Transform* parent, float localPos);
        void SetVertical(Transform* parent, float localPos);
        // False for a target without sides.
        bool GetSides(Transform* relativeTo, Sides& sides) const;

        static void describe(engine::Describe<AnchorPoint>& c);
    };

    // After writing to these, call `ResetAnchors`. Being enabled turns `OnUpdate` into `OnEnable`,
    // unless the type is `None`. `Unified` gives the parent rect to sides without a target.
    AnchorType anchorType = AnchorType::None;
    AnchorPoint leftAnchor{0}, rightAnchor{1}, bottomAnchor{0}, topAnchor{1};
    AnchorUpdate updateAnchors = AnchorUpdate::OnUpdate;
    static inline bool autoClearAnchor = false;

    // As last worked out: its own alpha times those of all rects above, each with its `panelAlpha`.
    float finalAlpha = 1;

    bool hasBeenDestroyed = false;
    bool WidgetActived = false;  // between enabling and disabling
    std::string transformPath;   // see `PrintTransformPath`
    CallbackField<> OnDestroyCallback;

    SceneObject* cachedSceneObject() const { return &object(); }
    Transform* cachedTransform() const { return &transform(); }
    UIRect* parent();  // the nearest rect above its object
    UIRoot* root();
    Camera* anchorCamera();  // that draws its layer

    virtual float alpha() const = 0;
    virtual void set_alpha(float alpha) = 0;
    // A second alpha, for whoever hides this rect and all below it until their pictures are there.
    float panelAlpha() const { return mPanelAlpha; }
    void set_panelAlpha(float alpha);
    float CalculateFinalAlpha();
    // A rect that is filmed beside the screen doesn't fade with those above: its picture does.
    bool is_filmed = false;

    virtual Corners localCorners() = 0;
    virtual Corners worldCorners();
    virtual Sides GetSides(Transform* relativeTo);  // null: in the world
    virtual void SetRect(float x, float y, float width, float height) = 0;

    virtual bool canBeAnchored() const { return true; }
    virtual bool isAnchoredHorizontally() const { return leftAnchor.target || rightAnchor.target; }
    virtual bool isAnchoredVertically() const { return bottomAnchor.target || topAnchor.target; }
    bool isAnchored() const { return canBeAnchored() && has_anchor_target(); }
    bool isFullyAnchored() const;
    std::array<AnchorPoint*, 4> anchors() {
        return {&leftAnchor, &rightAnchor, &bottomAnchor, &topAnchor};
    }
    void SetAnchor(Transform* target);  // all four sides; null frees them
    void SetAnchor(SceneObject* target, int left, int bottom, int right, int top);
    void ResetAnchors();   // looks the targets up anew, and makes the anchors due
    void UpdateAnchors();  // applies them now
    void CheckAnchor();    // applies them now if they are due
    void ResetAndUpdateAnchors();
    void ClearAnchor();

    // Has it drawn anew, by what it and the rects above are now.
    virtual void Invalidate(bool includeChildren);
    // The same for it and all below when only an alpha changed, which is cheaper.
    virtual void ReChangeAlpha() { Invalidate(true); }
    virtual void ParentHasChanged();

    // "root->window->button": with four parents at most, unless `all`.
    const std::string& PrintTransformPath(bool all = false);

    static SceneObject* AddChild(SceneObject* parent);

    bool started() const { return mStarted; }

    void enable() override;
    void start() override;  // does nothing the second time, so it may be called early
    void disable() override;
    void end() override;

    static void describe(engine::Describe<UIRect>& c);

protected:
    UIRect();

    virtual void OnInit();
    virtual void OnStart() {}
    virtual void OnAnchor() = 0;  // moves and sizes it by its anchors
    virtual void anchors_became_due() {}

    bool has_anchor_target() const;
    bool anchored_every_frame() const {
        return updateAnchors == AnchorUpdate::OnUpdate && has_anchor_target();
    }
    // Where the anchors want the left, bottom, right and top side; `free` for those without one.
    // In the space of the rect's parent object.
    Vector4 anchored_sides(Vector4 free);

    ChangingList<UIRect> mChildren;
    bool mStarted = false;
    bool mIsInFront = true;  // false while an anchor's target is behind its camera

private:
    float anchored_position(const AnchorPoint& anchor, int axis, bool& in_front);
    void apply_anchors();
    void find_anchor_targets();
    void join_parent();
    void leave_parent();

    float mPanelAlpha = 1;
    bool mParentFound = false, mRootSet = false, mAnchorsCached = false;
    bool mUpdateAnchors = true;  // they are due
    std::uint32_t mUpdateFrame = ~0u;
    ListPlace place_among_children_ = 0;
    Ref<UIRect> mParent;
    Ref<UIRoot> mRoot;
    Ref<Camera> mCam;
};

}  // namespace client
