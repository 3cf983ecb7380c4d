/*
 * Holds one process-wide state and runs command lists against it. Immediate work such as a clear,
 * a copy or a draw is recorded into a single shared list by `at_once`, which passes it to
 * `Graphics::run`. That uses the camera's context while a `ContextScope` is alive, and otherwise a
 * temporary context whose last target is remembered for the next call. Reading pixels skips the
 * lists and asks the device directly.
 */
#include "engine/graphics/graphics.h"

#include "engine/application/device.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/shading/convert_property.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/reset.h"

namespace engine {
namespace {

struct State {
    std::unique_ptr<GraphicsDevice> device = std::make_unique<Recorder>(false);
    Ref<RenderTexture> screen;
    DrawContext* context = nullptr;   // a camera's
    Ref<RenderTexture> color, depth;  // the target outside of cameras
    bool inverted_culling = false;
    CommandList list;  // for work done at once

    // The pass that `set_pass` chose, and the material as it was then.
    Ref<Material> material;
    PropertyBlock values;
    int pass = 0;
};

// Allocated once and never deleted, so the device and the textures held here aren't torn down
// among the other statics at exit.
State& state() {
    static auto* const kept = new State;
    return *kept;
}

// Records into the list that is there for it, and runs that.
template <typename Record>
void at_once(Record record) {
    // There is one list for all immediate work, so `record` must not call anything that comes back
    // here: the inner call would empty the list that the outer one is filling. Clearing at the
    // start also drops leftovers if an earlier recording threw before its last line.
    CommandList& list = state().list;
    list.clear();
    record(list);
    Graphics::run(list);
    list.clear();
}

const Reset reset{state(), [] { shader_globals().reset(); }};

}  // namespace

GraphicsDevice& Graphics::device() { return *state().device; }

void Graphics::set_device(std::unique_ptr<GraphicsDevice> device) {
    // The device is never null, which lets `device()` dereference it without a check.
    state().device = device ? std::move(device) : std::make_unique<Recorder>(false);
}

RenderTexture* Graphics::screen() {
    Ref<RenderTexture>& own = state().screen;
    const int width = Screen::width(), height = Screen::height();
    // A destroyed texture makes its `Ref` test as empty, and that leads a changed size into the
    // creation below. After a change from 1280x720 to 1920x1080 the old pointer is dead, so ask
    // for `screen()` anew instead of keeping it.
    if (own && (own->width() != width || own->height() != height)) destroy_now(own.get());
    if (!own) {
        own = make<RenderTexture>(RenderTextureFormat{width, height, 24});
        own->set_name("Screen");
    }
    return own.get();
}

// The outer context is kept and put back, so scopes may nest as long as they end in reverse order.
// The context has to outlive its scope, since only its address is stored.
ContextScope::ContextScope(DrawContext& context)
    : outer_(std::exchange(state().context, &context)) {}
ContextScope::~ContextScope() { state().context = outer_; }

void Graphics::run(const CommandList& list) {
    if (state().context) {
        device().run(list, *state().context);
        return;
    }
    // The context starts with the screen as its own target, then takes up the target that earlier
    // immediate work left active.
    DrawContext own({screen(), screen()});
    own.set_active(target());
    device().run(list, own);
    // A list may change the target. What it leaves active is stored, so that the next list goes on
    // there, just as after `set_target`.
    state().color = own.active().color;
    state().depth = own.active().depth;
}

TargetPair Graphics::target() {
    if (state().context) return state().context->active();
    // Both are `Ref`s: if the target is destroyed, as the old screen is after a resize, they
    // become empty and the current screen takes over. A pair with only one half is kept as it is.
    const TargetPair own{state().color.get(), state().depth.get()};
    return own.color || own.depth ? own : TargetPair{screen(), screen()};
}

void Graphics::set_target(RenderTexture* color, RenderTexture* depth) {
    // `set_target(texture)` gives {texture, texture}, two nulls give the screen twice, and a depth
    // texture alone gives {null, depth}, which draws no colour.
    if (!color && !depth) color = screen();
    if (!depth) depth = color;
    if (state().context) {
        state().context->set_active({color, depth});
    } else {
        state().color = color;
        state().depth = depth;
    }
}

void Graphics::clear(bool color, bool depth, Color value) {
    at_once([&](CommandList& list) { list.clear_target(color, depth, value); });
}

void Graphics::copy(Texture* source, RenderTexture* destination) {
    at_once([&](CommandList& list) { list.copy(source, destination ? destination : screen()); });
}

void Graphics::copy(Texture* source, RenderTexture* destination, Material* material, int pass) {
    at_once([&](CommandList& list) {
        list.copy(source, destination ? destination : screen(), material, pass);
    });
}

void Graphics::draw_mesh(Mesh* mesh, const Matrix4x4& place, Material* material, int pass,
                         int sub_mesh) {
    at_once([&](CommandList& list) { list.draw_mesh(mesh, place, material, sub_mesh, pass); });
}

bool Graphics::set_pass(Material* material, int pass) {
    State& own = state();
    // Forgotten first, so a call that returns false also drops the pass chosen before. With two
    // passes, only 0 and 1 are accepted.
    own.material = nullptr;
    if (!material || !material->shader()) return false;
    if (pass < 0 || pass >= material->shader()->pass_count()) return false;
    own.material = material;
    // A copy: later changes to the material don't reach the draws until `set_pass` is called
    // again.
    own.values = material->values();
    own.pass = pass;
    return true;
}

void Graphics::draw_mesh(Mesh* mesh, const Matrix4x4& place) {
    State& own = state();
    at_once([&](CommandList& list) {
        list.draw_mesh(mesh, place, own.material.get(), 0, own.pass, &own.values);
    });
}

bool Graphics::inverted_culling() { return state().inverted_culling; }
void Graphics::set_inverted_culling(bool on) { state().inverted_culling = on; }

bool Graphics::read_pixels(const Rect& from, Texture2D& to, int x, int y) {
    RenderTexture* source = target().color;
    // Fractions are cut off, so a width of 64.9 reads 64 pixels, and 0.9 counts as empty. A target
    // with depth alone has no colour to read and gives false as well.
    const int width = int(from.width), height = int(from.height);
    if (!source || width <= 0 || height <= 0) return false;
    std::vector<Color32> pixels(std::size_t(width) * std::size_t(height));
    if (!device().read(*source, int(from.x), int(from.y), width, height, pixels)) return false;
    to.set_pixels(x, y, width, height, pixels);
    return true;
}

std::optional<Image> Graphics::screen_image() {
    RenderTexture& shown = *screen();
    Image image{shown.width(), shown.height(), {}};
    image.pixels.resize(std::size_t(image.width) * std::size_t(image.height));
    if (!device().read(shown, 0, 0, image.width, image.height, image.pixels)) return {};
    // Shaders may leave any alpha in the picture; without this the PNG could be see-through.
    for (Color32& pixel : image.pixels) pixel.a = 255;
    return image;
}

std::vector<std::uint8_t> Graphics::capture() {
    const std::optional<Image> image = screen_image();
    return image ? encode_png(*image) : std::vector<std::uint8_t>();
}

Matrix4x4 Graphics::device_projection(const Matrix4x4& projection, bool) { return projection; }

void Graphics::describe(Describe<Graphics>& c) {
    // `copy` is overloaded and has a default argument, neither of which a plain function pointer
    // can express, so each form gets its own lambda.
    c.function<[](Texture* from, RenderTexture* to) { copy(from, to); }>("Copy", "from, to")
        .function<[](Texture* from, RenderTexture* to, Material* material) {
            copy(from, to, material);
        }>("Copy", "from, to, material")
        .function<[](Texture* from, RenderTexture* to, Material* material, int pass) {
            copy(from, to, material, pass);
        }>("Copy", "from, to, material, pass")
        .function<&Graphics::capture>("Capture")
        .function<[](RenderTexture* target) { set_target(target); }>("SetTarget", "target");
}

}  // namespace engine
