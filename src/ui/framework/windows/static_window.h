// `StaticWindow`: one window from its opening to its closing, as the window manager knows it.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/toolkit/ui_types.h"

namespace client {

class GameUIPanelBase;
class UILabel;
class UIRect;
class UISprite;
class UITexture;

struct StaticWindow {
    std::string LayoutName;
    int PanelIndex = -1;
    static constexpr int kNoGroup = -1;
    int WindowGroup = kNoGroup;
    float TimeOut = 0;     // seconds that its template is kept
    double ShowTime = -1;  // the real time of its opening

    bool LayoutReady = false;         // its object is in place
    bool PanelResourceReady = false;  // so is what its opening named
    bool AllResourceReady() const { return LayoutReady && PanelResourceReady; }

    Ref<SceneObject> OBJ;
    Ref<GameUIPanelBase> PanelBase;
    Ref<UIRect> panelRoot;

    // Makes this object the window: hidden, and with widgets that don't fetch their own pictures.
    void InitWindow(SceneObject& windowObj);
    // Has the widgets fetch what they lack. `expect` is called before each that will report to the
    // group. Scripts run meanwhile.
    void InitWindowResource(const std::function<void()>& expect);
    void show();

private:
    // From `InitWindow` to `InitWindowResource`.
    std::vector<Ref<UISprite>> sprites;
    std::vector<Ref<UITexture>> textures;
    std::vector<Ref<UILabel>> labels;
};

}  // namespace client
