// `CameraFrame`: makes one camera's picture, in the order that `camera.h` tells. It is kept from
// frame to frame, so that a steady scene needs no new memory.
#pragma once

#include <vector>

#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/cameras/seen_part.h"
#include "engine/graphics/graphics.h"

namespace engine {

class Renderer;

class CameraFrame {
public:
    void draw(Camera& camera);

    static Camera* current();

private:
    class Turn;

    void cull(const Camera& camera);
    void collect(const Camera& camera);
    std::uint64_t sort_key(const Camera& camera, const Renderer& renderer, int queue) const;

    void publish(const Camera& camera) const;
    void draw_picture(Camera& camera);
    void draw_items(std::size_t first, std::size_t end);
    void draw_outlines();
    void return_to_target();
    void run_commands(const Camera& camera, CameraEvent event);
    void run_list();
    void copy_depth();
    void apply_effects(Camera& camera);

    bool busy_ = false;
    bool published_ = false;
    DrawContext context_;
    Rect area_;           // the part of the target that the camera draws into, in pixels
    bool whole_ = false;  // all of it
    CommandList list_;
    std::vector<Ref<Renderer>> visible_;
    std::vector<SeenPart> items_;
    PropertyBlock picture_;
};

}  // namespace engine
