/*
 * Draws effects, models and skeletons in their right place among the widgets of a panel. The
 * helper is a widget itself and fills in a few transparent points just to get a draw call; the
 * render queue of that call is passed on to the materials of the renderers below it, and its
 * clipping to a skeleton on its own object. Content is gathered when the helper is enabled and
 * again when OnUpdate sees it change. From then until a queue arrives, renderers with a material
 * stay hidden, so that they don't show at a wrong depth.
 */
#include "ui/framework/panels/ui_depth_helper.h"

#include <unordered_map>

#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/graphics/shading/material_copy.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"
#include "engine/skeleton/skeleton_renderer.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

using engine::Renderer;

// A skeleton is clipped while its draw call is drawn, so that one has to be in sight wherever the
// skeleton is.
constexpr int kSkeletonReach = 20000;

constexpr std::string_view kHidden = "Hidden/", kClipped = " 1";

// Helpers of one material may share a draw call, and it may outlive any of them.
template <typename Visit>
void each_helper(UIDrawCall& drawCall, Visit visit) {
    drawCall.widgets.walk([&visit](PanelEntry& entry) {
        if (auto* const helper = engine::as<UIDepthHelper>(&entry.widget())) visit(*helper);
    });
}

// The clipped twin of "Glow" is "Hidden/Glow 1", and the way back strips both parts. A shader that
// is already of the wanted kind is returned as it is.
Shader* twin_of(Shader& shader, bool clipped) {
    std::string_view name = shader.name();
    if (name.ends_with(kClipped) == clipped) return &shader;
    if (clipped) return ResCommon::FindShader(std::string(kHidden).append(name).append(kClipped));
    name.remove_suffix(kClipped.size());
    if (name.starts_with(kHidden)) name.remove_prefix(kHidden.size());
    return ResCommon::FindShader(name);
}

// An object with a renderer counts twice, so that the sum also changes when an empty object gains
// one.
int objects_from(const Transform& top) {
    int count = top.object().component<Renderer>() ? 2 : 1;  // an effect moves into an empty one
    for (const Transform* child : top.children()) count += objects_from(*child);
    return count;
}

}  // namespace

UIDepthHelper* UIDepthHelper::Begin(SceneObject& object, bool shareMaterial) {
    auto* const helper = WDGTTools::AddMissingComponent<UIDepthHelper>(object);
    if (helper) helper->isShareMaterial = shareMaterial;
    return helper;
}

// Not with the frame's end: `Begin` may want a new one right away.
void UIDepthHelper::End(SceneObject& object) {
    engine::destroy_now(object.component<UIDepthHelper>());
}

void UIDepthHelper::SetEnable(bool isEnable) {
    const auto& now = transform().children();
    // Walks a copy of the list, because switching a child may change the children or destroy some,
    // which empties their references.
    for (const Ref<Transform>& child : std::vector<Ref<Transform>>(now.begin(), now.end())) {
        if (child) child->object().set_active(isEnable);
    }
}

Material* UIDepthHelper::material() {
    for (const Ref<Renderer>& renderer : renderList) {
        if (Material* const first = renderer ? renderer->shared_material() : nullptr) return first;
    }
    return nullptr;
}

void UIDepthHelper::awake() {
    UIWidget::awake();
    set_every_frame(true);
    skeletalAnim = object().component<engine::SkeletonRenderer>();
    // Others keep their size, as their own draw call is not drawn: follow() switches its renderer
    // off.
    if (!skeletalAnim) return;
    skeletalAnim->prepare();
    SetDimensions(kSkeletonReach, kSkeletonReach);
}

void UIDepthHelper::enable() {
    UIWidget::enable();
    copies_.give_up();
    find_content();
    // Comes after find_content, which fills the list that material() searches.
    if (skeletalAnim && material()) skeletalAnim->set_SkeletalShader(material()->shader());
    follow_alpha();
}

// Changes with the clothes of the figures below it. Others may have a material that somebody goes
// on changing, as a film does.
std::size_t UIDepthHelper::look_of_figures() const {
    std::size_t look = 0;
    for (const Ref<Renderer>& renderer : renderList) {
        if (!engine::as<engine::SkinnedMeshRenderer>(renderer.get())) continue;
        for (const Ref<Material>& material : renderer->shared_materials()) {
            look = look * 31 + material.id();
        }
    }
    return look;
}

void UIDepthHelper::OnUpdate() {
    const bool dressed = !isShareMaterial && look_of_figures() != look_;
    // A renderer swapped for another leaves the count of objects as it was, but the reference to
    // the old one is empty.
    const bool replaced = std::ranges::any_of(renderList, [](const auto& known) { return !known; });
    if (objects_from(transform()) != objects_ || dressed || replaced) find_content();
    follow_alpha();
}

// Forgetting the queue lets the next one through apply_queue even if its number is the same. The
// look is taken last, because Init may put copies in place of materials; an earlier one would
// differ at the next update and start this again.
void UIDepthHelper::find_content() {
    objects_ = objects_from(transform());
    renderQueue = -1;
    placed_ = false;
    Init();
    look_ = look_of_figures();
}

void UIDepthHelper::disable() {
    UIWidget::disable();
    // Undoes what the helper did to its content, which may go on without it.
    set_renderers_hidden(false);
    if (!skeletalAnim) return;
    skeletalAnim->set_SkeletalShader(nullptr);
    skeletalAnim->set_alpha(1);
}

void UIDepthHelper::ReChangeAlpha() {
    UIWidget::ReChangeAlpha();
    follow_alpha();
}

void UIDepthHelper::follow_alpha() {
    if (!active()) return;
    const float alpha = CalculateFinalAlpha();
    if (skeletalAnim) skeletalAnim->set_alpha(alpha);
    // Waiting ends with the first queue, in apply_queue.
    const bool waits = !placed_ && material();  // without one it never gets a draw call
    set_renderers_hidden(waits || alpha <= 0.001f);
}

void UIDepthHelper::set_renderers_hidden(bool hidden) {
    for (const Ref<Renderer>& renderer : renderList) {
        if (renderer) renderer->set_hidden(hidden);
    }
}

void UIDepthHelper::Init() {
    const std::vector<Renderer*> found = object().components_in_children<Renderer>(true);
    // Renderers already known keep their place and new ones go to the end, so material() goes on
    // finding the same first one while that lives.
    std::erase(renderList, nullptr);
    for (const Ref<Renderer> renderer : found) {
        if (std::ranges::count(renderList, renderer) == 0) renderList.push_back(renderer);
    }
    if (!isShareMaterial && !skeletalAnim) copy_materials(found);
    WDGTTools::SetLayer(&object(), engine::Layers::find("UI"));
    // Set before the panel is bound again, so that a draw call which comes of that is followed.
    onDrawCallChanged = [this](UIDrawCall* drawCall) { follow(drawCall); };
    RebindPanel();
}

// Only what others may show, too. A model goes on changing the materials that it has for itself.
void UIDepthHelper::copy_materials(const std::vector<Renderer*>& renderers) {
    std::unordered_map<const Material*, Material*> copy_of;
    for (Renderer* renderer : renderers) {
        std::vector<Ref<Material>> materials = renderer->shared_materials();
        for (Ref<Material>& material : materials) {
            const Material* const source = material.get();
            if (!source || engine::is_for(*renderer, *source) || copies_.contains(material)) {
                continue;
            }
            Material*& copy = copy_of[source];
            if (!copy) copies_.add(copy = engine::copy_for(*this, *source));
            material = copy;
        }
        renderer->set_shared_materials(std::move(materials));
    }
    copies_.end_unshown();
}

// Without a skeleton, four points almost in one spot are enough to get a draw call. With one, five
// tiny diamonds, at the middle and at the corners 20000 away, stretch the bounds of the call. All
// have an alpha of 0.
void UIDepthHelper::OnFill(BetterListVector3& verts, BetterListVector2& uvs,
                           BetterListColor32& cols) {
    const auto add = [&](Vector3 vertex, Vector2 uv) {
        verts.Add(vertex);
        uvs.Add(uv);
        cols.Add({255, 255, 255, 0});
    };
    if (!skeletalAnim) {
        for (const float at : {0.0001f, 0.0002f, 0.0003f, 0.0004f}) add(Vector3(at), {0, 0});
        return;
    }
    constexpr Vector2 kPoints[] = {{0, 0}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}};
    constexpr float kHalf = 0.001f;
    for (const Vector2 direction : kPoints) {
        const Vector2 point = direction * float(kSkeletonReach);
        add({point.x, point.y - kHalf, 0}, {0, 0});
        add({point.x - kHalf, point.y, 0}, {0, 1});
        add({point.x, point.y + kHalf, 0}, {1, 1});
        add({point.x + kHalf, point.y, 0}, {1, 1});
    }
}

void UIDepthHelper::follow(UIDrawCall* drawCall) {
    renderQueue = -1;
    if (!drawCall) return;
    if (!skeletalAnim) drawCall->DisableMeshRenderer();
    // Holds the draw call and not this helper: the handler serves all helpers that share the call,
    // and looks them up when it runs.
    drawCall->onRenderQueueChanged = [drawCall](int queue) {
        each_helper(*drawCall, [queue](UIDepthHelper& helper) { helper.apply_queue(queue); });
    };
    drawCall->onClipChanged = [drawCall] {
        each_helper(*drawCall, [&](UIDepthHelper& helper) { helper.apply_clipping(*drawCall); });
    };
}

// A repeated queue is skipped. With shared materials only the first slot of each renderer is set.
// The first queue after find_content also ends the hiding.
void UIDepthHelper::apply_queue(int queue) {
    if (std::exchange(renderQueue, queue) == queue) return;
    for (const Ref<Renderer>& renderer : renderList) {
        if (!renderer) continue;
        for (const Ref<Material>& material : renderer->shared_materials()) {
            if (material) material->set_queue(queue);
            if (isShareMaterial) break;
        }
    }
    if (!std::exchange(placed_, true)) follow_alpha();
}

void UIDepthHelper::apply_clipping(const UIDrawCall& drawCall) {
    if (!skeletalAnim || !panel()) return;
    engine::SkeletonRenderer& skeleton = *skeletalAnim;
    skeleton.cliped = drawCall.isClipped();
    // The range and the shader are set before the properties are updated at the end, which would
    // otherwise miss them.
    if (skeleton.cliped) place_in_clip_range();
    if (Shader* const shader = skeleton.SkeletalShader()) {
        skeleton.set_SkeletalShader(twin_of(*shader, skeleton.cliped));
    }
    skeleton.set_renderQueue(drawCall.renderQueue());
    skeleton.UpdateMaterialProp();
}

// Expresses the skeleton's place in halves of the clip range, whose edges are then at -1 and 1.
// With x at 150, a middle of 50 and a half width of 200, it stands at 0.5, and at a scale of 1
// each unit adds 0.005.
void UIDepthHelper::place_in_clip_range() {
    const Vector4 range = panel()->drawCallClipRange;
    const Vector2 middle(range), half(range.z, range.w), softness = panel()->clipSoftness();
    const Transform* const top = &panel()->transform();
    const Vector2 position = space_between(&transform(), top)[3];
    Vector2 scale(1);
    for (const Transform* at = &transform(); at && at != top; at = at->parent()) {
        scale *= Vector2(at->local_scale());
    }
    skeletalAnim->ClipRange0 = {(position - middle) / half, scale / half};
    // A softness of 20 at a half width of 200 gives 10; none gives 1000, a nearly hard edge, and
    // avoids dividing by zero.
    skeletalAnim->ClipArgs0 = {softness.x > 0 ? half.x / softness.x : 1000,
                               softness.y > 0 ? half.y / softness.y : 1000, 0, 1};
}

void UIDepthHelper::describe(engine::Describe<UIDepthHelper>& c) {
    using T = UIDepthHelper;
    c.base<UIWidget>()
        .stored<&T::isShareMaterial>("isShareMaterial")
        .property<&T::material>("material")
        .function<&T::Begin>("Begin", "object, shareMaterial")
        .function<&T::End>("End", "object")
        .function<&T::SetEnable>("SetEnable", "isEnable")
        .function<[](T& helper, bool on) { helper.isRefreshDrawCall = on; }>("SetRefreshDrawCall",
                                                                             "on")
        .setting<&T::isRefreshDrawCall>("isRefreshDrawCall");
}

}  // namespace client
