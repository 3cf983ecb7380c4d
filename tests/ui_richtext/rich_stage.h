// `RichStage`: all that a rich label needs, for programs that have no game: a root, the font
// "semibold" with distance fields of ASCII alone, and an atlas "a" with the sprites "s" and "t".
#pragma once

#include "app/whole_client.h"
#include "core/log/vlog.h"
#include "engine/content/bundle.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/scene/frame.h"
#include "tools/font_writer/font_writer.h"
#include "ui/framework/richtext/ui_richlabel.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/controls/tweens/ui_tweener.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {

// The hooks it sets belong to the single `ResCommon`, and the objects they need live in the
// captures of the lambdas, not in this class.
class RichStage {
public:
    // The order matters: the classes come first, the shader before the atlas whose material is
    // built on it, and the root when every hook is in place.
    RichStage() {
        add_all_classes();
        VLog::m_out_to_file = false;
        engine::ShaderDescription plain;
        plain.name = "Unlit/SdfText";
        const Ref<Shader> shader = engine::make<Shader>(std::move(plain));
        // Every name gets the same shader, and the captured `Ref` keeps it alive.
        ResCommon::instance().findShader = [shader](std::string_view) { return shader.get(); };
        install_font();
        install_atlas(*shader);
        root = WDGTTools::CreateUI(false);
    }

    // Tweens run before the panels, so what they changed is drawn in the same frame.
    static void frame() {
        engine::Frame::run();
        UITweener::UpdateTweener();
        UIPanel::UpdatePanel();
    }

    Ref<UIPanel> root;

private:
    static void install_font() {
        std::string ascii;
        // Ends with `c` at 127, which still fits a signed char.
        for (char c = ' '; c <= '~'; ++c) ascii += c;
        const tools::FolderFiles folder{
            {"font.json", R"({"file": "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc"})"},
            {"characters.txt", ascii}};
        ResCommon::instance().delayToUnload = [](engine::Bundle* bundle) { bundle->unload(false); };
        ResCommon::instance().getbundleInStreamingAsset =
            [bundles = tools::kFontRecipe.write("semibold", folder)](std::string_view path) {
                const auto found = bundles.find(std::filesystem::path(path).stem().string());
                return found == bundles.end()
                           ? nullptr
                           : engine::Bundle::open(tools::pack_bundle(found->second));
            };
    }

    static void install_atlas(Shader& shader) {
        const Ref<UIAtlas> atlas = SceneObject::create("a")->add_component<UIAtlas>();
        atlas->set_spriteMaterial(engine::make<Material>(&shader));
        atlas->spriteMaterial()->set_main_texture(engine::make<engine::Texture2D>(32, 32));
        std::vector<UIAtlas::Entry> sprites;
        // Both start at the same corner of the 32 by 32 texture. The side of 2 makes "t" a very
        // small tile, so tiling it takes many quads.
        for (const auto& [name, side] : {std::pair("s", 24), std::pair("t", 2)}) {
            sprites.push_back(std::make_shared<UISpriteData>());
            sprites.back()->name = name;
            sprites.back()->SetRect(0, 0, side, side);
        }
        atlas->set_spriteList(std::move(sprites));

        ResCommon& hooks = ResCommon::instance();
        // The captured `Ref` is what holds the atlas after this method returns.
        hooks.getAtlas = [atlas](SceneObject*, std::string_view name, voidDelegate, bool) {
            return name == "a" ? atlas.get() : nullptr;
        };
        // Calls back at once, so a label never has to wait here.
        hooks.getAtlases = [](const auto&, voidDelegate done) { done(); };
        hooks.pushSpriteIntoCreateContentList = [](UISprite* sprite) { sprite->InitAtlas(); };
    }
};

}  // namespace client
