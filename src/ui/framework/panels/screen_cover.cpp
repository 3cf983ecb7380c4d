/*
 * Builds and removes one full-screen texture in a panel of its own, and works out how far a
 * transition's phase has got.
 */
#include "ui/framework/panels/screen_cover.h"

#include "core/log/vlog.h"
#include "engine/finite.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {

constexpr int kCoverDepth = 600000;

UITexture* ScreenCover::build(std::string_view name) {
    // Done first, so a failed build leaves no old cover behind.
    remove();
    UIRoot* const root = UIRoot::ActiveMainRoot();
    if (!root) {
        VLog::LogError("{0}: there is no UI to cover", name);
        return nullptr;
    }
    auto* const panel = WDGTTools::AddChild<UIPanel>(&root->object());
    panel->set_name(name);
    panel->set_depth(kCoverDepth);
    panel_ = &panel->object();
    widget_ = WDGTTools::AddChild<UITexture>(panel_.get());
    widget_->set_type(UITexture::Type::Sliced);  // a simple one leaves an odd last pixel out
    // Offsets of 0 tie all four edges to the panel.
    widget_->SetAnchor(panel_.get(), 0, 0, 0, 0);
    return widget();
}

void ScreenCover::remove() { engine::destroy_now(panel_.get()); }

UITexture* ScreenCover::widget() const { return widget_.get(); }

float share_of_phase(float seconds, float length) {
    // 0.5 s of 2 s gives 0.25. A negative time gives 0 even when the length is 0.
    return seconds < 0 ? 0 : length > 0 ? engine::clamp01(seconds / length) : 1;
}

}  // namespace client
