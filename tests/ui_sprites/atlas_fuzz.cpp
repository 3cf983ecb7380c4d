// Any bytes as the object of an atlas bundle: its atlases are asked for every sprite, and each is
// filled in every way.

#include "engine/content/asset_kind.h"
#include "engine/content/classes.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_sprite.h"

using namespace client;

namespace {

// Gives every reference to an asset the one material.
struct OneMaterial : engine::References {
    Material* material;
    void write(engine::Json&, const engine::AnyRef&) const override {}
    // A reference that wants a class the material does not belong to, such as a texture, becomes
    // null, so atlases with missing parts are tried as well.
    engine::AnyRef read(const engine::Json&, const engine::ClassInfo& wanted) const override {
        return material->is(wanted) ? material : nullptr;
    }
};

// Makes `OnFill` callable from outside, so sprites are filled directly without a panel.
class Probe : public UISprite {
public:
    using UISprite::OnFill;
    static void describe(engine::Describe<Probe>& c) { c.base<UISprite>(); }
};

// Goes through the sprites by the names the atlas itself lists, and sets the atlas first because
// the names are looked up in it.
void use(UIAtlas& atlas) {
    Probe& sprite = *SceneObject::create()->add_component<Probe>();
    sprite.set_atlas(&atlas);
    for (const std::string& name : atlas.GetListOfSprites()) {
        sprite.set_spriteName(name);
        for (int type = 0; type < 6; ++type) {
            // New lists for every fill, so that one type's vertices do not add to the next.
            VertexLists lists;
            sprite.set_type(UISprite::Type(type));
            sprite.set_centerType(UISprite::AdvancedType::Tiled);
            sprite.MakePixelPerfect();
            sprite.OnFill(lists.verts, lists.uvs, lists.cols);
        }
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    // The classes are added on the first input only, since the function runs many times in one
    // process.
    [[maybe_unused]] static const bool added =
        (engine::add_content_classes(), engine::Classes::add<UIAtlas>(), true);
    OneMaterial assets;
    assets.material = engine::make<Material>();
    assets.material->set_main_texture(engine::plain_texture(engine::PlainTexture::kWhite));
    const engine::AssetKind& kind = engine::AssetKinds::of_file("a.object.json");
    // Declared outside the `try`, so that a tree whose linking throws is still destroyed below.
    engine::Asset* tree = nullptr;
    // Bytes that cannot be read are the usual case and end in an exception; that is a normal
    // result here, unlike a crash.
    try {
        const auto content = kind.read({data, size});
        tree = kind.make(content.get());
        // References are filled in only after the whole tree is made, from the same `content`,
        // which must live until then.
        kind.link(*tree, content.get(), assets);
        // The atlases are used from a copy, as with a real bundle.
        SceneObject* const copy = engine::copy(static_cast<SceneObject*>(tree->taken()));
        for (UIAtlas* atlas : copy->components_in_children<UIAtlas>(true)) use(*atlas);
    } catch (const std::exception&) {
    }
    engine::destroy_now(tree);
    // Removes the copy and the probes before the material they refer to, so that the next input
    // starts with an empty scene.
    engine::Scene::clear();
    engine::destroy_now(assets.material);
    engine::Objects::end_frame();
    return 0;
}
