// `VideoCanvas`: the picture that a video shows at the moment, as its three planes, and the shader
// that makes colours of them. Its textures end with it. Main thread.
#pragma once

#include <array>

#include "engine/math.h"
#include "engine/object/ref.h"

namespace engine {

class Material;
class RenderTexture;
class Texture2D;
struct VideoPicture;

class VideoCanvas {
public:
    VideoCanvas();
    ~VideoCanvas();
    VideoCanvas(const VideoCanvas&) = delete;

    // Keeps the picture's bytes, and leaves those of the one before.
    void set(VideoPicture& picture);

    // In the middle of the target, over that share of its width and height.
    void draw(RenderTexture& target, Vector2 share = {1, 1}, Color around = {0, 0, 0, 1});

private:
    std::array<Ref<Texture2D>, 3> planes_;
    Ref<Material> material_;
};

}  // namespace engine
