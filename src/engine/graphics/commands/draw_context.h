// `DrawContext`: what the names in a list of commands stand for while it runs: the camera's target,
// the active one, temporary textures. Each camera's frame has its own; work outside of cameras
// shares one.
#pragma once

#include <vector>

#include "engine/graphics/commands/command_list.h"

namespace engine {

// A pair of buffers to draw into. The depth buffer can belong to another texture.
struct TargetPair {
    RenderTexture* color = nullptr;
    RenderTexture* depth = nullptr;
    bool operator==(const TargetPair&) const = default;
};

class DrawContext {
public:
    DrawContext() = default;
    explicit DrawContext(TargetPair camera) { begin(camera); }
    ~DrawContext() { end(); }
    DrawContext(const DrawContext&) = delete;
    DrawContext& operator=(const DrawContext&) = delete;

    // One context can serve frame after frame.
    void begin(TargetPair camera) {
        end();
        camera_ = active_ = camera;
    }
    void end();

    const TargetPair& camera() const { return camera_; }
    void set_camera(TargetPair targets) { camera_ = active_ = targets; }
    const TargetPair& active() const { return active_; }
    void set_active(TargetPair targets) { active_ = targets; }

    // What it stands for right now; null when that is gone.
    Texture* texture(const RenderTarget& target) const;
    RenderTexture* drawable(const RenderTarget& target) const;
    TargetPair pair(const RenderTarget& color, const RenderTarget& depth) const;

    // A texture that the name stands for from now on. All go back to the pool at the end: until
    // then a command may still read one through another name.
    void take(Property name, RenderTextureFormat format, FilterMode filter);
    RenderTexture* borrow(const RenderTextureFormat& format);  // one without a name

    // Makes it the global texture of that name: one of the pool's only until the end.
    void publish(Property name, Texture* texture);

private:
    struct Temporary {
        int name;
        Ref<RenderTexture> texture;
    };

    TargetPair camera_, active_;
    std::vector<Temporary> temporaries_;
    std::vector<Property> published_;
};

}  // namespace engine
