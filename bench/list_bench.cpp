// A list costs what it shows: both lists with 10,000 rows, against themselves with 100.
#include "app/whole_client.h"
#include "bench/ratio.h"
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/shading/shader.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/scene/frame.h"
#include "ui/framework/scrollview/ui_scroll_view_content.h"
#include "ui/framework/scrollview/ui_scroll_view_system.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

const Vector2 kView{300, 400}, kCell{300, 80};
// They add up to 400, and their mean of 80 is the cell height that the lists are created with.
constexpr int kHeights[]{40, 120, 80, 60, 100};  // five fill the view

class Desk {
public:
    Desk() {
        add_all_classes();
        // The engine's time comes from this counter, so it moves by what frame adds and not by how
        // long the work takes.
        engine::Time::set_clock([this] { return seconds_; });
        ResCommon::instance().findShader = [this](std::string_view) { return shader_.get(); };
        root_ = WDGTTools::CreateUI(false);
        root_->transform().set_local_position({-2000, -2000, 0});
        root_->root()->camera()->set_near_plane(-100);
        engine::lua::Call call(lua_);
        // The smallest function that takes a row's arguments: it just stores them in two globals.
        // Loading leaves it on top of the stack, where the next line picks it up.
        luaL_loadstring(call.L, "copy, index = ...");
        fill_ = engine::LuaFunction(call.L, lua_gettop(call.L));
    }

    // One whole frame in order: the clock, the scroll views, the scene, the panels and at last the
    // drawing.
    void frame() {
        seconds_ += 1.0 / 64;
        UIScrollViewSystem::UpdateAllScrollView();
        engine::Frame::run();
        UIPanel::UpdatePanel();
        engine::draw_cameras();
    }

    template <typename List>
    List* open(int rows) {
        SceneObject* const parent = &root_->object();
        UITexture* const row = UITexture::Create(parent);
        row->set_mainTexture(texture_.get());
        // The two lists are created by different functions with different arguments. The branch
        // not taken is dropped at compile time, so a list needs just the function its own branch
        // names.
        if constexpr (std::is_same_v<List, UIScrollViewSystem>) {
            return List::Create(parent, kView, kCell, rows, List::Movement::Vertical,
                                &row->object(), fill_, "", 1, false);
        } else {
            return List::CreateScrollView(parent, kView, kCell, rows,
                                          UIScrollView::Movement::Vertical, &row->object(), fill_,
                                          "", false, false);
        }
    }

private:
    double seconds_ = 0;
    // Stands before the function it holds, so that it is destroyed after it.
    engine::lua::State lua_;
    engine::LuaFunction fill_;
    UIPanel* root_ = nullptr;
    Ref<Texture> texture_ = engine::make<engine::Texture2D>(2, 2);
    Ref<Shader> shader_ =
        engine::make<Shader>(engine::ShaderDescription::parse("shader Plain\npass\nboth\nend\n"));
};

template <typename List>
void measure(const std::string& name) {
    Desk desk;
    Ref<List> made;
    // Returns work that leaves its list in made, where the tidying below finds and destroys it.
    const auto creating = [&](int rows) {
        return [&, rows] { made = desk.open<List>(rows), desk.frame(); };
    };
    bench::ratio(name + ": creating 10,000 rows and drawing them, against 100", 1.5,
                 creating(10000), creating(100), [&] {
                     // There may be no list yet when this runs. The frame after it lets the
                     // destruction take effect outside the measured work.
                     if (made) engine::destroy(&made->object());
                     desk.frame();
                 });

    // The list is opened, given its heights and run for 40 frames when this is called, before the
    // timing; the returned work does the scrolling alone.
    const auto scrolling = [&](int rows) {
        List* const list = desk.open<List>(rows);
        for (int i = 0; i < rows; ++i) list->SetCellHeight(i, kHeights[i % 5]);
        for (int i = 0; i < 40; ++i) desk.frame();
        // Starts 30 rows before the middle: rows 4970 to 5029 of 10,000, and rows 20 to 79 of 100.
        return [&desk, list, first = rows / 2 - 30] {
            constexpr bool kJump = std::is_same_v<List, UIScrollViewSystem>;  // what its flag means
            for (int i = first; i < first + 60; ++i) {
                list->MoveTo(i, kJump);
                list->UpdateAll();
                desk.frame();
            }
        };
    };
    bench::ratio(name + ": scrolling through 60 of 10,000 rows, against 60 of 100", 1.2,
                 scrolling(10000), scrolling(100));
}

// Each group builds a desk of its own, with its own clock and Lua state.
const bench::Group in_panel([] { measure<UIScrollViewContent>("UIScrollViewContent"); });
const bench::Group filmed([] { measure<UIScrollViewSystem>("UIScrollViewSystem"); });

}  // namespace
}  // namespace client
