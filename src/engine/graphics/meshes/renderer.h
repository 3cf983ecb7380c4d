// `Renderer`: the part of a scene object that shows. It gives cameras a mesh to draw, with a
// material for each of its sub-meshes; `MeshRenderer` shows the mesh of the `MeshFilter` beside it.
//
// Several renderers can share a material. Whoever wants to change one object alone asks for
// `material()`: the first time that makes this renderer's own copy, called "... (Instance)".
// Cheaper is a property block: its values go before the material's.
//
// Renderers with one mesh and one instancing material are one draw, as long as their blocks differ
// only in what the shader has for each instance (`per_instance` in `shader.h`).
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/material.h"
#include "engine/scene/component.h"

namespace engine {

struct SkinPose;

// The engine casts no shadows itself: whoever does reads this. Cameras show what casts shadows only
// through a replacement shader alone; recorded draws show it like any other.
enum class ShadowMode : int { kOff, kOn, kTwoSided, kShadowsOnly };

class Renderer : public Component {
public:
    // The mesh to draw, where it stands, and how bones bend it, if any do. Cameras ask for these
    // only of what they see.
    virtual Mesh* mesh() const = 0;
    virtual const Matrix4x4& place() const;
    virtual SkinPose* pose() const { return nullptr; }

    // Where the mesh is a combined one (`static_combining.h`): the sub-meshes there that stand for
    // its own, by whose numbers it is still drawn. Else none.
    virtual std::span<const int> own_parts() const { return {}; }

    // The box around it in the world. While it has nothing to show, that is a point, and
    // `find_bounds` gives null.
    const Bounds& bounds() const;
    const Bounds* find_bounds() const;

    ShadowMode shadow_mode() const { return shadow_mode_; }
    void set_shadow_mode(ShadowMode mode) { shadow_mode_ = mode; }
    bool receives_shadows() const { return receives_shadows_; }
    void set_receives_shadows(bool on) { receives_shadows_ = on; }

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

    // No camera sees a hidden one. For whoever shows it together with something else: its switch
    // stays with its owner.
    void set_hidden(bool hidden);

    // Whether any camera saw it in the last frame drawn.
    bool visible() const { return visible_; }

    void enable() override;
    void disable() override;

    // Those that are active and not hidden, in no order.
    static const std::vector<Renderer*>& all();

    static void describe(Describe<Renderer>& c);

protected:
    Renderer() = default;

    // The box around it in the space of `place`; none while it has nothing to show. It is the
    // mesh's, unless a renderer knows it without making its mesh.
    virtual std::optional<Bounds> extent() const;

private:
    friend class Visibility;

    void take_part(bool on);  // in `all`

    std::vector<Ref<Material>> materials_;
    int sorting_order_ = 0, sequence_ = 0;
    ShadowMode shadow_mode_ = ShadowMode::kOn;
    bool receives_shadows_ = true;
    std::unique_ptr<PropertyBlock> block_;
    std::vector<Ref<Material>> own_;  // copies made here
    std::size_t place_in_all_ = 0;    // from 1
    bool hidden_ = false;
    bool visible_ = false;
    std::uint32_t seen_ = 0;  // the last frame in which a camera saw it

    // The bounds, and what they were made of.
    mutable Bounds bounds_, extent_;
    mutable const Matrix4x4* place_ = nullptr;
    mutable std::uint32_t place_changes_ = 0;
};

class MeshFilter : public Component {
public:
    // Its share of a combined mesh.
    struct Piece {
        std::vector<int> parts;
        Bounds box;
        Matrix4x4 place{1};  // where the object stood then
        static void describe(Describe<Piece>& c);
    };

    Mesh* mesh() const { return mesh_.get(); }
    void set_mesh(Mesh* mesh);

    const Piece* piece() const { return piece_.empty() ? nullptr : piece_.data(); }
    void set_piece(Mesh* combined, Piece piece);

    static void describe(Describe<MeshFilter>& c);

private:
    Ref<Mesh> mesh_;
    std::vector<Piece> piece_;  // one or none: most have none, and this takes less room
};

class MeshRenderer : public Renderer {
public:
    Mesh* mesh() const override;
    const Matrix4x4& place() const override;
    std::span<const int> own_parts() const override;

    static void describe(Describe<MeshRenderer>& c);

protected:
    std::optional<Bounds> extent() const override;

private:
    const MeshFilter* filter() const;
    const MeshFilter::Piece* piece() const;

    mutable Ref<MeshFilter> filter_;
    mutable std::unique_ptr<Matrix4x4> moved_;  // from where it was combined
};

}  // namespace engine
