// `Projector`: throws a picture onto what stands in its box, as a light or a shadow. The box
// reaches along the object's forward direction, whatever its scale.
//
// A camera that sees the projector's layer, and replaces no shaders, draws the opaque things in the
// box once more with the projector's material, before anything transparent. Its shader finds
//
//     uniform mat4 _Projector;    // from the world into the box, which goes from 0 to 1:
//                                 // x to the right, y up, z from the near plane to the far one
//
// and should leave alone what lies outside. Keywords, and values that its material doesn't know,
// come from the thing's own block and material: so it can follow a shader that bends by itself.
#pragma once

#include "engine/graphics/cameras/seen_part.h"
#include "engine/graphics/marks/active_list.h"

namespace engine {

class Projector : public ActiveList<Projector> {
public:
    Ref<Material> material;
    float orthographic_size = 5;  // half the height of the box
    float aspect = 1;             // its width by its height
    float near_plane = 0.1f, far_plane = 100;
    std::uint32_t ignored_layers = 0;  // a bit for each

    Matrix4x4 world_to_box() const;

    // For cameras: records the draws of all projectors on these layers.
    static void draw_all(CommandList& list, std::span<const SeenPart> opaque, std::uint32_t layers);

    static void describe(Describe<Projector>& c);
};

}  // namespace engine
