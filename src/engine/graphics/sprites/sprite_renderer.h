// `SpriteRenderer`: shows a `Sprite` as one quad in its object's x-y plane, facing backward.
//
// Its material gets the sprite's texture as "_MainTex", and the colour with the vertices. A sprite
// is read when it is set: one that changes later has to be set again.
#pragma once

#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/sprites/sprite.h"

namespace engine {

class SpriteRenderer : public Renderer {
public:
    Sprite* sprite() const { return sprite_.get(); }
    void set_sprite(Sprite* sprite);

    Color color() const { return color_; }
    void set_color(Color color);

    Mesh* mesh() const override { return quad_.get(); }

    void awake() override { rebuild(); }
    void end() override;

    static void describe(Describe<SpriteRenderer>& c);

private:
    void rebuild();

    Ref<Sprite> sprite_;
    Color color_{1, 1, 1, 1};
    Ref<Mesh> quad_;
};

}  // namespace engine
