// What `UpdateRes` does with widgets.

#include <memory>

#include "core/text/format.h"
#include "core/z_client_proxy.h"
#include "engine/object/describe.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_res.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using engine::seconds;

// Asked for each time: scripts may destroy it during a wait.
UILoadPanel& screen() { return *UILoadPanel::Instance(); }

// Simulates a download without loading anything: 200 steps, one per frame, each showing an amount,
// a random speed and the bar's progress. Step 50, for instance, shows 49.50 of 99.00 and sets the
// progress to 0.35.
engine::Routine pretend_download() {
    // Fetched once and kept as strings in the routine's own frame, so they are still there after
    // each wait.
    const std::string pieces[]{UILoadPanel::text("downloading_tips1", "已下载"),
                               UILoadPanel::text("downloading_tips2", "M/"),
                               UILoadPanel::text("downloading_tips3", "M, 下载速度:"),
                               UILoadPanel::text("downloading_tips4", "KB/s")};
    screen().ShowTopTips(UILoadPanel::text("downing_files", "正在下载最新文件"));
    for (int i = 0; i < 200; ++i) {
        screen().ShowUpdateTips(format("{0}{1:N2}{2}{3:N2}{4}{5:N2}{6}", pieces[0], i * 0.01 * 99,
                                       pieces[1], 99, pieces[2], WDGTTools::RandomRange(1, 98),
                                       pieces[3]));
        screen().SetProcess(0.1f + float(i) * 0.005f);
        // Without this wait all the steps would run within one frame and only the last could be
        // seen.
        co_await engine::next_frame();
    }
}

// Walks the loading screen through its states in turn, with a label above it naming the step.
// Every wait gives scripts a chance to destroy things, so the panel and label are tested again
// before use.
engine::Routine TestLoadingView() {
    const Ref<UIPanel> panel = UIPanel::Create(UpdateRes::root());
    panel->set_depth(81000);
    const Ref<UILabel> label = UILabel::Create(&panel->object());
    label->set_fontSize(32);
    label->transform().set_local_position({0, 400, 0});
    // Holds its own reference to the label, because the confirm handler keeps a copy of this
    // function and may be called when the routine is gone.
    const auto say = [label](std::string_view caption) {
        if (label) label->set_text(caption);
    };

    say("开始测试加载面板");
    co_await engine::next_frame();
    screen().OpenView();
    screen().ShowLoadCircle(true);
    co_await seconds(2);

    say("开始测试强更");
    screen().ShowLoadCircle(false);
    screen().popUpdateAlertView(true);
    co_await seconds(2);

    screen().Destroy();
    say("开始更新提示");
    co_await seconds(1);

    const auto answered = std::make_shared<bool>(false);  // the handler outlives this routine
    screen().OpenView();
    screen().ShowConfirmUpdateButton(true, 103707648, [say, answered](bool sure) {
        say(sure ? "确定被点击" : "取消被点击");
        *answered = true;
    });
    while (!*answered) co_await engine::next_frame();
    // Reached only once the handler has set the flag. The loop before it looks once per frame and
    // has no time limit.
    co_await seconds(2);

    say("开始测试下载");
    co_await pretend_download();

    say("开始测试错误提示");
    co_await seconds(2);
    screen().ShowErrTips("请求配置文件失败，请检查网络");
    co_await seconds(2);

    say("测试完毕");
    co_await seconds(2);
    screen().Destroy();
    if (panel) engine::destroy(&panel->object());
}

}  // namespace

// Null while there is no active main root, so callers must test it, as `TestLoadingPanel` does.
SceneObject* UpdateRes::root() {
    const UIRoot* const first = UIRoot::ActiveMainRoot();
    return first ? &first->object() : nullptr;
}

// Alpha is set to 1 as well, so a translucent widget becomes opaque.
void UpdateRes::SetColor(UIWidget& w, float r, float g, float b) { w.set_color({r, g, b, 1}); }

void UpdateRes::SetTextureBorder(UITexture& texture, float x, float y, float z, float w) {
    texture.set_border({x, y, z, w});
}

void UpdateRes::AddWidgetCollider(SceneObject* go) { WDGTTools::AddWidgetCollider(go); }

void UpdateRes::TestLoadingPanel() {
    // The routine needs the proxy to run it and a root to hang its panel on; lacking either,
    // nothing happens.
    if (zClientProxy::instance && root()) zClientProxy::StartRoutineFunc(TestLoadingView());
}

void UpdateRes::print_lua_stack() { UIHelper::PrintLuaStack(); }

void UpdateRes::describe_widgets(engine::Describe<UpdateRes>& c) {
    c.property<&UpdateRes::root>("root")
        .function<&UpdateRes::SetColor>("SetColor", "widget, r, g, b")
        .function<&UpdateRes::SetTextureBorder>("SetTextureBorder", "texture, x, y, z, w")
        .function<&UpdateRes::AddWidgetCollider>("AddWidgetCollider", "go")
        .function<&UpdateRes::TestLoadingPanel>("TestLoadingPanel");
}

}  // namespace client
