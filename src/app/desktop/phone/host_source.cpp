/*
 * Plays the host's clips one at a time on a single audio source, where each new clip pushes out
 * the one before.
 */
#include "app/desktop/phone/host_source.h"

#include "engine/content/unused_assets.h"
#include "engine/scene/scene_object.h"

namespace client {

engine::AudioSource* HostSource::operator->() {
    if (!source_) {
        engine::SceneObject* const home = engine::SceneObject::create("HostSound");
        home->keep_across_scenes();
        source_ = home->add_component<engine::AudioSource>();
    }
    return source_.get();
}

void HostSource::play(engine::AudioClip* clip, double from_second) {
    // Going through the operator makes the source if need be, so the lines below can use it
    // directly.
    engine::AudioClip* const before = (*this)->clip();
    source_->stop();
    source_->set_clip(clip);
    source_->set_time(from_second);
    source_->play();
    // Only now has the source let go of the old clip.
    if (before) engine::unload_if_unused(before);
}

void HostSource::end() {
    if (!source_) return;
    play(nullptr);
    engine::destroy(&source_->object());
    source_ = nullptr;
}

}  // namespace client
