// `MipmapVisualization`: colours the scene, though not the UI, by the mip levels that it shows:
// from magenta, the largest, over yellow, blue, green, red, white, cyan and grey to black.
//
//     ImageEffectManager.OpenMipMapVisual(true)      -- then there is a button to switch with
//
// The texture behind it has 4096 pixels a side. So a surface is blue where 1024 would do. Closing
// this takes the button away, not the colours.
#pragma once

#include <vector>

#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/overlay/overlay.h"

namespace engine {
class Texture2D;
}

namespace client {

class MipmapVisualization : public engine::Component, public engine::OverlayStep {
public:
    using Color = engine::Color;

    MipmapVisualization() : OverlayStep(this) {}

    Color m_ColMipmap4096{1, 0, 1, 1}, m_ColMipmap2048{1, 0.9215686f, 0.01568628f, 1};
    Color m_ColMipmap1024{0, 0, 1, 1}, m_ColMipmap512{0, 1, 0, 1}, m_ColMipmap256{1, 0, 0, 1};
    Color m_ColMipmap128{1, 1, 1, 1}, m_ColMipmap64{0, 1, 1, 1}, m_ColMipmap32{0.5f, 0.5f, 0.5f, 1};
    Color m_ColMipmap16{0, 0, 0, 1}, m_ColMipmap8{0, 0, 0, 1}, m_ColMipmap4{0, 0, 0, 1};
    Color m_ColMipmap2{0, 0, 0, 1}, m_ColMipmap1{0, 0, 0, 1};

    engine::Ref<engine::Material> m_ExampleMaterial;

    // What its buttons do.
    void CollectAllSceneObjectsMaterial();
    void ReplaceAllSceneObjectsMaterial();
    void RevertAllSceneObjectsMaterial();

    void start() override;
    void draw_overlay() override;
    void end() override;
    static void describe(engine::Describe<MipmapVisualization>& c);

private:
    struct Backup {
        engine::Ref<engine::Renderer> renderer;
        std::vector<engine::Ref<engine::Material>> materials;
    };
    std::vector<Backup> m_BackupMaterials;
    bool m_FullReplace = false;
    engine::Ref<engine::Texture2D> m_MipmapVisTex;
};

}  // namespace client
