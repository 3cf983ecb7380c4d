// `UIRoot`: stands at the top of a UI and scales it, so that one unit is one pixel of a virtual
// screen under an orthographic camera of size 1. When its scale changes, all anchors are applied.
#pragma once

#include <string_view>
#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
class Value;
}

namespace client {

class UIRoot : public engine::Component {
public:
    enum class Scaling { Flexible, Constrained, ConstrainedOnMobiles };
    enum class Constraint { Fit, Fill, FitWidth, FitHeight };

    static const std::vector<UIRoot*>& list();  // those that are enabled, in that order
    static UIRoot* ActiveMainRoot();

    // Flexible: the virtual screen is the real one, within these heights.
    Scaling scalingStyle = Scaling::Flexible;
    int minimumHeight = 320, maximumHeight = 1536;
    bool adjustByDPI = false, shrinkPortraitUI = false;

    // Constrained: it is the designed one, of which these sides stay in sight.
    int manualWidth = 1136, manualHeight = 640;
    bool fitWidth = false, fitHeight = true;

    Camera* camera();  // of the first `UICamera` at or below it
    Constraint constraint() const;
    Scaling activeScaling() const;
    int activeHeight() const;  // of the virtual screen

    // Virtual pixels for each real one.
    float pixelSizeAdjustment() const;
    float GetPixelSizeAdjustment(int height) const;
    static float GetPixelSizeAdjustment(SceneObject* object);  // 1 outside of any root

    void UpdateScale(bool updateAnchors = true);

    // A message to everything at and below each root.
    static void Broadcast(std::string_view name);
    static void Broadcast(std::string_view name, const engine::Value& argument);

    void enable() override;
    void start() override;
    void update() override;
    void disable() override;

    static void describe(engine::Describe<UIRoot>& c);

private:
    Ref<Camera> mCamera;
};

}  // namespace client
