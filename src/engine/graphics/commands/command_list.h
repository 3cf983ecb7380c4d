// `CommandList`: drawing work as a plain list of small typed commands. Cameras record their frame
// into one, client code its own into a `CommandBuffer`; a back end runs it.
//
// What a command refers to is looked at when it runs: a material's values, a renderer's placement
// and mesh, the global values. An object that is gone by then is skipped. Matrices and property
// blocks given to a draw are copied at once.
//
// A list that is cleared and filled again needs no memory once it has had its greatest length.
#pragma once

#include <variant>
#include <vector>

#include "engine/graphics/commands/render_target.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/keyword.h"
#include "engine/graphics/shading/material.h"

namespace engine {

class Renderer;

inline constexpr int kAllPasses = -1;

// In place of a pass: whatever the first one covers is filled with `_SilhouetteColor`, hidden or
// not.
inline constexpr int kSilhouette = -2;

namespace command {

struct SetTarget {
    RenderTarget color, depth;
};
struct SetViewport {
    Rect area;  // in pixels
};
struct Clear {
    bool color, depth;
    Color value;
};
struct DrawMesh {
    Ref<Mesh> mesh;
    Ref<Material> material;
    int matrix, count;  // the first in the list's matrices; more than one is an instanced draw
    int block;          // -1: none
    std::int16_t sub_mesh, pass;
    bool instanced;
};
struct DrawRenderer {
    Ref<Renderer> renderer;
    Ref<Material> material;
    std::int16_t sub_mesh, pass;
    std::int16_t replacement;  // -1, or the variant of the list's replacement shader
    Ref<Material> over{};      // none, or the one that draws in place of the material
};
struct Copy {
    RenderTarget source, destination;
    Ref<Material> material;  // none: as it is
    std::int16_t pass;
    bool through_material;
};
struct TakeTemporary {
    int name;
    int format;  // in the list's formats
    FilterMode filter;
};
struct GiveBackTemporary {
    int name;
};
struct SetGlobal {
    int property;
    int value;  // in the list's values
};
struct SetGlobalTexture {
    int property;
    RenderTarget texture;
};
struct SetKeyword {
    int keyword;
    bool on;
};
struct Section {
    const char* name;  // null: its end
};

}  // namespace command

using Command = std::variant<command::SetTarget, command::SetViewport, command::Clear,
                             command::DrawMesh, command::DrawRenderer, command::Copy,
                             command::TakeTemporary, command::GiveBackTemporary, command::SetGlobal,
                             command::SetGlobalTexture, command::SetKeyword, command::Section>;

class CommandList : public SetsValues<CommandList> {
public:
    CommandList();
    ~CommandList();

    void clear();
    bool empty() const { return commands_.empty(); }

    // Draws into these from now on. Without a depth target, into the colour target's own depth.
    void set_target(const RenderTarget& color, const RenderTarget& depth = {});
    void set_viewport(const Rect& pixels);
    void clear_target(bool color, bool depth, Color value = {0, 0, 0, 0});

    void draw_mesh(Mesh* mesh, const Matrix4x4& place, Material* material, int sub_mesh = 0,
                   int pass = kAllPasses, const PropertyBlock* block = nullptr);
    void draw_instances(Mesh* mesh, std::span<const Matrix4x4> places, Material* material,
                        int sub_mesh = 0, int pass = kAllPasses,
                        const PropertyBlock* block = nullptr);

    // Where it stands and as it looks when this runs, enabled or not.
    void draw_renderer(Renderer* renderer, Material* material, int sub_mesh = 0,
                       int pass = kAllPasses);

    // The same with the shader of `over`, whose values go before those of the renderer's block and
    // material, and whose keywords join the material's.
    void draw_over(Renderer* renderer, Material* material, int sub_mesh, Material* over);

    // Copies a picture, whatever the sizes; with a material, which sees it as `_MainTex`.
    void copy(const RenderTarget& source, const RenderTarget& destination);
    void copy(const RenderTarget& source, const RenderTarget& destination, Material* material,
              int pass = kAllPasses);

    // A texture from the pool, bound as the global texture of this name. A width or height of -1
    // means the camera's. It keeps its contents to the end of the camera's frame, also when given
    // back; what isn't given back then is. Every global texture that names it ends then too.
    void take_temporary(Property name, const RenderTextureFormat& format,
                        FilterMode filter = FilterMode::kBilinear);
    void give_back_temporary(Property name);

    // Global values, set when this runs: `set("_Radius", 2.0f)`, and textures by any name.
    using SetsValues<CommandList>::set;
    void set(Property property, const RenderTarget& texture);
    void put(Property property, std::span<const Vector4> rows);
    void put(Property property, Texture* texture) { set(property, RenderTarget(texture)); }
    void set_keyword(Keyword keyword, bool on);

    // Names the commands between the two for graphics debuggers. The name is a literal.
    void begin_section(const char* name);
    void end_section() { begin_section(nullptr); }

    // For cameras that replace the shaders of what they see: the draw uses the replacement's
    // variant of this place.
    void set_replacement(Shader* shader) { replacement_ = shader; }
    void draw_replaced(Renderer* renderer, Material* material, int sub_mesh, int variant);

    const std::vector<Command>& commands() const { return commands_; }
    const Matrix4x4* matrices(int first) const { return &matrices_[std::size_t(first)]; }
    const PropertyBlock* block(int index) const {
        return index < 0 ? nullptr : &blocks_[std::size_t(index)];
    }
    const RenderTextureFormat& format(int index) const { return formats_[std::size_t(index)]; }
    const ShaderValue& value(int index) const { return values_[std::size_t(index)]; }
    Shader* replacement() const { return replacement_.get(); }

private:
    int keep(const PropertyBlock* block);

    std::vector<Command> commands_;
    std::vector<Matrix4x4> matrices_;
    std::vector<RenderTextureFormat> formats_;
    Ref<Shader> replacement_;

    // These own memory, so they are kept and written over.
    std::vector<PropertyBlock> blocks_;
    std::vector<ShaderValue> values_;
    std::size_t block_count_ = 0, value_count_ = 0;
};

}  // namespace engine
