/*
 * Samples the frame rate and draws it as a line that moves left, over axes with marks. `start`
 * sets the point from which the first sample's line sets out, `update` adds two points for a
 * sample, and `draw_overlay` spreads them by their index and turns pixels into shares of the
 * screen. The points are static, so a new panel goes on with those of the last one.
 */
#include "diag/stats/static_panel.h"

#include <cmath>

#include "core/main_camera.h"
#include "diag/stats/stat_helper.h"
#include "engine/application/device.h"
#include "engine/application/time.h"
#include "engine/graphics/overlay/overlay.h"
#include "engine/object/describe.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::Overlay;

// `update` keeps up to 32 points and `draw_overlay` trims one more pair, so up to 15 samples are
// drawn.
constexpr std::size_t kMostPoints = 32, kMostDrawn = 30;
constexpr float kStep = 10;    // pixels that a sample is wide
constexpr float kLowest = 20;  // where 0 frames a second are, in percent of the height

struct Mark {
    float height;  // share of the screen's
    const char* text;
};
// A rate stands at its value plus 20 percent: 60 frames a second at 0.8, 15 at 0.35.
constexpr Mark kMarks[]{
    {0.8f, "16.66ms"}, {0.65f, "22.22ms"}, {0.5f, "33.33ms"}, {0.35f, "66.66ms"}};

constexpr engine::Color kAxes{0.5f, 0.5f, 0.5f, 1}, kGraph{1, 0, 0, 1};

Vector2 screen_size() { return {engine::Screen::width(), engine::Screen::height()}; }

void draw_axes() {
    Overlay::line({0.2f, 0.2f}, {0.2f, 0.9f}, kAxes);
    const Vector2 screen = screen_size();
    for (const Mark& mark : kMarks) {
        Overlay::line({0.2f, mark.height}, {0.8f, mark.height}, kAxes);
        Overlay::label(
            {std::floor(screen.x / 8), std::floor(screen.y * (1 - mark.height)), 200, 200},
            mark.text);
    }
}

}  // namespace

engine::Ref<StaticPanel> StaticPanel::mInst;
const engine::Reset StaticPanel::reset_{mInst, fpsPointList};

StaticPanel::StaticPanel() : OverlayStep(this) {}

StaticPanel* StaticPanel::CreateInstance() {
    SceneObject* const camera = MainCamera::GetMainCameraSceneObject();
    if (camera && !camera->component<StaticPanel>()) mInst = camera->add_component<StaticPanel>();
    return mInst.get();
}

void StaticPanel::Destroy() { destroy_now(mInst.get()); }

void StaticPanel::start() {
    const Vector2 screen = screen_size();
    newest_ = {std::floor(screen.x * 2 / 3), std::floor(screen.y * 80 / 100)};
}

void StaticPanel::update() {
    time_click += engine::Time::delta();
    // `count` comes first so that it runs in each frame, whatever `time_click` says.
    if (!fps_.count(engine::Time::real()) || time_click <= FrameRate::kInterval) return;
    time_click = 0;
    const Vector2 screen = screen_size();
    fpsPointList.push_back({newest_.x - kStep, newest_.y});
    // With 30 frames a second on a height of 1000 this is (30 + 20) * 1000 / 100 = 500, the mark
    // at 0.5.
    newest_ = {std::floor(screen.x * 2 / 3), (fps_.value + kLowest) * screen.y / 100};
    fpsPointList.push_back(newest_);
    if (fpsPointList.size() > kMostPoints) {
        fpsPointList.erase(fpsPointList.begin(), fpsPointList.begin() + 2);
    }
}

void StaticPanel::draw_overlay() {
    if (!StatHelper::Instance().GetShowFPSPanel()) return;
    std::vector<Vector2>& points = fpsPointList;
    if (points.size() > kMostDrawn) points.erase(points.begin(), points.begin() + 2);
    draw_axes();
    const Vector2 screen = screen_size();
    for (std::size_t i = 1; i < points.size(); ++i) {
        // Both ends move left by the same distance. With the newest point at x, the last line goes
        // from x - 20 to x - 10, and a level one between x - 30 and x - 20 joins it to the sample
        // before.
        const Vector2 back(float(points.size() - i) * kStep, 0);
        Overlay::line((points[i - 1] - back) / screen, (points[i] - back) / screen, kGraph);
    }
}

void StaticPanel::describe(engine::Describe<StaticPanel>& c) { c.base<Component>(); }

}  // namespace client
