// `Renderer`: the part of a scene object that shows. It gives cameras a mesh to draw, with a
// material for each of its sub-meshes; `MeshRenderer` shows the mesh of the `MeshFilter` beside it.
//
// Several renderers can share a material. Whoever wants to change one object alone asks for
// `material()`: the first time that makes this renderer's own copy, called "... (Instance)".
// Cheaper is a property block: its values go before the material's.
#pragma once

#include <memory>
#include <vector>

#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/material.h"
#include "engine/scene/component.h"

namespace engine {

class Renderer : public Component {
public:
    // The mesh to draw, where it stands, and the box around it in the world.
    virtual Mesh* mesh() const = 0;
    const Matrix4x4& place() const;
    const Bounds& bounds() const;

    Material* shared_material(int index = 0) const;
    void set_shared_material(Material* material) { set_shared_materials({material}); }
    const std::vector<Ref<Material>>& shared_materials() const { return materials_; }
    void set_shared_materials(std::vector<Ref<Material>> materials);

    Material* material(int index = 0);
    std::vector<Ref<Material>> materials();

    // A copy is kept; null or an empty one takes it off.
    void set_property_block(const PropertyBlock* block);
    const PropertyBlock* property_block() const { return block_.get(); }

    // Among renderers of the same queue, higher ones are drawn later.
    int sorting_order() const { return sorting_order_; }
    void set_sorting_order(int order) { sorting_order_ = order; }

    // Among those that queue, sorting order and distance don't tell apart, likewise.
    int sequence() const { return sequence_; }
    void set_sequence(int sequence) { sequence_ = sequence; }

    // Whether any camera saw it in the last frame drawn.
    bool visible() const { return visible_; }

    void enable() override;
    void disable() override;

    // Those that are active, in no order.
    static const std::vector<Renderer*>& all();

    static void describe(Describe<Renderer>& c);

protected:
    Renderer() = default;

private:
    friend class Visibility;

    std::vector<Ref<Material>> materials_;
    int sorting_order_ = 0, sequence_ = 0;
    std::unique_ptr<PropertyBlock> block_;
    std::vector<Ref<Material>> own_;  // copies made here
    std::size_t place_in_all_ = 0;
    bool visible_ = false;
    std::uint32_t seen_ = 0;  // the last frame in which a camera saw it

    mutable Bounds bounds_, mesh_bounds_;
    mutable std::uint32_t bounds_changes_ = 0;  // the transform's, when the bounds were made
};

class MeshFilter : public Component {
public:
    Mesh* mesh() const { return mesh_.get(); }
    void set_mesh(Mesh* mesh) { mesh_ = mesh; }

    static void describe(Describe<MeshFilter>& c);

private:
    Ref<Mesh> mesh_;
};

class MeshRenderer : public Renderer {
public:
    Mesh* mesh() const override;

    static void describe(Describe<MeshRenderer>& c);

private:
    mutable Ref<MeshFilter> filter_;
};

}  // namespace engine
