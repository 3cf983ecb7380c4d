/*
 * Gathers the quads of a panel's widgets into one mesh and draws it with its own copy of a
 * material. Filling collects the quads, uploads them and settles the material; just before
 * rendering, the material is checked again, listeners are called and the shader gets its clip
 * rectangles. Setters mostly raise flags that these two steps act on, so several changes cost one
 * rebuild. Draw calls move between a list of those in use and a shelf of those waiting, and have
 * to shed whatever belongs to their panel before they are shelved.
 */
#include "ui/toolkit/ui_draw_call.h"

#include <algorithm>
#include <cctype>

#include "core/log/vlog.h"
#include "engine/application/time.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/reset.h"
#include "engine/scene/scene.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

using engine::Property;

const std::string kPlainShader = "Unlit/Transparent Colored";

Ref<Transform> manager, shelf;
std::vector<Ref<UIDrawCall>> inactive;
const engine::Reset reset{manager, shelf, inactive, UIDrawCall::useConstBounds};

void make_manager() {
    if (manager && shelf) return;
    // One of the pair may be gone while the other is left, so the old root is destroyed by name
    // before both are made anew.
    engine::destroy(engine::Scene::find("DC Manager"));
    manager = &SceneObject::create("DC Manager")->transform();
    manager->object().keep_across_scenes();
    shelf = &SceneObject::create("Inactive")->transform();
    shelf->object().set_active(false);
    shelf->set_parent(manager.get(), false);
}

// Two triangles for each quad, shared by all.
std::span<const int> quad_indices(int vertices) {
    static auto* const indices = new VaryingIntList;
    const int count = vertices / 4 * 6;
    indices->MakeLargerThan(count);
    // The list only grows and is continued where it ended. With 12 indices for two quads, the next
    // quad starts at vertex 8 and adds 8, 9, 10, 10, 11, 8.
    for (int first = indices->size / 6 * 4; indices->size < count; first += 4) {
        for (const int corner : {0, 1, 2, 2, 3, 0}) indices->Add(first + corner);
    }
    return indices->AsArrayOfLength(count);
}

void replace(std::string& text, std::string_view part, std::string_view by) {
    if (const std::size_t at = text.find(part); at != std::string::npos) {
        text.replace(at, part.size(), by);
    }
}

// The shader's name without what marks it as a clipped twin.
std::string plain_name(std::string name) {
    // Takes "Hidden/Unlit/Transparent Colored 2" to "Unlit/Transparent Colored". Without this, a
    // shader that is already a twin would get a second number when its own twin is looked up.
    replace(name, "GUI/Text Shader", "Unlit/Text");
    const std::size_t size = name.size();
    if (size > 2 && name[size - 2] == ' ' && name.back() >= '1' && name.back() <= '9') {
        name.resize(size - 2);
    }
    if (name.starts_with("Hidden/")) replace(name, "Hidden/", "");
    replace(name, " (SoftClip)", "");
    replace(name, " (TextureClip)", "");
    return name;
}

// Half size over softness: 200 with a soft edge of 4 gives 50, and no softness gives 1000, a
// nearly hard edge. The height may be negative for a mirrored panel, hence its absolute value.
Vector2 sharpness(Vector4 range, Vector2 softness) {
    return {softness.x > 0 ? range.z / softness.x : 1000,
            softness.y > 0 ? std::abs(range.w) / softness.y : 1000};
}

}  // namespace

UIDrawCall::UIDrawCall() = default;

ChangingList<UIDrawCall>& UIDrawCall::active() {
    // Never destroyed, so draw calls that end while the program shuts down can still take
    // themselves out.
    static auto* const list = new ChangingList<UIDrawCall>(&UIDrawCall::place_);
    return *list;
}

UIDrawCall* UIDrawCall::Create(UIPanel& panel, Material* material, Texture* texture,
                               Shader* shader) {
    make_manager();
    UIDrawCall* made = nullptr;
    // The loop's step also removes the entry that was just taken, so none is in use and shelved at
    // once. Entries whose object has ended give null and are dropped on the way.
    for (; !made && !inactive.empty(); inactive.pop_back()) made = inactive.back().get();
    if (!made) made = SceneObject::create()->add_component<UIDrawCall>();
    made->transform().set_parent(manager.get(), false);
    made->transform().set_local_position(Vector3(0));
    made->object().set_layer(panel.object().layer());
    active().add(made);

    made->panel_ = &panel;
    // A reused draw call still has the flags of its last panel, which leaving it didn't reset.
    made->mActive = made->mRendererEnable = true;
    made->mIsHudFollow = made->hasSetTrans = false;
    made->rebuildBoundingBox = panel.rebuildBoundingBox;
    // Set directly, since there is no material copy to tell yet; RebuildMaterial passes it on.
    made->mRenderQueue = panel.startingRenderQueue;
    made->set_sortingOrder(panel.sortingOrder());
    made->set_baseMaterial(material);
    made->set_mainTexture(texture);
    made->set_shader(shader);
    return made;
}

void UIDrawCall::Destroy(UIDrawCall* drawCall) {
    // One that has already left the list is ignored, so destroying it twice can't shelve it twice.
    if (!drawCall || !active().contains(drawCall)) return;
    // Must come before the move under the inactive shelf. With the panel already null, disable
    // returns at once; otherwise it would destroy the object that is meant to be reused.
    drawCall->leave_panel();
    if (!shelf) return engine::destroy(&drawCall->object());
    inactive.emplace_back(drawCall);
    drawCall->transform().set_parent(shelf.get(), false);
}

void UIDrawCall::leave_panel() {
    active().remove(this);
    if (panel_) panel_->RemoveDrawCall(this);
    panel_ = nullptr;
    render_listeners_.clear();
    onRender = nullptr;
    onRenderQueueChanged = nullptr;
    onClipChanged = nullptr;
    // Qualified because the static Destroy of this class hides the one of the vertex lists.
    VertexLists::Destroy();
    // The mesh is emptied but kept, as are the filter and the renderer, for the next use.
    empty_mesh();

    mMaterial = nullptr;
    mTexture = clipTexture = nullptr;
    mShader = nullptr;
    mClipCount = 0;
    // The renderer has to let go of the copy before that is destroyed.
    if (mRenderer) mRenderer->set_shared_materials({});
    engine::destroy(mDynamicMat.get());
    mDynamicMat = nullptr;
}

void UIDrawCall::ClearAll() {
    active().walk([](UIDrawCall& drawCall) {
        // The panel is told first, because Destroy clears the pointer to it. Destroy also removes
        // the entry from the list being walked.
        drawCall.panel_->Rebuild();
        Destroy(&drawCall);
    });
}

void UIDrawCall::ReleaseInactive() {
    // The list is taken out whole, so nothing that happens while objects are destroyed can change
    // what the loop runs over.
    for (const Ref<UIDrawCall>& drawCall : std::exchange(inactive, {})) {
        if (drawCall) engine::destroy(&drawCall->object());
    }
}

void UIDrawCall::ReleaseAll() {
    ClearAll();
    ReleaseInactive();
}

int UIDrawCall::Count(const UIPanel* panel) {
    return int(std::ranges::count(activeList(), panel, &UIDrawCall::panel_));
}

std::vector<UIDrawCall*> UIDrawCall::activeList() { return active().members(); }

std::vector<UIDrawCall*> UIDrawCall::inactiveList() {
    std::vector<UIDrawCall*> waiting;
    for (const Ref<UIDrawCall>& drawCall : inactive) {
        if (drawCall) waiting.push_back(drawCall.get());
    }
    return waiting;
}

// When others switch its object off or end it, its panel builds another.
void UIDrawCall::disable() {
    // Without a panel it has left in the regular way, and there is nothing to rebuild.
    if (!panel_) return;
    panel_->Rebuild();
    leave_panel();
    engine::destroy(&object());
}

void UIDrawCall::end() {
    // Covers an object that is ended while its panel still uses it. The mesh is freed only after
    // this, as leaving the panel still clears it.
    disable();
    engine::destroy(mMesh.get());
}

Material* UIDrawCall::baseMaterial() const { return mMaterial.get(); }
Material* UIDrawCall::dynamicMaterial() const { return mDynamicMat.get(); }
Texture* UIDrawCall::mainTexture() const { return mTexture.get(); }
Shader* UIDrawCall::shader() const { return mShader.get(); }
engine::Mesh* UIDrawCall::mesh() const { return mMesh.get(); }
engine::MeshRenderer* UIDrawCall::renderer() const { return mRenderer.get(); }

void UIDrawCall::set_baseMaterial(Material* material) {
    // Or-ed, so that setting the same material again doesn't cancel a rebuild that is already due.
    mRebuildMat |= material != mMaterial.get();
    mMaterial = material;
}

// A texture needs no rebuild: the copy takes it at once, and a later copy gets it from the member.
void UIDrawCall::set_mainTexture(Texture* texture) {
    mTexture = texture;
    if (mDynamicMat) mDynamicMat->set_main_texture(texture);
}

bool UIDrawCall::drop_lost_texture() {
    // A texture that has ended reads as null but leaves its id behind, while one that was never
    // set has id 0. Setting null wipes the id, so the next call is false.
    if (mTexture || mTexture.id() == 0) return false;
    set_mainTexture(nullptr);
    return true;
}

void UIDrawCall::set_shader(Shader* shader) {
    mRebuildMat |= shader != mShader.get();
    mShader = shader;
    // Looks for "sdf" in any case. Only the name's letters are lowered, so the pattern must be in
    // lower case.
    const auto alike = [](unsigned char a, char b) { return std::tolower(a) == b; };
    distance_fields_ =
        shader && !std::ranges::search(shader->name(), std::string_view("sdf"), alike).empty();
}

Shader* UIDrawCall::find_clipped_shader() {
    // A shader that was set explicitly goes before the material's own.
    Shader* const own = mShader ? mShader.get() : mMaterial ? mMaterial->shader() : nullptr;
    const std::string name = plain_name(own ? own->name() : kPlainShader);
    const std::string count = std::to_string(mClipCount);
    Shader* found = nullptr;
    if (mTextureClip) {
        found = ResCommon::FindShader("Hidden/" + name + " (TextureClip)");
    } else if (mClipCount > 0) {
        // For two clipping panels and the plain shader this tries "Hidden/Unlit/Transparent
        // Colored 2", then the same without "Hidden/". Only a single region can fall back to a
        // "(SoftClip)" shader, which takes its rectangle in another way, see will_render.
        found = ResCommon::FindShader("Hidden/" + name + " " + count);
        if (!found) found = ResCommon::FindShader(name + " " + count);
        if (!found && mClipCount == 1) {
            found = ResCommon::FindShader(name + " (SoftClip)");
            mLegacyShader = true;
        }
    } else {
        // A shader without marks is used as it is; a clipped twin is traded for its plain form
        // when nothing clips.
        found = own && own->name() == name ? own : ResCommon::FindShader(name);
    }
    if (!found) found = ResCommon::FindShader(kPlainShader);
    if (!found && mMaterial && mClipCount > 0) {
        VLog::Log("{0} shader doesn't have a clipped shader version for {1} clip regions", name,
                  mClipCount);
    }
    return found ? found : own;
}

void UIDrawCall::RebuildMaterial() {
    if (!panel_) return;
    // Cleared before the search, which may set the legacy flag again. The clip count and mask are
    // stored first too, as the search reads them and UpdateMaterials later compares them with the
    // panel's.
    mRebuildMat = mLegacyShader = false;
    mClipCount = panel_->clipCount();
    mTextureClip = panel_->clipping() == Clipping::TextureMask;
    Shader* const shader = find_clipped_shader();

    engine::destroy(mDynamicMat.get());
    mDynamicMat = mMaterial ? engine::make<Material>(static_cast<const Material*>(mMaterial.get()))
                            : engine::make<Material>();
    mDynamicMat->set_shader(shader);
    mDynamicMat->set_name("[WDGT] " + (mMaterial ? mMaterial->name()
                                       : shader  ? shader->name()
                                                 : ""));
    // A new copy knows only its base material, so the queue and texture are set again here. Clip
    // values follow in will_render.
    mDynamicMat->set_queue(mRenderQueue);
    if (mTexture) mDynamicMat->set_main_texture(mTexture.get());
    if (mRenderer) mRenderer->set_shared_material(mDynamicMat.get());
}

void UIDrawCall::UpdateMaterials() {
    if (!panel_) return;
    if (mRebuildMat || !mDynamicMat || mClipCount != panel_->clipCount() ||
        mTextureClip != (panel_->clipping() == Clipping::TextureMask)) {
        RebuildMaterial();
    } else if (mRenderer && mRenderer->shared_material() != mDynamicMat.get()) {
        mRenderer->set_shared_material(mDynamicMat.get());
    }
}

void UIDrawCall::set_renderQueue(int queue) {
    if (std::exchange(mRenderQueue, queue) != queue) {
        if (mDynamicMat) mDynamicMat->set_queue(queue);
        show_renderer();
    }
    // The callback is copied before the call, so it may replace or clear the member while it runs.
    if (const auto callback = onRenderQueueChanged) callback(queue);
}

int UIDrawCall::finalRenderQueue() const {
    return mDynamicMat ? mDynamicMat->queue() : mRenderQueue;
}

int UIDrawCall::sortingOrder() const { return mRenderer ? mRenderer->sorting_order() : 0; }

void UIDrawCall::set_sortingOrder(int order) {
    if (mRenderer) mRenderer->set_sorting_order(order);
}

void UIDrawCall::show_renderer() {
    if (mRenderer) mRenderer->set_enabled(mActive && mRendererEnable && !mIsHudFollow);
}

void UIDrawCall::AddThisToCommandBuffer() {
    // Its panel may pass more than once in a frame.
    const auto now = std::uint32_t(engine::Time::frame());
    // Every call notes the frame, whether the renderer is taken or not. Only one that was already
    // taken in this frame is skipped; a refused one is offered again.
    if (std::exchange(offered_in_, now) == now && mIsHudFollow) return;
    const auto& offer = ResCommon::instance().addSceneHudRender;
    // One that is switched off isn't offered at all. If it isn't taken, its own renderer shows it
    // again.
    set_hud_follow(mRenderer && mActive && mRendererEnable && offer && offer(mRenderer.get()));
}

void UIDrawCall::set_isActive(bool active) {
    mActive = active;
    show_renderer();
}

void UIDrawCall::DisableMeshRenderer() {
    mRendererEnable = false;
    show_renderer();
}

void UIDrawCall::EnableMeshRenderer() {
    // Nothing was uploaded while the renderer was off, so the quads are gathered anew. The old
    // value has to be read before the next line sets it.
    isDirty |= !mRendererEnable;
    mRendererEnable = true;
    show_renderer();
}

bool UIDrawCall::fill() {
    // Without quads the mesh isn't touched and the draw call stays dirty; the caller learns of it
    // by the result. If it isn't dirty, the lists already hold everything, and only the upload is
    // left.
    if (isDirty && !gather_quads()) return false;
    UpdateGeometry();
    return true;
}

bool UIDrawCall::gather_quads() {
    widgets.sort_by([](const PanelEntry& widget) { return widget.place; });
    Clear();
    extras = {};
    render_listeners_.clear();
    int count = 0;
    // The first walk only measures, since the sizes and extra channels of all widgets must be
    // known before any is written. Widgets with 4 and 8 vertices get the starts 0 and 4. If just
    // one has normals, all are written with the joint set of channels, so that the lists stay
    // equally long.
    widgets.walk([&](PanelEntry& entry) {
        // A widget that isn't drawn keeps a count of 0, so that its next change leads to a full
        // gathering.
        entry.written = {};
        if (!entry.widget().drawn()) return;
        const UIGeometry& quads = entry.widget().geometry;
        entry.written = {count, quads.transformed().size, quads.extras};
        count += entry.written.count;
        extras.uv2 |= quads.extras.uv2;
        extras.uv3 |= quads.extras.uv3;
        extras.normal |= quads.extras.normal;
        if (entry.widget().onRender()) render_listeners_.emplace_back(&entry.widget());
    });
    if (count == 0) return false;

    const auto reserve = [count](auto& list) {
        if (list.capacity() < count) list.AllocateMoreWithSize(count);
    };
    reserve(verts);
    reserve(uvs);
    reserve(cols);
    if (extras.uv2) reserve(uv2s);
    if (extras.uv3) reserve(uv3s);
    if (extras.normal) reserve(norms);
    widgets.walk([this](const PanelEntry& entry) {
        if (entry.written.count > 0) entry.widget().geometry.WriteToBuffers(*this, extras);
    });
    isDirty = false;
    return true;
}

void UIDrawCall::take_anew(const PanelEntry& entry) {
    const UIGeometry& quads = entry.widget().geometry;
    const auto [first, count, its_extras] = entry.written;
    // Writing over needs the same number of vertices and the same channels as last time: a widget
    // that grew from 4 to 8 would run into its neighbour's. Once this is dirty, further widgets
    // needn't be written, as all will be gathered again.
    isDirty |= count == 0 || verts.size < first + count || quads.transformed().size != count ||
               quads.uvs.size != count || quads.cols.size != count || quads.extras != its_extras ||
               mTriangles == 0;
    if (isDirty) return;
    quads.WriteOver(*this, first, extras);
    mesh_is_behind_ = true;
}

void UIDrawCall::empty_mesh() {
    // Clearing the mesh drops its indices too, and a count of 0 makes the next upload set them
    // again.
    mTriangles = 0;
    if (mMesh) mMesh->clear();
}

void UIDrawCall::UpdateGeometry() {
    mesh_is_behind_ = false;
    // EnableMeshRenderer marks the draw call dirty, so what is skipped here is made up for later.
    if (!mRendererEnable) return;
    const int count = verts.size;
    const auto whole = [count](const auto& list, bool wanted = true) {
        return !wanted || list.size == count;
    };
    if (count == 0 || count % 4 != 0 || !whole(uvs) || !whole(cols) || !whole(uv2s, extras.uv2) ||
        !whole(uv3s, extras.uv3) || !whole(norms, extras.normal)) {
        if (count > 0) {
            VLog::Log("UIWidgets must fill the buffer with 4 vertices per quad. Found {0}", count);
        }
        Clear();
        return empty_mesh();
    }
    if (count >= kVertexLimit) {
        VLog::Log("Too many vertices on one panel: {0}", count);
        return empty_mesh();
    }

    if (!mMesh) {
        mMesh = engine::make<engine::Mesh>();
        mMesh->set_name("[WDGT] " + (mMaterial ? mMaterial->name() : "Mesh"));
        mTriangles = 0;
    }
    mMesh->set_positions(verts.view());
    mMesh->set_coordinates(0, uvs.view());
    mMesh->set_colors(cols.view());
    // Channels that aren't wanted are set to length 0, which removes what an earlier filling left
    // in the reused mesh. The third coordinates travel as tangents.
    mMesh->set_coordinates(1, uv2s.AsArrayOfLength(extras.uv2 ? count : 0));
    mMesh->set_tangents(uv3s.AsArrayOfLength(extras.uv3 ? count : 0));
    mMesh->set_normals(norms.AsArrayOfLength(extras.normal ? count : 0));
    // The indices depend on the number of quads alone, so they are sent only when it changes. 8
    // vertices make 4 triangles, or 12 indices.
    if (std::exchange(mTriangles, count / 2) != count / 2) {
        mMesh->set_triangles(0, quad_indices(count));
    }
    if (useConstBounds && !rebuildBoundingBox) {
        mMesh->set_bounds({Vector3(0), Vector3(1e9f)});
    } else {
        Enclosure box;
        box.add(verts.view());
        mMesh->set_bounds(box.bounds());
    }

    if (!mFilter) mFilter = object().add_component<engine::MeshFilter>();
    mFilter->set_mesh(mMesh.get());
    if (!mRenderer) mRenderer = object().add_component<engine::MeshRenderer>();
    show_renderer();
    // Comes last, because the renderer that gets the material may have been made just above.
    UpdateMaterials();
}

void UIDrawCall::SetClipping(int index, Vector4 range, Vector2 softness, float angle) {
    static const Property ranges[]{"_ClipRange0", "_ClipRange1", "_ClipRange2", "_ClipRange4"};
    static const Property arguments[]{"_ClipArgs0", "_ClipArgs1", "_ClipArgs2", "_ClipArgs3"};
    // There is room for four regions; any further ones are ignored, as is a call before the copy
    // exists.
    if (index < 0 || index >= int(std::size(ranges)) || !mDynamicMat) return;
    const float turn = glm::radians(-angle);
    // Position times zw plus xy puts the rectangle's edges at -1 and 1. A middle of 100 and half
    // width of 200 give an offset of -0.5 and a scale of 0.005, so the right edge at 300 becomes
    // 1.
    mDynamicMat->set(ranges[index],
                     Vector4(-range.x / range.z, -range.y / range.w, 1 / range.z, 1 / range.w));
    mDynamicMat->set(arguments[index],
                     Vector4(sharpness(range, softness), std::sin(turn), std::cos(turn)));
    if (const auto callback = onClipChanged) callback();
}

void UIDrawCall::clip_by_panels() {
    int index = 0;
    // Starts at the draw call's own panel and goes up through its parents. The own panel is
    // checked in each round as well, because a callback may take the draw call away from it.
    // Panels that don't clip use up no index, which keeps the regions in step with the number in
    // the shader's name.
    for (UIPanel* panel = panel_; panel && panel_; panel = panel->parentPanel()) {
        if (!panel->hasClipping()) {
            if (const auto callback = onClipChanged) callback();
            continue;
        }
        // The shader turns a vertex as this panel is turned in the other, and compares it there.
        const Matrix4x4 inside = space_between(&panel_->transform(), &panel->transform());
        const Vector2 scale{glm::length(Vector3(inside[0])), glm::length(Vector3(inside[1]))};
        const bool tilted =
            glm::length(Vector2(inside[0].z, inside[1].z) / scale) > glm::radians(0.001f);
        if (tilted) panel_->warn_of_tilt();
        // Brings the other panel's rectangle into this one's units. With a middle at 100, this
        // panel's origin at 40 and a scale of 0.5, the middle becomes (100 - 40) / 0.5 = 120, and
        // a half width of 300 becomes 600. Softness is divided by the plain scale, so mirroring
        // doesn't make it negative.
        const Vector4 range = panel->drawCallClipRange - Vector4(Vector2(inside[3]), 0, 0);
        const float angle = -glm::degrees(std::atan2(inside[0].y, inside[0].x));
        // A mirrored panel is one that is turned the other way, and then set upside down.
        const float up = glm::determinant(glm::mat2(inside)) < 0 ? -1 : 1;
        const Vector2 stretch{scale.x, scale.y * up};
        SetClipping(index++, range / Vector4(stretch, stretch), panel->clipSoftness() / scale,
                    angle * up);
    }
}

void UIDrawCall::will_render() {
    // Goes first, so that the callbacks and the clip values below reach the copy that is drawn.
    UpdateMaterials();
    // Asked anew for each callback, as one of them may have had the material rebuilt.
    const auto material = [this] { return mDynamicMat ? mDynamicMat.get() : mMaterial.get(); };
    if (const auto callback = onRender) callback(material());
    // Goes by index and reads the size each time, because a callback may destroy this draw call,
    // which empties the list.
    for (std::size_t i = 0; i < render_listeners_.size(); ++i) {
        if (!render_listeners_[i]) continue;
        if (const auto callback = render_listeners_[i]->onRender()) callback(material());
    }
    // Checked only now, since the callbacks may have taken away the panel or the copy.
    if (!panel_ || !mDynamicMat) return;

    const Vector4 range = panel_->drawCallClipRange;
    if (mTextureClip) {
        static const Property kMask = "_ClipTex";
        mDynamicMat->set(kMask, clipTexture.get());
        // A mask uses the rectangle of its own panel alone, without a turn; panels further up
        // aren't applied.
        SetClipping(0, range, panel_->clipSoftness(), 0);
    } else if (mLegacyShader && panel_->hasClipping()) {
        static const Property kSharpness = "_ClipSharpness";
        // The older shaders take the rectangle as the offset and scale of the main texture, by the
        // same sums as in SetClipping but without an angle.
        mDynamicMat->set_texture_offset({-range.x / range.z, -range.y / range.w});
        mDynamicMat->set_texture_scale({1 / range.z, 1 / range.w});
        mDynamicMat->set(kSharpness, Vector4(sharpness(range, panel_->clipSoftness()), 0, 0));
    } else {
        clip_by_panels();
    }
}

}  // namespace client
