// `HungBuffer`: a command buffer that knows where it hangs, and so hangs in one place at most.
//
//     HungBuffer grab{"GrabPassBuffer"};
//     grab.hang(camera, engine::CameraEvent::kBeforeTransparent);
//     grab->clear();
//     grab->copy(...);
//     grab.take_down();               // its commands stay
//
// The camera shares the buffer: one that is left hanging outlives its holder.
#pragma once

#include "engine/graphics/cameras/camera.h"

namespace client {

class HungBuffer {
public:
    explicit HungBuffer(std::string name)
        : buffer_(std::make_shared<engine::CommandBuffer>(std::move(name))) {}
    HungBuffer(const HungBuffer&) = delete;
    HungBuffer& operator=(const HungBuffer&) = delete;

    // Without a camera it hangs nowhere.
    void hang(engine::Camera* camera, engine::CameraEvent event) {
        take_down();
        camera_ = camera;
        event_ = event;
        if (camera) camera->add_commands(event, buffer_);
    }
    void take_down() {
        if (camera_) camera_->remove_commands(event_, buffer_);
        camera_ = nullptr;
    }

    engine::CommandBuffer& operator*() const { return *buffer_; }
    engine::CommandBuffer* operator->() const { return buffer_.get(); }

private:
    std::shared_ptr<engine::CommandBuffer> buffer_;
    engine::Ref<engine::Camera> camera_;
    engine::CameraEvent event_{};
};

}  // namespace client
