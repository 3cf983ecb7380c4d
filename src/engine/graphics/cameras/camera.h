// `Camera`: sees a part of the scene and draws it into its target.
//
// Enabled cameras draw once a frame, those with a lower depth first (`draw_cameras`); any camera
// draws at once when told to (`render`), also while another one is at work. Its picture is made in
// this order:
//
//     before_cull      the event, then the step of its object's components, which may still change
//                      where the camera stands and what it draws into
//     (it looks for the renderers on its layers, in its view)
//     before_render    the event, then the step
//     will_render      on the object of each renderer that it sees, once
//     (draws, with the commands hung at each place: opaque things, then transparent ones)
//     after_render     the event, then the step; the picture can be read, and drawn over
//     apply_effect     each of its object's components that has the step changes the picture
//
// A camera may draw into working buffers first (`set_target_buffers`, `allow_hdr`). Commands and
// steps then work on those, and the picture reaches the target last. An `after_render` step that
// gives the camera another target says that the picture is there now: effects follow it.
//
// Things are drawn by the queue of their material, then by sorting order, then, from queue 2501 on,
// from far to near.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "engine/application/event.h"
#include "engine/graphics/commands/command_buffer.h"
#include "engine/scene/component.h"

namespace engine {

enum class ClearMode { kColor, kDepth, kNothing };

// Where command buffers can hang.
enum class CameraEvent {
    kBeforeOpaque,
    kAfterOpaque,
    kBeforeTransparent,
    kAfterTransparent,
    kBeforeEffects,
    kAfterEffects,
};

class CameraFrame;

class Camera : public Component {
public:
    Camera();
    ~Camera() override;

    // The enabled camera whose object is tagged "MainCamera"; the one whose steps run just now; all
    // that are enabled, in drawing order.
    static Camera* main();
    static Camera* current();
    static const std::vector<Camera*>& all();

    // Told of every camera.
    static Event<Camera&>& on_before_cull();
    static Event<Camera&>& on_before_render();
    static Event<Camera&>& on_after_render();

    float depth() const { return depth_; }
    void set_depth(float depth);
    std::uint32_t layers() const { return layers_; }  // a bit for each
    void set_layers(std::uint32_t mask) { layers_ = mask; }
    ClearMode clear_mode() const { return clear_mode_; }
    void set_clear_mode(ClearMode mode) { clear_mode_ = mode; }
    Color background() const { return background_; }
    void set_background(Color color) { background_ = color; }

    bool orthographic() const { return orthographic_; }
    void set_orthographic(bool on) { orthographic_ = on; }
    float orthographic_size() const { return orthographic_size_; }  // half the height seen
    void set_orthographic_size(float size) { orthographic_size_ = size; }
    float field_of_view() const { return field_of_view_; }  // from bottom to top, degrees
    void set_field_of_view(float degrees) { field_of_view_ = degrees; }
    float near_plane() const { return near_; }  // may be negative for an orthographic camera
    void set_near_plane(float distance) { near_ = distance; }
    float far_plane() const { return far_; }
    void set_far_plane(float distance) { far_ = distance; }

    // Width by height; that of the viewport until set, and again after `reset_aspect`.
    float aspect() const;
    void set_aspect(float aspect) { aspect_ = aspect; }
    void reset_aspect() { aspect_.reset(); }

    // The part of its target that it draws into, each side from 0 to 1; and the same in pixels.
    Rect viewport() const { return viewport_; }
    void set_viewport(const Rect& part) { viewport_ = part; }
    Rect pixel_area() const;
    int pixel_width() const { return int(pixel_area().width); }
    int pixel_height() const { return int(pixel_area().height); }

    // Where its picture ends. Null: on the screen.
    RenderTexture* target() const { return target_.get(); }
    void set_target(RenderTexture* texture);

    // Working buffers, of any size, until the next `set_target`: the colours of one texture and the
    // depth of another. The picture fills them whole, and is then stretched over the viewport.
    void set_target_buffers(RenderTexture* color, RenderTexture* depth);

    // World to camera space, which looks along -z. Own ones stay until they are reset.
    Matrix4x4 view() const;
    Matrix4x4 projection() const;
    void set_view(const Matrix4x4& view) { view_ = view; }
    void reset_view() { view_.reset(); }
    void set_projection(const Matrix4x4& projection) { projection_ = projection; }
    void reset_projection() { projection_.reset(); }

    // A perspective camera, too, tells near from far along its view, not by the way from its eye:
    // so distance decides nothing among what lies in one plane before it, such as a UI.
    bool sorts_along_view = false;

    // How far things on each layer are seen; 0: up to the far plane.
    std::array<float, 32> layer_distances{};

    // Makes what it sees be drawn with this shader. With a tag, by the variant whose tag has the
    // value that the thing's own shader has there; things that fit none are left out.
    void set_replacement(Shader* shader, std::string_view tag = {});
    void reset_replacement() { set_replacement(nullptr); }

    // Gives shaders the depth of the opaque things, as `_SceneDepth`, once those are drawn.
    bool depth_texture = false;

    // Keeps values above 1, in a working picture of floats: when it draws to the screen, and either
    // has an image effect or is forced to. Forced, it has a picture of its own for a mere part of
    // the screen even without floats, so its commands leave alone what lies beside that.
    bool allow_hdr = true;
    bool force_intermediate = false;

    bool allow_msaa = true;  // for client code that asks; drawing doesn't

    void add_commands(CameraEvent event, std::shared_ptr<CommandBuffer> buffer);
    void remove_commands(CameraEvent event, const std::shared_ptr<CommandBuffer>& buffer);
    void remove_all_commands();
    std::vector<std::shared_ptr<CommandBuffer>> commands(CameraEvent event) const;

    // Takes over the other's settings, place and all, but no commands and no working buffers.
    void copy_from(const Camera& other);

    // In the viewport (0, 0) is the lower left and (1, 1) the upper right corner; on the screen
    // points are in pixels. Their z is the distance in front of the camera.
    Vector3 world_to_viewport(Vector3 point) const;
    Vector3 viewport_to_world(Vector3 point) const;
    Vector3 world_to_screen(Vector3 point) const;
    Vector3 screen_to_world(Vector3 point) const;
    Vector3 screen_to_viewport(Vector3 point) const;
    Vector3 viewport_to_screen(Vector3 point) const;
    Ray viewport_ray(Vector3 point) const;  // from the near plane on
    Ray screen_ray(Vector3 point) const { return viewport_ray(screen_to_viewport(point)); }

    void render();

    void enable() override;
    void disable() override;
    static void describe(Describe<Camera>& c);

private:
    friend class CameraFrame;
    struct Hung {
        CameraEvent event;
        std::shared_ptr<CommandBuffer> buffer;
    };

    float depth_ = 0;
    std::uint32_t layers_ = ~0u;
    ClearMode clear_mode_ = ClearMode::kColor;
    Color background_{0, 0, 0, 0};
    bool orthographic_ = false;
    float orthographic_size_ = 5, field_of_view_ = 60, near_ = 0.3f, far_ = 1000;
    std::optional<float> aspect_;
    Rect viewport_{0, 0, 1, 1};
    Ref<RenderTexture> target_, color_buffer_, depth_buffer_;
    std::optional<Matrix4x4> view_, projection_;
    Ref<Shader> replacement_;
    std::string replacement_tag_;
    std::vector<Hung> commands_;
    std::unique_ptr<CameraFrame> frame_;  // kept for its memory
};

// Draws all enabled cameras. `Frame::cameras` is where it belongs.
void draw_cameras();

}  // namespace engine
