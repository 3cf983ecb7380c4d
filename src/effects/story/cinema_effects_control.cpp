/*
 * Hangs listeners on a story's cameras, on its "GuiTrigger" child and on given models, and sorts
 * what they raise by event name into script callbacks, a fade panel or a blur on the camera.
 * `Init` sets the root first, because the camera and GUI steps both search below it. Payloads are
 * read by place, so their order must match that of the events that raise them. Names that no
 * branch knows, and model payloads that are too short, are dropped without a word.
 */
#include "effects/story/cinema_effects_control.h"

#include "core/log/vlog.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/scene/scene_object.h"
#include "model/model_data.h"
#include "render/effects/blurs/motion_blur_screen_effect_origin_ver.h"
#include "ui/framework/panels/ui_fade_in_out_panel.h"

namespace client {
namespace {

using Control = CinemaEffectsControl;
using Text = const std::string&;

// A payload that is too short, or holds another type at that place, yields `T()`: 0 for a number,
// an empty string for text.
template <typename T>
T value_at(const EffectPayload& payload, std::size_t place) {
    return place < payload.size() ? payload[place].get<T>().value_or(T()) : T();
}

template <typename T>
T& needed_on(SceneObject& object) {
    T* const present = object.component<T>();
    return present ? *present : *object.add_component<T>();
}

}  // namespace

// The weak pointer is locked anew for each event, so a hook that outlives the control does
// nothing, and the control can't go away while its handler runs. `std::invoke` lets member
// functions and lambdas that take a `Control&` pass through the same path.
template <typename Handler>
auto Control::listener(Handler handler) {
    return [weak = weak_from_this(), handler](auto&... values) {
        if (const auto control = weak.lock()) std::invoke(handler, *control, values...);
    };
}

void Control::Init(SceneObject& root) {
    storyPrefab = &root;
    InitCameraDelegate();
    InitGuiBehavior();
}

void Control::InitCameraDelegate() {
    if (!storyPrefab) return;
    for (const auto* camera : storyPrefab->components_in_children<engine::Camera>(true)) {
        // Skipping cameras that have a hook lets this run again for cameras that came later,
        // without a second hook on the old ones.
        if (camera->object().component<ImageEffectDelegate>()) continue;
        camera->object().add_component<ImageEffectDelegate>()->SetDelegate(
            listener(&Control::ImageEffectTriggerDelegate));
    }
}

void Control::InitGuiBehavior() {
    // Unlike the camera step, nothing here looks for an earlier run: a second `Init` on the same
    // root would add the listeners again.
    const engine::Transform* const trigger = storyPrefab->transform().find("GuiTrigger");
    if (!trigger) return;
    auto& gui = needed_on<CinemaGUIBehavior>(trigger->object());
    gui.onUIOpen.add(
        listener([](Control& c, Text panel) { c.onGuiEventCallback.call("open", panel); }));
    gui.onUIClose.add(
        listener([](Control& c, Text panel) { c.onGuiEventCallback.call("close", panel); }));
    gui.onUIEffect.add(listener(&Control::OnScreenEffect));
    gui.onCommonEvent.add(listener([](Control& c, Text name, Text parameters) {
        c.onGuiEventCallback.call("common_event", name, parameters);
    }));
}

void Control::InitModelDataDelegate(const ModelData* model) {
    SceneObject* const object = model ? model->GetInstanceObj() : nullptr;
    if (!object) return;
    engine::destroy_now(object->component<ModelEffectDelegate>());  // it may be calling just now
    object->add_component<ModelEffectDelegate>()->SetDelegate(
        listener(&Control::ModelEffectTriggerDelegate));
}

// Climbs to the root and joins the names on the way back. For Hero in Cutscene below the root this
// gives "Cutscene/Hero". The root itself is left out, unless it is `obj`.
std::string Control::GetObjPath(const engine::Transform& obj, const engine::Transform* root) {
    const engine::Transform* const parent = obj.parent();
    return parent && parent != root ? GetObjPath(*parent, root) + "/" + obj.name() : obj.name();
}

void Control::OnScreenEffect(Text name, const EffectPayload& payload) {
    if (name == "ScreenEffect") {
        onGuiEventCallback.call("screen_effect", value_at<std::string>(payload, 0),
                                value_at<float>(payload, 1));
    } else if (name == "BlackFadeIn" || name == "BlackFadeOut") {
        // A fade's payload is stay time, duration and colour, in that order.
        UIFadeInOutPanel* const fade = UIFadeInOutPanel::BeginFade();
        fade->fadeMode = name == "BlackFadeIn" ? fade->FADE_IN : fade->FADE_OUT;
        fade->stayTime = value_at<float>(payload, 0);
        fade->Init(value_at<float>(payload, 1), value_at<Color>(payload, 2), nullptr);
    }
}

void Control::ImageEffectTriggerDelegate(Text name, SceneObject& camera,
                                         const EffectPayload& payload) {
    // Stands before the test of the name, so that suppressed effects of any name are logged, not
    // just the blur.
    if (dontPlayPPS) return VLog::Log("[CinemaModule]Dont Show ScreenStack: {0}", name);
    if (name != "MotionBlur") return;
    // A blur already on the camera is used again and switched on, so repeated events don't pile up
    // components.
    auto& blur = needed_on<MotionBlurScreenEffectOriginVer>(camera);
    blur.set_enabled(true);
    blur.init(value_at<int>(payload, 0), value_at<float>(payload, 1), value_at<float>(payload, 2),
              value_at<float>(payload, 3), value_at<float>(payload, 4));
}

void Control::ModelEffectTriggerDelegate(Text name, SceneObject& actor, const EffectPayload& p) {
    const auto tell = [&](const auto&... values) {
        const engine::Transform* const root = storyPrefab ? &storyPrefab->transform() : nullptr;
        onModelEffectCallback.call(name, GetObjPath(actor.transform(), root), values...);
    };
    // Longer payloads are cut to the values that scripts expect. "Dissolve" is stricter: with any
    // count but 1 or 7 it isn't passed on.
    if ((name == "Blink" || name == "Common") && p.size() >= 2) tell(p[0], p[1]);
    if (name == "FadeOut" && p.size() >= 3) tell(p[0], p[1], p[2]);
    if (name == "Dissolve" && p.size() == 1) tell(p[0]);
    if (name == "Dissolve" && p.size() == 7) tell(p[0], p[1], p[2], p[3], p[4], p[5], p[6]);
}

}  // namespace client
