/*
 * Does the arithmetic behind widgets: rounding, colour and hex packing, texture rectangles, spring
 * motion, bounds, resizing, and the passage between screen, world and local space. Float to int
 * conversions mostly go through one helper that bounds its input, so that even NaN gives a defined
 * number. Springs turn frame time into whole milliseconds and solve those steps in closed form.
 * Relative bounds map corners straight into the asked space and gather them in one box. Resizing
 * turns a drag into four edge moves and applies the limits before it touches position, anchors and
 * size. No state is kept here between calls; a spring's velocity lives with the caller.
 */
#include "ui/toolkit/tools/wdgt_math.h"

#include <cmath>

#include "core/log/vlog.h"
#include "engine/application/device.h"
#include "engine/color.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/textures/texture_2d.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

int whole(float value) {
    // Casting NaN or a float beyond the range of int is undefined. This limit is a power of two,
    // so a float holds it exactly, and it leaves room for small sums such as the one that makes a
    // size even.
    constexpr float kLargest = 1 << 29;
    return std::isnan(value) ? 0 : int(std::clamp(value, -kLargest, kLargest));
}

// Writes the highest digit first and drops what does not fit: 255 in two digits is FF, 256 is 00.
std::string hex(int number, int digits) {
    std::string text;
    while (digits-- > 0) text += WDGTMath::DecimalToHexChar(number >> 4 * digits & 15);
    return text;
}

Rect between(float xMin, float yMin, float xMax, float yMax) {
    return {xMin, yMin, xMax - xMin, yMax - yMin};
}

// Springs move in steps of a millisecond, and a thousand at most.
int milliseconds(float deltaTime) {
    // A frame under half a millisecond rounds to no steps at all, and NaN also ends as zero.
    return std::max(0, WDGTMath::RoundToInt(std::min(deltaTime, 1.0f) * 1000));
}

// Slows the velocity and returns the distance covered meanwhile. The distance is the integral of
// the decay over the steps, (left - 1) / ln(kept). At strength 9 and 16 ms, kept is 0.991, left
// about 0.865 and way about 14.9, so the move is about 0.89 of the old velocity.
template <typename Vector>
Vector dampen(Vector& velocity, float strength, float deltaTime) {
    const double kept = std::max(0.0, 1 - double(strength) * 0.001);  // in each step
    const int steps = milliseconds(deltaTime);
    const double left = std::pow(kept, steps);
    // With no decay the logarithm is zero and the formula would divide by it; the distance is then
    // just the number of steps.
    const double way = kept == 1 ? steps : kept == 0 ? 0 : (left - 1) / std::log(kept);
    // The exchange hands back the velocity from before the slowing, which is what the distance
    // must be scaled by.
    return std::exchange(velocity, velocity * float(left)) * float(way * 0.06);
}

// Walks down from the content and adds the corners of enabled widgets, mapped into the given
// space. The inactive flag lets in objects that are not active, but disabled widgets and panels
// stay out. Without children, only the content itself is measured.
void enclose_widgets(Enclosure& box, Transform& content, Transform* space, bool is_start,
                     bool inactive, bool children) {
    SceneObject& object = content.object();
    if (!inactive && !object.active()) return;
    const auto add = [&](UIRect& rect) {
        const Corners corners = rect.localCorners();
        box.add(transformed(space_between(&content, space), corners));
    };
    // The start's own panel is passed over, so its clipping doesn't hide what is being measured.
    // Further down, a disabled panel drops its whole branch, and a clipping one stands in for its
    // branch with its own rectangle.
    if (UIPanel* const panel = is_start ? nullptr : object.component<UIPanel>()) {
        if (!panel->enabled()) return;
        if (panel->clipping() != UIPanel::Clipping::None) return add(*panel);
    }
    if (UIWidget* const widget = object.component<UIWidget>(); widget && widget->enabled()) {
        add(*widget);
    }
    // By index: measuring a label may run callbacks.
    for (std::size_t i = 0; children && i < content.children().size(); ++i) {
        enclose_widgets(box, *content.children()[i], space, false, inactive, true);
    }
}

// The layer of one transform picks the camera, while the result may be in another's space; a null
// space means the world.
Vector2 screen_to_space(Vector2 position, Transform* on_layer, Transform* space) {
    const int layer = on_layer->object().layer();
    const Camera* const camera = WDGTTools::FindCameraForLayer(layer);
    if (!camera) {
        VLog::Log("No camera found for layer {0}", layer);
        return Vector2(0);
    }
    const Vector3 world = camera->screen_to_world({position, 0});
    return space ? space->point_to_local(world) : world;
}

}  // namespace

// In the default rounding mode halves go to the even neighbour, so 2.5 gives 2 and 3.5 gives 4.
// RoundHalfUp gives 3 and 4, and turns -2.5 into -2.
int WDGTMath::RoundToInt(float value) { return whole(std::nearbyint(value)); }
int WDGTMath::RoundHalfUp(float value) { return whole(std::floor(value + 0.5f)); }

int WDGTMath::ClampIndex(int value, int max) {
    // The inner max keeps the subtraction from overflowing at the lowest int.
    return value < 0 ? 0 : value < max ? value : std::max(max, INT32_MIN + 1) - 1;
}

int WDGTMath::RepeatIndex(int value, int max) {
    if (max < 1) return 0;
    // The remainder takes the sign of the value, so -1 in a range of 5 leaves -1 and must be
    // lifted to 4.
    const int rest = value % max;
    return rest < 0 ? rest + max : rest;
}

// The result lies from -180 to 180 with both ends possible: 270 becomes -90, while 180 and -180
// stay as they are.
float WDGTMath::WrapAngle(float degrees) {
    const float rest = std::fmod(degrees, 360.0f);
    return rest > 180 ? rest - 360 : rest < -180 ? rest + 360 : rest;
}

float WDGTMath::Wrap01(float value) { return value - std::floor(value); }

// Turns the short way round and does not wrap the result: from 350 towards 10 with a limit of 5
// gives 355, with a limit of 30 it gives 370.
float WDGTMath::RotateTowards(float from, float to, float maxAngle) {
    const float way = WrapAngle(to - from);
    return from + (std::abs(way) > maxAngle ? maxAngle * (way < 0 ? -1 : 1) : way);
}

// A character that is no hex digit counts as 15.
int WDGTMath::HexToDecimal(char digit) {
    if (digit >= '0' && digit <= '9') return digit - '0';
    if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
    return digit >= 'A' && digit <= 'F' ? digit - 'A' + 10 : 15;
}

char WDGTMath::DecimalToHexChar(int number) {
    return "0123456789ABCDEF"[std::clamp(number, 0, 15)];
}
std::string WDGTMath::DecimalToHex8(int number) { return hex(number, 2); }
std::string WDGTMath::DecimalToHex24(int number) { return hex(number, 6); }
std::string WDGTMath::DecimalToHex32(int number) { return hex(number, 8); }

std::string WDGTMath::IntToBinary(int value, int bits) {
    std::string text;
    for (int bit = std::clamp(bits, 0, 32); bit-- > 0;) {
        // Groups of eight are counted from the lowest bit, so 5 in 12 bits reads 0000 00000101.
        if (bit == 23 || bit == 15 || bit == 7) text += ' ';
        text += value >> bit & 1 ? '1' : '0';
    }
    return text;
}

// Red sits in the top byte and alpha in the lowest. A red of 128 or more sets the sign bit, so the
// int may be negative; IntToColor goes through an unsigned value to read it back.
int WDGTMath::ColorToInt(Color color) {
    const Color32 c = engine::to_color32(color);
    return c.r << 24 | c.g << 16 | c.b << 8 | c.a;
}

Color WDGTMath::IntToColor(int value) { return HexToColor(std::uint32_t(value)); }

Color WDGTMath::HexToColor(std::uint32_t value) {
    const auto part = [value](int shift) { return float(value >> shift & 255) / 255; };
    return {part(24), part(16), part(8), part(0)};
}

int WDGTMath::UndoWebpScale(int size) {
    const float scale = ResCommon::instance().UIWebpScale;
    // Put as a negation so that a NaN scale also leaves the size alone.
    if (!(scale > 0 && scale < 1)) return size;
    const int full = whole(float(size) / scale);
    // An odd size goes up to the next even one: at a scale of 0.75, 76 gives 101 and then 102.
    return full + (full & 1);
}

Vector2 WDGTMath::full_size(const Texture& texture) {
    if (!texture.is(engine::class_of<engine::Texture2D>())) {
        return {texture.width(), texture.height()};
    }
    const auto [width, height] = static_cast<const engine::Texture2D&>(texture).full_size();
    return {width, height};
}

Rect WDGTMath::ConvertToTexCoords(Rect rect, const Texture& texture) {
    const Vector2 size = full_size(texture);
    return ConvertToTexCoords(rect, int(size.x), int(size.y));
}

// Pixels count down from the top and texture coordinates up from the bottom, so the lower pixel
// edge becomes the new y. Without scaling, x 10, y 20, width 30, height 40 in a 100 by 100 texture
// gives 0.1, 0.4, 0.3, 0.4. A zero size would divide by zero, so the rectangle comes back
// unchanged.
Rect WDGTMath::ConvertToTexCoords(Rect rect, int width, int height, bool needWepbScale) {
    if (width == 0 || height == 0) return rect;
    const auto w = float(needWepbScale ? UndoWebpScale(width) : width);
    const auto h = float(needWepbScale ? UndoWebpScale(height) : height);
    return between(rect.x / w, 1 - (rect.y + rect.height) / h, (rect.x + rect.width) / w,
                   1 - rect.y / h);
}

Rect WDGTMath::ConvertToPixels(Rect rect, int width, int height, bool round) {
    const auto w = float(width), h = float(height);
    const Rect pixels = between(rect.x * w, (1 - (rect.y + rect.height)) * h,
                                (rect.x + rect.width) * w, (1 - rect.y) * h);
    return round ? MakePixelPerfect(pixels) : pixels;
}

// Rounds the edges and not the size, so rectangles that share an edge still meet. From x 0.4 with
// width 1.2, the edges land on 0 and 2.
Rect WDGTMath::MakePixelPerfect(Rect rect) {
    return between(std::nearbyint(rect.x), std::nearbyint(rect.y),
                   std::nearbyint(rect.x + rect.width), std::nearbyint(rect.y + rect.height));
}

Rect WDGTMath::MakePixelPerfect(Rect rect, int width, int height) {
    return ConvertToTexCoords(ConvertToPixels(rect, width, height, true), width, height, true);
}

Vector2 WDGTMath::ConstrainRect(Vector2 minRect, Vector2 maxRect, Vector2 minArea,
                                Vector2 maxArea) {
    // A rectangle larger than the area gets the area widened by the excess on both sides, so it
    // may slide as long as it still covers the area. For 5 to 35 in an area of 0 to 20 the excess
    // is 10, the range is -10 to 30, and the shift returned is -5.
    const Vector2 none(0), excess = glm::max((maxRect - minRect) - (maxArea - minArea), none);
    return glm::max(minArea - excess - minRect, none) -
           glm::max(maxRect - (maxArea + excess), none);
}

Bounds WDGTMath::CalculateAbsoluteWidgetBounds(Transform* transform) {
    if (!transform) return {};
    Enclosure box;
    for (UIWidget* widget : transform->object().components_in_children<UIWidget>()) {
        if (widget->enabled()) box.add(widget->worldCorners());
    }
    // With no enabled widget the box shrinks to the transform's own position, unlike the relative
    // bounds, which fall back to the origin.
    return box.empty() ? Bounds{transform->position()} : box.bounds();
}

Bounds WDGTMath::CalculateRelativeWidgetBounds(Transform* transform, bool considerInactive) {
    return CalculateRelativeWidgetBounds(transform, transform, considerInactive);
}

Bounds WDGTMath::CalculateRelativeWidgetBounds(Transform* relativeTo, Transform* content,
                                               bool considerInactive, bool considerChildren) {
    Enclosure box;
    if (content && relativeTo) {
        enclose_widgets(box, *content, relativeTo, true, considerInactive, considerChildren);
    }
    return box.bounds();
}

// Gives the share of the way covered when each millisecond closes the same fraction of what is
// left. Strength 10 over 16 ms gives 1 - 0.99^16, about 0.149. Two frames of 8 ms therefore cover
// as much as one of 16.
float WDGTMath::SpringLerp(float strength, float deltaTime) {
    const double step = strength > 0 ? std::min(double(strength) * 0.001, 1.0) : 0;
    return float(1 - std::pow(1 - step, milliseconds(deltaTime)));
}

float WDGTMath::SpringLerp(float from, float to, float strength, float deltaTime) {
    return std::lerp(from, to, SpringLerp(strength, deltaTime));
}

Vector2 WDGTMath::SpringLerp(Vector2 from, Vector2 to, float strength, float deltaTime) {
    return SpringLerp(Vector3(from, 0), Vector3(to, 0), strength, deltaTime);
}

Vector3 WDGTMath::SpringLerp(Vector3 from, Vector3 to, float strength, float deltaTime) {
    const float share = SpringLerp(strength, deltaTime);
    // Adding the difference back can miss the target by a rounding error, so a finished spring
    // returns the target itself.
    return share == 1 ? to : from + (to - from) * share;
}

Quaternion WDGTMath::SpringLerp(Quaternion from, Quaternion to, float strength, float deltaTime) {
    return glm::slerp(from, to, SpringLerp(strength, deltaTime));
}

Vector2 WDGTMath::SpringDampen(Vector2& velocity, float strength, float deltaTime) {
    return dampen(velocity, strength, deltaTime);
}

Vector3 WDGTMath::SpringDampen(Vector3& velocity, float strength, float deltaTime) {
    return dampen(velocity, strength, deltaTime);
}

float WDGTMath::DistancePointToLineSegment(Vector2 point, Vector2 a, Vector2 b) {
    const float square = glm::dot(b - a, b - a);
    // Clamping keeps the nearest point between the ends; a segment of no length is measured from
    // its first point.
    const float along = square > 0 ? engine::clamp01(glm::dot(point - a, b - a) / square) : 0;
    return glm::distance(point, a + (b - a) * along);
}

float WDGTMath::DistanceToRectangle(const std::array<Vector2, 4>& screenPoints, Vector2 point) {
    bool inside = false;
    float nearest = INFINITY;
    for (std::size_t i = 0; i < 4; ++i) {
        const Vector2 a = screenPoints[i], b = screenPoints[(i + 1) % 4];
        // Each edge crossed to the right of the point flips the answer, so an odd count means
        // inside. The test on heights comes first: it rules out level edges, which would divide by
        // zero, and counts a shared corner consistently.
        inside ^= (a.y > point.y) != (b.y > point.y) &&
                  point.x < a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y);
        nearest = std::min(nearest, DistancePointToLineSegment(point, a, b));
    }
    return inside ? 0 : nearest;
}

float WDGTMath::DistanceToRectangle(const Corners& worldPoints, Vector2 point, Camera* camera) {
    if (!camera) return 0;
    std::array<Vector2, 4> seen;
    for (std::size_t i = 0; i < 4; ++i) seen[i] = camera->world_to_screen(worldPoints[i]);
    return DistanceToRectangle(seen, point);
}

Vector2 WDGTMath::GetPivotOffset(UIWidget::Pivot pivot) {
    // Pivots run in rows of three from the top left: 0 gives (0, 1), 4 gives (0.5, 0.5) and 8
    // gives (1, 0). The unsigned cast sends negative values past 9 too, to end at zero.
    const auto place = static_cast<unsigned>(pivot);
    return place < 9 ? Vector2(place % 3, 2 - place / 3) / 2.0f : Vector2(0);
}

UIWidget::Pivot WDGTMath::GetPivot(Vector2 offset) {
    // Only an exact 0 or 1 counts as an edge; everything else is the middle.
    const auto third = [](float value) { return value == 0 ? 0 : value == 1 ? 2 : 1; };
    return static_cast<UIWidget::Pivot>((2 - third(offset.y)) * 3 + third(offset.x));
}

void WDGTMath::MoveRect(UIRect* rect, float x, float y) {
    if (!rect) return;
    const Vector3 way(RoundHalfUp(x), RoundHalfUp(y), 0);
    rect->transform().set_local_position(rect->transform().local_position() + way);
    int side = 0;
    for (UIRect::AnchorPoint* anchor : rect->anchors()) {
        // The first two anchors take the x move and the next two the y move. The side is counted
        // even where an anchor has no target, or the later ones would take the wrong axis.
        if (anchor->target) anchor->absolute = whole(float(anchor->absolute) + way[side / 2]);
        ++side;
    }
    rect->UpdateAnchors();
}

// The four numbers say how far each edge moves, not where it ends up.
void WDGTMath::AdjustWidget(UIWidget* widget, float left, float bottom, float right, float top,
                            int minWidth, int minHeight, int maxWidth, int maxHeight) {
    if (!widget) return;
    const Vector2 pivot = widget->pivotOffset(), size(widget->width(), widget->height());
    const Vector2 least(std::max(minWidth, widget->minWidth()),
                        std::max(minHeight, widget->minHeight()));
    const Vector2 most(maxWidth, maxHeight);
    Vector2 low(RoundHalfUp(left), RoundHalfUp(bottom)), high(RoundHalfUp(right), RoundHalfUp(top));
    Vector2 resized;
    for (int axis = 0; axis < 2; ++axis) {
        // With a centred pivot and one edge still, the pivot moves by half the change. Even steps
        // keep that half whole: a right edge moved by 5 moves by 4, and the pivot by 2.
        if (pivot[axis] == 0.5f && (low[axis] == 0 || high[axis] == 0)) {
            low[axis] = 2 * std::floor(low[axis] / 2);
            high[axis] = 2 * std::floor(high[axis] / 2);
        }
        const float wanted = size[axis] + high[axis] - low[axis];
        // The minimum is applied last, so it wins over a smaller maximum.
        resized[axis] = std::max(std::min(wanted, most[axis]), least[axis]);
        // What the limits take away, the edges that were moved give back.
        if (low[axis] != 0) low[axis] += (wanted - resized[axis]) * (high[axis] != 0 ? 0.5f : 1);
    }
    Transform& place = widget->transform();
    // The pivot follows the low edge plus its own share of the growth.
    const Vector3 shift(low + pivot * (resized - size), 0);
    const Vector3 position =
        place.local_position() + place.local_rotation() * (shift * place.local_scale());
    place.set_local_position(position);

    if (widget->isAnchored()) {
        const Vector2 corner = Vector2(position) - pivot * resized;
        widget->leftAnchor.SetHorizontal(place.parent(), corner.x);
        widget->rightAnchor.SetHorizontal(place.parent(), corner.x + resized.x);
        widget->bottomAnchor.SetVertical(place.parent(), corner.y);
        widget->topAnchor.SetVertical(place.parent(), corner.y + resized.y);
    }
    widget->SetDimensions(whole(resized.x), whole(resized.y));
}

void WDGTMath::ResizeWidget(UIWidget* widget, UIWidget::Pivot pivot, float x, float y, int minWidth,
                            int minHeight, int maxWidth, int maxHeight) {
    if (!widget) return;
    // Undoing the widget's rotation turns the drag into moves along its own sides.
    const Vector2 way = glm::conjugate(widget->transform().local_rotation()) * Vector3(x, y, 0);
    const Vector2 held = GetPivotOffset(pivot);
    Vector4 edges(-way / 2.0f, way / 2.0f);
    if (pivot != UIWidget::Pivot::Center) {
        // The held pivot names the edges that follow the drag: a corner moves two, a side one. The
        // centre instead splits the drag, so 10 along x moves the left edge by -5 and the right by
        // 5.
        edges = {held.x == 0 ? way.x : 0, held.y == 0 ? way.y : 0, held.x == 1 ? way.x : 0,
                 held.y == 1 ? way.y : 0};
    }
    AdjustWidget(widget, edges.x, edges.y, edges.z, edges.w, minWidth, minHeight, maxWidth,
                 maxHeight);
}

int WDGTMath::AdjustByDPI(float height) {
    // An unknown density of zero counts as 160, which turns a height of 20 into 12.
    const float density = engine::Screen::density == 0 ? 160 : engine::Screen::density;
    const int adjusted = RoundToInt(96 / density * height);
    return adjusted + (adjusted & 1);
}

Vector2 WDGTMath::ScreenToPixels(Vector2 position, Transform* relativeTo) {
    return relativeTo ? screen_to_space(position, relativeTo, relativeTo) : Vector2(0);
}

Vector2 WDGTMath::ScreenToParentPixels(Vector2 position, Transform* relativeTo) {
    return relativeTo ? screen_to_space(position, relativeTo, relativeTo->parent()) : Vector2(0);
}

Vector3 WDGTMath::WorldToLocalPoint(Vector3 worldPosition, Camera* worldCamera, Camera* uiCamera,
                                    Transform* relativeTo) {
    if (!worldCamera || !uiCamera) return Vector3(0);
    const Vector3 world =
        uiCamera->viewport_to_world(worldCamera->world_to_viewport(worldPosition));
    // The parent's space is used because the result serves as a local position.
    const Transform* const space = relativeTo ? relativeTo->parent() : nullptr;
    return space ? space->point_to_local(world) : world;
}

void WDGTMath::OverlayPosition(Transform* transform, Vector3 worldPosition, Camera* worldCamera,
                               Camera* uiCamera) {
    if (!transform || !worldCamera) return;
    if (!uiCamera) uiCamera = WDGTTools::FindCameraForLayer(transform->object().layer());
    if (!uiCamera) return;
    transform->set_local_position(
        WorldToLocalPoint(worldPosition, worldCamera, uiCamera, transform));
}

void WDGTMath::OverlayPosition(Transform* transform, Transform* target) {
    // If no camera is found for the target's layer, the other overload returns early and the
    // transform stays where it is.
    if (!target) return;
    OverlayPosition(transform, target->position(),
                    WDGTTools::FindCameraForLayer(target->object().layer()));
}

}  // namespace client
