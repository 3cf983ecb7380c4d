// The items of a `Cutscene`: components on the objects below it, each with the time at which it
// fires. The game adds its own by deriving from `ActorEvent` or `GlobalAction`.
#pragma once

#include "engine/scene/component.h"

namespace engine {

class AudioSource;
class Camera;

class CutsceneItem : public Component {
public:
    float firetime = 0;

    virtual double length() const { return 0; }

    virtual void trigger() {}
    // While it runs. Neither may call scripts.
    virtual void hold(bool /*paused*/) {}
    virtual void finish() {}  // after its length, or with the cutscene

    static void describe(Describe<CutsceneItem>& c);
};

// Names the actor of the events below it.
class ActorTrackGroup : public Component {
public:
    Ref<Transform> actor;

    static void describe(Describe<ActorTrackGroup>& c);
};

// Happens to the actor of the nearest group above it. Without one, nothing happens.
class ActorEvent : public CutsceneItem {
public:
    void trigger() final;

    static void describe(Describe<ActorEvent>& c);

protected:
    virtual void happen_to(SceneObject& actor) = 0;
};

// Puts the actor under the parent, where it keeps its place in the world.
class SetParentAction : public ActorEvent {
public:
    Ref<SceneObject> parent;

    static void describe(Describe<SetParentAction>& c);

private:
    void happen_to(SceneObject& actor) override;
};

// Lasts a while, and needs no actor.
class GlobalAction : public CutsceneItem {
public:
    float duration = 0;

    double length() const override { return duration; }

    static void describe(Describe<GlobalAction>& c);
};

// Shows the story through its camera.
class Shot : public GlobalAction {
public:
    Ref<Camera> camera;

    static void describe(Describe<Shot>& c);
};

// Plays an audio source, by default the one beside it, and stops it after the duration. Without a
// duration the sound may go on until the cutscene finishes.
class PlayAudioAction : public GlobalAction {
public:
    Ref<AudioSource> source;

    double length() const override;
    void trigger() override;
    void hold(bool paused) override;
    void finish() override;

    static void describe(Describe<PlayAudioAction>& c);

private:
    Ref<AudioSource> sounding_;
};

}  // namespace engine
