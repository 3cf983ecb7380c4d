// Reopening a window whose layout is kept, against copying that layout by hand.
#include <filesystem>

#include "app/whole_client.h"
#include "bench/ratio.h"
#include "core/files/files.h"
#include "core/host.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "core/z_client_proxy.h"
#include "engine/graphics/textures/image_file.h"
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

namespace client {
namespace {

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

std::string layout_of(int widgets) {
    std::string text = R"({"layer": 5, "components": [{"class": "UIPanel"}], "children": [)";
    for (int i = 0; i < widgets; ++i) {
        text += format(R"({0}{{"position": [{1}, {2}, 0], "components": [{{"class": "UISprite", )"
                       R"("mAtlasName": "common", "mSpriteName": "tile"}}]}})",
                       i ? "," : "", i % 20 * 40 - 400, i / 20 * 40 - 300);
    }
    return text + "]}";
}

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
    install(folder, ui_bundle::layout("big"),
            tools::pack_bundle({{"big.object.json", layout_of(300)}}));

    LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
    LuaBinder::BindFirst(scripts.GetL());
    scripts.DoString(
        "function OnWindowLoadCallback() end function OnWindowClose() end "
        "function OnWindowDisplay() end");
    GameUIManager::CreateInstance();
    UIResourceManager::CreateInstance();
    GameUIManager& windows = *GameUIManager::instance;
    windows.OpenWindow("big", 1, 3600);
    while (!AtlasStore::Instance().loaded("common")) frame();
    const SceneObject& original = windows.uiTemplate->children().at(0)->object();

    Ref<SceneObject> by_hand;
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
    std::filesystem::remove_all(folder);
});

}  // namespace
}  // namespace client
