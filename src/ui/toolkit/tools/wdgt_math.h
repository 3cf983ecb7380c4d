// `WDGTMath`: the toolkit's arithmetic. Any number may be passed: what isn't finite, or is too
// large for a whole number, gives some harmless result.
#pragma once

#include <string>

#include "ui/toolkit/ui_widget.h"

namespace client {

class WDGTMath {
public:
    static constexpr int kLargestSize = 100000;

    // To the nearest whole number, halves to even. Within +-2^29, so that sums don't overflow; 0
    // for what is no number.
    static int RoundToInt(float value);
    static int RoundHalfUp(float value);  // floor(value + 0.5), likewise

    static float Lerp(float from, float to, float factor) {  // doesn't clamp
        return from * (1 - factor) + to * factor;
    }
    static int ClampIndex(int value, int max);
    static int RepeatIndex(int value, int max);
    static float WrapAngle(float degrees);  // into -180 to 180
    static float Wrap01(float value);
    static float RotateTowards(float from, float to, float maxAngle);

    static int HexToDecimal(char digit);  // 15 for what is none
    static char DecimalToHexChar(int number);
    static std::string DecimalToHex8(int number);
    static std::string DecimalToHex24(int number);
    static std::string DecimalToHex32(int number);
    static std::string IntToBinary(int value, int bits);
    static int ColorToInt(Color color);  // red in the highest byte, alpha in the lowest
    static Color IntToColor(int value);
    static Color HexToColor(std::uint32_t value);

    // Pixels count from the top left, texture coordinates from the bottom left. `needWepbScale`:
    // the size is that of a texture which was decoded at `ResCommon::UIWebpScale`.
    static Rect ConvertToTexCoords(Rect rect, int width, int height, bool needWepbScale = false);
    static Rect ConvertToPixels(Rect rect, int width, int height, bool round);
    static int UndoWebpScale(int size);  // one side of such a texture, as it was
    static Rect MakePixelPerfect(Rect rect);
    static Rect MakePixelPerfect(Rect rect, int width, int height);

    // Of the picture that the texture was decoded from, at whatever scale; and a place on that.
    static Vector2 full_size(const Texture& texture);
    static Rect ConvertToTexCoords(Rect rect, const Texture& texture);

    // What moves the rectangle into the area; or, when it is the larger, over all of the area.
    static Vector2 ConstrainRect(Vector2 minRect, Vector2 maxRect, Vector2 minArea,
                                 Vector2 maxArea);

    // Around the enabled widgets at and below a transform. The relative ones count a clipping panel
    // below it in place of its content.
    static Bounds CalculateAbsoluteWidgetBounds(Transform* transform);
    static Bounds CalculateRelativeWidgetBounds(Transform* transform,
                                                bool considerInactive = false);
    static Bounds CalculateRelativeWidgetBounds(Transform* relativeTo, Transform* content,
                                                bool considerInactive = false,
                                                bool considerChildren = true);

    // How much of its way a spring of that strength covers in that time, from 0 to 1.
    static float SpringLerp(float strength, float deltaTime);
    static float SpringLerp(float from, float to, float strength, float deltaTime);
    static Vector2 SpringLerp(Vector2 from, Vector2 to, float strength, float deltaTime);
    static Vector3 SpringLerp(Vector3 from, Vector3 to, float strength, float deltaTime);
    static Quaternion SpringLerp(Quaternion from, Quaternion to, float strength, float deltaTime);
    // Slows the velocity down, and gives the way covered meanwhile.
    static Vector2 SpringDampen(Vector2& velocity, float strength, float deltaTime);
    static Vector3 SpringDampen(Vector3& velocity, float strength, float deltaTime);

    static float DistancePointToLineSegment(Vector2 point, Vector2 a, Vector2 b);
    // 0 inside.
    static float DistanceToRectangle(const std::array<Vector2, 4>& screenPoints, Vector2 point);
    static float DistanceToRectangle(const Corners& worldPoints, Vector2 point, Camera* camera);

    // (0, 0) is the bottom left, (1, 1) the top right.
    static Vector2 GetPivotOffset(UIWidget::Pivot pivot);
    static UIWidget::Pivot GetPivot(Vector2 offset);

    // By whole pixels; anchors move along.
    static void MoveRect(UIRect* rect, float x, float y);
    static void MoveWidget(UIRect* rect, float x, float y) { MoveRect(rect, x, y); }
    // Moves each edge by so much, while the others stay.
    static void AdjustWidget(UIWidget* widget, float left, float bottom, float right, float top,
                             int minWidth = 2, int minHeight = 2, int maxWidth = kLargestSize,
                             int maxHeight = kLargestSize);
    // Drags the corner or side that the pivot names; `Center` drags all four apart.
    static void ResizeWidget(UIWidget* widget, UIWidget::Pivot pivot, float x, float y,
                             int minWidth = 2, int minHeight = 2, int maxWidth = kLargestSize,
                             int maxHeight = kLargestSize);

    static int AdjustByDPI(float height);

    // Through the camera that draws the transform's layer; without one, a log line and zero.
    static Vector2 ScreenToPixels(Vector2 position, Transform* relativeTo);
    static Vector2 ScreenToParentPixels(Vector2 position, Transform* relativeTo);
    // Where a point of the world shows in the UI, in the space of the transform's parent.
    static Vector3 WorldToLocalPoint(Vector3 worldPosition, Camera* worldCamera, Camera* uiCamera,
                                     Transform* relativeTo);
    static void OverlayPosition(Transform* transform, Vector3 worldPosition, Camera* worldCamera,
                                Camera* uiCamera = nullptr);
    static void OverlayPosition(Transform* transform, Transform* target);

    static void describe(engine::Describe<WDGTMath>& c);
};

}  // namespace client
