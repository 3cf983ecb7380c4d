/*
 * Gives the cutscene's items their effects. An event looks up its actor when it fires, so
 * regrouping takes effect until then, while a sound is remembered from trigger to finish. Shot has
 * no effect of its own here, since the cutscene switches the cameras.
 */
#include "engine/sequencer/cutscene_items.h"

#include <limits>

#include "engine/audio/audio_source.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace engine {

void ActorEvent::trigger() {
    const auto* const group = object().component_in_parents<ActorTrackGroup>();
    if (group && group->actor) happen_to(group->actor->object());
}

void SetParentAction::happen_to(SceneObject& actor) {
    // Without a parent nothing happens; passing null on would move the actor to the root.
    if (parent) actor.transform().set_parent(&parent->transform());
}

double PlayAudioAction::length() const {
    // A length of 0 would end the sound at the moment it starts.
    return duration > 0 ? duration : std::numeric_limits<double>::infinity();
}

void PlayAudioAction::trigger() {
    // Remembered so that hold and finish reach the source that was started, even if source has
    // changed since.
    sounding_ = source ? source.get() : object().component<AudioSource>();
    if (sounding_) sounding_->play();
}

void PlayAudioAction::hold(bool paused) {
    if (sounding_) paused ? sounding_->pause() : sounding_->unpause();
}

void PlayAudioAction::finish() {
    if (const auto sound = std::exchange(sounding_, nullptr)) sound->stop();
}

void CutsceneItem::describe(Describe<CutsceneItem>& c) {
    c.base<Component>().stored<&CutsceneItem::firetime>("firetime");
}

void ActorTrackGroup::describe(Describe<ActorTrackGroup>& c) {
    c.base<Component>().stored<&ActorTrackGroup::actor>("actor");
}

void ActorEvent::describe(Describe<ActorEvent>& c) { c.base<CutsceneItem>(); }

void SetParentAction::describe(Describe<SetParentAction>& c) {
    c.base<ActorEvent>()
        .stored<&SetParentAction::parent>("parent")
        .property<&SetParentAction::parent>("parent");
}

void GlobalAction::describe(Describe<GlobalAction>& c) {
    c.base<CutsceneItem>().stored<&GlobalAction::duration>("duration");
}

void Shot::describe(Describe<Shot>& c) { c.base<GlobalAction>().stored<&Shot::camera>("camera"); }

void PlayAudioAction::describe(Describe<PlayAudioAction>& c) {
    c.base<GlobalAction>().stored<&PlayAudioAction::source>("source");
}

}  // namespace engine
