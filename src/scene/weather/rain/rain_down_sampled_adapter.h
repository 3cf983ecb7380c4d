// `RainDownSampledAdapter`: draws the rain smaller, and lays it over its camera's picture, before
// any effects. That saves a phone with many pixels most of the rain's cost.
//
//     adapter->minPercentage = 0.5f;          // of the display's width and height
//     adapter->maxPercentage = 0.6f;
//     adapter->OnBegin(*rain, *camera);       // the adapter is on that camera's object
//     adapter->OnStop();
//
// On a camera that isn't active yet, it begins with that. The rain's cone is on the layer
// "PostProcess" meanwhile, which the camera no longer shows, then and from then on. Without a layer
// of that name the camera draws the rain itself.
#pragma once

#include <optional>

#include "render/camera_twin.h"
#include "render/hung_buffer.h"

namespace client {

class Rain;

class RainDownSampledAdapter : public engine::Component {
public:
    float minPercentage = 0.5f, maxPercentage = 0.6f;

    void OnBegin(Rain& rain, engine::Camera& camera);
    void OnStop();

    // Half of 1280 x 720 pixels, and more of a larger display.
    static float GetPreferredDownSamplingPercentage(float min, float max);

    void awake() override;
    void late_update() override;
    void end() override;
    static void describe(engine::Describe<RainDownSampledAdapter>& c);

private:
    void RegenRT();
    void put_cone_back();

    engine::Ref<engine::Camera> dsCam, refCam;
    std::optional<CameraTwin> view_;  // keeps the first where the second is
    engine::Ref<Rain> rain_;          // from the begin to the stop
    engine::Ref<engine::Material> mat;
    engine::Ref<engine::RenderTexture> target_;
    HungBuffer overlay_{"Rain Down Sampled"};
    int downsampleLayer = -1;

    // The display's size that the target was made for. The first one is made before the size is
    // read.
    engine::Vector2 cachedResolution{1280, 720};

    engine::Ref<engine::SceneObject> cone_;  // while it is on the other layer
    int rainConePrevLayer = 0;
};

}  // namespace client
