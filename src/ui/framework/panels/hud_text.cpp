/*
 * Plays curve animations on scene objects. A `begin` call finds or adds the component and either
 * starts fresh or blends out of the running animation; `play` then stores the new curves and takes
 * a first step. After that `UpdateHudText`, hooked in by `enable`, steps the enabled texts through
 * `OnUpdate`, which checks for the end, advances the blend and has `DoCurve` write the channels.
 * Offsets, turns and camera size are added to `origin_`, so it has to be cached before a channel
 * is written.
 */
#include "ui/framework/panels/hud_text.h"

#include "engine/application/time.h"
#include "engine/color.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "ui/toolkit/bridge/hud_hook.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

using engine::LuaFunction, engine::Time;

// The list is never freed, so a text disabled while the program's statics are being destroyed
// still finds it.
ChangingList<HUDText>& HUDText::sHUDTextList() {
    static auto* const list = new ChangingList<HUDText>(&HUDText::place_);
    return *list;
}

void HUDText::enable() {
    sHUDTextList().add(this);
    update_hud_texts = UpdateHudText;
}

// A `begin` may have come before this and moved the object already; caching again would take the
// moved place for the origin.
void HUDText::start() {
    if (!origin_) CacheAttr();
}

void HUDText::disable() { sHUDTextList().remove(this); }

void HUDText::UpdateHudText() {
    sHUDTextList().walk_with_newcomers([](HUDText& text) { text.OnUpdate(); });
}

// Also sets the clock to now. The fallbacks 1 and 0 are never applied, as each use checks for the
// widget or camera first.
void HUDText::CacheAttr() {
    startTime = Time::real();
    const Transform& place = transform();
    auto* const widget = object().component<UIWidget>();
    auto* const camera = object().component_in_children<Camera>();
    origin_ = {place.local_position(),
               place.local_scale(),
               place.local_euler_angles(),
               widget,
               widget ? widget->alpha() : 1,
               camera,
               camera ? camera->orthographic_size() : 0};
}

// The origin is taken from where the object stands now, so an offset left by a run that was cut
// short becomes part of it.
void HUDText::start_fresh() {
    blend_.reset();
    CacheAttr();
    stoped = false;
}

HUDText* HUDText::begin(SceneObject& object) {
    auto* const text = WDGTTools::AddMissingComponent<HUDText>(object);
    if (!text) return nullptr;
    // How far the old animation had got at its last step. The clock may have been reset after that
    // step, hence the lower limit of 0.
    const auto passed = float(std::max(text->lastCurveTime - text->startTime, 0.0));
    if (text->lerp > 0 && text->duration > passed) {
        // Copies the old curves before `play` overwrites them. With a duration of 3 s, last
        // stepped at 1.2 s, the old animation goes on from 1.2 and has 1.8 s left. `origin_`
        // stays, so both animations are offset from the same place.
        text->blend_ = Blend{*text, passed, passed, text->duration};
        text->startTime = Time::real();
        text->stoped = false;
    } else {
        text->start_fresh();
    }
    return text;
}

HUDText* HUDText::begin(SceneObject& object, float duration, HudCurves curves, LuaFunction ended) {
    // The `Ref` turns null if what `play` sets off ends the text, and the caller then gets null
    // instead of a dangling pointer.
    const Ref<HUDText> text = begin(object);
    if (text) text->play(duration, std::move(curves), std::move(ended));
    return text.get();
}

// Takes a new origin even if `lerp` is above 0 and another animation is still running.
HUDText* HUDText::begin_without_blend(SceneObject& object, float duration, HudCurves curves,
                                      LuaFunction ended) {
    const Ref<HUDText> text = WDGTTools::AddMissingComponent<HUDText>(object);
    if (!text) return nullptr;
    text->start_fresh();
    text->play(duration, std::move(curves), std::move(ended));
    return text.get();
}

void HUDText::play(float seconds, HudCurves curves, LuaFunction ended) {
    // Replaces the curves only, so channels missing from the new set lose their old curve, while
    // `rotateYAngle` and `lerp` stay as they were.
    static_cast<HudCurves&>(*this) = std::move(curves);
    duration = std::isnan(seconds) ? 0 : seconds;  // or it would never end
    luaCallBack = std::move(ended);
    // Shows the start of the curves without waiting for the panels' pass. If the text was already
    // stepped in this frame, it does nothing and the next frame shows them.
    OnUpdate();
}

// Plays again with the curves, duration and end function it has. Position, scale, alpha and camera
// size are put back first, because `DoCurve` leaves channels without a curve as they are.
void HUDText::Restart() {
    if (!origin_) CacheAttr();
    startTime = Time::real();
    stoped = false;
    transform().set_local_position(origin_->position);
    transform().set_local_scale(origin_->scale);
    if (origin_->widget) origin_->widget->set_alpha(origin_->alpha);
    if (origin_->camera) origin_->camera->set_orthographic_size(origin_->camera_size);
    OnUpdate();
}

void HUDText::OnUpdate() {
    // `curFrame` is empty before the first step and so differs from every frame number. Later it
    // stops a second step in the same frame, as when `play` and the panels' pass both get here.
    if (stoped || std::exchange(curFrame, Time::frame()) == Time::frame()) return;
    if (!origin_) CacheAttr();
    // Tests the time of the last step, not the present one, so the end of the curves is shown for
    // a frame. With a duration of 1.2 and steps at 1.19, 1.21 and 1.23, the second still draws and
    // the third ends it.
    if (lastCurveTime - startTime > duration) {
        stoped = true;
        // `stoped` is set before the call, so that an animation begun by the end function isn't
        // stopped again. The call goes through a copy since that `begin` replaces `luaCallBack`,
        // and no member is touched afterwards.
        LuaFunction(luaCallBack).call();
        return;
    }
    lastCurveTime = Time::real();
    if (blend_) advance_blend();
    DoCurve(float(lastCurveTime - startTime));
}

void HUDText::advance_blend() {
    // Old seconds per second of game time, such that the rest of the old animation fits into the
    // blend. From 1.2 to 3 with a new duration of 2 and a `lerp` of 0.5, it is 1.8 / 1 = 1.8.
    if (!blend_->speed) blend_->speed = (blend_->duration - blend_->from) / (duration * lerp);
    blend_->time += Time::delta() * *blend_->speed;
    // Negated so that NaN ends the blend too: a new duration of 0 makes the speed infinite, and
    // infinity times a frame time of 0 is NaN.
    if (!(blend_->time < blend_->duration)) blend_.reset();
}

// Mixes from the old curve to the new one. With a blend from 1.2 to 3 that is now at 2.1, the
// weight is 0.9 / 1.8 = 0.5. A channel that only the old animation has fades towards 0; one that
// only the new has counts in full at once. The divisor is above 0, because `begin` blends only
// when time is left.
float HUDText::value_of(Curve HudCurves::*channel, float time) const {
    const Curve& own = this->*channel;
    const float value = own ? own->evaluate(time) : 0;
    if (!blend_ || !(blend_->curves.*channel)) return value;
    const float weight = (blend_->time - blend_->from) / (blend_->duration - blend_->from);
    return glm::mix((blend_->curves.*channel)->evaluate(blend_->time), value,
                    engine::clamp01(weight));
}

void HUDText::DoCurve(float time) {
    using C = HudCurves;
    const auto value = [&](Curve C::*channel) { return value_of(channel, time); };
    // One curve is enough to write the whole position; axes without one get 0 and so stay at the
    // origin, unless a blend still moves them.
    if (xoffsetCurveList || yoffsetCurveList || zoffsetCurveList) {
        Vector3 offset{value(&C::xoffsetCurveList), value(&C::yoffsetCurveList),
                       value(&C::zoffsetCurveList)};
        if (std::abs(rotateYAngle) > 0.01f)
            offset = engine::from_euler({0, rotateYAngle, 0}) * offset;
        transform().set_local_position(origin_->position + offset);
    }
    if (xrotCurveList || yrotCurveList || zrotCurveList) {
        const Vector3 turn{value(&C::xrotCurveList), value(&C::yrotCurveList),
                           value(&C::zrotCurveList)};
        // The degrees are added axis by axis before the conversion, so this is not one rotation
        // applied after another.
        transform().set_local_rotation(engine::from_euler(origin_->angles + turn));
    }
    if (alphaCurveList && origin_->widget) {
        origin_->widget->set_alpha(std::max(value(&C::alphaCurveList), 0.0f));
    }
    if (cameraScaleCurveList && origin_->camera) {
        origin_->camera->set_orthographic_size(origin_->camera_size +
                                               value(&C::cameraScaleCurveList));
    }
    // The same value goes to all three axes and replaces the origin's scale: a curve at 1 gives 1
    // even if the object began at 0.5.
    if (scaleCurveList) transform().set_local_scale(Vector3(value(&C::scaleCurveList)));
}

// Shared by both classes below, so that records and texts have the same field names in scripts.
// The template can stay in this file because both uses are here.
template <typename T>
void HudAnimation::describe_fields(engine::Describe<T>& c) {
    c.template setting<&T::xoffsetCurveList>("xoffsetCurveList")
        .template setting<&T::yoffsetCurveList>("yoffsetCurveList")
        .template setting<&T::zoffsetCurveList>("zoffsetCurveList")
        .template setting<&T::alphaCurveList>("alphaCurveList")
        .template setting<&T::scaleCurveList>("scaleCurveList")
        .template setting<&T::xrotCurveList>("xrotCurveList")
        .template setting<&T::yrotCurveList>("yrotCurveList")
        .template setting<&T::zrotCurveList>("zrotCurveList")
        .template setting<&T::cameraScaleCurveList>("cameraScaleCurveList")
        .template setting<&T::duration>("duration")
        .template setting<&T::rotateYAngle>("rotateYAngle")
        .template setting<&T::animationName>("animationName")
        .template setting<&T::type>("type")
        .template setting<&T::animationStartTime>("animationStartTime");
}

void HUDTextData::describe(engine::Describe<HUDTextData>& c) { describe_fields(c.base<Asset>()); }

// The forms of `begin` differ in their number of arguments: 1, 11, 12, 7 and 6. The two with a
// camera curve start without a blend.
void HUDText::describe(engine::Describe<HUDText>& c) {
    using Object = SceneObject&;
    describe_fields(c.base<Component>());
    c.setting<&HUDText::lerp>("lerp")
        .property<&HUDText::luaCallBack>("luaCallBack", "")
        .function<[](Object object) { return begin(object); }>("begin", "object")
        .function<[](Object object, float seconds, Curve x, Curve y, Curve z, Curve scale,
                     Curve xrot, Curve yrot, Curve zrot, Curve alpha, LuaFunction ended) {
            // Designated initializers must follow the order of the fields in `HudCurves`, not that
            // of the arguments, where alpha comes last.
            const HudCurves curves{
                .xoffsetCurveList = x,
                .yoffsetCurveList = y,
                .zoffsetCurveList = z,
                .alphaCurveList = alpha,
                .scaleCurveList = scale,
                .xrotCurveList = xrot,
                .yrotCurveList = yrot,
                .zrotCurveList = zrot,
            };
            return begin(object, seconds, curves, ended);
        }>("begin", "object, seconds, x, y, z, scale, xrot, yrot, zrot, alpha, ended()")
        .function<[](Object object, float seconds, Curve x, Curve y, Curve z, Curve scale,
                     Curve xrot, Curve yrot, Curve zrot, Curve alpha, Curve camera,
                     LuaFunction ended) {
            const HudCurves curves{
                .xoffsetCurveList = x,
                .yoffsetCurveList = y,
                .zoffsetCurveList = z,
                .alphaCurveList = alpha,
                .scaleCurveList = scale,
                .xrotCurveList = xrot,
                .yrotCurveList = yrot,
                .zrotCurveList = zrot,
                .cameraScaleCurveList = camera,
            };
            return begin_without_blend(object, seconds, curves, ended);
        }>("begin", "object, seconds, x, y, z, scale, xrot, yrot, zrot, alpha, camera, ended()")
        .function<[](Object object, float seconds, Curve x, Curve y, Curve scale, Curve alpha,
                     LuaFunction ended) {
            const HudCurves curves{
                .xoffsetCurveList = x,
                .yoffsetCurveList = y,
                .alphaCurveList = alpha,
                .scaleCurveList = scale,
            };
            return begin(object, seconds, curves, ended);
        }>("begin", "object, seconds, x, y, scale, alpha, ended()")
        .function<[](Object object, float seconds, Curve x, Curve y, Curve camera,
                     LuaFunction ended) {
            const HudCurves curves{
                .xoffsetCurveList = x,
                .yoffsetCurveList = y,
                .cameraScaleCurveList = camera,
            };
            return begin_without_blend(object, seconds, curves, ended);
        }>("begin", "object, seconds, x, y, camera, ended()")
        .function<&HUDText::stop>("stop")
        .function<&HUDText::Restart>("Restart")
        .function<&HUDText::UpdateHudText>("UpdateHudText");
}

}  // namespace client
