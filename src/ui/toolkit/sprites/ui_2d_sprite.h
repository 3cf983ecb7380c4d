// `UI2DSprite`: a widget that draws an `engine::Sprite`, or the texture of its material. Only
// stored layouts use it.
#pragma once

#include "ui/toolkit/sprites/ui_basic_sprite.h"

namespace engine {
class Sprite;
}

namespace client {

class UI2DSprite : public UIBasicSprite {
public:
    engine::Sprite* sprite2D() const;
    void set_sprite2D(engine::Sprite* sprite);
    // It takes that one with the next pass, unless another is set before.
    void set_nextSprite(engine::Sprite* sprite);

    Texture* mainTexture() override;
    Material* material() override;
    void set_material(Material* material) override;
    Shader* shader() override;  // its material's, if it has one
    void set_shader(Shader* shader) override;
    bool premultipliedAlpha() override;

    float pixelSize() override { return mPixelSize; }
    Vector4 border() override { return mBorder; }  // in the sprite's pixels
    void set_border(Vector4 border) override { change(mBorder, border); }
    Vector4 drawingDimensions() override;
    void MakePixelPerfect() override;

    static void describe(engine::Describe<UI2DSprite>& c);

protected:
    void OnUpdate() override;
    void OnFill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols) override;

private:
    std::optional<Picture> picture() const;

    Ref<engine::Sprite> mSprite, nextSprite;
    Ref<Material> mMat;
    Ref<Shader> mShader;
    Vector4 mBorder{0};
    bool mFixedAspect = false;
    float mPixelSize = 1;
    std::optional<bool> mPMA;
};

}  // namespace client
