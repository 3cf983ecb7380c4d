// Reopening a window whose layout is kept, against copying that layout by hand, and against reading
// it anew.
#include <filesystem>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <unordered_map>

#include "app/whole_client.h"
#include "bench/font.h"
#include "bench/ratio.h"
#include "core/files/files.h"
#include "core/host.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/shading/shader.h"
#include "engine/graphics/textures/image_file.h"
#include "engine/json_text.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "resources/loading/batch_manager.h"
#include "resources/store/res_service.h"
#include "script/lua_binder.h"
#include "script/lua_script_mgr.h"
#include "tools/atlas_writer/atlas_writer.h"
#include "ui/framework/assets/atlas_store.h"
#include "ui/framework/assets/ui_bundles.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

// The installed font and PlainWindow's glyphs both hold just these characters. A label text in
// layout_of with any other one would make glyphs_.at() throw in PlainWindow::open().
constexpr std::string_view kCharacters = "Potion 0123456789";

// Puts the file in place first and registers it after, so the service is never told of a path
// whose file isn't there yet.
void install(const std::string& folder, const std::string& path,
             std::span<const std::uint8_t> bytes) {
    const std::filesystem::path place = folder + ui_bundle::full(path);
    create_directories(place.parent_path());
    NewFile file(place.string());
    file.write(bytes);
    file.put_in_place();
    ResService::Instance().UpdateRes(ui_bundle::full(path), 1, "");
}

std::string atlas_bundle() {
    const auto png = engine::encode_png({16, 16, std::vector<Color32>(256, {9, 99, 9, 255})});
    const tools::FolderFiles folder{{"atlas.json", R"({"beWithPng": true})"},
                                    {"tile.png", std::string(png.begin(), png.end())}};
    return follow_recipe(tools::kAtlasRecipe, "common", folder).at("common");
}

// Of sprites; with labels, every third is one.
std::string layout_of(int widgets, bool with_labels) {
    std::string text = R"({"layer": 5, "components": [{"class": "UIPanel"}], "children": [)";
    for (int i = 0; i < widgets; ++i) {
        // Twenty in a row, 40 apart, starting at -400, -300. Widget 45 is in column 5 of row 2, so
        // it stands at -200, -220. Doubled braces come out of format() as single ones.
        text += format(R"({0}{{"position": [{1}, {2}, 0], "components": [)", i ? "," : "",
                       i % 20 * 40 - 400, i / 20 * 40 - 300);
        // Of 300 widgets, those at 0, 3, 6 and so on to 297 become labels: 100 of them, which
        // leaves 200 sprites.
        text += with_labels && i % 3 == 0
                    ? format(R"({{"class": "UILabel", "mFontName": "semibold", "mDepth": 1, )"
                             R"("bUseBitmapFont": true, "mText": "Potion {0}"}}]}})",
                             i)
                    : R"({"class": "UISprite", "mAtlasName": "common", "mSpriteName": "tile"}]})";
    }
    return text + "]}";
}

// What a window is at the least: the text of its layout becomes plain widgets and one mesh. A label
// is a row of pictures.
class PlainWindow {
public:
    explicit PlainWindow(std::string layout) : layout_(std::move(layout)) {
        // Made once, here, so that open() only has to look them up. add_quad() takes z as the size
        // of the picture.
        for (const char c : kCharacters) glyphs_[c] = Vector4(c, 0, 1, 1);
    }

    // Works in two passes: the layout becomes widgets, then the widgets become the vertices of a
    // single mesh. It adds to whatever the lists hold, so close() has to come between two
    // openings.
    void open() {
        const engine::Json layout = engine::parse_json<engine::Json>(layout_);
        for (const engine::Json& child : layout.at("children")) {
            const engine::Json& place = child.at("position");
            const engine::Json& shown = child.at("components").at(0);
            auto& widget = *widgets_.emplace_back(
                std::make_unique<Widget>(Widget{{place.at(0), place.at(1), place.at(2)}, {}}));
            if (const auto text = shown.find("mText"); text != shown.end()) {
                for (const char c : text->get<std::string>()) {
                    // The pointer goes into the map itself. It stays good because glyphs_ isn't
                    // changed after the constructor.
                    widget.pictures.push_back(&glyphs_.at(c));
                }
            } else {
                widget.pictures = {
                    &atlases_.at(shown.at("mAtlasName")).at(shown.at("mSpriteName"))};
            }
        }
        for (const auto& widget : widgets_) {
            Vector3 pen = widget->position;
            // Characters stand 9 apart, so the nine of "Potion 12" start at 0 to 72 from the
            // widget's place.
            for (const Vector4* picture : widget->pictures) add_quad(pen, *picture), pen.x += 9;
        }
        mesh_->set_positions(positions_);
        mesh_->set_coordinates(0, std::span<const Vector2>(coordinates_));
        mesh_->set_colors(colors_);
        mesh_->set_triangles(0, indices_);
        mesh_->recalculate_bounds();
    }

    // The vectors are emptied but keep their capacity, so opening the same layout again doesn't
    // grow them; the widgets are freed and have to be made anew.
    void close() {
        widgets_.clear();
        positions_.clear();
        coordinates_.clear();
        colors_.clear();
        indices_.clear();
        mesh_->clear();
    }

private:
    struct Widget {
        Vector3 position;
        std::vector<const Vector4*> pictures;
    };

    void add_quad(Vector3 place, const Vector4& picture) {
        // A corner of 0 or 1 becomes -50 or 50, which makes a square of 100 around the place.
        for (const Vector2 corner : {Vector2(0, 0), {0, 1}, {1, 1}, {1, 0}}) {
            positions_.push_back(place + Vector3(corner * 100.0f - 50.0f, 0));
            coordinates_.push_back(Vector2(picture) + corner * picture.z);
            colors_.push_back({255, 255, 255, 255});
        }
        // Counted once the four corners are in: for the second quad there are 8 positions, so
        // first is 4 and its triangles are 4, 5, 6 and 6, 7, 4.
        const auto first = int(positions_.size()) - 4;
        for (const int corner : {0, 1, 2, 2, 3, 0}) indices_.push_back(first + corner);
    }

    std::string layout_;
    std::unordered_map<std::string, std::unordered_map<std::string, Vector4>> atlases_{
        {"common", {{"tile", Vector4(0, 0, 1, 1)}}}};
    std::unordered_map<char, Vector4> glyphs_;
    std::vector<std::unique_ptr<Widget>> widgets_;
    std::vector<Vector3> positions_;
    std::vector<Vector2> coordinates_;
    std::vector<Color32> colors_;
    std::vector<int> indices_;
    Ref<engine::Mesh> mesh_ = engine::make<engine::Mesh>();
};

// The two late updates are called by hand, after the engine's frame. Waiting for a load means
// calling this again and again.
void frame() {
    engine::Frame::run();
    BatchManager::Instance().OnLateUpdate();
    GameUIManager::instance->OnLateUpdate();
}

const bench::Group reopening([] {
    const std::string folder = std::filesystem::temp_directory_path() / "window_bench";
    std::filesystem::create_directories(folder);
    host().persistent_data_path = [&] { return folder; };
    Util::Initpath();
    VLog::m_out_to_file = false;
    add_all_classes();
    ResService::Instance().Reset();
    zClientProxy::instance = &SceneObject::create("driver")->transform();
    install(folder, ui_bundle::atlas("common"), as_bytes(atlas_bundle()));
    for (const bool labels : {false, true}) {
        const std::string name = labels ? "labelled" : "big";
        install(folder, ui_bundle::layout(name),
                tools::pack_bundle({{name + ".object.json", layout_of(300, labels)}}));
    }

    LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
    LuaBinder::BindFirst(scripts.GetL());
    // These do nothing, so calls to them add no script work of their own to the times.
    scripts.DoString(
        "function OnWindowLoadCallback() end function OnWindowClose() end "
        "function OnWindowDisplay() end");
    GameUIManager::CreateInstance();
    UIResourceManager::CreateInstance();
    GameUIManager& windows = *GameUIManager::instance;
    UIHelper::GameRunning = true;
    // Held here to the end of the group, since the material is handed only a bare pointer.
    const Ref<Shader> shader =
        engine::make<Shader>(engine::ShaderDescription{"Plain", {}, {}, {}, {}});
    bench::install_font(std::string(kCharacters));
    UILabel::DefaultFontName();
    windows.OpenWindow("big", 1, 3600);
    // Frames run until the atlas is there; only then is there a material to give the shader to.
    const ResourceKey common{ResourceType::Type_Atlas, "common"};
    while (!AtlasStore::Instance().loaded(common)) frame();
    AtlasStore::Instance().loaded(common)->spriteMaterial()->set_shader(shader.get());
    const SceneObject& original = windows.uiTemplate->children().at(0)->object();

    Ref<SceneObject> by_hand;
    // Takes away what either side of the comparison leaves behind. On the first call nothing has
    // been copied yet and by_hand is empty.
    const auto tidy = [&] {
        windows.CloseWindow(1);
        engine::destroy(by_hand.get());
        frame();
    };
    AtlasStore::Instance().PreLoadAtlas("common");
    tidy();
    bench::ratio(
        "reopening a kept window of 300 widgets against copying its template", 1.3,
        [&] {
            windows.OpenWindow("big", 1, 3600);
            frame();  // the one that displays it
        },
        [&] {
            by_hand = engine::copy(&original, &windows.transform());
            frame();
        },
        tidy);

    const auto measure = [&](const std::string& name, double limit, bool labels) {
        // Made outside the measured functions, so neither writing the layout nor filling the glyph
        // table counts.
        PlainWindow plain(layout_of(300, labels));
        bench::ratio(
            "a kept window of " + name + " closes and opens, against reading its layout", limit,
            [&] {
                // A round leaves its window open, so the next one closes it first. When the
                // labelled layout's turn comes, the first to go is the big one, under the same id.
                windows.CloseWindow(1);
                frame();
                windows.OpenWindow(labels ? "labelled" : "big", 1, 3600);
                frame();
                const auto* const panel = windows.GetStaticWindow(1)->OBJ->component<UIPanel>();
                // One draw call for the sprites, which share an atlas, and one more for the
                // labels' font: labels counts as 0 or 1, so 1 or 2 are expected.
                if (panel->drawCallCount() != 1 + labels) {
                    throw std::runtime_error("the window isn't drawn");
                }
            },
            [&] {
                plain.close();
                plain.open();
            });
    };
    measure("300 widgets", 0.8, false);
    measure("200 sprites and 100 labels", 1.1, true);
    std::filesystem::remove_all(folder);
});

}  // namespace
}  // namespace client
