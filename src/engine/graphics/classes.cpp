/*
 * Makes the graphics classes and asset kinds known to the engine, hangs the drawing of cameras and
 * overlays into the frame, and connects input with the overlay.
 */
#include "engine/graphics/classes.h"

#include <nlohmann/json.hpp>

#include "engine/application/input.h"
#include "engine/content/asset_kind.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/fonts/font.h"
#include "engine/graphics/fonts/sdf_font_asset.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/lights/light.h"
#include "engine/graphics/marks/outline.h"
#include "engine/graphics/marks/projector.h"
#include "engine/graphics/meshes/gltf_mesh.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/graphics/overlay/overlay.h"
#include "engine/graphics/particles/line_renderer.h"
#include "engine/graphics/particles/particle_renderer.h"
#include "engine/graphics/particles/particle_system.h"
#include "engine/graphics/particles/trail_renderer.h"
#include "engine/graphics/screen_capture.h"
#include "engine/graphics/shading/shader_warm_up.h"
#include "engine/graphics/sprites/sprite_renderer.h"
#include "engine/graphics/textures/cube_map.h"
#include "engine/graphics/textures/render_texture_kind.h"
#include "engine/object/class_info.h"
#include "engine/scene/frame.h"

namespace engine {

void add_graphics_classes() {
    // The classes are template arguments, so a new one needs a declaration from the includes above
    // as well as its name here.
    Classes::add<Camera, CommandBuffer, CubeMap, Graphics, Material, Mesh, MeshFilter, MeshRenderer,
                 PropertyBlock, Renderer, RenderTexture, ScreenCapture, Shader, ShaderWarmUp,
                 Sprite, SpriteRenderer, Texture, Texture2D>();
    Classes::add<FlareLayer, Light, RenderSettings>();
    Classes::add<Outline, Projector, SkinnedMeshRenderer>();
    Classes::add<LineRenderer, ParticleRenderer, ParticleSystem, TrailRenderer>();
    AssetKinds::add<CubeMapKind>();
    AssetKinds::add<GltfMeshKind>();
    AssetKinds::add<JpegKind>();
    AssetKinds::add<MaterialKind>();
    AssetKinds::add<MeshKind>();
    AssetKinds::add<PngKind>();
    AssetKinds::add<RenderTextureKind>();
    AssetKinds::add<ShaderKind>();
    // Initialisers of local statics run once, so a repeated call would not draw everything twice.
    // The numbers returned are not used; the variables exist for that guarantee alone.
    [[maybe_unused]] static const int once = Frame::cameras.add(draw_cameras),
                                      too = Frame::overlay.add(draw_overlays);
    // Assigned rather than added, so a repeated call leaves the same function in place.
    Input::covers = Overlay::has_button_at;
    Classes::add<Font, SdfFontAsset>();
    // The font classes add their asset kinds themselves, so a new kind of font belongs in these
    // functions and not in the list above.
    Font::add_kinds();
    SdfFontAsset::add_kind();
}

}  // namespace engine
