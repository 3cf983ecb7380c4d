// The blur that streaks a picture from its middle outward, for every effect that has one.
#pragma once

#include <string_view>

namespace engine {
class Material;
class RenderTexture;
}  // namespace engine

namespace client {

struct RadialBlur {
    static constexpr std::string_view kShader = "V/ScreenEffect/MotionBlurScreen_Effect_Shader";
    static constexpr float kUsualDistance = 0.26f, kUsualStrength = 2.94f;

    float distance = kUsualDistance;  // how long the streaks are
    float strength = kUsualStrength;  // how near to the middle they begin
    int width = 1, height = 1;        // of the copy that is blurred

    // Makes that size the screen's, divided.
    void fit_screen(int divisor);
};

// At distance 0, and without a material that draws, the picture passes as it is.
void draw_radial_blur(const RadialBlur& blur, engine::Material* material,
                      engine::RenderTexture* source, engine::RenderTexture* destination);

}  // namespace client
