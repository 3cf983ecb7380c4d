// `GrabPassHelper`: lets a camera's transparent things read the picture behind them, from the
// global "_GrabPassTexture".
#pragma once

#include "render/hung_buffer.h"
#include "render/stack/stack_frame.h"

namespace client {

class GrabPassHelper : public engine::Component {
public:
    // The copy has the camera's size again whenever the helper is switched on.
    void SetGbRTSize(int width, int height);
    void SetGbRTTextureFormat(engine::PixelFormat rtFormat) { mRTFormat = rtFormat; }
    // With any layer from 0 on, the camera sees all layers. -1 leaves it alone.
    void SetCullingLayer(int layer) { mCullingLayer = layer; }

    void awake() override;
    void enable() override;
    void before_cull() override;
    void disable() override;
    static void describe(engine::Describe<GrabPassHelper>& c);

private:
    void set_up();

    engine::Ref<engine::Camera> mGameCamera;
    HungBuffer mGrabPassCB{"GrabPassBuffer"};
    int mWidth = 0, mHeight = 0;
    int mCullingLayer = -1;
    engine::PixelFormat mRTFormat = default_hdr_format();
};

}  // namespace client
