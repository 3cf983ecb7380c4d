/*
 * Turns one part of a texture into coloured quads for a widget, and works out how small the widget
 * may be and which area it draws in. A part given in pixels enters at `fill_pixels`, becomes
 * texture coordinates there and goes on to `Fill`, which has `fill_sprite` lay it out in the
 * sprite's style and appends the result to the caller's three lists. Border sizes stay in picture
 * pixels until `pixelSize` turns them into widget units, in `Fill` and in `smallest`. The rest
 * shapes the widget itself: its draw region, its size and its place under a parent.
 */
#include "ui/toolkit/sprites/ui_basic_sprite.h"

#include "engine/color.h"
#include "engine/graphics/textures/texture.h"
#include "engine/object/describe.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

// Odd sizes go up by one, even ones stay: 11 gives 12, and 12 gives 12.
int made_even(int size) { return size + (size & 1); }

}  // namespace

// Clamped before `change` compares, so setting 1.5 on a full sprite counts as no change and
// doesn't mark the widget.
void UIBasicSprite::set_fillAmount(float amount) { change(mFillAmount, engine::clamp01(amount)); }

// Axis 0 adds the left and right borders, axis 1 the bottom and top ones. With borders of 5 and 6,
// a pixel size of 1 and padding 3, the candidates are 12 and 14, so 14 wins unless the widget's
// own minimum is larger. Negative padding can't bring the result below the borders.
int UIBasicSprite::smallest(int axis, int padding) {
    // The base is named explicitly because this class's `minWidth` and `minHeight` call
    // `smallest`; a plain call would never end.
    const int least = axis == 0 ? UIWidget::minWidth() : UIWidget::minHeight();
    if (type() != Type::Sliced && type() != Type::Advanced) return least;
    const Vector4 sides = border() * pixelSize();
    const int borders = WDGTMath::RoundToInt(sides[axis] + sides[axis + 2]);
    return std::max({least, made_even(borders), made_even(borders + padding)});
}

// The alpha is `finalAlpha`, not the one in `mColor`. `ApplyPMA` works on the float colour, before
// it is rounded to bytes.
Color32 UIBasicSprite::drawingColor() {
    const Color color{mColor.r, mColor.g, mColor.b, finalAlpha};
    return engine::to_color32(premultipliedAlpha() ? WDGTTools::ApplyPMA(color) : color);
}

// Without a texture nothing is appended, and `drawingUVs` goes on answering with the part from the
// fill before.
void UIBasicSprite::Fill(BetterListVector3& verts, BetterListVector2& uvs, BetterListColor32& cols,
                         Rect outer, Rect inner) {
    const Texture* const texture = mainTexture();
    if (!texture) return;
    mOuterUV = outer;
    const float scale = pixelSize();
    // The size of one tile in widget units: an inner part 0.25 wide, of a texture 256 wide, at a
    // pixel size of 0.5 gives 32.
    const Vector2 tile = Vector2(inner.width, inner.height) * WDGTMath::full_size(*texture) * scale;
    const SpriteLayout layout{drawingDimensions(), border() * scale, outer, inner, tile};
    const Color32 color = drawingColor();

    // Counted first: the lists grow in small steps, and pool every length that they have had.
    static std::vector<SpriteQuad> quads;
    // The buffer is shared by all sprites and keeps its capacity between calls, so what the last
    // fill left must go first. For the same reason two fills must not overlap.
    quads.clear();
    fill_sprite({type(), mFlip, mFillDirection, mFillAmount, mInvert, mCenterType, mLeftType,
                 mRightType, mBottomType, mTopType},
                layout, quads);
    // Four vertices for each quad, so nine quads make 36. All three lists grow by the same count,
    // which keeps a vertex's position, coordinate and colour at the same index.
    const int count = 4 * static_cast<int>(quads.size());
    Vector3* position = verts.Append(count);
    Vector2* uv = uvs.Append(count);
    std::fill_n(cols.Append(count), count, color);
    for (const SpriteQuad& quad : quads) {
        for (const Vector2 corner : quad.positions) *position++ = {corner, 0};
        uv = std::ranges::copy(quad.uvs, uv).out;
    }
}

// `border` is taken off in pixels here, unscaled, because both rectangles are measured on the
// texture. With a part at x 10 and 40 wide, side borders of 4 and 6 and a texture 100 wide, the
// outer rectangle starts at 0.1 and is 0.4 wide, the inner one starts at 0.14 and is 0.3 wide.
// `texture_size` is a divisor and must not be zero.
void UIBasicSprite::fill_pixels(BetterListVector3& verts, BetterListVector2& uvs,
                                BetterListColor32& cols, Rect part, Vector2 texture_size) {
    const auto inset = [&](Vector4 by) {
        const Vector2 low = Vector2(part.x + by.x, part.y + by.y) / texture_size;
        const Vector2 size =
            Vector2(part.width - by.x - by.z, part.height - by.y - by.w) / texture_size;
        return Rect{low.x, low.y, size.x, size.y};
    };
    Fill(verts, uvs, cols, inset(Vector4(0)), inset(border()));
}

// The result is left, bottom, right, top, measured from the pivot: a widget 100 wide with its
// pivot at 0.5 runs from -50 to 50 before anything is cut. `spared_border` must already be in
// widget units, as it isn't scaled here.
Vector4 UIBasicSprite::drawn_area(const std::optional<Picture>& picture,
                                  Vector4 spared_border) const {
    const Vector2 size(mWidth, mHeight), pivot = pivotOffset();
    Vector4 area;
    for (int axis = 0; axis < 2; ++axis) {
        float low = -pivot[axis] * size[axis], high = low + size[axis];
        if (picture && type() != Type::Tiled) {
            float before = picture->padding[axis], after = picture->padding[axis + 2], scale = 1;
            const bool stretched = type() == Type::Simple || type() == Type::Filled;
            // Only these two types scale the padding along with the picture; for the others it
            // counts one to one. The size check also keeps the division below from meeting zero.
            if (stretched && picture->size.x >= 1 && picture->size.y >= 1) {
                const bool odd = WDGTMath::RoundToInt(picture->size[axis]) % 2 != 0;
                // A picture 33 wide with padding 1 on both sides gets 2 after it. In a widget 66
                // wide the scale is 2, so an area from -33 to 33 becomes -31 to 29.
                if (odd && picture->size[axis] - before - after >= 2) after += 1;
                scale = size[axis] / picture->size[axis];
            }
            // Swapped after the extra pixel was added, so that pixel changes sides with the flip.
            if (flips(mFlip, axis)) std::swap(before, after);
            low += before * scale;
            high -= after * scale;
        }
        // The region moves only what the borders leave over. From 0 to 100 with 20 spared, a
        // region of 0.5 to 0.5 gives 40 to 60: the borders still have their room.
        const float spared = spared_border[axis] + spared_border[axis + 2];
        area[axis] = glm::mix(low, high - spared, engine::clamp01(mDrawRegion[axis]));
        area[axis + 2] = glm::mix(low + spared, high, engine::clamp01(mDrawRegion[axis + 2]));
    }
    return area;
}

// A picture twice as wide as high in a square widget gets the region 0, 0.25, 1, 0.75: full width,
// centred in height. If a zero size makes a ratio zero, infinite or not a number, the region stays
// as it was.
void UIBasicSprite::keep_aspect(Vector2 size) {
    const float picture = size.x / size.y, widget = float(mWidth) / float(mHeight);
    if (!(picture > 0 && widget > 0 && std::isfinite(picture * widget))) return;
    const float x = picture < widget ? (1 - picture / widget) * 0.5f : 0;
    const float y = picture < widget ? 0 : (1 - widget / picture) * 0.5f;
    set_drawRegion({x, y, 1 - x, 1 - y});
}

void UIBasicSprite::take_size(Vector2 size) {
    if (type() == Type::Tiled || !mainTexture()) return;
    // Sliced sprites and the other remaining types still take the size when they have no border.
    if (type() != Type::Simple && type() != Type::Filled && hasBorder()) return;
    set_width(made_even(WDGTMath::RoundToInt(size.x)));
    set_height(made_even(WDGTMath::RoundToInt(size.y)));
}

// Position, rotation and scale are local, so they are reset after the new parent is set; otherwise
// values from the earlier use would remain. A null parent leaves the widget without one.
void UIBasicSprite::settle_under(SceneObject* parent) {
    transform().set_parent(parent ? &parent->transform() : nullptr, false);
    transform().set_local_position(Vector3(0));
    transform().set_local_rotation(engine::kNoRotation);
    transform().set_local_scale(Vector3(1));
    set_depth(WDGTTools::CalculateNextDepth(parent));
    ParentHasChanged();
}

// Group 0 is a valid index; a negative one reports nothing.
void UIBasicSprite::report_to_window(int groupIndex) {
    const auto& report = ResCommon::instance().checkWindowOpen;
    if (report && UIHelper::openWindowSyn && groupIndex >= 0) report(groupIndex);
}

// One that never woke has no last step, yet may have fetched its picture for a window that waits.
void UIBasicSprite::dismantle() {
    // The base goes first, and if the flag is set by then, `OnRelease` isn't called here. The
    // exchange sets the flag before the call, so a second pass does nothing more.
    UIWidget::dismantle();
    if (!std::exchange(hasBeenDestroyed, true)) OnRelease();
}

void UIBasicSprite::describe(engine::Describe<UIBasicSprite>& c) {
    // `stored` binds the fields themselves, while the properties with setters go through the
    // accessors and so get the clamp and the change mark. The strings are separate from the member
    // names: `mCenterType` is stored as `centerType`, so renaming a member must leave its string
    // alone.
    c.base<UIWidget>()
        .stored<&UIBasicSprite::mType>("mType")
        .stored<&UIBasicSprite::mFillDirection>("mFillDirection")
        .stored<&UIBasicSprite::mFillAmount>("mFillAmount")
        .stored<&UIBasicSprite::mInvert>("mInvert")
        .stored<&UIBasicSprite::mFlip>("mFlip")
        .stored<&UIBasicSprite::mCenterType>("centerType")
        .stored<&UIBasicSprite::mLeftType>("leftType")
        .stored<&UIBasicSprite::mRightType>("rightType")
        .stored<&UIBasicSprite::mBottomType>("bottomType")
        .stored<&UIBasicSprite::mTopType>("topType")
        .property<&UIBasicSprite::type, &UIBasicSprite::set_type>("type")
        .property<&UIBasicSprite::flip, &UIBasicSprite::set_flip>("flip")
        .property<&UIBasicSprite::fillDirection, &UIBasicSprite::set_fillDirection>("fillDirection")
        .property<&UIBasicSprite::fillAmount, &UIBasicSprite::set_fillAmount>("fillAmount")
        .property<&UIBasicSprite::invert, &UIBasicSprite::set_invert>("invert")
        .property<&UIBasicSprite::centerType, &UIBasicSprite::set_centerType>("centerType")
        .property<&UIBasicSprite::leftType, &UIBasicSprite::set_leftType>("leftType")
        .property<&UIBasicSprite::rightType, &UIBasicSprite::set_rightType>("rightType")
        .property<&UIBasicSprite::bottomType, &UIBasicSprite::set_bottomType>("bottomType")
        .property<&UIBasicSprite::topType, &UIBasicSprite::set_topType>("topType")
        .property<&UIBasicSprite::hasBorder>("hasBorder")
        .property<&UIBasicSprite::premultipliedAlpha>("premultipliedAlpha")
        .property<&UIBasicSprite::pixelSize>("pixelSize")
        .enumeration<Type>("Type", {{"Simple", Type::Simple},
                                    {"Sliced", Type::Sliced},
                                    {"Tiled", Type::Tiled},
                                    {"Filled", Type::Filled},
                                    {"Advanced", Type::Advanced},
                                    {"MirroredSimple", Type::MirroredSimple}})
        .enumeration<FillDirection>("FillDirection", {{"Horizontal", FillDirection::Horizontal},
                                                      {"Vertical", FillDirection::Vertical},
                                                      {"Radial90", FillDirection::Radial90},
                                                      {"Radial180", FillDirection::Radial180},
                                                      {"Radial360", FillDirection::Radial360}})
        .enumeration<AdvancedType>("AdvancedType", {{"Invisible", AdvancedType::Invisible},
                                                    {"Sliced", AdvancedType::Sliced},
                                                    {"Tiled", AdvancedType::Tiled}})
        .enumeration<Flip>("Flip", {{"Nothing", Flip::Nothing},
                                    {"Horizontally", Flip::Horizontally},
                                    {"Vertically", Flip::Vertically},
                                    {"Both", Flip::Both}});
}

}  // namespace client
