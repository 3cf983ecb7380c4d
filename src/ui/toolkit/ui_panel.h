// `UIPanel`: owns the widgets below it up to the next panel, batches them into draw calls, clips
// them, and has a depth among all panels, from which their render queues follow.
//
// Panels don't drive themselves. `UpdatePanel`, once a frame after all late steps, is the pass:
//
//     1. widgets that wait for a panel look for one
//     2. widgets ask for their pictures (`UpdateRes`), then `processResRequest` runs
//     3. each panel, lowest depth first: anchors, fades, `OnUpdate`, visibility, fills, meshes
//     4. render queues are numbered from 3000, five for each draw call; `profilerUpdate` runs
//
// It works only on widgets that changed, moved or ask for every frame: `panel_entry.h` follows such
// a change to the screen. Quads are kept in the panel's space, so moving a panel, as scrolling
// does, fills and uploads nothing.
#pragma once

#include <vector>

#include "ui/toolkit/draw_call_list.h"
#include "ui/toolkit/ui_draw_call.h"
#include "ui/toolkit/ui_rect.h"

namespace client {

class UIPanel : public UIRect {
public:
    using Clipping = UIDrawCall::Clipping;
    enum class RenderQueue { Automatic, StartAt, Explicit };
    enum class CalculateAlphaType { Normal, AllIsVisible, SpecialVisible };

    UIPanel();

    static void UpdatePanel();
    // The pass for this panel alone, at once; nothing while a pass is running.
    void Refresh();
    // For whoever marks widgets as changed in the middle of a pass, as a rebuilt font texture does:
    // those that it has already filled are filled again before it ends.
    static void RefillInThisPass();

    static inline std::function<void()> processResRequest, profilerUpdate;
    static inline bool selfLateUpdate = false;  // panels run the pass and the tweens themselves
    static inline int mPerDrawcallRQStep = 5;

    static std::vector<UIPanel*> list();  // those that are enabled and have started, in order
    static int nextUnusedDepth();
    static int CompareFunc(const UIPanel* a, const UIPanel* b);
    // The nearest at or above the transform. A missing one can be made, with a root of its own.
    static UIPanel* Find(Transform* transform, bool createIfMissing = false, int layer = -1);
    static UIPanel* Create(SceneObject* parent);

    int depth() const { return mDepth; }
    void set_depth(int depth);
    int sortingOrder() const { return mSortingOrder; }
    void set_sortingOrder(int order) { mSortingOrder = order; }
    float alpha() const override { return mAlpha; }
    void set_alpha(float alpha) override;
    UIPanel* parentPanel() const { return mParentPanel.get(); }

    // Regions are the middle's x and y, the width and the height, in the panel's space.
    Clipping clipping() const { return mClipping; }
    void set_clipping(Clipping clipping);
    Vector4 baseClipRegion() const { return mClipRange; }
    void set_baseClipRegion(Vector4 region);
    Vector2 clipOffset() const { return mClipOffset; }  // by which scrolling has moved the region
    void set_clipOffset(Vector2 offset);
    Vector4 finalClipRegion();
    Vector2 clipSoftness() const { return mClipSoftness; }
    void set_clipSoftness(Vector2 softness) { mClipSoftness = softness; }
    Texture* clipTexture() const;
    void set_clipTexture(Texture* texture);
    bool hasClipping() const {
        return mClipping == Clipping::TextureMask || mClipping == Clipping::SoftClip;
    }
    int clipCount() const;  // of this panel and those above
    bool hasCumulativeClipping() const { return clipCount() != 0; }

    // The clip region's size; without clipping, the screen's.
    Vector2 GetViewSize();
    float width() { return GetViewSize().x; }
    float height() { return GetViewSize().y; }
    Vector2 GetWindowSize();  // the screen in the root's units
    // Of the clip region; without clipping, of the window.
    Corners localCorners() override;
    Corners worldCorners() override;
    Sides GetSides(Transform* relativeTo) override;
    void SetRect(float x, float y, float width, float height) override;
    bool canBeAnchored() const override { return false; }

    // Whether any of it can be seen through this panel and those above. The widget is told.
    bool IsVisible(UIWidget* widget);
    // Whether a point of the world lies inside this panel's clip rectangle; any does without one.
    bool IsVisible(Vector3 worldPosition);
    bool Affects(UIWidget* widget) const;  // it belongs to this panel or one that this clips

    // What moves a rectangle in the panel's space into the clip region, less its soft edge.
    virtual Vector3 CalculateConstrainOffset(Vector2 min, Vector2 max);
    // Moves the target's widgets into the region; false when they were there.
    bool ConstrainTargetToBounds(Transform* target, bool immediate);
    bool ConstrainTargetToBounds(Transform* target, Bounds& targetBounds, bool immediate);
    Bounds GetBoundingBox();  // of all its quads, in its own space

    // What widgets and draw calls tell their panel. Others call `UIWidget::JoinPanel`.
    void AddWidget(PanelEntry& widget);
    void RemoveWidget(PanelEntry& widget);
    static ChangingList<PanelEntry>& creatingPanelList();  // those that wait for a panel
    void request(Due due) { due_ |= due; }                 // of the next pass
    void test_visibility(UIWidget& widget, bool clipped);  // by this panel or any above
    void RemoveDrawCall(UIDrawCall* drawCall);
    void warn_of_tilt();  // once: it can't be clipped properly

    void SortWidgets();
    std::vector<UIWidget*> widgets();                               // in drawing order
    static bool CreatePanelContainsWidget(const UIWidget* widget);  // it waits for a panel

    const std::vector<UIDrawCall*>& drawCalls() const { return draw_calls_.all(); }
    int drawCallCount() const { return static_cast<int>(drawCalls().size()); }
    int GetAllChildrenDrawCallCount();
    bool FillDrawCall(UIDrawCall* drawCall);  // at once; false when it has no quads
    void Rebuild();                           // the next pass batches all widgets anew
    void RebuildAllDrawCalls() {}             // does nothing, as scripts know it
    void SetDirty();
    void Invalidate(bool includeChildren) override;
    void ParentHasChanged() override;

    // For its scroll view: without `cullWhileDragging`, nothing is hidden while this is on.
    void set_dragged(bool dragged) { dragged_ = dragged; }

    RenderQueue renderQueue = RenderQueue::Automatic;
    int startingRenderQueue = 3000;
    CalculateAlphaType calculateAlphaType = CalculateAlphaType::Normal;
    bool widgetsAreStatic = false;  // they are never tested for movement
    bool cullWhileDragging = true;
    bool alwaysOnScreen = false;
    bool anchorOffset = false;  // without clipping, its sides move along with it
    bool softBorderPadding = true;
    bool rebuildBoundingBox = false;  // see `UIDrawCall::useConstBounds`
    bool is3DHudFollow = false;       // one of its widgets follows a target in the world, in 3D
    Vector4 drawCallClipRange{0};     // the middle and half the size, as of the last pass

    // Only kept for layouts and scripts.
    bool showInPanelTool = true, generateNormals = false, bMustTrimBuffer = false;
    bool IsRemoveWidgetHitRebuild = true, widgetListChanged = false, drawBB = false;

    CallbackField<> onGeometryUpdated;
    CallbackField<> onClipRegionChanged;  // for its scroll view; before `onClipMove`
    CallbackField<UIPanel*> onClipMove;   // the region or the offset
    CallbackField<> onDrawCallsChanged;   // a pass has refilled one, or their number is new

    void enable() override;
    void update() override;
    void late_update() override;
    void disable() override;
    void end() override;

    static void describe(engine::Describe<UIPanel>& c);

protected:
    virtual void FillAllDrawCalls();
    void OnInit() override;
    void OnAnchor() override;

private:
    // A widget's transform as the last pass left it. While nothing else is due, these are all that
    // the next one looks at.
    struct Watched {
        const Transform* transform;
        std::uint32_t changes;
    };

    static inline std::uint32_t pass_ = 0;  // the number of the one that runs, or ran last

    static ChangingList<UIPanel>& panels();
    static void list_changed();
    static void CreateWidgetsPanel();
    static void update_panels();
    static void number_render_queues();

    void UpdaetWidgetsRes();
    void UpdateSelf();
    void UpdateLayers();
    void refill_what_lost_its_texture();
    void UpdateWidgets();
    void update_due_widgets();
    bool update_geometries();  // whether any changed
    bool update_geometry(PanelEntry& entry, bool retest, bool clipped);
    void fill_draw_calls();
    void UpdateDrawCalls();
    Vector3 position_of_draw_calls();
    void InvalidateClipping();
    void find_parent_panel();
    bool any_widget_moved() const;
    bool overlaps(const Corners& corners);  // in its own space
    bool used_for_ui();
    bool takes_pointer_in_3d();
    Corners corners_in(Transform* space);
    void sort_widgets();

    ChangingList<PanelEntry> widgets_{&PanelEntry::place};
    DrawCallList draw_calls_{*this};
    std::vector<Watched> watched_;
    ListPlace place_ = 0;
    int first_sequence_ = 0;  // of its draw calls among all

    // What the next pass has to do: for the widgets, and for the panel itself.
    Due due_;
    bool mRebuild = true, mResized = false, mSortWidgets = false;

    bool dragged_ = false, mForced = false;
    bool warned_of_tilt_ = false;
    int mLayer = -1;
    int last_draw_call_count_ = 0;
    std::uint32_t placed_changes_ = 0;  // of its transform, when the draw calls were placed
    Vector3 draw_call_position_{0};
    Ref<UIPanel> mParentPanel;

    Ref<Texture> mClipTexture;
    float mAlpha = 1;
    Clipping mClipping = Clipping::None;
    Vector4 mClipRange{0};
    Vector2 mClipSoftness{0};
    Vector2 mClipOffset{0};
    int mDepth = 0, mSortingOrder = 0;
};

}  // namespace client
