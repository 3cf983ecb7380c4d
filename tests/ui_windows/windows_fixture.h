// A running game whose scripts open windows out of bundles of a test's own making.
//
// Every atlas has the sprites "left" and "right", and every bundle of icons "red" and "blue". The
// scripts hear of a window's life as "load 1", "display 1" and "close 1".
#pragma once

#include "core/settings/common_const.h"
#include "engine/color.h"
#include "engine/content/asset.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/scene/scene_object.h"
#include "tests/support/game_fixture.h"
#include "tools/atlas_writer/atlas_writer.h"
#include "ui/framework/assets/resource_holders.h"
#include "ui/framework/assets/ui_bundles.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/input/ui_button.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {

// The constructor starts the game, installs a first set of bundles and empties the log. A test
// then builds more bundles with the static helpers, puts them in place with install() and its
// shorthands, and opens windows through the scripts' open() and close(). What sprite(), icon() and
// label() return is the inside of a JSON object, which layout() completes.
class WindowsTest : public GameTest {
public:
    using Parts = std::vector<std::string>;

    // When drawn, the picture is 320 pixels wide and 180 high; tests that look up single pixels
    // count on that row length.
    explicit WindowsTest(bool drawn = false) {
        if (drawn) draw_off_screen(320, 180);
        // The object is stored before the event is heard, so whatever reacts to "load 1" can
        // already use windows[1] and part(). Arguments after the index go on to OpenWindow behind
        // the 30, as the lists of atlases and icons do. A pool size of zero keeps the pools from
        // filling again once they are drained below.
        start_game_with(R"(
            windows = {}
            function OnWindowLoadCallback(index, object) windows[index] = object hear("load " .. index) end
            function OnWindowDisplay(index) hear("display " .. index) end
            function OnWindowClose(index) hear("close " .. index) end
            function open(layout, index, ...) GameUIManager.instance:OpenWindow(layout, index, 30, ...) end
            function close(index) GameUIManager.instance:CloseWindow(index) end
            function part(index, child, class) return windows[index].transform:Child(child).object:GetComponent(class) end
            GameUIManager.instance.UIPoolSize = 0
            function start() resources = UIResourceManager.instance end
        )");
        // How far the pools have come depends on the machine.
        const auto drain = [](const auto& take) {
            while (auto* const widget = take()) engine::destroy_now(&widget->object());
        };
        // Each call takes one widget until the pool gives null. Destroying its object at once
        // leaves every test with the same empty start.
        const ResCommon& hooks = ResCommon::instance();
        drain(hooks.getButtonFromPool);
        drain(hooks.getSpriteFromPool);
        drain(hooks.getLabelFromPool);
        drain(hooks.getUITexturePool);
        // The layout "bag" draws on both of these. The log is emptied last, so that a test counts
        // only messages from its own doings.
        atlas("common");
        icons("items");
        layout("bag", {sprite("common", "left"), icon("items", "red"), label("Bag")});
        forget_log();
    }

    // ---- Content ----

    static std::string picture(Color color) {
        // 256 is 16 times 16 pixels of one flat color, so a single pixel from the middle of a
        // widget tells which picture it shows.
        const auto png =
            engine::encode_png({16, 16, std::vector<Color32>(256, engine::to_color32(color))});
        return {png.begin(), png.end()};
    }
    // The recipe text becomes atlas.json, and at() throws if no bundle of that name comes out.
    static std::string atlas_bundle(const std::string& name, const char* recipe = "{}") {
        return follow_recipe(tools::kAtlasRecipe, name,
                             {{"atlas.json", recipe},
                              {"left.png", picture({0.2f, 0.8f, 0.3f, 1})},
                              {"right.png", picture({1, 0.8f, 0.2f, 0.5f})}})
            .at(name);
    }
    // The name given here does not matter: the first bundle that comes out is taken, so the recipe
    // must yield at least one.
    static std::string icon_bundle(const tools::Recipe& recipe = tools::kIconsRecipe) {
        return follow_recipe(
                   recipe, "any",
                   {{"red.png", picture({1, 0, 0, 1})}, {"blue.png", picture({0, 0, 1, 1})}})
            .begin()
            ->second;
    }

    // As a file that has been downloaded.
    void install(const std::string& path, std::string_view bytes) const {
        download(ui_bundle::full(path), bytes);
    }
    void atlas(const std::string& name, const char* recipe = "{}") const {
        install(ui_bundle::atlas(name), atlas_bundle(name, recipe));
    }
    void icons(const std::string& path) const { install(ui_bundle::icons(path), icon_bundle()); }

    // The text starts inside the braces and ends without a comma, since layout() adds the size and
    // the closing brace. Names go in unescaped, so a quote in one would break the JSON.
    static std::string sprite(const std::string& atlas, const std::string& name) {
        return R"("class": "UISprite", "mAtlasName": ")" + atlas + R"(", "mSpriteName": ")" + name +
               '"';
    }
    static std::string icon(const std::string& path, const std::string& name) {
        return R"("class": "UITexture", "mPath": ")" + path + R"(", "mTextureName": ")" + name +
               '"';
    }
    static std::string label(const std::string& text) {
        return R"("class": "UILabel", "mFontSize": 90, "mText": ")" + text + '"';
    }
    // A panel with these widgets in a row.
    void layout(const std::string& name, const Parts& parts, int y = 0) const {
        std::string children;
        // exchange() hands out the old x and stores the next, so three parts stand at -400, 0 and
        // 400. Where 180 pixels show 900 units, that puts their middles at columns 80, 160 and 240
        // of 320.
        for (int x = -400; const std::string& part : parts) {
            children += format(R"({0}{{"position": [{1}, {2}, 0], "components": [{{{3}, )"
                               R"("mWidth": 300, "mHeight": 300}}]}})",
                               children.empty() ? "" : ",", std::exchange(x, x + 400), y, part);
        }
        install(ui_bundle::layout(name),
                packed({{name + ".object.json",
                         R"({"components": [{"class": "UIPanel"}], "children": [)" + children +
                             "]}"}}));
    }

    // ---- Playing ----

    void pass_seconds(int seconds) { frames(seconds, 1.01); }

    // Those that have a record, as "name:holders".
    static Lines kept() {
        // A record without holders is listed too, as in "items:0".
        Lines names;
        for (const auto& [key, info] : ResourceHolders::Instance().records()) {
            names.push_back(format("{0}:{1}", key.name, info.count));
        }
        return names;
    }
    static std::size_t templates() {
        return GameUIManager::instance->uiTemplate->children().size();
    }
};

}  // namespace client
