/*
 * Draws a sprite, or without one the main texture that `UIBasicSprite` finds. Setters compare
 * first and then ask for as little as will do: new vertices, or a new binding at the panel when
 * texture, material or shader changes. A sprite set as the next one waits for `OnUpdate`, which
 * takes it before it looks at the aspect. `picture` supplies the size and padding that both the
 * aspect and the drawn area rest on.
 */
#include "ui/toolkit/sprites/ui_2d_sprite.h"

#include "engine/graphics/shading/material.h"
#include "engine/graphics/sprites/sprite.h"
#include "engine/object/describe.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/sprites/image_shaders.h"

namespace client {

engine::Sprite* UI2DSprite::sprite2D() const { return mSprite.get(); }

void UI2DSprite::set_sprite2D(engine::Sprite* sprite) {
    if (sprite == mSprite.get()) return;
    // Taken before the change, so that a sprite on the same texture costs no rebinding.
    const Texture* const before = mainTexture();
    mSprite = sprite;
    // A sprite set directly overrules one that was still waiting.
    nextSprite = nullptr;
    MarkAsChanged();
    if (mainTexture() != before) RebindPanel();
}

void UI2DSprite::set_nextSprite(engine::Sprite* sprite) {
    nextSprite = sprite;
    request_update();
}

Texture* UI2DSprite::mainTexture() {
    return mSprite ? mSprite->texture.get() : UIBasicSprite::mainTexture();
}

Material* UI2DSprite::material() { return mMat.get(); }

void UI2DSprite::set_material(Material* material) {
    if (material == mMat.get()) return;
    mMat = material;
    // The cached answer came from the old material's shader.
    mPMA.reset();
    RebindPanel();
}

Shader* UI2DSprite::shader() {
    if (mMat) return mMat->shader();
    if (!mShader) mShader = ResCommon::FindShader(kImageShader);
    return mShader.get();
}

void UI2DSprite::set_shader(Shader* shader) {
    if (shader == mShader.get()) return;
    mShader = shader;
    // The material's shader wins in `shader()`, so the new one changes nothing on screen or in
    // `mPMA` for now.
    if (mMat) return;
    mPMA.reset();
    RebindPanel();
}

bool UI2DSprite::premultipliedAlpha() {
    if (!mPMA) mPMA = is_premultiplied(shader());
    return *mPMA;
}

std::optional<UIBasicSprite::Picture> UI2DSprite::picture() const {
    if (!mSprite) return std::nullopt;
    const auto whole = [](Vector2 v) { return Vector2(std::nearbyint(v.x), std::nearbyint(v.y)); };
    const Rect packed = mSprite->packed_rect();
    const Vector2 size(mSprite->rect.width, mSprite->rect.height);
    // What is left at the right and top: a width of 64 with 50 packed at offset 4 leaves 10.
    const Vector2 after = size - Vector2(packed.width, packed.height) - mSprite->offset;
    return Picture{whole(size), Vector4(whole(mSprite->offset), whole(after))};
}

void UI2DSprite::OnUpdate() {
    // The exchange empties the field even when the same sprite is already shown, where
    // `set_sprite2D` returns early.
    if (nextSprite) set_sprite2D(std::exchange(nextSprite, nullptr).get());
    if (!mFixedAspect || !mSprite || !mainTexture()) return;
    // `picture` has a value here, since `mSprite` was just checked.
    const auto [size, padding] = *picture();
    keep_aspect(size + Vector2(padding.x + padding.z, padding.y + padding.w));
}

Vector4 UI2DSprite::drawingDimensions() {
    // With a fixed aspect the border is left out of the drawn area's reckoning.
    return drawn_area(picture(), mFixedAspect ? Vector4(0) : mBorder * mPixelSize);
}

void UI2DSprite::MakePixelPerfect() {
    UIBasicSprite::MakePixelPerfect();
    // The sprite's full size counts here, not the packed one.
    if (mSprite) take_size(Vector2(mSprite->rect.width, mSprite->rect.height) * mPixelSize);
}

void UI2DSprite::OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) {
    const Texture* const texture = mainTexture();
    if (!texture) return;
    const Vector2 size(texture->width(), texture->height());
    // Without a sprite the whole texture is laid out.
    fill_pixels(verts, uvs, cols, mSprite ? mSprite->packed_rect() : Rect{0, 0, size.x, size.y},
                size);
}

void UI2DSprite::describe(engine::Describe<UI2DSprite>& c) {
    c.base<UIBasicSprite>()
        .stored<&UI2DSprite::mSprite>("mSprite")
        .stored<&UI2DSprite::mMat>("mMat")
        .stored<&UI2DSprite::mShader>("mShader")
        .stored<&UI2DSprite::mBorder>("mBorder")
        .stored<&UI2DSprite::mFixedAspect>("mFixedAspect")
        .stored<&UI2DSprite::mPixelSize>("mPixelSize")
        .stored<&UI2DSprite::nextSprite>("nextSprite");
}

}  // namespace client
