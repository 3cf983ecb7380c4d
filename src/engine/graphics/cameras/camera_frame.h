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

    // A part of a pair of buffers, in pixels.
    struct Surface {
        TargetPair buffers;
        Rect area;

        static Surface all_of(TargetPair buffers);
        static Surface target_of(const Camera& camera);
        bool whole() const { return area == all_of(buffers).area; }
    };

    void cull(const Camera& camera);
    void collect(const Camera& camera);
    std::uint64_t sort_key(const Camera& camera, const Renderer& renderer, int queue) const;

    void publish(const Camera& camera) const;
    void draw_picture(Camera& camera);
    Surface choose_surface(const Camera& camera, const Surface& target);
    void work_on(const Surface& surface);
    void go_to(const Surface& surface);
    void paste(const Surface& from, const Surface& to);
    void finish(Camera& camera, Surface target);
    void draw_items(std::size_t first, std::size_t end);
    void draw_outlines();
    void return_to_target();
    void run_commands(const Camera& camera, CameraEvent event);
    void run_list();
    void copy_depth();
    void apply_effects(Camera& camera, Surface end, bool in_place);

    bool busy_ = false;
    bool published_ = false;
    DrawContext context_;
    Surface surface_;  // where the picture is
    CommandList list_;
    std::vector<Ref<Renderer>> visible_;
    std::vector<SeenPart> items_;
    PropertyBlock picture_;
};

}  // namespace engine
