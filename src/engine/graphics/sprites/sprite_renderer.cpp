/*
 * Turns a sprite into a mesh of four corners and puts its texture into the property block. Both
 * setters and `awake` go through `rebuild`, which works everything out again.
 */
#include "engine/graphics/sprites/sprite_renderer.h"

#include "engine/color.h"
#include "engine/object/describe.h"

namespace engine {

void SpriteRenderer::set_sprite(Sprite* sprite) {
    sprite_ = sprite;
    rebuild();
}

void SpriteRenderer::set_color(Color color) {
    color_ = color;
    rebuild();
}

void SpriteRenderer::end() { destroy_now(quad_.get()); }

void SpriteRenderer::rebuild() {
    Texture* const texture = sprite_ ? sprite_->texture.get() : nullptr;
    if (!texture) return destroy_now(quad_.get());
    if (!quad_) quad_ = make<Mesh>();

    const Rect packed = sprite_->packed_rect();
    const Vector2 size{packed.width, packed.height};
    // The lower left corner in pixels, measured from the pivot. A 64 by 64 `rect` with its pivot
    // at 0.5 and an offset of (8, 4) gives (-24, -28), which is (-0.24, -0.28) at 100 pixels per
    // unit.
    const Vector2 low =
        sprite_->offset - sprite_->pivot * Vector2(sprite_->rect.width, sprite_->rect.height);
    std::vector<Vector3> positions;
    std::vector<Vector2> coordinates;
    // From the lower left by way of the upper left; `kTriangles` counts on this order.
    for (const Vector2 corner : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)}) {
        positions.emplace_back((low + corner * size) / sprite_->pixels_per_unit, 0);
        coordinates.push_back((Vector2(packed.x, packed.y) + corner * size) /
                              Vector2(texture->width(), texture->height()));
    }
    constexpr std::uint16_t kTriangles[]{0, 1, 2, 2, 3, 0};
    quad_->set_positions(positions);
    quad_->set_coordinates(0, std::span<const Vector2>(coordinates));
    quad_->set_colors(std::vector(4, to_color32(color_)));
    quad_->set_triangles(0, kTriangles);
    quad_->recalculate_bounds();

    // Starts from the block already there, so that its other properties last.
    PropertyBlock block = property_block() ? *property_block() : PropertyBlock();
    block.put(property::kMainTex, texture);
    set_property_block(&block);
}

void SpriteRenderer::describe(Describe<SpriteRenderer>& c) {
    c.base<Renderer>()
        .stored<&SpriteRenderer::sprite_>("sprite")
        .stored<&SpriteRenderer::color_>("color")
        .property<&SpriteRenderer::sprite, &SpriteRenderer::set_sprite>("sprite")
        .property<&SpriteRenderer::color, &SpriteRenderer::set_color>("color");
}

}  // namespace engine
