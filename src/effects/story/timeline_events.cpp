/*
 * Turns the clips of a story's timeline into behaviours that run while the clip plays. An asset's
 * `create` looks up its story through the director, under the name that `TimelineHelper` has bound
 * before, and copies the settings into a behaviour. One kind passes a named event to a script
 * through `TLEventProxy`; the others look for the story's enabled camera when they start, and work
 * on its picture. Two of these share `StackEvent`, which switches an effect on, drives one number
 * by a curve and switches the effect off at a pause.
 */
#include "effects/story/timeline_events.h"

#include "core/log/vlog.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/timeline/playable_director.h"
#include "render/effects/image_effect_manager.h"
#include "render/stack/hdr_helper.h"

namespace client {
namespace {

// A shot that is over leaves its camera switched off, on an object that stays active.
engine::SceneObject* camera_at_work(const engine::SceneObject* story) {
    // Both a story that was never bound and one without an enabled camera end in null, so callers
    // have a single case to test.
    if (!story) return nullptr;
    for (const engine::Camera* camera : story->components_in_children<engine::Camera>()) {
        if (camera->enabled()) return &camera->object();
    }
    return nullptr;
}

using engine::Curve;
using engine::Describe;
using engine::PlayableBehaviour;
using engine::PlayableDirector;
using engine::Ref;
using engine::SceneObject;
using Behaviour = std::unique_ptr<PlayableBehaviour>;

// Copies the strings out of the asset, and tests the proxy at each use, since the reference may
// not have been bound.
class TLLuaEvent : public PlayableBehaviour {
public:
    TLLuaEvent(const TLLuaEventAsset& asset, TLEventProxy* proxy)
        : eventName(asset.eventName), eventParams(asset.eventParams), eventProxy(proxy) {}

    void on_play(Start start) override {
        if (start.resumed) return;
        // Logged even without a proxy, then with an empty name, so an event that had nowhere to go
        // still leaves a trace.
        VLog::Log("[TLLuaEvent]OnBehaviourPlay, {0}, {1}", eventProxy ? eventProxy->name() : "",
                  eventParams);
        if (eventProxy) eventProxy->FireEvent(eventName, eventParams);
    }

private:
    std::string eventName, eventParams;
    Ref<TLEventProxy> eventProxy;
};

// Keeps one effect of the camera's stack on, and one of its numbers on a curve.
class StackEvent : public PlayableBehaviour {
public:
    // The two member pointers say which effect is switched and which of its numbers the curve
    // writes, so a subclass adds no frame code, just its fixed settings in `set_up`.
    StackEvent(SceneObject* root, std::optional<Curve> curve, void (HDRHelper::*set_open)(bool),
               float HDRHelper::*driven)
        : rootObject(root), curve(std::move(curve)), set_open_(set_open), driven_(driven) {}

    // Looks for the camera anew at each start, as another shot may be at work by then. `passTime`
    // is left alone, so a resumed clip goes on along its curve where it was held.
    void on_play(Start start) override {
        const SceneObject* const camera = camera_at_work(rootObject.get());
        hdr = camera ? camera->component<HDRHelper>() : nullptr;
        allTime = float(start.duration);
        if (!hdr) return;
        (*hdr.*set_open_)(true);
        // Comes before the first frame's curve value, which may then replace a number that is set
        // here.
        set_up(*hdr);
    }

    void on_frame(float delta) override {
        passTime += delta;
        // The time counts on even without a stack or a curve. A duration of 0 returns here too,
        // before the division below, and past the end the last value written stays.
        if (!hdr || !curve || passTime >= allTime) return;
        // The curve runs over the share of the clip, not over seconds: 0.5 seconds into a clip of
        // 2 it is read at 0.25.
        const float value = curve->evaluate(passTime / allTime);
        // A curve can give a value that is no number; the stack then keeps the one from the frame
        // before.
        if (std::isfinite(value)) *hdr.*driven_ = value;
    }

    // Uses the stack found in `on_play` and doesn't search again, so the effect goes off on the
    // camera where it went on, even if another is enabled by now.
    void on_pause() override {
        if (hdr) (*hdr.*set_open_)(false);
    }

private:
    virtual void set_up(HDRHelper& stack) = 0;

    Ref<SceneObject> rootObject;
    std::optional<Curve> curve;
    void (HDRHelper::*set_open_)(bool);
    float HDRHelper::*driven_;
    Ref<HDRHelper> hdr;
    float allTime = 0, passTime = 0;
};

class TLColorFadingEvent : public StackEvent {
public:
    TLColorFadingEvent(const TLColorFadingEventAsset& asset, SceneObject* root)
        : StackEvent(root, asset.curve, &HDRHelper::set_OpenColorFading,
                     &HDRHelper::cf_fadingprogress),
          color(asset.color) {}

private:
    void set_up(HDRHelper& stack) override { stack.cf_fadingColor = color; }

    engine::Color color;
};

class TLDOFEvent : public StackEvent {
public:
    TLDOFEvent(const TLDOFEventAsset& asset, SceneObject* root)
        : StackEvent(root, asset.curve, &HDRHelper::set_OpenDOF, &HDRHelper::focusDistance),
          focalLength(asset.focalLength),
          aperture(asset.aperture) {}

private:
    void set_up(HDRHelper& stack) override {
        stack.focalLength = focalLength;
        stack.aperture = aperture;
        // Stands until the curve writes its first value, and for the whole clip without a curve.
        // It is written again on a resume.
        stack.focusDistance = 10;
    }

    float focalLength, aperture;
};

class TLScreenEffectEvent : public PlayableBehaviour {
public:
    TLScreenEffectEvent(const TLScreenEffectEventAsset& asset, SceneObject* root)
        : rootObject(root),
          distanceCurve(asset.distanceCurve),
          strengthCurve(asset.strengthCurve),
          downSample(asset.downSample),
          duration(asset._duration) {}

    // Doesn't ask whether the clip is resumed, so each start launches a blur. Nothing is kept of
    // it here, and there is no `on_pause` to end it early.
    void on_play(Start) override {
        SceneObject* const camera = camera_at_work(rootObject.get());
        if (!camera) return;
        ImageEffectManager::PlayMotionBlurScreenEffect(*camera, distanceCurve, strengthCurve,
                                                       downSample, duration);
    }

private:
    Ref<SceneObject> rootObject;
    std::optional<Curve> distanceCurve, strengthCurve;
    int downSample;
    float duration;
};

}  // namespace

void TLEventProxy::FireEvent(const std::string& eventType, const std::string& eventParams) {
    // Made for the log alone: it shows whether a script has set its callback.
    const char* const callback = luacb ? "function" : "";
    VLog::Log("[TLEventProxy]FireEvent, {0}, {1}, {2}", callback, eventType, eventParams);
    // An event that shows up in the log as FireEvent but not as FireEvent2 was stopped here, for
    // want of a callback.
    if (!luacb) return;
    VLog::Log("[TLEventProxy]FireEvent2, {0}, {1}, {2}", callback, eventType, eventParams);
    luacb.call(eventType, eventParams);
}

void TLEventProxy::describe(Describe<TLEventProxy>& c) {
    c.base<Component>()
        .property<&TLEventProxy::luacb>("luacb", "type: string, parameters: string")
        .function<&TLEventProxy::FireEvent>("FireEvent", "eventType, eventParams");
}

// The name has to be bound before the director creates its behaviours, which `bind_events` in
// `timeline_helper.cpp` does; otherwise the event has no proxy to go to.
Behaviour TLLuaEventAsset::create(const PlayableDirector& director) const {
    return std::make_unique<TLLuaEvent>(*this, director.resolve<TLEventProxy>(eventProxy.name));
}

void TLLuaEventAsset::describe(Describe<TLLuaEventAsset>& c) {
    using T = TLLuaEventAsset;
    c.base<ClipAsset>()
        .stored<&T::eventName>("eventName")
        .stored<&T::eventParams>("eventParams")
        .stored<&T::eventProxy>("eventProxy")
        .stored<&T::rjTime>("rjTime")
        .stored<&T::rongjieCurve>("rongjieCurve");
}

void TLPictureEventAsset::describe(Describe<TLPictureEventAsset>& c) {
    c.base<ClipAsset>().stored<&TLPictureEventAsset::rootObject>("rootObject");
}

Behaviour TLColorFadingEventAsset::create(const PlayableDirector& director) const {
    return std::make_unique<TLColorFadingEvent>(*this, director.reference(rootObject.name));
}

void TLColorFadingEventAsset::describe(Describe<TLColorFadingEventAsset>& c) {
    using T = TLColorFadingEventAsset;
    // Its base is the picture clip and not `ClipAsset`, which brings the stored `rootObject`
    // along; the two assets below do the same.
    c.base<TLPictureEventAsset>().stored<&T::color>("color").stored<&T::curve>("curve");
}

Behaviour TLDOFEventAsset::create(const PlayableDirector& director) const {
    return std::make_unique<TLDOFEvent>(*this, director.reference(rootObject.name));
}

void TLDOFEventAsset::describe(Describe<TLDOFEventAsset>& c) {
    using T = TLDOFEventAsset;
    c.base<TLPictureEventAsset>()
        .stored<&T::focalLength>("focalLength")
        .stored<&T::focusDistance>("focusDistance")
        .stored<&T::aperture>("aperture")
        .stored<&T::curve>("curve");
}

Behaviour TLScreenEffectEventAsset::create(const PlayableDirector& director) const {
    return std::make_unique<TLScreenEffectEvent>(*this, director.reference(rootObject.name));
}

void TLScreenEffectEventAsset::describe(Describe<TLScreenEffectEventAsset>& c) {
    using T = TLScreenEffectEventAsset;
    c.base<TLPictureEventAsset>()
        .stored<&T::distanceCurve>("distanceCurve")
        .stored<&T::strengthCurve>("strengthCurve")
        .stored<&T::downSample>("downSample")
        .stored<&T::_duration>("_duration");
}

}  // namespace client
