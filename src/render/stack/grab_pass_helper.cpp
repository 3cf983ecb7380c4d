/*
 * Copies the camera's active target before the transparent things are drawn and binds the copy as
 * a global texture. The buffer hangs on the camera while the helper is on, and `before_cull`
 * records it anew each frame, so a new size or format counts from the next culling on.
 */
#include "render/stack/grab_pass_helper.h"

#include "core/log/vlog.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

const engine::Property mGrabPassTexID = "_GrabPassTexture";

}  // namespace

void GrabPassHelper::SetGbRTSize(int width, int height) {
    mWidth = width;
    mHeight = height;
}

void GrabPassHelper::set_up() {
    mGameCamera = object().component<engine::Camera>();
    // The helper stays idle then: `before_cull` returns early, and `enable` looks for the camera
    // again.
    if (!mGameCamera) return VLog::Log("[Engine Error] Not Found The Main Camera!!!");
    SetGbRTSize(mGameCamera->pixel_width(), mGameCamera->pixel_height());
}

void GrabPassHelper::awake() { set_up(); }

void GrabPassHelper::enable() {
    // This overwrites the size, so a caller who wants another one has to call `SetGbRTSize` after
    // switching the helper on.
    set_up();
    mGrabPassCB.hang(mGameCamera.get(), engine::CameraEvent::kBeforeTransparent);
}

void GrabPassHelper::before_cull() {
    if (!mGameCamera) return;
    if (mCullingLayer >= 0) mGameCamera->set_layers(~0u);
    mGrabPassCB->clear();
    mGrabPassCB->take_temporary(mGrabPassTexID, {mWidth, mHeight, 0, mRTFormat});
    // The active target is the one in use when the buffer runs, not when it is recorded.
    mGrabPassCB->copy(engine::RenderTarget::active(), mGrabPassTexID);
    mGrabPassCB->set(mGrabPassTexID, engine::RenderTarget(mGrabPassTexID));
    mGrabPassCB->give_back_temporary(mGrabPassTexID);
}

void GrabPassHelper::disable() { mGrabPassCB.take_down(); }

void GrabPassHelper::describe(engine::Describe<GrabPassHelper>& c) {
    c.base<Component>()
        .function<&GrabPassHelper::SetGbRTSize>("SetGbRTSize")
        .function<&GrabPassHelper::SetGbRTTextureFormat>("SetGbRTTextureFormat")
        .function<&GrabPassHelper::SetCullingLayer>("SetCullingLayer");
}

}  // namespace client
