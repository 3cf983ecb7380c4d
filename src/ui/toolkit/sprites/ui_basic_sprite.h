// `UIBasicSprite`: the base of the widgets that draw one part of a texture: `UISprite`, `UITexture`
// and `UI2DSprite`. It says how that part is laid over the widget (`sprite_fill.h`); a subclass
// says which part it is, and calls `Fill` from its `OnFill`.
//
//     bar->set_type(UIBasicSprite::Type::Filled);
//     bar->set_fillDirection(UIBasicSprite::FillDirection::Horizontal);
//     bar->set_fillAmount(health);
#pragma once

#include <optional>

#include "ui/toolkit/sprites/sprite_fill.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

class UIBasicSprite : public UIWidget {
public:
    using Type = SpriteStyle::Type;
    using FillDirection = SpriteStyle::FillDirection;
    using AdvancedType = SpriteStyle::AdvancedType;
    using Flip = SpriteStyle::Flip;

    WidgetType widgetType() const override { return WidgetType::Sprite; }

    virtual Type type() const { return mType; }
    virtual void set_type(Type type) { change(mType, type); }
    Flip flip() const { return mFlip; }
    void set_flip(Flip flip) { change(mFlip, flip); }

    // Of a filled sprite.
    FillDirection fillDirection() const { return mFillDirection; }
    void set_fillDirection(FillDirection direction) { change(mFillDirection, direction); }
    float fillAmount() const { return mFillAmount; }
    void set_fillAmount(float amount);  // 0 to 1
    bool invert() const { return mInvert; }
    void set_invert(bool invert) { change(mInvert, invert); }

    // Of an advanced one; an invisible centre counts for a sliced one too.
    AdvancedType centerType() const { return mCenterType; }
    AdvancedType leftType() const { return mLeftType; }
    AdvancedType rightType() const { return mRightType; }
    AdvancedType bottomType() const { return mBottomType; }
    AdvancedType topType() const { return mTopType; }
    void set_centerType(AdvancedType type) { change(mCenterType, type); }
    void set_leftType(AdvancedType type) { change(mLeftType, type); }
    void set_rightType(AdvancedType type) { change(mRightType, type); }
    void set_bottomType(AdvancedType type) { change(mBottomType, type); }
    void set_topType(AdvancedType type) { change(mTopType, type); }

    // Sliced and advanced sprites don't get smaller than their borders.
    int minWidth() override { return smallest(0, 0); }
    int minHeight() override { return smallest(1, 0); }
    bool hasBorder() { return border() != Vector4(0); }

    virtual float pixelSize() { return 1; }  // how many widget units a pixel of the picture is

    Vector4 drawingUVs() const { return flipped_uvs(mOuterUV, mFlip); }  // as last filled
    Color32 drawingColor();

    static void describe(engine::Describe<UIBasicSprite>& c);

protected:
    // What is shown, with the clear room around it: left, bottom, right, top.
    struct Picture {
        Vector2 size;  // padding included
        Vector4 padding{0};
    };

    UIBasicSprite() = default;
    void dismantle() override;

    template <typename T>
    void change(T& field, const T& value) {
        if (field == value) return;
        field = value;
        MarkAsChanged();
    }

    // Appends the quads for that part of the main texture, given with and without its border.
    void Fill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols, Rect outer,
              Rect inner);
    // The same for a part given in pixels from the lower left of a texture of that size, with the
    // widget's `border`.
    void fill_pixels(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols,
                     Rect part, Vector2 texture_size);

    // The widget's rectangle without the picture's padding, cut down to the draw region, of which
    // the border is spared. A picture of odd size gets one more pixel of padding, if that leaves
    // any of it.
    Vector4 drawn_area(const std::optional<Picture>& picture, Vector4 spared_border) const;
    // Sets the draw region so that a picture of that size keeps its shape.
    void keep_aspect(Vector2 size);
    // Takes that size, made even, unless the picture is tiled or stretched between borders.
    void take_size(Vector2 size);
    int smallest(int axis, int padding);

    // Brings a widget from a pool to the parent's origin, above all that is there.
    void settle_under(SceneObject* parent);
    static void report_to_window(int groupIndex);

    Rect mOuterUV;

private:
    Type mType = Type::Simple;
    FillDirection mFillDirection = FillDirection::Radial360;
    float mFillAmount = 1;
    bool mInvert = false;
    Flip mFlip = Flip::Nothing;
    AdvancedType mCenterType = AdvancedType::Sliced;
    AdvancedType mLeftType = AdvancedType::Sliced, mRightType = AdvancedType::Sliced;
    AdvancedType mBottomType = AdvancedType::Sliced, mTopType = AdvancedType::Sliced;
};

}  // namespace client
