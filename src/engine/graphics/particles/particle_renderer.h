// `ParticleRenderer`: shows the particles of the system beside it, all in one draw.
//
// Each is a quad in world space with its colour, its frame of the sheet as first coordinates and
// its middle as second ones. It lies in the plane of the view; or, when `stretch` is on, the top of
// its picture points where it flies, and its height is multiplied by `length_scale`.
#pragma once

#include "engine/graphics/particles/facing_renderer.h"

namespace engine {

class ParticleSystem;

class ParticleRenderer : public FacingRenderer {
public:
    ParticleRenderer() : FacingRenderer(Layout::kQuads) {}

    bool stretch = false;
    float length_scale = 1;

    static void describe(Describe<ParticleRenderer>& c);

private:
    const ParticleSystem* system() const;
    std::optional<Bounds> extent() const override;
    std::size_t vertex_count() const override;
    void write(const View& view, const Vertices& out) const override;

    mutable Ref<ParticleSystem> system_;
    mutable std::uint32_t steps_ = 0;  // of the system, when it last looked
};

}  // namespace engine
