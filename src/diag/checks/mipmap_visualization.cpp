/*
 * Builds one texture whose mip levels each have a plain colour, and puts a material with it on the
 * scene's renderers at the press of a button. `start` makes texture and material; `draw_overlay`
 * then alternates between collecting and replacing on one press and reverting on the next. The
 * backup list links the two: it holds every affected renderer with the materials it had.
 */
#include "diag/checks/mipmap_visualization.h"

#include "engine/color.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "render/effect_shader.h"
#include "ui/toolkit/ui_draw_call.h"

namespace client {
namespace {

using engine::Renderer;
using engine::Texture2D;

// 4096 is 2 to the 12th, which makes 13 levels down to a single pixel, one for each colour in
// `start`. Changing it means changing that list as well.
constexpr int kSide = 4096;

void FillTextureColor(Texture2D& texture, int level, engine::Color color) {
    const int side = kSide >> level;
    // One row is built and written `side` times, which avoids a buffer for the whole level. Level
    // 2, for example, has 4096 >> 2 = 1024 rows of 1024 pixels.
    const std::vector<engine::Color32> row(std::size_t(side), engine::to_color32(color));
    for (int y = 0; y < side; ++y) texture.set_level_pixels(level, 0, y, side, 1, row);
}

}  // namespace

void MipmapVisualization::start() {
    m_MipmapVisTex =
        engine::make<Texture2D>(kSide, kSide, engine::TextureFormat::kRgb24, /*mip_maps=*/true);
    int level = 0;
    // The order is the level number, largest first, so moving a colour in this list moves it to
    // another level.
    for (const Color& color :
         {m_ColMipmap4096, m_ColMipmap2048, m_ColMipmap1024, m_ColMipmap512, m_ColMipmap256,
          m_ColMipmap128, m_ColMipmap64, m_ColMipmap32, m_ColMipmap16, m_ColMipmap8, m_ColMipmap4,
          m_ColMipmap2, m_ColMipmap1}) {
        FillTextureColor(*m_MipmapVisTex, level++, color);
    }
    m_MipmapVisTex->apply(/*keep_readable=*/false);
    m_ExampleMaterial = make_effect_material("V/Character/Unlit/Texture");
    if (m_ExampleMaterial) m_ExampleMaterial->set_main_texture(m_MipmapVisTex.get());
}

void MipmapVisualization::draw_overlay() {
    engine::Overlay::label({10, 10, 250, 30}, "Mipmap Visualization Demo");
    if (!engine::Overlay::button({10, 45, 180, 30}, m_FullReplace ? "Revert All" : "Replace All")) {
        return;
    }
    if (m_FullReplace) {
        RevertAllSceneObjectsMaterial();
    } else {
        // Collected afresh at each replacing, and only while the scene has its own materials.
        // Collecting after the replacement would save the example material as the original.
        CollectAllSceneObjectsMaterial();
        ReplaceAllSceneObjectsMaterial();
    }
    m_FullReplace = !m_FullReplace;
}

void MipmapVisualization::CollectAllSceneObjectsMaterial() {
    m_BackupMaterials.clear();
    for (Renderer* const renderer : engine::Scene::components<Renderer>()) {
        // The UI's pictures have no mip levels, and its panels go on changing their materials.
        if (renderer->object().component<UIDrawCall>()) continue;
        m_BackupMaterials.push_back({renderer, renderer->materials()});
    }
}

void MipmapVisualization::ReplaceAllSceneObjectsMaterial() {
    for (const Backup& backup : m_BackupMaterials) {
        if (!backup.renderer) continue;
        // Every slot gets the same material, and the number of slots is kept: a renderer with
        // three materials gets it three times.
        backup.renderer->set_shared_materials(
            std::vector(backup.materials.size(), m_ExampleMaterial));
    }
}

void MipmapVisualization::RevertAllSceneObjectsMaterial() {
    for (const Backup& backup : m_BackupMaterials) {
        // Renderers that have gone since the backup are skipped, and those that came later were
        // never replaced, so they need nothing.
        if (backup.renderer) backup.renderer->set_shared_materials(backup.materials);
    }
}

void MipmapVisualization::end() {
    // The material goes before the texture that it refers to.
    engine::destroy_now(m_ExampleMaterial.get());
    engine::destroy_now(m_MipmapVisTex.get());
}

void MipmapVisualization::describe(engine::Describe<MipmapVisualization>& c) {
    using M = MipmapVisualization;
    // Only the thirteen colours are described under names; the backup, the button's state, the
    // material and the texture exist just at run time.
    c.base<engine::Component>()
        .stored<&M::m_ColMipmap4096>("m_ColMipmap4096")
        .stored<&M::m_ColMipmap2048>("m_ColMipmap2048")
        .stored<&M::m_ColMipmap1024>("m_ColMipmap1024")
        .stored<&M::m_ColMipmap512>("m_ColMipmap512")
        .stored<&M::m_ColMipmap256>("m_ColMipmap256")
        .stored<&M::m_ColMipmap128>("m_ColMipmap128")
        .stored<&M::m_ColMipmap64>("m_ColMipmap64")
        .stored<&M::m_ColMipmap32>("m_ColMipmap32")
        .stored<&M::m_ColMipmap16>("m_ColMipmap16")
        .stored<&M::m_ColMipmap8>("m_ColMipmap8")
        .stored<&M::m_ColMipmap4>("m_ColMipmap4")
        .stored<&M::m_ColMipmap2>("m_ColMipmap2")
        .stored<&M::m_ColMipmap1>("m_ColMipmap1");
}

}  // namespace client
