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
    // The argument list is fixed by the class and only the result is deduced, so an overload set
    // passed here shrinks to the one function with exactly these parameters.
    // `Taking<Rect>::of(&R::MakePixelPerfect)` picks the form without a width and a height; if
    // none matches, the code doesn't compile.
    template <typename Result>
    static constexpr auto of(Result (*function)(Args...)) {
        return function;
    }
};

// One function pointer for each value type, all registered below under the same name. Being
// constant, it can be a template argument of `function`.
template <typename T>
constexpr auto spring_lerp = Taking<T, T, float, float>::of(&WDGTMath::SpringLerp);

// Gives the way, and then the velocity that is left.
template <typename T>
constexpr auto spring_dampen = [](T velocity, float strength, float deltaTime) {
    // `velocity` is this call's own copy. A script can't hand over a number or vector to be
    // changed in place, so the slowed velocity goes back as the second of two results, and the
    // script has to store it for its next step.
    const T way = WDGTMath::SpringDampen(velocity, strength, deltaTime);
    return std::pair(way, velocity);
};

// `Points` is the function itself, so one adapter serves both `GetSides` and `GetWorldCorners`.
// They take the same three arguments, which is all it relies on.
template <auto Points>
constexpr auto of_camera = [](Camera* camera, std::optional<Transform*> relativeTo) {
    // No depth is passed on, which leaves its choice to the function. A missing `relativeTo`
    // becomes null.
    return Points(camera, std::nullopt, relativeTo.value_or(nullptr));
};
// Here the depth is required. That tells this form from `of_camera`, whose second argument is a
// transform.
template <auto Points>
constexpr auto at_depth = [](Camera* camera, float depth, std::optional<Transform*> relativeTo) {
    return Points(camera, depth, relativeTo.value_or(nullptr));
};

}  // namespace

void WDGTMath::describe(engine::Describe<WDGTMath>& c) {
    using R = WDGTMath;
    using Pivot = UIWidget::Pivot;
    // A function with a single form and no optional arguments is given by its address. A pointer
    // carries no default values, so where an argument may be left out, a lambda takes it as an
    // optional and fills it in; where a name has several forms, `Taking` or a lambda's parameters
    // choose one. The second string names the arguments in order, and has to be changed together
    // with the signature.
    c.function<&R::Lerp>("Lerp", "from, to, factor")
        .function<&R::ClampIndex>("ClampIndex", "value, max")
        .function<&R::RepeatIndex>("RepeatIndex", "value, max")
        .function<&R::WrapAngle>("WrapAngle", "degrees")
        .function<&R::Wrap01>("Wrap01", "value")
        .function<&R::RotateTowards>("RotateTowards", "from, to, maxAngle")
        .function<&R::DecimalToHex8>("DecimalToHex8", "number")
        .function<&R::DecimalToHex24>("DecimalToHex24", "number")
        .function<&R::DecimalToHex32>("DecimalToHex32", "number")
        .function<&R::IntToBinary>("IntToBinary", "value, bits")
        .function<&R::ColorToInt>("ColorToInt", "color")
        .function<&R::IntToColor>("IntToColor", "value")
        .function<&R::HexToColor>("HexToColor", "value")
        .function<&R::ConvertToPixels>("ConvertToPixels", "rect, width, height, round")
        .function<&R::ConstrainRect>("ConstrainRect", "minRect, maxRect, minArea, maxArea")
        .function<&R::CalculateAbsoluteWidgetBounds>("CalculateAbsoluteWidgetBounds", "transform")
        .function<&R::DistancePointToLineSegment>("DistancePointToLineSegment", "point, a, b")
        .function<&R::GetPivotOffset>("GetPivotOffset", "pivot")
        .function<&R::GetPivot>("GetPivot", "offset")
        .function<&R::MoveRect>("MoveRect", "rect, x, y")
        .function<&R::MoveWidget>("MoveWidget", "rect, x, y")
        .function<&R::AdjustByDPI>("AdjustByDPI", "height")
        .function<&R::ScreenToPixels>("ScreenToPixels", "position, relativeTo")
        .function<&R::ScreenToParentPixels>("ScreenToParentPixels", "position, relativeTo")
        .function<&R::WorldToLocalPoint>("WorldToLocalPoint",
                                         "worldPosition, worldCamera, uiCamera, relativeTo")
        .function<&R::HexToDecimal>("HexToDecimal", "digit")
        .function<[](std::string_view digit) {
            // Scripts have no type for a single character, so the digit comes as a string. Just
            // its first byte counts: "fa" is read as f. An empty string passes the zero character
            // instead of reading past its end.
            return HexToDecimal(digit.empty() ? 0 : digit[0]);
        }>("HexToDecimal", "digit")
        .function<[](int number) { return std::string{DecimalToHexChar(number)}; }>(
            "DecimalToHexChar", "number")
        .function<[](Rect rect, int width, int height, Flag needWepbScale) {
            // Left out, the scale is off. The lambdas here can call the class's functions by their
            // bare names, because they are written inside one of its members.
            return ConvertToTexCoords(rect, width, height, needWepbScale.value_or(false));
        }>("ConvertToTexCoords", "rect, width, height, needWepbScale")
        .function<Taking<Rect>::of(&R::MakePixelPerfect)>("MakePixelPerfect", "rect")
        .function<Taking<Rect, int, int>::of(&R::MakePixelPerfect)>("MakePixelPerfect",
                                                                    "rect, width, height")
        .function<[](Transform* transform, Flag inactive) {
            // Inactive widgets are left out unless the script asks for them.
            return CalculateRelativeWidgetBounds(transform, inactive.value_or(false));
        }>("CalculateRelativeWidgetBounds", "transform, inactive")
        .function<[](Transform* relativeTo, Transform* content, Flag inactive, Flag children) {
            // The two flags differ when missing: inactive ones are left out, but children are
            // counted. A script that wants to change `children` alone still has to give `inactive`
            // before it.
            return CalculateRelativeWidgetBounds(relativeTo, content, inactive.value_or(false),
                                                 children.value_or(true));
        }>("CalculateRelativeWidgetBounds", "relativeTo, content, inactive, children")
        .function<Taking<float, float>::of(&R::SpringLerp)>("SpringLerp", "strength, deltaTime")
        .function<spring_lerp<float>>("SpringLerp", "from, to, strength, deltaTime")
        .function<spring_lerp<Vector2>>("SpringLerp", "from, to, strength, deltaTime")
        .function<spring_lerp<Vector3>>("SpringLerp", "from, to, strength, deltaTime")
        .function<spring_lerp<Quaternion>>("SpringLerp", "from, to, strength, deltaTime")
        .function<spring_dampen<Vector2>>("SpringDampen", "velocity, strength, deltaTime")
        .function<spring_dampen<Vector3>>("SpringDampen", "velocity, strength, deltaTime")
        .function<Taking<const std::array<Vector2, 4>&, Vector2>::of(&R::DistanceToRectangle)>(
            "DistanceToRectangle", "screenPoints, point")
        .function<Taking<const Corners&, Vector2, Camera*>::of(&R::DistanceToRectangle)>(
            "DistanceToRectangle", "worldPoints, point, camera")
        .function<[](UIWidget* widget, float left, float bottom, float right, float top,
                     Number minWidth, Number minHeight, Number maxWidth, Number maxHeight) {
            // The four limits can be left out from the end: at least 2 each way, at most
            // `kLargestSize`. Only a missing value is replaced, so a 0 given for the minimum is
            // passed on as 0.
            AdjustWidget(widget, left, bottom, right, top, minWidth.value_or(2),
                         minHeight.value_or(2), maxWidth.value_or(kLargestSize),
                         maxHeight.value_or(kLargestSize));
        }>("AdjustWidget",
           "widget, left, bottom, right, top, minWidth, minHeight, maxWidth, maxHeight")
        .function<[](UIWidget* widget, Pivot pivot, float x, float y, Number minWidth,
                     Number minHeight, Number maxWidth, Number maxHeight) {
            // The same limits as for `AdjustWidget`. They are written out in both places, so a
            // change to one needs the same change in the other.
            ResizeWidget(widget, pivot, x, y, minWidth.value_or(2), minHeight.value_or(2),
                         maxWidth.value_or(kLargestSize), maxHeight.value_or(kLargestSize));
        }>("ResizeWidget", "widget, pivot, x, y, minWidth, minHeight, maxWidth, maxHeight")
        .function<Taking<Transform*, Transform*>::of(&R::OverlayPosition)>("OverlayPosition",
                                                                           "transform, target")
        .function<[](Transform* transform, Vector3 position, Camera* world,
                     std::optional<Camera*> ui) {
            // The other form takes two transforms. This one takes a position with the camera that
            // sees it, and passes null when no camera is given for the interface.
            OverlayPosition(transform, position, world, ui.value_or(nullptr));
        }>("OverlayPosition", "transform, position, world, ui");
}

// `RegisterUndo` and `SetDirty` have empty bodies: a script may call them with the usual arguments
// and runs on, but nothing happens. Removing them would make such calls fail. `AddWidget` and
// `GetActive` go through lambdas that name their parameter types, which settles which function is
// meant.
void WDGTTools::describe(engine::Describe<WDGTTools>& c) {
    using R = WDGTTools;
    using Prefab = std::optional<SceneObject*>;
    // The first two properties name a second function, which takes what a script assigns; the
    // others name just one member. `clipboard` and `keys` belong to other classes, but scripts
    // find them here.
    c.property<&R::soundVolume, &R::set_soundVolume>("soundVolume")
        .property<&engine::Clipboard::text, &engine::Clipboard::set_text>("clipboard")
        .property<&UICamera::keys>("keys")
        .property<&R::screenSize>("screenSize")
        .property<&R::SpriteTexture>("SpriteTexture")
        .property<&R::SpriteStripTexture>("SpriteStripTexture")
        .function<[](engine::AudioClip* clip, std::optional<float> volume,
                     std::optional<float> pitch) {
            // Left out, both are 1. A volume of 0 given by the script stays 0, as only a missing
            // value is replaced.
            return PlaySound(clip, volume.value_or(1), pitch.value_or(1));
        }>("PlaySound", "clip, volume, pitch")
        .function<&R::RandomRange>("RandomRange", "min, max")
        .function<&R::GetHierarchy>("GetHierarchy", "object")
        .function<&R::FindCameraForLayer>("FindCameraForLayer", "layer")
        .function<&R::GetTypeName>("GetTypeName", "object")
        .function<&R::GetFuncName>("GetFuncName", "object, method")
        .function<&R::CalculateRaycastDepth>("CalculateRaycastDepth", "object")
        .function<&R::AdjustDepth>("AdjustDepth", "object, adjustment")
        .function<&R::BringForward>("BringForward", "object")
        .function<&R::PushBack>("PushBack", "object")
        .function<&R::NormalizeDepths>("NormalizeDepths")
        .function<&R::NormalizePanelDepths>("NormalizePanelDepths")
        .function<&R::SetChildLayer>("SetChildLayer", "transform, layer")
        .function<&R::SetLayer>("SetLayer", "object, layer")
        .function<&R::AddSprite>("AddSprite", "parent, atlas, spriteName")
        .function<&R::AddPanel>("AddPanel", "parent")
        .function<&R::GetRoot>("GetRoot", "object")
        .function<&R::IsChild>("IsChild", "parent, child")
        .function<&R::Destroy>("Destroy", "object")
        .function<&R::DestroyImmediate>("DestroyImmediate", "object")
        .function<&R::DestroyChildren>("DestroyChildren", "transform")
        .function<&R::CallCreatePanel>("CallCreatePanel", "transform")
        .function<&R::SetActiveSelf>("SetActiveSelf", "object, state")
        .function<&R::SetActiveChildren>("SetActiveChildren", "object, state")
        .function<&R::Deactivate>("Deactivate", "transform")
        .function<&R::IsActive>("IsActive", "behaviour")
        .function<&R::Round>("Round", "vector")
        .function<&R::MakePixelPerfect>("MakePixelPerfect", "transform")
        .function<&R::Save>("Save", "fileName, bytes")
        .function<&R::Load>("Load", "fileName")
        .function<&R::ApplyPMA>("ApplyPMA", "color")
        .function<&R::EncodeColor>("EncodeColor", "color")
        .function<&R::ParseColor>("ParseColor", "text, offset")
        .function<&R::StripSymbols>("StripSymbols", "text")
        .function<&R::MarkParentAsChanged>("MarkParentAsChanged", "object")
        .function<&R::ImmediatelyCreateDrawCalls>("ImmediatelyCreateDrawCalls", "root")
        .function<&R::KeyToCaption>("KeyToCaption", "key")
        .function<[](engine::Object*, std::string_view) {}>("RegisterUndo", "object, name")
        .function<[](engine::Object*) {}>("SetDirty", "object")
        .function<[](SceneObject* parent, Prefab prefab) {
            // Without a prefab, or with nil for it, null is passed on, so `AddChild` has to accept
            // null there.
            return AddChild(parent, prefab.value_or(nullptr));
        }>("AddChild", "parent, prefab")
        .function<[](std::string_view name, SceneObject* parent, Prefab prefab) {
            // The component is chosen by its name, as a script has no way to fill in a template
            // argument.
            return AddChildComp(name, parent, prefab.value_or(nullptr));
        }>("AddChildComp", "name, parent, prefab")
        .function<[](SceneObject* parent) { return AddWidget(parent); }>("AddWidget", "parent")
        .function<[](SceneObject* object, const ClassInfo& type) {
            // A null object gives null back, so a script can search from something that may be
            // absent without testing it first. The type comes as a value at run time, and the
            // result may be null as well when no parent has such a component.
            return object ? object->component_in_parents(type, true) : nullptr;
        }>("FindInParents", "object, type")
        .function<[](bool advanced3D, Number layer, std::optional<Transform*> transform) {
            // `advanced3D` has to be given. A missing layer is passed on as -1, and 0 stays a
            // layer of its own; a missing transform becomes null.
            return CreateUI(advanced3D, layer.value_or(-1), transform.value_or(nullptr));
        }>("CreateUI", "advanced3D, layer, transform")
        .function<[](SceneObject* object, Flag inactive) {
            // Leaving out `inactive` means false here and in both forms of `UpdateWidgetCollider`,
            // so the three agree on which widgets count.
            AddWidgetCollider(object, inactive.value_or(false));
        }>("AddWidgetCollider", "object, inactive")
        .function<[](SceneObject* object, Flag inactive) {
            UpdateWidgetCollider(object, inactive.value_or(false));
        }>("UpdateWidgetCollider", "object, inactive")
        .function<[](Component* box, Flag inactive) {
            // The same name as the form above, told apart by the first argument: a component here,
            // a whole object there.
            UpdateWidgetCollider(box, inactive.value_or(false));
        }>("UpdateWidgetCollider", "box, inactive")
        .function<[](SceneObject* object, Flag ignoreColliders) {
            // Objects with colliders are treated as usual unless the script says otherwise.
            return CalculateNextDepth(object, ignoreColliders.value_or(false));
        }>("CalculateNextDepth", "object, ignoreColliders")
        .function<Taking<>::of(&R::NormalizeWidgetDepths)>("NormalizeWidgetDepths")
        .function<Taking<SceneObject*>::of(&R::NormalizeWidgetDepths)>("NormalizeWidgetDepths",
                                                                       "object")
        .function<Taking<const std::vector<UIWidget*>&>::of(&R::NormalizeWidgetDepths)>(
            "NormalizeWidgetDepths", "widgets")
        .function<[](std::string_view name, std::optional<engine::Value> argument) {
            // With no argument, an empty value is sent along, so a broadcast goes through the same
            // two-argument call either way.
            Broadcast(name, argument.value_or(engine::Value()));
        }>("Broadcast", "name, argument")
        .function<[](SceneObject* object, bool state, Flag compatibilityMode) {
            // The compatibility mode is on when left out, unlike in `Activate` below, where it is
            // off. A script that mixes the two and needs the same mode has to name it.
            SetActive(object, state, compatibilityMode.value_or(true));
        }>("SetActive", "object, state, compatibilityMode")
        .function<[](Transform* transform, Flag compatibilityMode) {
            // Off by default. Copying the default from `SetActive` would change what existing
            // calls with one argument do.
            Activate(transform, compatibilityMode.value_or(false));
        }>("Activate", "transform, compatibilityMode")
        .function<[](SceneObject* object) { return GetActive(object); }>("GetActive", "object")
        .function<[](Component* behaviour) { return GetActive(behaviour); }>("GetActive",
                                                                             "behaviour")
        .function<of_camera<&R::GetSides>>("GetSides", "camera, relativeTo")
        .function<at_depth<&R::GetSides>>("GetSides", "camera, depth, relativeTo")
        .function<of_camera<&R::GetWorldCorners>>("GetWorldCorners", "camera, relativeTo")
        .function<at_depth<&R::GetWorldCorners>>("GetWorldCorners", "camera, depth, relativeTo");
}

}  // namespace client
