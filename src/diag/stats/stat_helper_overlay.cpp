// What `StatHelper` shows on the screen while `showDebugUI` is on.

#include <map>

#include "core/text/format.h"
#include "core/util/util.h"
#include "diag/stats/memory_text.h"
#include "diag/stats/stat_helper.h"
#include "effects/manager/fx_manager.h"
#include "engine/content/asset.h"
#include "engine/graphics/overlay/overlay.h"
#include "engine/graphics/textures/render_texture.h"
#include "engine/reset.h"
#include "engine/scene/scene.h"
#include "model/model_data_manager.h"
#include "platform/zdevice.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/update/ui_load_panel.h"
#include "script/lua_script_mgr.h"
#include "script/table_value.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

constexpr int kTextSize = 20, kLineStep = 24, kButtonHeight = 60;
constexpr engine::Color kInfo{1, 1, 1, 1}, kSeparator{1, 0, 0, 1}, kBehindText{0, 0, 0, 0.5f};

// Lines under each other.
struct Lines {
    // The caller's own, so that what is drawn next starts below these lines.
    int& y;
    int step;

    template <typename... Values>
    void add(std::string_view text, const Values&... values) {
        draw(format(text, values...), kInfo);
    }
    void separate() { draw("------------------", kSeparator); }

private:
    void draw(std::string_view text, engine::Color color) {
        engine::Overlay::box({0, float(y), 400, float(step)}, kBehindText);
        engine::Overlay::label({0, float(y), 400, 200}, text, {kTextSize, color});
        y += step;
    }
};

// The player's language may have another text for it, under this key.
struct Caption {
    const char *key, *text;
};
// Asked for once in each showing of the overlay, since each question is logged.
std::map<std::string_view, std::string> captions;
const engine::Reset reset{captions};

// Flips the flag when it is pressed.
bool toggle(int& y, bool& on, Caption when_on, Caption when_off) {
    // The caption is chosen before the press is known, so it changes with the next drawing. The
    // caller looks at the flag after the call, so its lines come or go at once.
    const auto [key, text] = on ? when_on : when_off;
    // The map's keys are views of string literals, which outlive it. `is_new` is true for the
    // first question since the map was cleared, and then the text is fetched.
    const auto [caption, is_new] = captions.try_emplace(key);
    if (is_new) caption->second = UILoadPanel::text(key, text);
    const bool pressed =
        engine::Overlay::button({0, float(y), 200, kButtonHeight}, caption->second);
    y += kButtonHeight;
    if (pressed) on = !on;
    return pressed;
}

struct RenderTextures {
    std::uint32_t bytes = 0, count = 0;
};
// Goes through everything that `Asset::all` lists, in each drawing while the details are open, so
// its cost grows with all assets and not just with the textures it counts.
RenderTextures render_textures() {
    RenderTextures all;
    for (engine::Asset* const asset : engine::Asset::all()) {
        const auto* const texture = engine::as<engine::RenderTexture>(asset);
        if (!texture) continue;
        all.bytes += std::uint32_t(texture->bytes());
        ++all.count;
    }
    return all;
}

}  // namespace

void StatHelper::draw_overlay() {
    // While the overlay is off, each call empties the captions, so the next showing asks for them
    // again.
    if (!showDebugUI) return captions.clear();
    // The three share `y`: with both groups closed the buttons are at 0, 60 and 120, and a line of
    // an open group pushes what follows down by 24.
    int y = 0;
    NormalDebugSwitch(y, kLineStep);
    DetailDebugSwitch(y, kLineStep);
    LuaProfilerSwitch(y);
}

void StatHelper::NormalDebugSwitch(int& y, int step) {
    toggle(y, mShowNormlDebugUI, {"hide_debug", "关闭debug信息"}, {"show_debug", "显示debug信息"});
    if (!mShowNormlDebugUI) return;
    Lines lines{y, step};
    lines.add("FPS:  {0:F2}", fps_.value);
    lines.add("PSS Memory:  {0}  v:{1}", mUsedMemory, ZDevice::Instance().getNativeVirtualSize());
    // A shift by 20 turns bytes into whole megabytes: 157286400 becomes 150, and a rest is cut
    // off.
    lines.add("motra alloc Memory:  {0}", heap_.in_use >> 20);
    lines.add("AllocateMemory / ReservedMemory: {0} / {1}", heap_.in_use >> 20,
              heap_.reserved >> 20);
    lines.add("UsedTarx / TotalTarx: {0} / {1}", thousands_of_kilobytes(heap_.in_use),
              thousands_of_kilobytes(heap_.reserved));
    lines.separate();
    lines.add("LuaNullObjCnt / LuaTotalObjCnt: {0} / {1}", Util::GetLuaNullObjectCount(),
              Util::GetLuaObjectCount());
    lines.add("LuaGCCount: {0}", Singleton<LuaScriptMgr>::Instance().LuaGCCount() / 1024);
    lines.separate();
    // Without that object the line is missing, while an object without a panel counts as 0 calls.
    if (const engine::SceneObject* const main = engine::Scene::find("WX_main_navigate")) {
        const auto* const panel = main->component<UIPanel>();
        lines.add("主UI DC数: {0}", panel ? panel->drawCallCount() : 0);
    }
    lines.separate();
}

void StatHelper::DetailDebugSwitch(int& y, int step) {
    toggle(y, mShowDetailDebugUI, {"hide_details", "关闭详细debug"},
           {"show_details", "显示详细debug"});
    if (!mShowDetailDebugUI) return;
    const FxManager& effects = FxManager::Instance();
    Lines lines{y, step};
    lines.add("特效系统总数 / 允许特效系统数: {0} / {1}",
              effects.GetTotalActiveParticleSystemCount(),
              HardWareQuality::GetParticleBalanceCount());
    lines.add("ModelData数量: {0}", ModelDataManager::Instance().GetModelDataCount());
    lines.add("有效特效数 / 特效总数： {0} / {1}", effects.GetTotalNonFakeEffectCount(),
              effects.GetTotalEffectCount());
    const RenderTextures textures = render_textures();
    lines.add("rendertexture 占内存 / 个数： {0} / {1}",
              float(std::int32_t(textures.bytes)) / 1024 / 1024, textures.count);
}

// The scripts' table holds the switch, and the flag is read from it anew in each drawing, so a
// change by a script shows on the button too. If either table is missing, the flag keeps its value
// and a press writes nothing.
void StatHelper::LuaProfilerSwitch(int& y) {
    constexpr const char* kSwitch = "open_lua_profiler";
    const auto config =
        Singleton<LuaScriptMgr>::Instance().GetLuaTable("_G").get<engine::LuaTable>("ConfigTable");
    const auto module = config ? config->get<engine::LuaTable>("ScriptModule") : std::nullopt;
    if (module) mOpenLuaProfiler = TableValue(*module, kSwitch).integer() > 0;
    const bool pressed = toggle(y, mOpenLuaProfiler, {"stop_lua_profiler", "关闭 lua profiler"},
                                {"start_lua_profiler", "开启 lua profiler"});
    // `toggle` has flipped the flag by now, so this writes the new state: from 0 a press makes the
    // flag true and writes 1. Without this the next drawing would read 0 again and undo the press.
    if (pressed && module) {
        module->set(kSwitch, mOpenLuaProfiler ? 1 : 0);
    }
}

}  // namespace client
