// `UIWidget`: a rectangle with a size, a pivot, a colour and a depth, and the base of all that
// draws. It belongs to the nearest panel above it, which batches its quads into a draw call.
//
// A subclass gives its `widgetType`, what it is drawn with, and its quads in its own space:
//
//     void UIThing::OnFill(BetterListVector3& verts, BetterListVector2& uvs,
//                          BetterListColor32& cols) { ... }      // alphas by `finalAlpha`
//     void UIThing::set_shape(Shape shape) { mShape = shape; MarkAsChanged(); }
//     void UIThing::set_material(Material* m) { mMat = m; RebindPanel(); }
//
// A widget at rest costs nothing: the panel's pass calls its hooks only when it asked for that.
//
//     UpdateRes   once after it joined its panel, and after each `request_resources`
//     OnUpdate    when it is changed, after `request_update`, or always with `set_every_frame`
//     OnFill      when it is changed, and can be seen
//
// Moving it needs no new fill, and nor does fading while all its vertices carry its own alpha.
// Hooks and callbacks may do anything, even destroy the widget or its panel.
#pragma once

#include "ui/toolkit/panel_entry.h"
#include "ui/toolkit/ui_rect.h"

namespace client {

class UIWidget : public UIRect, private PanelEntry {
public:
    enum class Pivot {
        TopLeft,
        Top,
        TopRight,
        Left,
        Center,
        Right,
        BottomLeft,
        Bottom,
        BottomRight,
    };
    enum class AspectRatioSource { Free, BasedOnWidth, BasedOnHeight };
    enum class WidgetType { Widget, Sprite, Label, Texture, Polygon, Particle, TextMesh };

    static constexpr int kMinDepth = -999, kMaxDepth = 950;

    UIWidget();

    // A plain `Widget` is only a rectangle: it never draws.
    virtual WidgetType widgetType() const { return WidgetType::Widget; }

    // Size and place. A side that is anchored keeps to its anchor.
    virtual int width() const { return mWidth; }
    virtual int height() const { return mHeight; }
    virtual void set_width(int width);
    virtual void set_height(int height);
    virtual int minWidth() { return 2; }
    virtual int minHeight() { return 2; }
    void SetDimensions(int width, int height);
    void SetRect(float x, float y, float width, float height) override;
    virtual void MakePixelPerfect();

    Pivot pivot() const { return mPivot; }
    void set_pivot(Pivot pivot);     // the rectangle stays where it is
    void set_rawPivot(Pivot pivot);  // the object does
    Vector2 pivotOffset() const;

    Corners localCorners() override;
    virtual Vector2 localSize();
    Vector3 localCenter();
    Vector3 worldCenter();

    // The part that is drawn as left, bottom, right, top: in fractions, and in its own space.
    Vector4 drawRegion() const { return mDrawRegion; }
    void set_drawRegion(Vector4 region);
    virtual Vector4 drawingDimensions();
    virtual Vector4 border() { return Vector4(0); }
    virtual void set_border(Vector4) {}

    // Lower ones are drawn first.
    virtual int depth() const { return mDepth; }
    virtual void set_depth(int depth);
    int raycastDepth();
    void BringtoFront();
    static int PanelCompareFunc(const UIWidget& left, const UIWidget& right);
    std::pair<int, std::uint32_t> order_in_panel() const;  // what that compares
    static int FullCompareFunc(const UIWidget& left, const UIWidget& right);

    Color color() const { return mColor; }
    void set_color(Color color);
    float alpha() const override { return mColor.a; }
    void set_alpha(float alpha) override;  // shows with the next pass

    // Widgets share a draw call while these three are the same. Texture and shader are the
    // material's, unless overridden.
    virtual Material* material() { return nullptr; }
    virtual void set_material(Material*) {}
    virtual Texture* mainTexture();
    virtual void set_mainTexture(Texture*) {}
    virtual Shader* shader();
    virtual void set_shader(Shader*) {}
    virtual bool premultipliedAlpha() { return false; }

    // Asked of a label with a distance-field shader, about another label: whether that one can be
    // drawn with this one's material.
    virtual bool CanMergeFontDc(UIWidget& /*other*/) { return false; }

    bool isVisible() const {
        return mIsVisibleByPanel && mIsVisibleByAlpha && mIsInFront && WidgetActived;
    }
    bool hasVertices() const { return geometry.hasVertices(); }
    bool drawn() const { return isVisible() && hasVertices(); }
    bool UpdateVisibility(bool visibleByAlpha, bool visibleByPanel);  // whether that is new
    void SetVisibleByPanel(bool visible);  // the answer of one that has `ignorCaculateVisible`

    UIPanel* panel() const { return owner; }
    UIDrawCall* drawCall() const { return draw_call; }
    UIPanel* CreatePanel();  // finds its panel, or waits for one; nothing while it is disabled
    bool waits_for_panel() const;
    void JoinPanel(UIPanel& panel);
    void RebindPanel();  // after a change of its material, texture or shader
    void RemoveFromPanel();
    void CheckLayer();  // takes its panel's
    void ParentHasChanged() override;

    virtual void FetchAnew() {}    // what it had fetched by name is gone
    virtual void MarkAsChanged();  // the next pass fills it anew
    void SetDirty();               // the next pass hands its quads to the draw call anew
    void Invalidate(bool includeChildren) override;
    void ReChangeAlpha() override;

    // What its panel's pass calls, in this order, when it is due. The last may be called at any
    // time, and tells whether the draw call has to take the quads again.
    virtual void UpdateRes() {}
    void UpdateSelf();
    static void apply_fades();  // of all widgets
    bool UpdateTransform();     // whether it has moved or is changed
    bool UpdateGeometry();

    // Stands over the target in each pass: flat on the screen, or facing the camera in the world.
    // There it is as large at any distance: as on the screen when `sizeofThreeDElement` is 0.5, and
    // twice that at 1.
    void SetFollowTarget(Transform* target, bool threeDMode);  // in 3D it has the world's size
    static inline float sizeofThreeDElement = 0.5f;

    static UIWidget* Create(SceneObject* parent);
    static UIWidget& of(PanelEntry& entry) { return static_cast<UIWidget&>(entry); }

    UIGeometry geometry;
    bool fillGeometry = true;  // false: its owner fills `geometry`, and marks it as changed

    AspectRatioSource keepAspectRatio = AspectRatioSource::Free;
    float aspectRatio = 1;  // width by height
    bool autoResizeBoxCollider = false;
    bool hideIfOffScreen = false;  // is tested against its panels even when they don't clip
    bool ignorCaculateVisible = false, visibleByPanel = false;
    bool useSpecialMatrix = false;  // only kept for scripts
    int LogicTag = 0;               // likewise

    CallbackField<> onChange;                          // it moved, or has another size
    CallbackField<bool> onVisibleChange;               // the result of each test against its panels
    CallbackField<UIWidget*, UIGeometry&> onPostFill;  // after each `OnFill`; may change the quads
    std::function<void(UIDrawCall*)> onDrawCallChanged;
    std::function<bool(Vector3 worldPosition)> hitCheck;
    const std::function<void(Material*)>& onRender() const { return mOnRender; }
    void set_onRender(std::function<void(Material*)> callback);  // before its draw call is drawn

    void enable() override;
    void start() override;
    void disable() override;
    void end() override;

    static void describe(engine::Describe<UIWidget>& c);

protected:
    virtual void OnUpdate() {}
    virtual void OnFill(BetterListVector3& /*verts*/, BetterListVector2& /*uvs*/,
                        BetterListColor32& /*cols*/) {}
    // In place of the other, when any extra channel is required. The others are null.
    virtual void OnFill(BetterListVector3& /*verts*/, BetterListVector2& /*uvs*/,
                        BetterListColor32& /*cols*/, BetterListVector2* /*uv2s*/,
                        BetterListVector4* /*uv3s*/, BetterListVector3* /*normals*/) {}
    virtual bool requireUV2() { return false; }
    virtual bool requireUV3() { return false; }
    virtual bool requireNormal() { return false; }
    virtual void UpgradeFrom265();  // older layouts kept the size in the object's scale
    virtual void OnRelease() {}     // at its end: gives back what it has fetched
    // By anybody but its anchors; perhaps the one that it has.
    virtual void size_was_given() {}

    void OnInit() override;
    void OnAnchor() override;
    void anchors_became_due() override { request_update(); }

    bool changed() const { return due.fill; }
    void set_changed() { request({.fill = true}); }  // `MarkAsChanged`, whatever overrides it
    void request_resources() { request({.resources = true}); }
    void request_update() { request({.update = true}); }
    void set_every_frame(bool on);
    void ResizeCollider();  // if it has `autoResizeBoxCollider`

    Color mColor{1, 1, 1, 1};
    Pivot mPivot = Pivot::Center;
    int mWidth = 100, mHeight = 100;
    int mDepth = 0;
    Vector4 mDrawRegion{0, 0, 1, 1};

private:
    void request(Due more);  // of the next pass
    bool FindPanel();
    void UpdateFollowTarget();
    void resize_along(int axis, int size);
    void resize(int width, int height);
    void fill();
    bool place_in_panel();  // whether that differs from before
    bool can_fade_in_place() const;

    bool mIsVisibleByAlpha = true, mIsVisibleByPanel = true;
    bool every_frame_ = false, threeDMode = false;
    bool fades_ = false;    // its new alpha waits for `apply_fades`
    float even_alpha_ = 0;  // that all vertices got with the last fill; else 0
    Matrix4x4 mLocalToPanel{1};
    Ref<Transform> mFollowTarget;
    Vector3 flat_scale_{1};  // its own, while it has another in 3D
    std::function<void(Material*)> mOnRender;
};

inline UIWidget& PanelEntry::widget() { return UIWidget::of(*this); }
inline const UIWidget& PanelEntry::widget() const {
    return const_cast<PanelEntry*>(this)->widget();
}

}  // namespace client
