// `FacingRenderer`: what particles and ribbons share. They have no shape of their own, but make a
// mesh in world space for whichever camera draws them, also for one that renders in the middle of
// another's frame. It is made when a camera needs it, and again only after a change or for another
// view: what no camera sees costs no vertices.
#pragma once

#include <span>

#include "engine/graphics/meshes/renderer.h"

namespace engine {

class FacingRenderer : public Renderer {
public:
    Mesh* mesh() const final;
    const Matrix4x4& place() const final;

    void end() override;

protected:
    // Where the camera is, and its axes.
    struct View {
        Vector3 eye{0}, right = kRight, up = kUp, forward = kForward;
        bool orthographic = false;

        Vector3 towards(Vector3 point) const { return orthographic ? forward : point - eye; }
        bool operator==(const View&) const = default;
    };

    // Vertices to be written. Of a quad, the lower left comes first, then the upper left, the lower
    // right and the upper right; in a strip the last two are the first two of the next.
    struct Vertices {
        Vector3* positions;
        Color32* colors;
        Vector2* coordinates;
        Vector3* centres;  // the second coordinates; only quads have them
    };
    enum class Layout { kQuads, kStrip };

    explicit FacingRenderer(Layout layout) : layout_(layout) {}

    virtual std::size_t vertex_count() const = 0;
    virtual void write(const View& view, const Vertices& out) const = 0;

    // What it shows is no longer what was written. Its transform is watched anyway.
    void changed() const { made_at_ = 0; }

private:
    static View current_view();
    void make_mesh(std::size_t count) const;

    const Layout layout_;
    mutable Ref<Mesh> mesh_;
    mutable std::size_t room_ = 0;  // the vertices that the mesh has memory for
    mutable View made_for_;
    mutable std::uint32_t made_at_ = 0;  // the transform's changes
};

}  // namespace engine
