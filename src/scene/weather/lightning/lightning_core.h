// `LightningCore`: shows a bolt of lightning. Another one, which shows nothing, builds them, since
// the work goes on over many frames.
//
//     core->Initialzie(shader);                      // "Weather/Lightning"
//     core->SetMesh(bolt);
//     core->set_intensity(3);
//
//     builder->Generate(20, start, end, [](Mesh* bolt) { ... });
#pragma once

#include <functional>

#include "engine/graphics/shading/property.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"
#include "scene/weather/lightning/bolt_builder.h"

namespace engine {
class Material;
class MeshFilter;
class Shader;
}  // namespace engine

namespace client {

class LightningCore : public engine::Component, public BoltShape {
public:
    LightningCore();
    ~LightningCore() override;

    // Once, with a shader; without one it stays dark.
    void Initialzie(engine::Shader* shader);

    // Takes the mesh, and ends the one before.
    void SetMesh(engine::Mesh* mesh);

    // White and 1 until it is initialised.
    float intensity() const;
    void set_intensity(float intensity);
    engine::Color32 insideColor() const;
    void set_insideColor(engine::Color32 color);
    engine::Color32 outsideColor() const;
    void set_outsideColor(engine::Color32 color);

    // Builds a bolt from its own settings, over about so many frames, or at once with none. The
    // mesh is the callback's. One at a time.
    engine::Routine Generate(int totalFrames, engine::Vector3 start, engine::Vector3 end,
                             std::function<void(engine::Mesh* bolt)> afterGenerated);

    void end() override;
    static void describe(engine::Describe<LightningCore>& c);

private:
    engine::Color32 color(engine::Property property) const;
    void set_color(engine::Property property, engine::Color32 color);
    engine::Routine GenerateThread(int totalFrames, engine::Vector3 start, engine::Vector3 end,
                                   std::function<void(engine::Mesh*)> afterGenerated);

    engine::Ref<engine::MeshFilter> lightningMF;
    engine::Ref<engine::Material> mat;
    BoltBuilder builder_;
};

}  // namespace client
