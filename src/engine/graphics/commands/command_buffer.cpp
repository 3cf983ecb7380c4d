/*
 * Gives scripts the constructors, the name and the recording functions of a command buffer. Each
 * function is a small lambda that forwards to a method inherited from `CommandList`, so nothing is
 * recorded or checked here. The strings are the names that scripts see, for the function and then
 * for its parameters.
 */
#include "engine/graphics/commands/command_buffer.h"

#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/convert_property.h"
#include "engine/lua/boxed.h"
#include "engine/object/describe.h"

namespace engine {

void CommandBuffer::describe(Describe<CommandBuffer>& c) {
    // Lambdas are used because several methods are overloaded, such as copy() and set(): the
    // parameter types of the lambda pick the overload, and arguments it leaves out take the
    // method's defaults.
    c.constructor<>()
        .constructor<std::string>("name")
        .property<&CommandBuffer::name>("name")
        .function<[](CommandBuffer& b) { b.clear(); }>("Clear")
        .function<[](CommandBuffer& b, Texture* from, Texture* to) { b.copy(from, to); }>(
            "Copy", "from, to")
        .function<[](CommandBuffer& b, Texture* from, Texture* to, Material* material) {
            // Shares its script name with the entry before and differs by the third parameter. The
            // pass is left to its default.
            b.copy(from, to, material);
        }>("Copy", "from, to, material")
        .function<[](CommandBuffer& b, Texture* target) { b.set_target(target); }>("SetTarget",
                                                                                   "target")
        .function<[](CommandBuffer& b, bool depth, bool color, Color value) {
            // Scripts give depth first, the method takes colour first. Both are bool, so the
            // compiler would not notice a mix-up: ClearTarget(true, false, value) must arrive as
            // clear_target(false, true, value), which clears depth alone.
            b.clear_target(color, depth, value);
        }>("ClearTarget", "depth, color, value")
        .function<[](CommandBuffer& b, const Rect& pixels) { b.set_viewport(pixels); }>(
            "SetViewport", "pixels")
        .function<[](CommandBuffer& b, Mesh* mesh, const Matrix4x4& place, Material* material,
                     int sub_mesh, int pass) {
            // The method can also take a property block, which scripts have no way to pass here.
            b.draw_mesh(mesh, place, material, sub_mesh, pass);
        }>("DrawMesh", "mesh, place, material, subMesh, pass")
        .function<[](CommandBuffer& b, Renderer* renderer, Material* material, int sub_mesh,
                     int pass) { b.draw_renderer(renderer, material, sub_mesh, pass); }>(
            "DrawRenderer", "renderer, material, subMesh, pass")
        .function<[](CommandBuffer& b, Property p, float v) { b.set(p, v); }>("SetGlobalFloat",
                                                                              "property, value")
        .function<[](CommandBuffer& b, Property p, Vector4 v) { b.set(p, v); }>("SetGlobalVector",
                                                                                "property, value")
        .function<[](CommandBuffer& b, Property p, Color v) { b.set(p, v); }>("SetGlobalColor",
                                                                              "property, value")
        .function<[](CommandBuffer& b, Property p, const Matrix4x4& v) { b.set(p, v); }>(
            "SetGlobalMatrix", "property, value")
        .function<[](CommandBuffer& b, Property p, Texture* v) { b.set(p, v); }>("SetGlobalTexture",
                                                                                 "property, value");
}

}  // namespace engine
