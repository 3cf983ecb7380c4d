/*
 * Describes what is drawn as a set of text lines, so that repeats over many frames collapse into
 * one. Two sources feed it: a listener on the engine's draw calls gathers lines in `drawn_` over
 * time, and `lines` adds the widgets it finds in the active UI draw calls at that moment. Widget
 * meshes are skipped by the listener, since one mesh can hold many widgets and its name tells of
 * only one.
 */
#include "app/desktop/sights.h"

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/commands/draw_call.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/ui_draw_call.h"

namespace client {
namespace {

constexpr std::string_view kMeshesOfWidgets = "[WDGT]";  // each named by whichever comes first

// Climbs to the root and puts each parent in front: "icon", then "Bar/icon", then "hud/Bar/icon".
std::string path_of(const Transform* at) {
    std::string path = at->object().name();
    while ((at = at->parent())) path.insert(0, at->object().name() + "/");
    return path;
}

std::string picture_of(const UIWidget& widget, const UIDrawCall& call) {
    // Only a sprite has a name within its texture; for other widgets the texture's name has to do.
    const auto* const sprite = dynamic_cast<const UISprite*>(&widget);
    const Texture* const texture = call.mainTexture();
    return (sprite ? sprite->spriteName() + " of " : "") + (texture ? texture->name() : "nothing");
}

}  // namespace

Sights::Sights()
    : listener_(engine::draws.add([this](const engine::DrawCall& call) { see(call); })) {}
// The listener holds `this` and must not be called after the end.
Sights::~Sights() { engine::draws.remove(listener_); }

void Sights::see(const engine::DrawCall& call) {
    if (call.mesh->name().starts_with(kMeshesOfWidgets)) return;
    // This may be null, and the line then says so.
    const Camera* const camera = Camera::current();
    const Shader& shader = *call.values.shader;
    std::string line =
        (camera ? camera->name() : "no camera") + ": " + call.mesh->name() + ", " + shader.name();
    for (const engine::ShaderProperty& known : shader.properties()) {
        // A property that has no value in this call, or one that is no texture, adds nothing to
        // the line.
        const engine::ShaderValue* const value = call.values.find(known.property);
        const Texture* const texture = value ? value->texture() : nullptr;
        if (texture) line += ", " + known.property.name() + " " + texture->name();
    }
    drawn_.insert(std::move(line));
}

std::set<std::string> Sights::lines() const {
    // Widgets go into a copy, so one that is hidden later isn't in the next answer.
    std::set<std::string> all = drawn_;
    for (UIDrawCall* const call : UIDrawCall::activeList()) {
        const Material* const material = call->dynamicMaterial();
        if (!material || !material->shader()) continue;
        call->widgets.walk([&](PanelEntry& entry) {
            UIWidget& widget = entry.widget();
            // A widget can belong to a draw call and still add nothing to it.
            if (!widget.isVisible() || !widget.hasVertices()) return;
            all.insert(path_of(&widget.transform()) + ", " + material->shader()->name() + ", " +
                       picture_of(widget, *call));
        });
    }
    return all;
}

}  // namespace client
