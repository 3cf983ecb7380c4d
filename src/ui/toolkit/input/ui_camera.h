// `UICamera`: turns fingers, the mouse, keys and a controller into messages to the UI's objects.
//
// Every camera that draws a UI for the player to work carries one. The enabled one with the highest
// camera depth reads the input in its frame step; all of them are asked what lies under a pointer,
// which is the collider with the highest depth that isn't hidden or clipped away there.
//
// A component hears an event through a `.handler` of its name:
//
//     OnHover, OnPress, OnSelect, OnTooltip   (bool)     OnClick, OnDoubleClick, OnLongPress
//     OnDragStart, OnDrag (Vector2), OnDragEnd           to what was pressed
//     OnDragOver, OnDragOut, OnDrop   (the dragged one)  to what the pointer is over
//     OnScroll, OnPressure (float)                       OnKey, OnNavigate (Key), OnPan (Vector2)
//
// The static callback of the same name is called first, except when a hover or a selection ends.
// While handlers run, `currentTouch` is the pointer in question. They may do anything, also destroy
// their object or the camera.
#pragma once

#include <cfloat>
#include <memory>
#include <string>
#include <vector>

#include "engine/application/input.h"
#include "engine/object/value.h"
#include "engine/physics/physics.h"
#include "ui/toolkit/callback_field.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UICamera : public engine::Component {
public:
    using Key = engine::Key;
    enum class ControlScheme { Mouse, Touch, Controller };
    enum class ClickNotification { None, Always, BasedOnDelta };
    enum class EventType { World_3D, UI_3D, World_2D, UI_2D };

    // One finger, mouse button or the controller. Positions are pixels of the screen.
    struct MouseOrTouch {
        Key key = Key::kNone;  // only kept for scripts, like `lastPos`
        Vector2 pos{0}, lastPos{0};
        Vector2 delta{0}, totalDelta{0};  // since the last frame, and since the press
        Ref<Camera> pressedCam;
        Ref<SceneObject> last, current;  // under it, in the last frame and now
        Ref<SceneObject> pressed, dragged;
        float pressTime = 0, clickTime = 0;
        ClickNotification clickNotification = ClickNotification::Always;  // `None`: no click
        bool touchBegan = true;
        float pressure = 0;
        bool pressStarted = false, dragStarted = false;
        bool canceled = false;  // the system took the finger away: it neither clicks nor drops
        int ignoreDelta = 0;    // for so many frames
        int touch_hook = 0;     // the number of the script's hook that it comes from; 0: none

        float deltaTime() const;  // since the press
        bool isOverUI() const;
        static void describe(engine::Describe<MouseOrTouch>& c);
    };
    using Pointer = std::shared_ptr<MouseOrTouch>;

    // What `GetInputTouch` gives.
    struct Touch {
        int fingerId = 0;
        engine::TouchPhase phase = engine::TouchPhase::kBegan;
        Vector2 position{0};
        int tapCount = 0;
        static void describe(engine::Describe<Touch>& c);
    };

    // ---- One camera's settings ----

    EventType eventType = EventType::UI_3D;  // nothing is hit through the others
    std::uint32_t eventReceiverMask = ~0u;
    float rangeDistance = -1;  // of its rays; from plane to plane unless above 0
    Vector4 raycastRect{-FLT_MAX, -FLT_MAX, FLT_MAX, FLT_MAX};  // left, bottom, right, top
    Ref<Camera> inputCamera;                                    // casts the rays in its place

    bool useMouse = true, useTouch = true, useKeyboard = true, useController = false;
    bool allowMultiTouch = true;  // else only the first finger counts, as number 1
    bool stickyTooltip = true, longPressTooltip = false;
    float tooltipDelay = 0.5f;  // also until a press is a long one
    // How far a pointer moves until it drags, and until it no longer clicks.
    float mouseDragThreshold = 4, mouseClickThreshold = 10;
    float touchDragThreshold = 40, touchClickThreshold = 40;
    std::string horizontalAxisName = "Horizontal", verticalAxisName = "Vertical";
    std::string horizontalPanAxisName, verticalPanAxisName;
    std::string scrollAxisName = "Mouse ScrollWheel";
    Key submitKey0 = Key::kReturn, submitKey1 = Key::kGamepad0;
    Key cancelKey0 = Key::kEscape, cancelKey1 = Key(int(Key::kGamepad0) + 1);
    bool debug = false;  // shows testers what is under the pointer
    bool eventsGoToColliders = false, commandClick = true;  // only kept

    Camera* cachedCamera();
    bool handlesEvents() const { return eventHandler() == this; }

    // ---- All cameras ----

    static const std::vector<UICamera*>& list();  // the enabled ones, highest depth first
    static UICamera* eventHandler();
    static Camera* mainCamera();
    static UICamera* FindCameraForLayer(int layer);

    // ---- Where input comes from; the engine's, for a hook that is empty ----

    static inline std::function<bool(Key)> GetKeyDown = engine::Input::key_down,
                                           GetKeyUp = engine::Input::key_up,
                                           GetKey = engine::Input::key;
    static inline std::function<float(std::string_view name)> GetAxis = engine::Input::axis;
    static inline std::function<int()> GetInputTouchCount;
    // Its touches stay until it tells of their end, or until there is another hook or none.
    static inline std::function<std::shared_ptr<Touch>(int index)> GetInputTouch;
    static inline std::function<bool()> GetAnyKeyDown;  // only kept
    static bool key_down(Key key);
    static bool key_up(Key key);
    static bool key_held(Key key);
    static bool shift_held() { return key_held(Key::kLeftShift) || key_held(Key::kRightShift); }
    static const std::vector<Key>& keys();  // that "OnKey" tells of

    // ---- Callbacks, each with the object that the message goes to ----

    static inline CallbackField<SceneObject*> onClick, onDoubleClick, onDragStart, onDragEnd;
    static inline CallbackField<SceneObject*, bool> onHover, onPress, onSelect, onTooltip;
    static inline CallbackField<SceneObject*, float> onScroll;
    static inline CallbackField<SceneObject*, Vector2> onDrag, onPan;
    static inline CallbackField<SceneObject*, SceneObject*> onDragOver, onDragOut, onDrop;
    static inline CallbackField<SceneObject*, Key> onKey, onNavigate;
    static inline CallbackField<Vector2> onMouseMove;
    static inline CallbackField<> onScreenResize, onSchemeChange;
    static inline CallbackField<> onCustomInput;  // in each frame, after the pointers

    static inline Ref<SceneObject> fallThrough;          // is hit where nothing else is
    static inline Ref<SceneObject> genericEventHandler;  // hears every message too

    // Dropped for an object that isn't active, and inside of eleven others.
    static void Notify(SceneObject* object, std::string_view name, const engine::Value& value = {});
    // Switches off what is closed. If a tap in it has done so, its click is told first.
    static void TakeLeave(SceneObject& object);

    // ---- The event at hand: none, and -100, between frame steps ----

    static constexpr int kNoTouchID = -100, kRightButtonID = -2;
    static inline Ref<UICamera> current;
    static inline Pointer currentTouch;
    static inline int currentTouchID = kNoTouchID;  // a finger's number, or -1 less the button's
    static inline bool isDragging = false;
    static engine::Ray currentRay();

    // The scheme follows the key that was last used. The pointer shows only with the mouse.
    static Key currentKey();
    static void set_currentKey(Key key);
    static ControlScheme currentScheme();
    static void set_currentScheme(ControlScheme scheme);

    // ---- What was hit last ----

    static inline Ref<Camera> currentCamera;
    static inline engine::RayHit lastHit;
    static inline Vector3 lastWorldPosition{0};
    static inline Vector2 lastTouchPosition{0};
    static Vector2 lastEventPosition();  // for a controller, the middle of what it is over
    static bool Raycast(Vector3 screenPosition);
    static void Raycast(MouseOrTouch& pointer);  // moves `current` on to `last`

    // ---- Pointers ----

    static inline std::vector<Pointer> activeTouches;
    static inline Pointer controller = std::make_shared<MouseOrTouch>();
    static inline float minPressureValue = 4;
    static Pointer GetMouse(int button);  // 0 to 2
    static Pointer GetTouch(int id, bool createIfMissing = false);
    static void RemoveTouch(int id);
    static int CountInputSources();  // that press something
    static int dragCount();
    static bool IsPressed(SceneObject* object);
    static bool isOverUI();

    // ---- Hover, selection, tooltip. An object that isn't active loses the first two ----

    static SceneObject* hoveredObject();
    static void set_hoveredObject(SceneObject* object);
    static bool IsHighlighted(SceneObject* object) { return hoveredObject() == object; }
    static SceneObject* selectedObject();
    static void set_selectedObject(SceneObject* object);
    static bool inputHasFocus();  // the selected object is an input field
    static SceneObject* controllerNavigationObject();
    static void set_controllerNavigationObject(SceneObject* object);
    static inline bool showTooltips = true;
    static SceneObject* tooltipObject();
    static bool ShowTooltip(SceneObject* object);  // whether that is news
    static bool HideTooltip() { return ShowTooltip(nullptr); }
    static inline bool showDrawCall = false;  // only kept
    // Keys and the controller rest, but only while a popup list is open.
    static inline bool mDisableController = false;
    static bool disableController();

    // ---- The parts of the frame step ----

    void ProcessTouches();
    void ProcessMouse();
    void ProcessOthers();
    void ProcessTouch(bool pressed, bool released);  // for `currentTouch`

    void awake() override;
    void enable() override;
    void start() override;
    void update() override;
    void late_update() override;
    void disable() override;

    static void describe(engine::Describe<UICamera>& c);

private:
    void release_lifted(const std::vector<engine::Touch>& touches);
    Key ProcessAxes();  // gives the arrow that they stood for

    Ref<Camera> mCam;
    float mNextRaycast = 0;
};

// The object's collider, or without one its flat collider; and whether that is there and enabled.
engine::Component* collider_of(const SceneObject* object);
bool has_enabled_collider(const SceneObject* object);

}  // namespace client
