/*
 * Holds a camera's settings, keeps the list of enabled cameras in drawing order, and converts
 * points between world, viewport and screen. The conversions all build on `view`, `projection` and
 * `pixel_area`, which are worked out anew on each call, so a changed setting takes effect at once.
 * Drawing itself is handed to the `CameraFrame` that each camera owns. What changes the depth of a
 * listed camera has to go through `set_depth`, or the list loses its order.
 */
#include "engine/graphics/cameras/camera.h"

#include <algorithm>
#include <cmath>
#include <glm/gtc/matrix_transform.hpp>

#include "engine/finite.h"
#include "engine/graphics/cameras/camera_frame.h"
#include "engine/graphics/graphics.h"
#include "engine/lua/boxed.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {
namespace {

// `place` searches this list by halves, so it has to be sorted at all times.
std::vector<Camera*> enabled_cameras;  // by rising depth, then in the order they were enabled

// Goes in after those of equal depth: with 0, 0 and 1 listed, a new 0 lands third, before the 1.
void place(Camera* camera) {
    const auto after =
        std::ranges::upper_bound(enabled_cameras, camera->depth(), {}, &Camera::depth);
    enabled_cameras.insert(after, camera);
}

}  // namespace

// Constructor and destructor stand here because the header only declares `CameraFrame`, and a
// `unique_ptr` needs the full type to delete it.
Camera::Camera() : frame_(std::make_unique<CameraFrame>()) {}
Camera::~Camera() = default;

// With several tagged cameras, the one that draws first wins; null when there is none.
Camera* Camera::main() {
    const auto found = std::ranges::find_if(enabled_cameras, [](const Camera* camera) {
        return camera->object().tag() == "MainCamera";
    });
    return found == enabled_cameras.end() ? nullptr : *found;
}

Camera* Camera::current() { return CameraFrame::current(); }
const std::vector<Camera*>& Camera::all() { return enabled_cameras; }

Event<Camera&>& Camera::on_before_cull() {
    static Event<Camera&> event;
    return event;
}
Event<Camera&>& Camera::on_before_render() {
    static Event<Camera&> event;
    return event;
}
Event<Camera&>& Camera::on_after_render() {
    static Event<Camera&> event;
    return event;
}

// Puts the camera behind those of its depth, so switching it off and on again can change its place
// among equals.
void Camera::enable() { place(this); }
void Camera::disable() { std::erase(enabled_cameras, this); }

// The camera leaves the list before its depth changes, since a list with a wrong entry can't be
// searched. A camera that isn't enabled only stores the number, and an unchanged depth keeps its
// place among equals.
void Camera::set_depth(float depth) {
    if (depth == depth_) return;
    const bool listed = std::erase(enabled_cameras, this) > 0;
    depth_ = depth;
    if (listed) place(this);
}

// Drops the working buffers too; whoever wants both has to set the target first.
void Camera::set_target(RenderTexture* texture) {
    target_ = texture;
    set_target_buffers(nullptr, nullptr);
}

void Camera::set_target_buffers(RenderTexture* color, RenderTexture* depth) {
    color_buffer_ = color;
    depth_buffer_ = depth;
}

// Rounds the edges, not the size, so that viewports that meet leave neither gap nor overlap. On a
// target 101 wide, two halves both round their common edge of 50.5 to 50 and get widths of 50 and
// 51. Edges are clamped first, so a viewport that sticks out is cut off at the target's border,
// and a negative size becomes 0.
Rect Camera::pixel_area() const {
    const RenderTexture* into = target_ ? target_.get() : Graphics::screen();
    const auto width = float(into->width()), height = float(into->height());
    const float left = std::nearbyint(clamp01(viewport_.x) * width);
    const float low = std::nearbyint(clamp01(viewport_.y) * height);
    const float right = std::nearbyint(clamp01(viewport_.x + viewport_.width) * width);
    const float high = std::nearbyint(clamp01(viewport_.y + viewport_.height) * height);
    return {left, low, std::max(right - left, 0.0f), std::max(high - low, 0.0f)};
}

// A set value that is infinite or not a number counts as none, and an empty area gives 1, so the
// projection never divides by a zero height here.
float Camera::aspect() const {
    if (aspect_ && std::isfinite(*aspect_)) return *aspect_;
    const Rect area = pixel_area();
    return area.width > 0 && area.height > 0 ? area.width / area.height : 1;
}

Matrix4x4 Camera::view() const {
    if (view_) return *view_;
    // Turned round about its own place: the camera looks along z, its space along -z.
    Matrix4x4 view = glm::mat4_cast(glm::conjugate(transform().rotation()));
    // The rightmost matrix acts first: move the camera to the origin, undo its rotation, then flip
    // z. For an unrotated camera at (0, 0, -10), the world's origin becomes (0, 0, 10) and ends at
    // (0, 0, -10), in front of it.
    view = view * glm::translate(Matrix4x4(1), -transform().position());
    return glm::scale(Matrix4x4(1), {1, 1, -1}) * view;
}

Matrix4x4 Camera::projection() const {
    if (projection_) return *projection_;
    if (!orthographic_)
        return glm::perspectiveRH_NO(glm::radians(field_of_view_), aspect(), near_, far_);
    // Half sizes: with a size of 5 and an aspect of 2 the camera sees 20 by 10 units.
    const float height = orthographic_size_, width = height * aspect();
    return glm::orthoRH_NO(-width, width, -height, height, near_, far_);
}

void Camera::set_replacement(Shader* shader, std::string_view tag) {
    replacement_ = shader;
    replacement_tag_ = tag;
}

// Null buffers are turned away here, so `CameraFrame` can use those in the list without a check.
// The same buffer can hang more than once and then runs as often, in the order of adding.
void Camera::add_commands(CameraEvent event, std::shared_ptr<CommandBuffer> buffer) {
    if (buffer) commands_.push_back({event, std::move(buffer)});
}

// Takes away each hanging of that buffer at that event, not just the first.
void Camera::remove_commands(CameraEvent event, const std::shared_ptr<CommandBuffer>& buffer) {
    std::erase_if(commands_,
                  [&](const Hung& hung) { return hung.event == event && hung.buffer == buffer; });
}

void Camera::remove_all_commands() { commands_.clear(); }

std::vector<std::shared_ptr<CommandBuffer>> Camera::commands(CameraEvent event) const {
    std::vector<std::shared_ptr<CommandBuffer>> found;
    for (const Hung& hung : commands_) {
        if (hung.event == event) found.push_back(hung.buffer);
    }
    return found;
}

// Walks the stored fields, then copies by hand what is not among them. Whether the camera is
// enabled stays its own affair.
void Camera::copy_from(const Camera& other) {
    class_info().each_field([&](const Field& field) {
        if (field.name == "enabled") return;
        const void* from = field.at(const_cast<Camera*>(&other));
        // The list is sorted by depth, so this field can't be copied in place like the others.
        // `return` ends only the visit to this field.
        if (field.name == "depth") return set_depth(*static_cast<const float*>(from));
        field.type->copy(field.at(this), from);
    });
    aspect_ = other.aspect_;
    view_ = other.view_;
    projection_ = other.projection_;
    sorts_along_view = other.sorts_along_view;
    layer_distances = other.layer_distances;
    replacement_ = other.replacement_;
    replacement_tag_ = other.replacement_tag_;
    // The target was copied as a plain field, without `set_target`, so the working buffers are
    // cleared here.
    set_target_buffers(nullptr, nullptr);
    transform().set_position(other.transform().position());
    transform().set_rotation(other.transform().rotation());
}

// Depth is taken from camera space, not from the clip position, which makes z a distance in world
// units, negative behind the camera. A w of 0 is replaced by 1 to avoid a division by zero.
Vector3 Camera::world_to_viewport(Vector3 point) const {
    const Vector4 seen = view() * Vector4(point, 1);
    const Vector4 clip = projection() * seen;
    const float w = clip.w == 0 ? 1 : clip.w;
    return {clip.x / w * 0.5f + 0.5f, clip.y / w * 0.5f + 0.5f, -seen.z};
}

Vector3 Camera::viewport_to_world(Vector3 point) const {
    // Solves the projection for the point at that distance, so that distance 0 works too.
    const Matrix4x4 p = projection();
    // w comes from z alone, so x and y can each be solved by themselves; this needs a projection
    // that doesn't mix x with y. For 90 degrees and an aspect of 1, the point (1, 0.5, 10) gives z
    // = -10, w = 10, x = 10 and y = 0.
    const float z = -point.z, w = p[2][3] * z + p[3][3];
    const float x = ((point.x * 2 - 1) * w - p[2][0] * z - p[3][0]) / p[0][0];
    const float y = ((point.y * 2 - 1) * w - p[2][1] * z - p[3][1]) / p[1][1];
    return glm::inverse(view()) * Vector4(x, y, z, 1);
}

// With an area that starts at 400 and is 400 wide, a viewport x of 0.5 becomes 600.
Vector3 Camera::viewport_to_screen(Vector3 point) const {
    const Rect area = pixel_area();
    return {area.x + point.x * area.width, area.y + point.y * area.height, point.z};
}

Vector3 Camera::screen_to_viewport(Vector3 point) const {
    const Rect area = pixel_area();
    // The area's sides are whole numbers, so the lower bound of 1 matters only when one is 0.
    return {(point.x - area.x) / std::max(area.width, 1.0f),
            (point.y - area.y) / std::max(area.height, 1.0f), point.z};
}

Vector3 Camera::world_to_screen(Vector3 point) const {
    return viewport_to_screen(world_to_viewport(point));
}

Vector3 Camera::screen_to_world(Vector3 point) const {
    return viewport_to_world(screen_to_viewport(point));
}

// Takes its direction from two points one unit of depth apart, which suits both kinds of
// projection: rays spread in perspective and run parallel in an orthographic view. The z passed in
// is ignored.
Ray Camera::viewport_ray(Vector3 point) const {
    const Vector3 from = viewport_to_world({point.x, point.y, near_});
    const Vector3 to = viewport_to_world({point.x, point.y, near_ + 1});
    return {from, glm::normalize(to - from)};
}

// Does nothing while this same camera is already drawing.
void Camera::render() { frame_->draw(*this); }

// Stored entries reach the members directly, while properties go through getters and setters.
// `copy_from` picks out "depth" by its stored name, so the two have to be renamed together.
void Camera::describe(Describe<Camera>& c) {
    c.base<Component>()
        .stored<&Camera::depth_>("depth")
        .stored<&Camera::layers_>("layers")
        .stored<&Camera::clear_mode_>("clearMode")
        .stored<&Camera::background_>("background")
        .stored<&Camera::orthographic_>("orthographic")
        .stored<&Camera::orthographic_size_>("orthographicSize")
        .stored<&Camera::field_of_view_>("fieldOfView")
        .stored<&Camera::near_>("near")
        .stored<&Camera::far_>("far")
        .stored<&Camera::viewport_>("viewport")
        .stored<&Camera::target_>("target")
        .stored<&Camera::depth_texture>("depthTexture")
        .stored<&Camera::allow_hdr>("allowHdr")
        .stored<&Camera::allow_msaa>("allowMsaa")
        .property<&Camera::main>("main")
        .property<&Camera::current>("current")
        .property<&Camera::depth, &Camera::set_depth>("depth")
        .property<&Camera::layers, &Camera::set_layers>("layers")
        .property<&Camera::clear_mode, &Camera::set_clear_mode>("clearMode")
        .property<&Camera::background, &Camera::set_background>("background")
        .property<&Camera::orthographic, &Camera::set_orthographic>("orthographic")
        .property<&Camera::orthographic_size, &Camera::set_orthographic_size>("orthographicSize")
        .property<&Camera::field_of_view, &Camera::set_field_of_view>("fieldOfView")
        .property<&Camera::near_plane, &Camera::set_near_plane>("nearPlane")
        .property<&Camera::far_plane, &Camera::set_far_plane>("farPlane")
        .property<&Camera::aspect, &Camera::set_aspect>("aspect")
        .property<&Camera::viewport, &Camera::set_viewport>("viewport")
        .property<&Camera::pixel_area>("pixelArea")
        .property<&Camera::pixel_width>("pixelWidth")
        .property<&Camera::pixel_height>("pixelHeight")
        .property<&Camera::layer_distances>("layerDistances")
        .property<&Camera::target, &Camera::set_target>("target")
        .property<&Camera::view, &Camera::set_view>("view")
        .property<&Camera::projection, &Camera::set_projection>("projection")
        .property<&Camera::allow_hdr>("allowHdr")
        .property<&Camera::allow_msaa>("allowMsaa")
        .enumeration<ClearMode>("ClearMode", {{"Color", ClearMode::kColor},
                                              {"Depth", ClearMode::kDepth},
                                              {"Nothing", ClearMode::kNothing}})
        .enumeration<CameraEvent>("Event", {{"BeforeOpaque", CameraEvent::kBeforeOpaque},
                                            {"AfterOpaque", CameraEvent::kAfterOpaque},
                                            {"BeforeTransparent", CameraEvent::kBeforeTransparent},
                                            {"AfterTransparent", CameraEvent::kAfterTransparent},
                                            {"BeforeEffects", CameraEvent::kBeforeEffects},
                                            {"AfterEffects", CameraEvent::kAfterEffects}})
        .function<&Camera::add_commands>("AddCommands", "event, buffer")
        .function<&Camera::remove_commands>("RemoveCommands", "event, buffer")
        .function<&Camera::remove_all_commands>("RemoveAllCommands")
        .function<&Camera::screen_ray>("ScreenRay", "point")
        .function<&Camera::render>("Render")
        .function<&Camera::reset_aspect>("ResetAspect")
        .function<&Camera::reset_view>("ResetView")
        .function<&Camera::reset_projection>("ResetProjection")
        .function<[](Camera& camera, Camera* other) {
            // Scripts may pass nothing here, which changes nothing.
            if (other) camera.copy_from(*other);
        }>("CopyFrom", "other")
        .function<&Camera::set_replacement>("SetReplacement", "shader, tag")
        .function<&Camera::reset_replacement>("ResetReplacement")
        .function<&Camera::world_to_viewport>("WorldToViewport", "point")
        .function<&Camera::viewport_to_world>("ViewportToWorld", "point")
        .function<&Camera::world_to_screen>("WorldToScreen", "point")
        .function<&Camera::screen_to_world>("ScreenToWorld", "point")
        .function<&Camera::screen_to_viewport>("ScreenToViewport", "point")
        .function<&Camera::viewport_to_screen>("ViewportToScreen", "point");
}

}  // namespace engine
