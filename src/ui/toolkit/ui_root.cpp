/*
 * Scales the UI below a root so that a virtual screen of `activeHeight` units stands 2 world units
 * high, which is what an orthographic camera of size 1 shows. The height is worked out from the
 * real screen and the settings at each `update`, so a resized window or a changed field needs no
 * event of its own. Only when the scale differs does `UpdateScale` write it. `enable` and
 * `disable` keep one shared list of roots, through which `Broadcast` reaches them.
 */
#include "ui/toolkit/ui_root.h"

#include "core/log/vlog.h"
#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/layout/camera_layouts.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

// Never freed, so that roots disabled while the program ends still find the list. It holds bare
// pointers: `disable` has to take a root out before it goes.
std::vector<UIRoot*>& roots() {
    static auto* const list = new std::vector<UIRoot*>;
    return *list;
}

void send_to_roots(std::string_view name, const engine::Value& argument) {
    // Works on a copy, as a handler may enable, disable or destroy roots, which would upset a loop
    // over the list itself. The `Ref` tells whether a root is still there.
    for (const Ref<UIRoot>& root : std::vector<Ref<UIRoot>>(roots().begin(), roots().end())) {
        if (root) root->object().broadcast_message(name, argument);
    }
}

}  // namespace

const std::vector<UIRoot*>& UIRoot::list() { return roots(); }

// The root enabled for the longest time; disabling and enabling it again moves it to the end.
UIRoot* UIRoot::ActiveMainRoot() { return roots().empty() ? nullptr : roots().front(); }

UIRoot::Constraint UIRoot::constraint() const {
    if (fitWidth) return fitHeight ? Constraint::Fit : Constraint::FitWidth;
    return fitHeight ? Constraint::FitHeight : Constraint::Fill;
}

UIRoot::Scaling UIRoot::activeScaling() const {
    return scalingStyle == Scaling::ConstrainedOnMobiles ? Scaling::Constrained : scalingStyle;
}

int UIRoot::activeHeight() const {
    const Vector2 screen = WDGTTools::screenSize();
    const float aspect = screen.x / screen.y;
    if (activeScaling() == Scaling::Flexible) {
        float height = screen.y < float(minimumHeight) ? float(minimumHeight)
                                                       : std::min(screen.y, float(maximumHeight));
        // The aspect is below 1 here, so this raises the height, even past the maximum: with the
        // default limits, 1080 by 1920 gives 1536 / 0.5625, rounded to 2731, and the UI looks
        // smaller.
        if (shrinkPortraitUI && screen.y > screen.x) height /= aspect;
        const int whole = WDGTMath::RoundToInt(height);
        return adjustByDPI ? WDGTMath::AdjustByDPI(float(whole)) : whole;
    }
    const float designed = float(manualWidth) / float(manualHeight);
    const Constraint kind = constraint();
    // The default design of 1136 by 640 has an aspect of 1.775. On a 1024 by 768 screen, `Fit`
    // goes by width, for a height of 852 with all 1136 units across in sight; `Fill` keeps 640 and
    // shows about 853 across.
    const bool by_width = kind == Constraint::FitWidth ||
                          (kind == Constraint::Fit && designed > aspect) ||
                          (kind == Constraint::Fill && designed < aspect);
    return by_width ? WDGTMath::RoundToInt(float(manualWidth) / aspect) : manualHeight;
}

float UIRoot::pixelSizeAdjustment() const {
    return GetPixelSizeAdjustment(engine::Screen::height());
}

float UIRoot::GetPixelSizeAdjustment(int height) const {
    height = std::max(2, height);
    if (activeScaling() != Scaling::Flexible) return float(activeHeight()) / float(height);
    // With the default limits, a height of 2160 gives 1536 / 2160, about 0.71, and 200 gives 320 /
    // 200 = 1.6; between the limits it is 1.
    return float(height < minimumHeight ? minimumHeight : std::min(height, maximumHeight)) /
           float(height);
}

float UIRoot::GetPixelSizeAdjustment(SceneObject* object) {
    const UIRoot* const root = WDGTTools::FindInParents<UIRoot>(object);
    return root ? root->pixelSizeAdjustment() : 1;
}

void UIRoot::UpdateScale(bool updateAnchors) {
    const int height = activeHeight();
    // A scale from such a height would be infinite or negative, so the old one stays.
    if (height <= 0) return;
    const Vector3 scale(2 / float(height));
    // The same height yields the same quotient, so an unchanged screen ends here and no message
    // goes out on each update.
    if (transform().local_scale() == scale) return;
    transform().set_local_scale(scale);
    if (updateAnchors) object().broadcast_message("UpdateAnchors");
}

void UIRoot::Broadcast(std::string_view name) { send_to_roots(name, {}); }

void UIRoot::Broadcast(std::string_view name, const engine::Value& argument) {
    if (!argument.empty()) return send_to_roots(name, argument);
    VLog::Log(
        "SendMessage is bugged when you try to pass 'null' in the parameter field. It behaves as "
        "if no parameter was specified.");
}

void UIRoot::enable() { roots().push_back(this); }
void UIRoot::start() {
    if (auto* const rival = object().component_in_children<UIOrthoCamera>()) {
        VLog::Log(
            "UIRoot should not be active at the same time as UIOrthoCamera. Disabling "
            "UIOrthoCamera.");
        rival->set_enabled(false);
        // The scale of 2 / height fits a camera of size 1, so the one left behind is set to that.
        if (auto* const camera = rival->object().component<Camera>())
            camera->set_orthographic_size(1);
    }
    UpdateScale(false);
}

void UIRoot::update() { UpdateScale(true); }
void UIRoot::disable() { std::erase(roots(), this); }

void UIRoot::describe(engine::Describe<UIRoot>& c) {
    using R = UIRoot;
    c.base<Component>()
        .enumeration<Scaling>("Scaling", {{"Flexible", Scaling::Flexible},
                                          {"Constrained", Scaling::Constrained},
                                          {"ConstrainedOnMobiles", Scaling::ConstrainedOnMobiles}})
        .enumeration<Constraint>("Constraint", {{"Fit", Constraint::Fit},
                                                {"Fill", Constraint::Fill},
                                                {"FitWidth", Constraint::FitWidth},
                                                {"FitHeight", Constraint::FitHeight}})
        .stored<&R::scalingStyle>("scalingStyle")
        .stored<&R::manualWidth>("manualWidth")
        .stored<&R::manualHeight>("manualHeight")
        .stored<&R::minimumHeight>("minimumHeight")
        .stored<&R::maximumHeight>("maximumHeight")
        .stored<&R::fitWidth>("fitWidth")
        .stored<&R::fitHeight>("fitHeight")
        .stored<&R::adjustByDPI>("adjustByDPI")
        .stored<&R::shrinkPortraitUI>("shrinkPortraitUI")
        .property<&R::scalingStyle>("scalingStyle")
        .property<&R::manualWidth>("manualWidth")
        .property<&R::manualHeight>("manualHeight")
        .property<&R::minimumHeight>("minimumHeight")
        .property<&R::maximumHeight>("maximumHeight")
        .property<&R::fitWidth>("fitWidth")
        .property<&R::fitHeight>("fitHeight")
        .property<&R::adjustByDPI>("adjustByDPI")
        .property<&R::shrinkPortraitUI>("shrinkPortraitUI")
        .property<&R::list>("list")
        .property<&R::ActiveMainRoot>("ActiveMainRoot")
        .property<&R::camera>("camera")
        .property<&R::constraint>("constraint")
        .property<&R::activeScaling>("activeScaling")
        .property<&R::activeHeight>("activeHeight")
        .property<&R::pixelSizeAdjustment>("pixelSizeAdjustment")
        .function<[](R& root, int height) { return root.GetPixelSizeAdjustment(height); }>(
            "GetPixelSizeAdjustment", "height")
        .function<[](SceneObject* object) { return GetPixelSizeAdjustment(object); }>(
            "GetPixelSizeAdjustment", "object")
        .function<[](R& root, std::optional<bool> updateAnchors) {
            // A default argument isn't carried over into this lambda, so the header's `true` is
            // repeated here.
            root.UpdateScale(updateAnchors.value_or(true));
        }>("UpdateScale", "updateAnchors")
        .function<[](std::string_view name) { Broadcast(name); }>("Broadcast", "name")
        .function<[](std::string_view name, const engine::Value& argument) {
            Broadcast(name, argument);
        }>("Broadcast", "name, argument");
}

}  // namespace client
