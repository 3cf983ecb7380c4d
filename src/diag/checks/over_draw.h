// `OverDraw`: shows how often each pixel is drawn, the brighter the more, and the average of all.
//
//     ImageEffectManager.OpenOverDrawMode(true)
//
// It sits on the main camera, which isn't changed. Behind it, another one sees the same through a
// shader that adds `mOverDrawBaseValue` for each layer. Beyond ten layers a pixel counts as ten.
// What recorded commands draw, such as grass and the sky, isn't counted. Each frame waits for the
// picture to be read, so this tells nothing about the frame rate.
#pragma once

#include <span>
#include <string>

#include "engine/graphics/overlay/overlay.h"
#include "engine/scene/component.h"
#include "render/pooled_texture.h"

namespace engine {
class Camera;
class Material;
class Mesh;
class Shader;
}  // namespace engine

namespace client {

class OverDraw : public engine::Component, public engine::OverlayStep {
public:
    OverDraw() : OverlayStep(this) {}

    bool mEnableCalcOverDraw = false;
    bool mShowGUI = true;
    float mOverDrawRatio = -1;  // the average of the last picture
    std::string str_info;

    // Stays off without its shader.
    void SetEnableOverDraw(bool open);

    static engine::Mesh* SquareMesh();
    static engine::Mesh* CreateMesh(int width, int height);

    // How many layers the pixels have on average, where each has added `base` to the red.
    static float average_layers(std::span<const engine::Color32> pixels, float base);

    void awake() override;
    void after_render() override;
    void draw_overlay() override;
    void disable() override;
    void end() override;
    static void describe(engine::Describe<OverDraw>& c);

private:
    void capture(const engine::Camera& seen);
    void CalOverDraw();
    void GrawScreenMesh();

    static constexpr float mOverDrawBaseValue = 0.1f;
    engine::Ref<engine::Shader> mCalcOverDrawShader;
    engine::Ref<engine::Material> mBlitScreenMat;
    engine::Ref<engine::Camera> counter_;
    PooledTexture mOverDrawTexture;  // for the time of a picture
};

}  // namespace client
