// `Graphics`: the back end in use, the screen, and work done at once.
//
//     Graphics::copy(picture, nullptr, blur);         // onto the screen, through a material
//     Graphics::set_target(texture);
//     Graphics::draw_mesh(mesh, place, material, 0);  // with the material as it is now
//
// All cameras without a target of their own draw into one picture, `screen()`, which `present`
// shows in the window when the frame is done; so it can be read, copied and drawn over at any time.
//
// Main thread only.
#pragma once

#include <memory>
#include <optional>

#include "engine/graphics/commands/command_list.h"
#include "engine/graphics/graphics_device.h"

namespace engine {

struct Image;

class Graphics {
public:
    static GraphicsDevice& device();
    // Null: nothing is drawn from now on.
    static void set_device(std::unique_ptr<GraphicsDevice> device);

    static RenderTexture* screen();  // as large as `Screen` says
    static void present() { device().present(*screen()); }

    // Runs a list outside of any camera's frame, or inside the one at work.
    static void run(const CommandList& list);

    // What the work below goes to. Null stands for the screen.
    static TargetPair target();
    static void set_target(RenderTexture* color, RenderTexture* depth = nullptr);
    static void clear(bool color, bool depth, Color value = {0, 0, 0, 0});

    static void copy(Texture* source, RenderTexture* destination);
    static void copy(Texture* source, RenderTexture* destination, Material* material,
                     int pass = kAllPasses);
    static void draw_mesh(Mesh* mesh, const Matrix4x4& place, Material* material,
                          int pass = kAllPasses, int sub_mesh = 0);

    // In two steps: the first takes the material's values, the second draws with them. False when
    // there is no such pass.
    static bool set_pass(Material* material, int pass);
    static void draw_mesh(Mesh* mesh, const Matrix4x4& place);

    // While on, the other side of each triangle is drawn, as mirrored cameras need it.
    static bool inverted_culling();
    static void set_inverted_culling(bool on);

    // Copies a part of the target into a readable texture, which isn't applied yet.
    static bool read_pixels(const Rect& from, Texture2D& to, int x = 0, int y = 0);

    // The screen, opaque, and the same as a PNG file; empty when nothing draws.
    static std::optional<Image> screen_image();
    static std::vector<std::uint8_t> capture();

    // A projection as shaders get it. `into_texture` makes no difference here: rows are stored
    // bottom up everywhere.
    static Matrix4x4 device_projection(const Matrix4x4& projection, bool into_texture);

    static void describe(Describe<Graphics>& c);
};

// For the time of a camera's frame, commands and the work above go through its context.
class ContextScope {
public:
    explicit ContextScope(DrawContext& context);
    ~ContextScope();
    ContextScope(const ContextScope&) = delete;
    ContextScope& operator=(const ContextScope&) = delete;

private:
    DrawContext* outer_;
};

}  // namespace engine
