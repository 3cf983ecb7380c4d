// `BlurScreen`: the scene as it looks now, as a backdrop for windows.
//
//     local backdrop = BlurScreen.GrepScene(1, 3, 2, 0.5)
//     backdrop:SetSize(1600, 900)
//
// The cameras draw once more, into a texture, which a new widget "Screen" under the UI's root
// shows. The caller destroys the widget, and the texture ends with that. `power`, `radius` and
// `iterations` are the widget's; `percent` is the share of the screen's sides, up to 1.
#pragma once

#include <optional>

namespace engine {
class Texture;
template <typename T>
class Describe;
}  // namespace engine

namespace client {

class UITexture;

class BlurScreen {
public:
    // Without a main camera the first gives null, and the second an empty widget.
    static UITexture* GrepScene(int power, float radius, int iterations,
                                std::optional<float> percent = {});
    static UITexture* GrepSceneWithoutBlur(float percent);
    static UITexture* GrepSceneAndUI(int power, float radius, int iterations);

    static void describe(engine::Describe<BlurScreen>& c);

private:
    static UITexture* Blur(engine::Texture* texture, int power, float radius, int iterations,
                           bool blur);
};

}  // namespace client
