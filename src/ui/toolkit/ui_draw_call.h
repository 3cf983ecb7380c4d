// `UIDrawCall`: one mesh and one material that draw a run of widgets of one panel.
//
// Panels make, fill and destroy them. Each is a component on an object of its own under
// "DC Manager"; one that is destroyed waits under "Inactive" to be used again, so a pointer to it
// is good only until its widget is told of another.
//
// It draws with a copy of its base material, whose shader is the twin for its panel's clipping:
//
//     "Hidden/NAME 1" to "Hidden/NAME 4"     inside so many clipping panels
//     "Hidden/NAME (TextureClip)"            inside a panel with a mask
//
// The twins get their rectangles as "_ClipRange0", "_ClipRange1", "_ClipRange2", "_ClipRange4"
// (sic), their soft edges and angles as "_ClipArgs0" to "_ClipArgs3", the mask as "_ClipTex".
#pragma once

#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/panel_entry.h"

namespace engine {
class Mesh;
class MeshFilter;
class MeshRenderer;
}  // namespace engine

namespace client {

class UIDrawCall : public engine::Component, public VertexLists {
public:
    enum class Clipping { None = 0, TextureMask = 1, SoftClip = 3, ConstrainButDontClip = 4 };

    static constexpr int kVertexLimit = 65000;  // so many are refused

    // Meshes aren't measured, and so never culled, unless their panel has `rebuildBoundingBox`.
    static inline bool useConstBounds = false;

    UIDrawCall();

    static UIDrawCall* Create(UIPanel& panel, Material* material, Texture* texture, Shader* shader);
    static void Destroy(UIDrawCall* drawCall);
    static void ClearAll();         // all that are in use; their panels will build new ones
    static void ReleaseInactive();  // ends those that wait
    static void ReleaseAll();       // both
    static int Count(const UIPanel* panel);
    static std::vector<UIDrawCall*> activeList();
    static std::vector<UIDrawCall*> inactiveList();

    UIPanel* panel() const { return panel_; }

    Material* baseMaterial() const;
    void set_baseMaterial(Material* material);
    Material* dynamicMaterial() const;  // the copy that it draws with; none before its first fill
    Texture* mainTexture() const;
    void set_mainTexture(Texture* texture);
    bool drop_lost_texture();  // true when its texture has ended, once
    Shader* shader() const;
    void set_shader(Shader* shader);
    // Its labels go together by their fonts, whatever their materials are.
    bool draws_distance_fields() const { return distance_fields_; }
    void UpdateMaterials();  // makes the copy anew if it no longer fits
    void RebuildMaterial();  // in any case, as after a change of the base material's values

    int renderQueue() const { return mRenderQueue; }
    void set_renderQueue(int queue);
    int finalRenderQueue() const;
    int sortingOrder() const;
    void set_sortingOrder(int order);

    bool isActive() const { return mActive; }
    void set_isActive(bool active);
    // For a widget that only holds a place in the order for something else. While the renderer is
    // off, the mesh isn't filled either.
    bool RendererEnable() const { return mRendererEnable; }
    void DisableMeshRenderer();
    void EnableMeshRenderer();
    // For this frame: offers its renderer to the post-processing stack, which then draws it alone.
    void AddThisToCommandBuffer();
    void set_hud_follow(bool on) {  // whether the stack draws it
        if (std::exchange(mIsHudFollow, on) != on) show_renderer();
    }

    Transform* cachedTransform() const { return &transform(); }
    engine::Mesh* mesh() const;
    engine::MeshRenderer* renderer() const;
    int triangles() const { return mTriangles; }
    int clipCount() const { return mClipCount; }
    bool isClipped() const { return mClipCount != 0; }

    // A widget's changed quads are written over its old ones if they fit; else all are gathered
    // anew. `fill` does what is due after that, and is false when there are no quads.
    void take_anew(const PanelEntry& entry);
    bool is_due() const { return isDirty || mesh_is_behind_; }
    bool fill();

    // Makes the mesh from the vertex lists. What is no whole quads, or too much, is logged and
    // leaves it empty.
    void UpdateGeometry();

    // `range` is the middle and the half size, in the panel's space; the angle is in degrees.
    void SetClipping(int index, Vector4 range, Vector2 softness, float angle);

    ChangingList<PanelEntry> widgets{&PanelEntry::place_in_draw_call};
    ExtraChannels extras;
    bool isDirty = false;  // it has to gather its widgets' quads anew
    bool alwaysOnScreen = false;
    bool rebuildBoundingBox = false;
    bool hasSetTrans = false;
    Ref<Texture> clipTexture;

    // All three are dropped when it is destroyed.
    std::function<void(int)> onRenderQueueChanged;  // in every pass, changed or not
    std::function<void()> onClipChanged;            // before it is drawn, for each of its panels
    std::function<void(Material*)> onRender;        // before that, and before its widgets' own

    void will_render() override;
    void disable() override;
    void end() override;

    static void describe(engine::Describe<UIDrawCall>& c);

private:
    static ChangingList<UIDrawCall>& active();
    bool gather_quads();  // false when there are none
    void leave_panel();
    void empty_mesh();
    void show_renderer();
    Shader* find_clipped_shader();
    void clip_by_panels();

    UIPanel* panel_ = nullptr;
    ListPlace place_ = 0;
    Ref<Material> mMaterial, mDynamicMat;
    Ref<Texture> mTexture;
    Ref<Shader> mShader;
    Ref<engine::Mesh> mMesh;
    Ref<engine::MeshFilter> mFilter;
    Ref<engine::MeshRenderer> mRenderer;
    std::vector<Ref<UIWidget>> render_listeners_;
    int mClipCount = 0, mRenderQueue = 3000, mTriangles = 0;
    std::uint32_t offered_in_ = 0;  // the last frame in which the stack took it
    bool mRebuildMat = true, mLegacyShader = false, mTextureClip = false;
    bool distance_fields_ = false;
    bool mActive = true, mRendererEnable = true;
    bool mIsHudFollow = false;
    bool mesh_is_behind_ = false;  // the vertex lists, of which only parts were written over
};

}  // namespace client
