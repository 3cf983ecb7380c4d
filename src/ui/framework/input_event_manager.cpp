/*
 * Turns touches and keys into calls of the functions that scripts have set. Touches arrive through
 * a widget that covers the screen beneath the others; with_dispatcher makes it once there is a
 * main root, and its events lead to the handlers. Keys are polled in OnUpdate, which first marks
 * those typed into a text field and then runs the bindings for down, held and up, skipping the
 * marked ones. The remaining methods answer questions about the scene under a point and log what
 * scripts hold.
 */
#include "ui/framework/input_event_manager.h"

#include "core/log/vlog.h"
#include "core/main_camera.h"
#include "core/settings/common_const.h"
#include "engine/application/input.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/physics/physics.h"
#include "engine/reset.h"
#include "platform/platform_sdk.h"
#include "script/lua_script_mgr.h"
#include "script/object_translator.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_root.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

using engine::Input, engine::Key, engine::LuaFunction, engine::Physics;
using T = InputEventManager;

// Empty until with_dispatcher finds an active main root.
Ref<UIWidget> SceneEventDispatcher;
const engine::Reset reset{SceneEventDispatcher};

// Calls a copy, since a handler may replace itself.
template <typename... More>
void tell(LuaFunction T::*handler, More... more) {
    const T& manager = T::Instance();
    LuaFunction(manager.*handler).call(manager.getTouchPos(), more...);
}

// A chat is sent by the return key, and any window closed by the back key.
bool is_told_to_all(Key key) {
    return key == Key::kEscape || key == Key::kReturn || key == Key::kKeypadEnter;
}

// True when the back key has been dealt with. The functions may bind others as they run.
bool tell_of_keys(const std::map<int, LuaFunction>& bindings, const std::set<int>& typed,
                  bool (*has)(Key)) {
    std::vector<std::pair<Key, LuaFunction>> due;
    for (const auto& [code, function] : bindings) {
        if (has(Key(code)) && !typed.contains(code)) due.emplace_back(Key(code), function);
    }
    bool done = false;
    // The call stands before the test of the key, so every due function runs, also after the back
    // key has been dealt with. Only a true answer from the function bound to that key counts.
    for (const auto& [key, function] : due) done |= function.call<bool>() && key == Key::kEscape;
    return done;
}

// The parameter picks one of the three maps, so one body serves all three registrations. Binding a
// key again replaces its function.
template <auto Bindings>
void bind_key(T& manager, Key key, LuaFunction callback) {
    (manager.*Bindings)[int(key)] = std::move(callback);
}

// In the root's units, which aren't the screen's pixels.
void cover_screen(UIWidget& dispatcher) {
    const UIRoot* const root = dispatcher.root();
    if (!root) return;
    // Twice the screen each way. At 1920 by 1080 pixels and an adjustment of 0.5 the screen is 960
    // by 540 units and the widget 1920 by 1080.
    const Vector2 size = 2.0f * WDGTTools::screenSize() * root->pixelSizeAdjustment();
    dispatcher.SetDimensions(int(size.x), int(size.y));
}

}  // namespace

InputEventManager::InputEventManager() = default;
InputEventManager::~InputEventManager() = default;

std::shared_ptr<InputEventManager> InputEventManager::with_dispatcher() {
    UIRoot* const root = UIRoot::ActiveMainRoot();
    // Without a root the manager is returned all the same, and the next call tries again.
    if (!SceneEventDispatcher && root) {
        SceneEventDispatcher = WDGTTools::AddChild<UIWidget>(&root->object());
        UIWidget& widget = *SceneEventDispatcher;
        widget.set_name("SceneEventDispatcher");
        // At the lowest depth, so that other widgets get a touch before it does.
        widget.set_depth(UIWidget::kMinDepth);
        cover_screen(widget);
        WDGTTools::AddWidgetCollider(&widget.object());
        // Lets the collider follow when cover_screen changes the size later.
        widget.autoResizeBoxCollider = true;
        listen(widget.object());
    }
    return shared();
}

// The handlers are looked up when an event arrives, so scripts may set or replace them at any time
// after this. A press and its release come as one event with a flag and are split here.
void InputEventManager::listen(SceneObject& dispatcher) {
    UIEventListener& events = *UIEventListener::Get(&dispatcher);
    events.onClick = [](SceneObject*) { tell(&T::onClick); };
    events.onPress = [](SceneObject*, bool down) { tell(down ? &T::onPress : &T::onRelease); };
    events.onDragStart = [](SceneObject*) { tell(&T::onDragStart); };
    events.onDragEnd = [](SceneObject*) { tell(&T::onDragEnd); };
    events.onDrag = [](SceneObject*, Vector2 delta) { tell(&T::onDrag, delta); };
    events.onScroll = [](SceneObject*, float delta) {
        LuaFunction(Instance().onScroll).call(delta);
    };
}

void InputEventManager::OnUpdate() {
    // Repeated at each update to follow changes of the screen or the root.
    if (SceneEventDispatcher) cover_screen(*SceneEventDispatcher);
    // Must come before the bindings, which read the set of typed keys it keeps.
    tell_typing_apart();
    tell_of_keys(keyBindDown, typed_, Input::key_down);
    tell_of_keys(keyBindPress, typed_, Input::key);
    // The platform's exit dialog opens when the back key is released and no function bound to its
    // release answered true. Answers to the down and held bindings don't count.
    if (!tell_of_keys(keyBindUp, typed_, Input::key_up) && Input::key_up(Key::kEscape)) {
        PlatformSDK::Instance().CallPlatformFunc("ExitDialog");
    }
}

// The key that ends it, such as tab, has taken the focus from the field by now.
void InputEventManager::tell_typing_apart() {
    const bool typing = UICamera::inputHasFocus();
    // Focus at the last update or now will do. When tab leaves a field, the old value is true and
    // the new one false, and the key still counts as typed. The exchange comes before the early
    // return so that the old value is never stale.
    const bool into_field = std::exchange(was_typing_, typing) || typing;
    if (!Input::any_key_down()) return;
    for (const Key key : UICamera::keys()) {
        if (key >= Key::kMouse0 || is_told_to_all(key) || !Input::key_down(key)) continue;
        // The mark is renewed only when the key goes down again. A key pressed in a field
        // therefore stays hidden from the held and up bindings too, even if the focus has left by
        // then.
        typed_.erase(int(key));
        if (into_field) typed_.insert(int(key));
    }
}

Vector2 InputEventManager::getTouchPos() const {
    return UICamera::currentTouch ? UICamera::currentTouch->pos : Vector2(0);
}

Vector3 InputEventManager::GetHitTerrianPos(Vector2 pos) {
    const Camera* const camera = MainCamera::GetMainCamera();
    std::optional<engine::RayHit> hit;
    if (camera) {
        // Only the terrain's layer is hit: layer 8 gives the mask 256. The & 31 keeps the shift
        // within 32 bits.
        hit = Physics::raycast(camera->screen_ray({pos, 0}), Physics::kAnyDistance,
                               1u << (CommonConst::TerrainLayer & 31));
    }
    // A miss returns the zero point, which could also be a real hit; this flag tells them apart
    // until the next call.
    m_isCanReach = hit.has_value();
    return hit ? hit->point : Vector3(0);
}

std::vector<int> InputEventManager::GetHitSceneObjectByScreenPos(
    Vector2 pos, const std::vector<int>& layers) const {
    std::vector<int> found;
    const Camera* const camera = MainCamera::GetMainCamera();
    if (!camera) return found;
    for (const engine::RayHit& hit : Physics::raycast_all(camera->screen_ray({pos, 0}))) {
        const SceneObject& object = hit.collider->object();
        // The layers given are those to leave out, so an empty list lets every hit through. An
        // object hit on several colliders is listed once for each.
        if (std::ranges::count(layers, object.layer()) == 0) found.push_back(int(object.id()));
    }
    return found;
}

Vector3 InputEventManager::GetAcceleration() const { return Input::acceleration(); }

void InputEventManager::PrintObjectLog() {
    LuaScriptMgr* const scripts = LuaScriptMgr::Instance();
    if (scripts) scripts->CallLuaFunction("PrintLuaGloabTable");
    engine::lua::State* const state = engine::lua::State::live();
    if (!state) return;
    const engine::lua::ObjectTable& held = state->objects();
    std::map<std::string_view, int> counts;
    // Empty slots are passed over here, but the "obj count" below is the number of slots and
    // includes them.
    for (std::size_t slot = 0; slot < held.slots(); ++slot) {
        if (const auto* box = held.in_slot(slot)) ++counts[box->info->name()];
    }
    VLog::Log("Null object cnt  {0}", ObjectTranslator::GetNullObjCnt());
    VLog::Log("PrintountObjectsTypeCount_begin");
    VLog::Log("obj count :  {0}", held.slots());
    for (const auto& [name, count] : counts) VLog::Log("objectsTypeCount {0} : {1}", name, count);
    VLog::Log("PrintountObjectsTypeCount_end");
}

void InputEventManager::describe(engine::Describe<InputEventManager>& c) {
    constexpr std::string_view kKeyAndHandler = "key, callback()";
    // GetInstance has two forms. The one without an argument also makes the dispatcher; the one
    // with a number doesn't, and gives null when the look-up does.
    c.base<Singleton<T>>()
        .function<&T::with_dispatcher>("GetInstance")
        .function<[](int i) { return GetInstance(i) ? shared() : nullptr; }>("GetInstance", "i")
        .property<&T::onClick>("onClick", "position: Vector2")
        .property<&T::onPress>("onPress", "position: Vector2")
        .property<&T::onRelease>("onRelease", "position: Vector2")
        .property<&T::onDrag>("onDrag", "position: Vector2, delta: Vector2")
        .property<&T::onDragStart>("onDragStart", "position: Vector2")
        .property<&T::onDragEnd>("onDragEnd", "position: Vector2")
        .property<&T::onSlide>("onSlide", "")
        .property<&T::onScroll>("onScroll", "delta: number")
        .function<&T::getTouchPos>("getTouchPos")
        .function<&bind_key<&T::keyBindPress>>("RegisterKeyPressBind", kKeyAndHandler)
        .function<&bind_key<&T::keyBindUp>>("RegisterKeyUpBind", kKeyAndHandler)
        .function<&bind_key<&T::keyBindDown>>("RegisterKeyDownBind", kKeyAndHandler)
        .function<&T::GetHitTerrianPos>("GetHitTerrianPos", "pos")
        .function<&T::GetAcceleration>("GetAcceleration")
        .function<&T::IsCanReach>("IsCanReach")
        .function<&T::GetHitSceneObjectByScreenPos>("GetHitSceneObjectByScreenPos", "pos, layers");
}

}  // namespace client
