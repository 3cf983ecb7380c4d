/*
 * Makes one camera's picture: runs the steps around it, gathers the visible renderers, sorts their
 * parts and records the drawing in `list_`. The list is run early whenever something outside it,
 * such as a hung command buffer or a step, needs the drawing so far to be done. `surface_` is what
 * the camera works on at the moment and can differ from its target, in which case the picture is
 * pasted over at the end. Cameras can draw inside each other's steps, so each `Turn` remembers the
 * camera it interrupts.
 */
#include "engine/graphics/cameras/camera_frame.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "engine/application/device.h"
#include "engine/application/time.h"
#include "engine/graphics/cameras/drawing_steps.h"
#include "engine/graphics/cameras/frustum.h"
#include "engine/graphics/cameras/visibility.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/graphics/lights/light.h"
#include "engine/graphics/marks/outline.h"
#include "engine/graphics/marks/projector.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/graphics/shading/shader_time.h"

namespace engine {
namespace {

// Parts above this queue are sorted from far to near and drawn in the second pass.
constexpr int kLastOpaqueQueue = 2500;

// The innermost camera that is drawing; null between pictures. Only `Turn` changes it.
Camera* at_work = nullptr;

// A float's order as an unsigned number's.
std::uint32_t ordered(float value) {
    // Positive floats already sort right as bits and only have to come after the negative ones,
    // whose order is reversed by flipping them all. So -2 becomes 0x3fffffff, -1 becomes
    // 0x407fffff, 0 becomes 0x80000000 and 1 becomes 0xbf800000.
    const auto bits = std::bit_cast<std::uint32_t>(value);
    return bits >> 31 ? ~bits : bits | 0x80000000u;
}

std::ptrdiff_t count_effects(const Camera& camera) {
    return std::ranges::count_if(camera.object().all_components(), [](const Component* component) {
        return component->active() && (component->class_info().steps() & Component::kApplyEffect);
    });
}

}  // namespace

// At least one of the two has to be there; the colours decide the size if both are.
CameraFrame::Surface CameraFrame::Surface::all_of(TargetPair buffers) {
    const RenderTexture& any = buffers.color ? *buffers.color : *buffers.depth;
    return {buffers, {0, 0, float(any.width()), float(any.height())}};
}

// One texture serves for both colours and depth here, and the area is the camera's viewport in
// pixels.
CameraFrame::Surface CameraFrame::Surface::target_of(const Camera& camera) {
    RenderTexture* const target = camera.target() ? camera.target() : Graphics::screen();
    return {{target, target}, camera.pixel_area()};
}

Camera* CameraFrame::current() { return at_work; }

// Makes a camera the one at work, and gives the place back to the one before.
class CameraFrame::Turn {
public:
    // `exchange` keeps the interrupted camera, so turns nest like calls.
    explicit Turn(Camera& camera)
        : frame_(*camera.frame_), outer_(std::exchange(at_work, &camera)) {
        frame_.busy_ = true;
    }
    ~Turn() {
        frame_.visible_.clear();
        frame_.busy_ = frame_.published_ = false;
        at_work = outer_;
        // The inner camera has overwritten the shared shader values, so the outer one sets its own
        // again. If it hadn't published yet, it does so itself later, in `draw_picture`.
        if (outer_ && outer_->frame_->published_) outer_->frame_->publish(*outer_);
    }
    // A copy would end the same turn twice.
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

private:
    CameraFrame& frame_;
    Camera* outer_;
};

// The steps before the picture can change or destroy things, so each stage reads the state afresh:
// culling comes after `before_cull`, and the target is looked up only in `draw_picture`.
void CameraFrame::draw(Camera& camera) {
    if (busy_) return;  // one of its own steps asks for it
    const Turn turn(camera);
    // Turns null if a step destroys the camera, and then no picture is drawn.
    const Ref<Camera> still_there = &camera;

    Camera::on_before_cull()(camera);
    call_steps(camera.object(), Component::kBeforeCull, "before_cull",
               [](Component& component) { component.before_cull(); });
    cull(camera);
    Camera::on_before_render()(camera);
    call_steps(camera.object(), Component::kBeforeRender, "before_render",
               [](Component& component) { component.before_render(); });
    for (std::size_t i = 0; i < visible_.size(); ++i) {
        // A step that ran for an earlier renderer may have destroyed this one.
        if (!visible_[i]) continue;
        call_steps(visible_[i]->object(), Component::kWillRender, "will_render",
                   [](Component& component) { component.will_render(); });
    }
    if (still_there) draw_picture(camera);
}

void CameraFrame::cull(const Camera& camera) {
    // Built after the `before_cull` steps, so it follows a camera that they moved.
    const Frustum frustum(camera.projection() * camera.view());
    const Vector3 eye = camera.transform().position();
    visible_.clear();
    for (Renderer* renderer : Renderer::all()) {
        const int layer = renderer->object().layer();
        if (!(camera.layers() >> layer & 1)) continue;
        // Things that only cast shadows are seen only when a replacement shader is set.
        if (renderer->shadow_mode() == ShadowMode::kShadowsOnly && !camera.replacement_) continue;
        const Bounds* const found = renderer->find_bounds();
        if (!found) continue;
        const Bounds& box = *found;
        const float limit = camera.layer_distances[std::size_t(layer)];
        // Measures to the near side of a sphere around the box: with the centre 100 away and
        // extents of (3, 4, 0), the distance is 95, so a limit of 96 keeps it. A limit of 0 skips
        // the test.
        if (limit > 0 && glm::distance(box.center, eye) - glm::length(box.extents) > limit)
            continue;
        if (frustum.sees(box)) visible_.emplace_back(renderer);
    }
    // Told in a second pass, once the walk over `Renderer::all()` is done, so nothing that this
    // sets off can disturb that walk.
    for (std::size_t i = 0; i < visible_.size(); ++i) {
        if (visible_[i]) Visibility::see(*visible_[i]);
    }
}

// Packs the drawing order into one number: 16 bits of queue on top, 16 of sorting order, 32 of
// distance. A sorting order of -0x8000 becomes 0 and 0 becomes 0x8000, so negative ones come
// first. Opaque parts leave the distance at 0, which lets the later comparisons in `collect` group
// them.
std::uint64_t CameraFrame::sort_key(const Camera& camera, const Renderer& renderer,
                                    int queue) const {
    const auto place = std::uint64_t(std::clamp(queue, 0, 0xffff));
    const auto order =
        std::uint64_t(std::clamp(renderer.sorting_order(), -0x8000, 0x7fff) + 0x8000);
    std::uint32_t rest = 0;
    if (queue > kLastOpaqueQueue) {
        const Vector3 away = renderer.bounds().center - camera.transform().position();
        const bool by_depth = camera.orthographic() || camera.sorts_along_view;
        // The squared distance will do, since only the order counts. Along the view it can be
        // negative, which `ordered` copes with.
        const float distance =
            by_depth ? glm::dot(away, camera.transform().forward()) : glm::dot(away, away);
        // Inverted, so that the farthest gets the smallest key and is drawn first.
        rest = ~ordered(distance);
    }
    return place << 48 | order << 32 | rest;
}

// Makes one item for each material slot of the renderers still there and active; steps have run
// since `cull`, so both are tested again.
void CameraFrame::collect(const Camera& camera) {
    items_.clear();
    Shader* replacement = camera.replacement_.get();
    for (const Ref<Renderer>& seen : visible_) {
        if (!seen || !seen->active()) continue;
        const Mesh* mesh = seen->mesh();
        if (!mesh) continue;
        const std::span<const int> own = seen->own_parts();
        const int parts = int(own.empty() ? mesh->sub_meshes().size() : own.size());
        // Without parts there are no slots either, which keeps `parts - 1` below from being used
        // as -1.
        const int slots = parts > 0 ? int(seen->shared_materials().size()) : 0;
        for (int slot = 0; slot < slots; ++slot) {
            Material* material = seen->shared_material(slot);
            if (!material || !material->shader()) continue;
            // -1 stands for the material's own shader; `draw_items` tells the two cases apart by
            // the sign.
            int variant = -1;
            if (replacement) {
                const std::string& tag = camera.replacement_tag_;
                const std::string_view value = material->shader()->tag(tag);
                if (!tag.empty() && value.empty()) continue;
                variant = replacement->find_variant(tag, value);
                if (variant < 0) continue;
            }
            // Materials beyond the last part draw that part again: three materials on two parts
            // draw 0, 1 and 1. With fewer materials than parts, the parts left over aren't drawn.
            const int part = std::min(slot, parts - 1);
            items_.push_back({sort_key(camera, *seen, material->queue()), seen.get(), material,
                              material->instancing() || !own.empty() ? mesh->id() : 0,
                              std::int16_t(part), std::int16_t(variant),
                              own.empty() ? part : own[std::size_t(part)]});
        }
    }
    // Things that nothing else tells apart: in their sequence, else by material, which saves
    // changes, then so that what can be one draw follows each other, then by age.
    std::ranges::sort(items_, [](const SeenPart& a, const SeenPart& b) {
        // The sort isn't stable, so the comparison goes on down to renderer id and sub-mesh;
        // otherwise equal things could swap places from frame to frame. A `batch` of 0 means that
        // the part isn't grouped by mesh.
        if (a.key != b.key) return a.key < b.key;
        const int first = a.renderer->sequence(), second = b.renderer->sequence();
        if (first != second) return first < second;
        if (a.material != b.material) return a.material->id() < b.material->id();
        if (a.batch != b.batch) return a.batch < b.batch;
        if (a.batch && a.in_mesh != b.in_mesh) return a.in_mesh < b.in_mesh;
        if (a.renderer != b.renderer) return a.renderer->id() < b.renderer->id();
        return a.sub_mesh < b.sub_mesh;
    });
}

// Reads the area of `surface_`, so `work_on` has to come first. Also called by `Turn` to restore
// an interrupted camera's values.
void CameraFrame::publish(const Camera& camera) const {
    ShaderGlobals& globals = shader_globals();
    const Matrix4x4 view = camera.view();
    const Matrix4x4 projection = camera.projection();
    const Rect area = surface_.area;
    const float near = camera.near_plane(), far = camera.far_plane();
    globals.set(property::kView, view);
    globals.set(property::kProjection, projection);
    globals.set(property::kViewProjection, projection * view);
    globals.set(property::kCameraPosition, Vector4(camera.transform().position(), 1));
    globals.set(property::kClipPlanes, Vector4(near, far, far - near, 1 / far));
    globals.set(property::kScreenSize,
                Vector4(area.width, area.height, 1 / area.width, 1 / area.height));
    Light::publish();
}

// Records and runs the picture in a fixed order. The context begun here has to be ended after
// `finish`, which still draws through it.
void CameraFrame::draw_picture(Camera& camera) {
    const Surface target = Surface::target_of(camera);
    context_.begin(target.buffers);
    const ContextScope scope(context_);
    list_.clear();
    work_on(choose_surface(camera, target));
    // The camera draws over what its target holds, so that picture is brought into the separate
    // surface first. With `kColor` it would be wiped anyway.
    if (surface_.buffers != target.buffers && camera.clear_mode() != ClearMode::kColor) {
        paste(target, surface_);
    }
    collect(camera);
    publish(camera);
    published_ = true;

    list_.set_replacement(camera.replacement_.get());
    return_to_target();
    if (camera.clear_mode() != ClearMode::kNothing) {
        list_.clear_target(camera.clear_mode() == ClearMode::kColor, true, camera.background());
    }
    run_commands(camera, CameraEvent::kBeforeOpaque);

    // The items are sorted and the queue is the top of the key, so the first one past the limit
    // splits the list in two.
    const auto transparent = std::ranges::find_if(
        items_, [](const SeenPart& item) { return int(item.key >> 48) > kLastOpaqueQueue; });
    const auto opaque = std::size_t(transparent - items_.begin());
    draw_items(0, opaque);
    if (!camera.replacement_) {
        Projector::draw_all(list_, std::span(items_).first(opaque), camera.layers());
    }
    run_commands(camera, CameraEvent::kAfterOpaque);
    // After the commands hung behind the opaque things, so their depth is included, and before
    // transparent things that may read it.
    if (camera.depth_texture) copy_depth();
    run_commands(camera, CameraEvent::kBeforeTransparent);
    draw_items(opaque, items_.size());
    run_commands(camera, CameraEvent::kAfterTransparent);
    if (!camera.replacement_) draw_outlines();
    run_commands(camera, CameraEvent::kBeforeEffects);
    // The steps that follow can read the picture, so nothing may be left waiting in the list.
    run_list();

    // Commands may have made another target active.
    context_.set_active(context_.camera());
    Camera::on_after_render()(camera);
    call_steps(camera.object(), Component::kAfterRender, "after_render",
               [](Component& component) { component.after_render(); });
    finish(camera, target);
    context_.end();
}

// Buffers set on the camera come first, then a target of its own, drawn into directly. Only on the
// screen may a picture be borrowed: for floats, or when forced and the viewport covers a mere
// part.
CameraFrame::Surface CameraFrame::choose_surface(const Camera& camera, const Surface& target) {
    if (camera.color_buffer_ || camera.depth_buffer_) {
        return Surface::all_of({camera.color_buffer_.get(), camera.depth_buffer_.get()});
    }
    if (camera.target()) return target;
    const GraphicsFeatures& device = Device::current().graphics;
    const bool floats = camera.allow_hdr && (device.packed_float_targets || device.hdr_targets) &&
                        (camera.force_intermediate || count_effects(camera) > 0);
    const bool whole = target.whole();
    if (!floats && (whole || !camera.force_intermediate)) return target;

    const PixelFormat pixels = !floats                       ? PixelFormat::kDefault
                               : device.packed_float_targets ? PixelFormat::kR11G11B10
                                                             : PixelFormat::kDefaultHdr;
    // The screen's depth serves where it fits, and so stays for the cameras that follow.
    RenderTexture* const picture =
        context_.borrow({int(target.area.width), int(target.area.height), whole ? 0 : 24, pixels});
    // The borrowed picture has a depth of its own with nothing useful in it, and this clear mode
    // won't clear it later. Its colours come from the paste in `draw_picture`.
    if (!whole && camera.clear_mode() == ClearMode::kNothing) {
        list_.set_target(picture);
        list_.clear_target(false, true);
    }
    return Surface::all_of({picture, whole ? target.buffers.depth : picture});
}

// Sets both together, since `RenderTarget::camera()` in the list has to mean the same buffers as
// `surface_`.
void CameraFrame::work_on(const Surface& surface) {
    surface_ = surface;
    context_.set_camera(surface.buffers);
}

void CameraFrame::go_to(const Surface& surface) {
    list_.set_target(surface.buffers.color);
    if (!surface.whole()) list_.set_viewport(surface.area);
}

// Stretches one area over another; without colours on both sides it does nothing. It runs the
// whole list at once, including what was recorded before.
void CameraFrame::paste(const Surface& from, const Surface& to) {
    if (!from.buffers.color || !to.buffers.color) return;
    static const Property placement = property::placement_of(property::kMainTex);
    const Rect all = Surface::all_of(from.buffers).area, part = from.area;
    picture_.set(property::kMainTex, from.buffers.color);
    // Scale, then offset, as shares of the texture: a part 400 wide that starts at 400 in a
    // texture of 800 gets 0.5 and 0.5 across.
    picture_.set(placement, Vector4(part.width / all.width, part.height / all.height,
                                    part.x / all.width, part.y / all.height));
    go_to(to);
    list_.draw_mesh(screen_quad(), Matrix4x4(1), plain_copy(), 0, kAllPasses, &picture_);
    run_list();
    // Cleared only after the list has run, as the draw reads the texture from here.
    picture_.set(property::kMainTex, static_cast<Texture*>(nullptr));
}

// From the effects on. `target` is the one that the camera had when it began.
void CameraFrame::finish(Camera& camera, Surface target) {
    // An `after_render` step has set another target and so vouches that the picture is there
    // already; the old surface is left behind without a paste.
    if (const Surface now = Surface::target_of(camera); now.buffers != target.buffers) {
        work_on(target = now);
    }
    // Commands that follow want the working buffers; else the last effect saves a copy.
    const bool commands_follow =
        std::ranges::any_of(camera.commands_, [](const Camera::Hung& hung) {
            return hung.event == CameraEvent::kAfterEffects && !hung.buffer->empty();
        });
    // When effects have run, `surface_` is whatever end was passed here, so the paste below is
    // needed only if there were none or if commands kept the working buffers in use.
    apply_effects(camera, commands_follow ? surface_ : target, surface_.buffers == target.buffers);
    run_commands(camera, CameraEvent::kAfterEffects);
    run_list();
    if (surface_.buffers != target.buffers) paste(surface_, target);
}

void CameraFrame::draw_items(std::size_t first, std::size_t end) {
    for (std::size_t i = first; i < end; ++i) {
        const SeenPart& item = items_[i];
        if (item.variant < 0) {
            list_.draw_renderer(item.renderer, item.material, item.sub_mesh);
        } else {
            list_.draw_replaced(item.renderer, item.material, item.sub_mesh, item.variant);
        }
    }
}

void CameraFrame::draw_outlines() {
    // False when there is nothing to outline, and then the target needs no resetting.
    if (!Outline::draw_silhouettes(list_, items_, surface_.area)) return;
    return_to_target();
    Outline::draw_rims(list_);
}

void CameraFrame::return_to_target() {
    list_.set_target(RenderTarget::camera());
    if (!surface_.whole()) list_.set_viewport(surface_.area);
}

void CameraFrame::run_list() {
    if (!list_.empty()) Graphics::run(list_);
    list_.clear();
}

// Hung buffers run directly, not through `list_`, so what is recorded has to run before the first
// of them. Each starts on the camera's target, wherever the one before it ended. Since the list
// was emptied, its replacement shader and target are set again afterwards; with nothing to run, it
// simply goes on growing.
void CameraFrame::run_commands(const Camera& camera, CameraEvent event) {
    bool any = false;
    for (const Camera::Hung& hung : camera.commands_) {
        if (hung.event != event || hung.buffer->empty()) continue;
        if (!any) run_list();
        any = true;
        context_.set_active(context_.camera());
        Graphics::run(*hung.buffer);
    }
    if (!any) return;
    list_.set_replacement(camera.replacement_.get());
    return_to_target();
}

void CameraFrame::copy_depth() {
    // Falls back to half floats where the device can't draw into full ones.
    const bool full = Graphics::device().can_draw_into(PixelFormat::kRFloat);
    list_.take_temporary(property::kSceneDepth,
                         {-1, -1, 0, full ? PixelFormat::kRFloat : PixelFormat::kRHalf},
                         FilterMode::kPoint);
    list_.copy(RenderTarget::camera().depth(), property::kSceneDepth);
    return_to_target();
}

// Hands the picture from effect to effect through temporary textures. With three effects in place
// on a whole target, the picture is copied to A, then goes A to B, B to C, and C straight to the
// end.
void CameraFrame::apply_effects(Camera& camera, Surface end, bool in_place) {
    auto left = count_effects(camera);
    RenderTexture* const picture = surface_.buffers.color;
    if (left == 0 || !picture) return;

    // The effects see the camera's part of the target alone, as a whole picture.
    const RenderTextureFormat format{int(surface_.area.width), int(surface_.area.height), 0,
                                     picture->format().pixels};
    // The camera's picture and the end weren't taken from the pool here, so they must not be given
    // back.
    const auto give_back = [&](RenderTexture* used) {
        if (used != picture && used != end.buffers.color) RenderTexture::give_back(used);
    };
    RenderTexture* source = picture;
    // An effect can't read the texture that it writes, so the picture is copied out first, which
    // also cuts out the camera's part.
    if (in_place) {
        source = RenderTexture::take(format);
        paste(surface_, Surface::all_of({source, source}));
    }
    call_steps(camera.object(), Component::kApplyEffect, "apply_effect", [&](Component& effect) {
        // One more can follow the last when an effect adds others.
        const bool last = --left <= 0 && source != end.buffers.color;
        RenderTexture* destination =
            last && end.whole() ? end.buffers.color : RenderTexture::take(format);
        effect.apply_effect(source, destination);
        // What was just written is the next effect's source, and the old source is free.
        give_back(std::exchange(source, destination));
    });
    if (source != end.buffers.color) paste(Surface::all_of({source, source}), end);
    give_back(source);
    work_on(end);
}

void draw_cameras() {
    const auto now = float(shader_time());
    shader_globals().set(property::kTime, Vector4(now / 20, now, now * 2, now * 3));
    static std::vector<Ref<Camera>> due;
    // A copy, since steps can enable, disable or destroy cameras during the loop; each is tested
    // again just before its turn. The vector is static to keep its memory.
    due.assign(Camera::all().begin(), Camera::all().end());
    for (const Ref<Camera>& camera : due) {
        if (camera && camera->active()) camera->render();
    }
    due.clear();
    // Only after the last camera, when all of them have reported what they see.
    Visibility::end_frame();
    RenderTexture::trim_pool();
}

}  // namespace engine
