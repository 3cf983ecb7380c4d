// `WDGTTools`: what the toolkit and scripts do with scene objects: making children, depths, layers,
// colliders, activation. Null is welcome everywhere, and gives none, 0 or nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/scene_object.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
class AudioClip;
class AudioSource;
class Texture2D;
enum class Key : int;
}  // namespace engine

namespace client {

class UIAtlas;
class UIPanel;
class UISprite;
class UIWidget;

class WDGTTools {
public:
    // At the parent's origin and on its layer: a new object, or a copy of the template.
    static SceneObject* AddChild(SceneObject* parent, SceneObject* prefab = nullptr);
    // The same, named after the component that it gets.
    static engine::Component* AddChild(SceneObject* parent, const engine::ClassInfo& type);
    template <typename T>
    static T* AddChild(SceneObject* parent) {
        return static_cast<T*>(AddChild(parent, engine::class_of<T>()));
    }
    static engine::Component* AddChildComp(std::string_view className, SceneObject* parent,
                                           SceneObject* prefab = nullptr);
    // A child with a widget of 100 x 100, above all that the object has.
    static UIWidget* AddWidget(SceneObject* parent, const engine::ClassInfo& type);
    template <typename T>
    static T* AddWidget(SceneObject* parent) {
        return static_cast<T*>(AddWidget(parent, engine::class_of<T>()));
    }
    static UIWidget* AddWidget(SceneObject* parent);  // a plain one, "Container"
    static UISprite* AddSprite(SceneObject* parent, UIAtlas* atlas, const std::string& spriteName);
    static UIPanel* AddPanel(SceneObject* parent);
    template <typename T>
    static T* AddMissingComponent(SceneObject& object) {
        T* const found = object.component<T>();
        return found ? found : object.add_component<T>();
    }

    // The panel of the root that stands above the transform, or on that layer. What is missing is
    // made: "UI Root" with a panel, and its child "Camera", which is orthographic with size 1, sees
    // from -10 to 10 and clears only the depth.
    static UIPanel* CreateUI(bool advanced3D, int layer = -1, Transform* transform = nullptr);

    // A transform stands for its object. An object leaves its parent at once.
    static void Destroy(engine::Object* object);
    static void DestroyImmediate(engine::Object* object);
    static void DestroyChildren(Transform* transform);

    static SceneObject* GetRoot(SceneObject* object);
    static bool IsChild(Transform* parent, Transform* child);
    static std::string GetHierarchy(SceneObject* object);  // "root\window\button"
    // On the object or above it, active or not.
    template <typename T>
    static T* FindInParents(SceneObject* object) {
        return object ? object->component_in_parents<T>(true) : nullptr;
    }
    // All on active objects of the scene.
    static std::vector<engine::Component*> FindActive(const engine::ClassInfo& type);
    template <typename T>
    static std::vector<T*> FindActive() {
        std::vector<T*> found;
        for (engine::Component* component : FindActive(engine::class_of<T>())) {
            found.push_back(static_cast<T*>(component));
        }
        return found;
    }
    static std::string GetTypeName(engine::Object* object);  // without a leading "UI"
    static std::string GetFuncName(engine::Object* object, std::string_view method);

    // In compatibility mode, an object none of whose children is on has them all switched on too.
    static void SetActive(SceneObject* object, bool state, bool compatibilityMode = true);
    static void SetActiveSelf(SceneObject* object, bool state);
    static void SetActiveChildren(SceneObject* object, bool state);
    static void Activate(Transform* transform, bool compatibilityMode = false);
    static void Deactivate(Transform* transform);
    static bool GetActive(const SceneObject* object) { return object && object->active(); }
    static bool GetActive(const engine::Component* behaviour) {
        return behaviour && behaviour->active();
    }
    static bool IsActive(engine::Component* behaviour) { return GetActive(behaviour); }
    static void CallCreatePanel(Transform* transform);
    static void MarkParentAsChanged(SceneObject* object);
    static void ImmediatelyCreateDrawCalls(SceneObject* root);

    static void SetLayer(SceneObject* object, int layer);  // and of all below it
    static void SetChildLayer(Transform* transform, int layer);

    // A message to every object of the scene.
    static void Broadcast(std::string_view name, const engine::Value& argument);
    // Calls the handler of that name on the object's components of that type; and on those below.
    static void Execute(SceneObject* object, const engine::ClassInfo& type, std::string_view name);
    static void ExecuteAll(SceneObject* root, const engine::ClassInfo& type, std::string_view name);

    // Depths, in `wdgt_tools_depths.cpp`.
    static int CalculateRaycastDepth(SceneObject* object);
    static int CalculateNextDepth(SceneObject* object, bool ignoreChildrenWithColliders = false);
    static int AdjustDepth(SceneObject* object, int adjustment);  // 1: of panels, 2: of widgets
    static void BringForward(SceneObject* object);
    static void PushBack(SceneObject* object);
    // To 0, 1, 2 and so on, in their order; equal ones stay equal.
    static void NormalizeDepths();
    static void NormalizeWidgetDepths();
    static void NormalizeWidgetDepths(SceneObject* object);
    static void NormalizeWidgetDepths(const std::vector<UIWidget*>& widgets);
    static void NormalizePanelDepths();

    // Cameras and colliders, in `wdgt_tools_cameras.cpp`.
    static Camera* FindCameraForLayer(int layer);
    // Of the camera's view; halfway between its planes unless a depth is given.
    static Sides GetSides(Camera* camera, std::optional<float> depth = {},
                          Transform* relativeTo = nullptr);
    static Corners GetWorldCorners(Camera* camera, std::optional<float> depth = {},
                                   Transform* relativeTo = nullptr);
    static Vector2 screenSize();
    // A box around the object's widget, or else around those below it.
    static void AddWidgetCollider(SceneObject* object, bool considerInactive = false);
    static void UpdateWidgetCollider(SceneObject* object, bool considerInactive = false);
    static void UpdateWidgetCollider(engine::Component* box, bool considerInactive = false);

    static Vector3 Round(Vector3 vector);
    static void MakePixelPerfect(Transform* transform);
    static Color ApplyPMA(Color color);
    // Those of the text engine.
    static std::string EncodeColor(Color color);
    static Color ParseColor(std::string_view text, int offset);
    static std::string StripSymbols(std::string_view text);
    static int RandomRange(int min, int max);  // both included
    static std::string KeyToCaption(engine::Key key);

    static float soundVolume();  // of the UI; the preference "Sound"
    static void set_soundVolume(float volume);
    // Once, on a source beside the listener; a camera gets one if there is none. Null when it isn't
    // played: it would be too faint, or the same clip was less than 0.1 s ago.
    static engine::AudioSource* PlaySound(engine::AudioClip* clip, float volume = 1,
                                          float pitch = 1);

    // A file in the persistent folder. Saving none deletes it.
    using Bytes = std::vector<std::uint8_t>;
    static bool Save(std::string_view fileName, const std::optional<Bytes>& bytes);
    static std::optional<Bytes> Load(std::string_view fileName);

    // 32 x 32 each: a white rounded rectangle with a dark, soft edge; and diagonal stripes.
    static engine::Texture2D* SpriteTexture();
    static engine::Texture2D* SpriteStripTexture();

    static void describe(engine::Describe<WDGTTools>& c);
};

}  // namespace client
