// What scripts see of `WDGTMath` and `WDGTTools`.
#include "engine/application/input.h"
#include "engine/application/text_input.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/lua/boxed.h"
#include "engine/object/describe.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

using engine::ClassInfo, engine::Component;
using Flag = std::optional<bool>;
using Number = std::optional<int>;

// The one of several overloads that takes these.
template <typename... Args>
struct Taking {
    template <typename Result>
    static constexpr auto of(Result (*function)(Args...)) {
        return function;
    }
};

template <typename T>
constexpr auto spring_lerp = Taking<T, T, float, float>::of(&WDGTMath::SpringLerp);

// Gives the way, and then the velocity that is left.
template <typename T>
constexpr auto spring_dampen = [](T velocity, float strength, float deltaTime) {
    const T way = WDGTMath::SpringDampen(velocity, strength, deltaTime);
    return std::pair(way, velocity);
};

template <auto Points>
constexpr auto of_camera = [](Camera* camera, std::optional<Transform*> relativeTo) {
    return Points(camera, std::nullopt, relativeTo.value_or(nullptr));
};
template <auto Points>
constexpr auto at_depth = [](Camera* camera, float depth, std::optional<Transform*> relativeTo) {
    return Points(camera, depth, relativeTo.value_or(nullptr));
};

}  // namespace

void WDGTMath::describe(engine::Describe<WDGTMath>& c) {
    using R = WDGTMath;
    using Pivot = UIWidget::Pivot;
    c.function<&R::Lerp>("Lerp")
        .function<&R::ClampIndex>("ClampIndex")
        .function<&R::RepeatIndex>("RepeatIndex")
        .function<&R::WrapAngle>("WrapAngle")
        .function<&R::Wrap01>("Wrap01")
        .function<&R::RotateTowards>("RotateTowards")
        .function<&R::DecimalToHex8>("DecimalToHex8")
        .function<&R::DecimalToHex24>("DecimalToHex24")
        .function<&R::DecimalToHex32>("DecimalToHex32")
        .function<&R::IntToBinary>("IntToBinary")
        .function<&R::ColorToInt>("ColorToInt")
        .function<&R::IntToColor>("IntToColor")
        .function<&R::HexToColor>("HexToColor")
        .function<&R::ConvertToPixels>("ConvertToPixels")
        .function<&R::ConstrainRect>("ConstrainRect")
        .function<&R::CalculateAbsoluteWidgetBounds>("CalculateAbsoluteWidgetBounds")
        .function<&R::DistancePointToLineSegment>("DistancePointToLineSegment")
        .function<&R::GetPivotOffset>("GetPivotOffset")
        .function<&R::GetPivot>("GetPivot")
        .function<&R::MoveRect>("MoveRect")
        .function<&R::MoveWidget>("MoveWidget")
        .function<&R::AdjustByDPI>("AdjustByDPI")
        .function<&R::ScreenToPixels>("ScreenToPixels")
        .function<&R::ScreenToParentPixels>("ScreenToParentPixels")
        .function<&R::WorldToLocalPoint>("WorldToLocalPoint")
        .function<&R::HexToDecimal>("HexToDecimal")
        .function<[](std::string_view digit) {
            return HexToDecimal(digit.empty() ? 0 : digit[0]);
        }>("HexToDecimal")
        .function<[](int number) { return std::string{DecimalToHexChar(number)}; }>(
            "DecimalToHexChar")
        .function<[](Rect rect, int width, int height, Flag needWepbScale) {
            return ConvertToTexCoords(rect, width, height, needWepbScale.value_or(false));
        }>("ConvertToTexCoords")
        .function<Taking<Rect>::of(&R::MakePixelPerfect)>("MakePixelPerfect")
        .function<Taking<Rect, int, int>::of(&R::MakePixelPerfect)>("MakePixelPerfect")
        .function<[](Transform* transform, Flag inactive) {
            return CalculateRelativeWidgetBounds(transform, inactive.value_or(false));
        }>("CalculateRelativeWidgetBounds")
        .function<[](Transform* relativeTo, Transform* content, Flag inactive, Flag children) {
            return CalculateRelativeWidgetBounds(relativeTo, content, inactive.value_or(false),
                                                 children.value_or(true));
        }>("CalculateRelativeWidgetBounds")
        .function<Taking<float, float>::of(&R::SpringLerp)>("SpringLerp")
        .function<spring_lerp<float>>("SpringLerp")
        .function<spring_lerp<Vector2>>("SpringLerp")
        .function<spring_lerp<Vector3>>("SpringLerp")
        .function<spring_lerp<Quaternion>>("SpringLerp")
        .function<spring_dampen<Vector2>>("SpringDampen")
        .function<spring_dampen<Vector3>>("SpringDampen")
        .function<Taking<const std::array<Vector2, 4>&, Vector2>::of(&R::DistanceToRectangle)>(
            "DistanceToRectangle")
        .function<Taking<const Corners&, Vector2, Camera*>::of(&R::DistanceToRectangle)>(
            "DistanceToRectangle")
        .function<[](UIWidget* widget, float left, float bottom, float right, float top,
                     Number minWidth, Number minHeight, Number maxWidth, Number maxHeight) {
            AdjustWidget(widget, left, bottom, right, top, minWidth.value_or(2),
                         minHeight.value_or(2), maxWidth.value_or(kLargestSize),
                         maxHeight.value_or(kLargestSize));
        }>("AdjustWidget")
        .function<[](UIWidget* widget, Pivot pivot, float x, float y, Number minWidth,
                     Number minHeight, Number maxWidth, Number maxHeight) {
            ResizeWidget(widget, pivot, x, y, minWidth.value_or(2), minHeight.value_or(2),
                         maxWidth.value_or(kLargestSize), maxHeight.value_or(kLargestSize));
        }>("ResizeWidget")
        .function<Taking<Transform*, Transform*>::of(&R::OverlayPosition)>("OverlayPosition")
        .function<[](Transform* transform, Vector3 position, Camera* world,
                     std::optional<Camera*> ui) {
            OverlayPosition(transform, position, world, ui.value_or(nullptr));
        }>("OverlayPosition");
}

void WDGTTools::describe(engine::Describe<WDGTTools>& c) {
    using R = WDGTTools;
    using Prefab = std::optional<SceneObject*>;
    c.property<&R::soundVolume, &R::set_soundVolume>("soundVolume")
        .property<&engine::Clipboard::text, &engine::Clipboard::set_text>("clipboard")
        .property<&UICamera::keys>("keys")
        .property<&R::screenSize>("screenSize")
        .property<&R::SpriteTexture>("SpriteTexture")
        .property<&R::SpriteStripTexture>("SpriteStripTexture")
        .function<[](engine::AudioClip* clip, std::optional<float> volume,
                     std::optional<float> pitch) {
            return PlaySound(clip, volume.value_or(1), pitch.value_or(1));
        }>("PlaySound")
        .function<&R::RandomRange>("RandomRange")
        .function<&R::GetHierarchy>("GetHierarchy")
        .function<&R::FindCameraForLayer>("FindCameraForLayer")
        .function<&R::GetTypeName>("GetTypeName")
        .function<&R::GetFuncName>("GetFuncName")
        .function<&R::CalculateRaycastDepth>("CalculateRaycastDepth")
        .function<&R::AdjustDepth>("AdjustDepth")
        .function<&R::BringForward>("BringForward")
        .function<&R::PushBack>("PushBack")
        .function<&R::NormalizeDepths>("NormalizeDepths")
        .function<&R::NormalizePanelDepths>("NormalizePanelDepths")
        .function<&R::SetChildLayer>("SetChildLayer")
        .function<&R::SetLayer>("SetLayer")
        .function<&R::AddSprite>("AddSprite")
        .function<&R::AddPanel>("AddPanel")
        .function<&R::GetRoot>("GetRoot")
        .function<&R::IsChild>("IsChild")
        .function<&R::Destroy>("Destroy")
        .function<&R::DestroyImmediate>("DestroyImmediate")
        .function<&R::DestroyChildren>("DestroyChildren")
        .function<&R::CallCreatePanel>("CallCreatePanel")
        .function<&R::SetActiveSelf>("SetActiveSelf")
        .function<&R::SetActiveChildren>("SetActiveChildren")
        .function<&R::Deactivate>("Deactivate")
        .function<&R::IsActive>("IsActive")
        .function<&R::Round>("Round")
        .function<&R::MakePixelPerfect>("MakePixelPerfect")
        .function<&R::Save>("Save")
        .function<&R::Load>("Load")
        .function<&R::ApplyPMA>("ApplyPMA")
        .function<&R::EncodeColor>("EncodeColor")
        .function<&R::ParseColor>("ParseColor")
        .function<&R::StripSymbols>("StripSymbols")
        .function<&R::MarkParentAsChanged>("MarkParentAsChanged")
        .function<&R::ImmediatelyCreateDrawCalls>("ImmediatelyCreateDrawCalls")
        .function<&R::KeyToCaption>("KeyToCaption")
        .function<[](engine::Object*, std::string_view) {}>("RegisterUndo")
        .function<[](engine::Object*) {}>("SetDirty")
        .function<[](SceneObject* parent, Prefab prefab) {
            return AddChild(parent, prefab.value_or(nullptr));
        }>("AddChild")
        .function<[](std::string_view name, SceneObject* parent, Prefab prefab) {
            return AddChildComp(name, parent, prefab.value_or(nullptr));
        }>("AddChildComp")
        .function<[](SceneObject* parent) { return AddWidget(parent); }>("AddWidget")
        .function<[](SceneObject* object, const ClassInfo& type) {
            return object ? object->component_in_parents(type, true) : nullptr;
        }>("FindInParents")
        .function<[](bool advanced3D, Number layer, std::optional<Transform*> transform) {
            return CreateUI(advanced3D, layer.value_or(-1), transform.value_or(nullptr));
        }>("CreateUI")
        .function<[](SceneObject* object, Flag inactive) {
            AddWidgetCollider(object, inactive.value_or(false));
        }>("AddWidgetCollider")
        .function<[](SceneObject* object, Flag inactive) {
            UpdateWidgetCollider(object, inactive.value_or(false));
        }>("UpdateWidgetCollider")
        .function<[](Component* box, Flag inactive) {
            UpdateWidgetCollider(box, inactive.value_or(false));
        }>("UpdateWidgetCollider")
        .function<[](SceneObject* object, Flag ignoreColliders) {
            return CalculateNextDepth(object, ignoreColliders.value_or(false));
        }>("CalculateNextDepth")
        .function<Taking<>::of(&R::NormalizeWidgetDepths)>("NormalizeWidgetDepths")
        .function<Taking<SceneObject*>::of(&R::NormalizeWidgetDepths)>("NormalizeWidgetDepths")
        .function<Taking<const std::vector<UIWidget*>&>::of(&R::NormalizeWidgetDepths)>(
            "NormalizeWidgetDepths")
        .function<[](std::string_view name, std::optional<engine::Value> argument) {
            Broadcast(name, argument.value_or(engine::Value()));
        }>("Broadcast")
        .function<[](SceneObject* object, bool state, Flag compatibilityMode) {
            SetActive(object, state, compatibilityMode.value_or(true));
        }>("SetActive")
        .function<[](Transform* transform, Flag compatibilityMode) {
            Activate(transform, compatibilityMode.value_or(false));
        }>("Activate")
        .function<[](SceneObject* object) { return GetActive(object); }>("GetActive")
        .function<[](Component* behaviour) { return GetActive(behaviour); }>("GetActive")
        .function<of_camera<&R::GetSides>>("GetSides")
        .function<at_depth<&R::GetSides>>("GetSides")
        .function<of_camera<&R::GetWorldCorners>>("GetWorldCorners")
        .function<at_depth<&R::GetWorldCorners>>("GetWorldCorners");
}

}  // namespace client
