// Reads any bytes as a font's object, as a distance-field table and as a TrueType file, and prints
// with whatever comes of it.

#include "app/whole_client.h"
#include "engine/content/asset_kind.h"
#include "engine/content/bundle.h"
#include "engine/content/bundle_file.h"
#include "engine/graphics/fonts/font.h"
#include "engine/graphics/fonts/sdf_font_asset.h"
#include "engine/scene/scene.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/wdgt_text.h"
#include "ui/toolkit/ui_geometry.h"

using namespace client;

// The same bytes are offered as three kinds of asset. Whichever of them load are joined into one
// font, and a fixed text is then wrapped and printed with it.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    add_all_classes();
    engine::BundleFile file;
    const auto bytes = std::make_shared<std::vector<std::uint8_t>>(data, data + size);
    // All three entries have the name "a" and share the bytes, so the type asked of load() picks
    // the entry.
    for (const char* name : {"a.object.json", "a.sdf.json", "a.ttf"}) {
        file.entries.push_back({name, "a", &engine::AssetKinds::of_file(name), bytes, {}, {}});
    }
    auto* const bundle = engine::make<engine::Bundle>(std::move(file));
    const auto* const stored = bundle->load<SceneObject>("a");
    UIFont* font = stored ? stored->component<UIFont>() : nullptr;
    // Most bytes are no object with a font, so an empty font takes its place and the table can
    // still be tried.
    if (!font) font = SceneObject::create()->add_component<UIFont>();
    font->sdfFontAsset = bundle->load<engine::SdfFontAsset>("a");
    font->enableKerning = true;

    WDGTText engine;
    engine.dynamicFont = bundle->load<engine::Font>("a");
    // A font file that loads is preferred; the bitmap font serves otherwise.
    if (!engine.dynamicFont) engine.bitmapFont = &font->last();
    // Brings the stored size to 16: a font of size 32 is scaled by 0.5.
    engine.fontScale = 16 / float(font->defaultSize());
    engine.regionWidth = engine.rectWidth = 40;
    engine.alignment = TextAlignment::Justified;
    engine.symbolStyle = TextSymbolStyle::Normal;
    engine.encoding = engine.gradient = engine.padForEffect = true;
    engine.Update();
    std::u16string wrapped;
    engine.WrapText(u"AV a[u]\u2009[b]A :)", wrapped);
    VertexLists out;
    engine.Print(wrapped, {out.verts, out.uvs, out.cols});

    // The fuzzer calls this many times in one process, so the bundle and the scene are cleared and
    // the frame ended before the next input.
    bundle->unload(true);
    engine::Scene::clear();
    engine::Objects::end_frame();
    return 0;
}
