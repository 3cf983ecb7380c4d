// The game's own clips of a timeline. `TimelineHelper` gives them their story; one that has none,
// or whose story's first camera at work has no `HDRHelper` where it needs one, does nothing.
#pragma once

#include <optional>
#include <string>

#include "engine/animation/curve.h"
#include "engine/lua/values.h"
#include "engine/scene/component.h"
#include "engine/timeline/playable.h"

namespace client {

// Stands on a story's root, and passes its timeline's events to a script.
class TLEventProxy : public engine::Component {
public:
    engine::LuaFunction luacb;

    void FireEvent(const std::string& eventType, const std::string& eventParams);

    static void describe(engine::Describe<TLEventProxy>& c);
};

// Fires at the clip's start, but not again after a pause.
class TLLuaEventAsset : public engine::ClipAsset {
public:
    std::string eventName, eventParams;
    engine::ExposedReference eventProxy;

    // Only kept.
    int rjTime = 1;
    std::optional<engine::Curve> rongjieCurve;

    std::unique_ptr<engine::PlayableBehaviour> create(
        const engine::PlayableDirector& director) const override;
    static void describe(engine::Describe<TLLuaEventAsset>& c);
};

// A clip that changes the picture of its story.
class TLPictureEventAsset : public engine::ClipAsset {
public:
    engine::ExposedReference rootObject;

    static void describe(engine::Describe<TLPictureEventAsset>& c);
};

class TLColorFadingEventAsset : public TLPictureEventAsset {
public:
    engine::Color color{0, 0, 0, 0};
    std::optional<engine::Curve> curve;  // how far it has faded, over the clip from 0 to 1

    std::unique_ptr<engine::PlayableBehaviour> create(
        const engine::PlayableDirector& director) const override;
    static void describe(engine::Describe<TLColorFadingEventAsset>& c);
};

class TLDOFEventAsset : public TLPictureEventAsset {
public:
    float focalLength = 50, aperture = 5.6f;
    float focusDistance = 10;            // only kept
    std::optional<engine::Curve> curve;  // the distance in focus, likewise; 10 without one

    std::unique_ptr<engine::PlayableBehaviour> create(
        const engine::PlayableDirector& director) const override;
    static void describe(engine::Describe<TLDOFEventAsset>& c);
};

// Starts a radial blur, which lasts `_duration`, however long the clip is.
class TLScreenEffectEventAsset : public TLPictureEventAsset {
public:
    std::optional<engine::Curve> distanceCurve, strengthCurve;
    int downSample = 4;
    float _duration = 1;

    std::unique_ptr<engine::PlayableBehaviour> create(
        const engine::PlayableDirector& director) const override;
    static void describe(engine::Describe<TLScreenEffectEventAsset>& c);
};

}  // namespace client
