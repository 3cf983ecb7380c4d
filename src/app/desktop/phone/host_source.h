// `HostSource`: an `AudioSource` of the host's own, on an object that is kept across scenes. That
// is made with the first use, and again should the game destroy it.
#pragma once

#include "engine/audio/audio_source.h"

namespace client {

class HostSource {
public:
    HostSource() = default;
    HostSource(HostSource&& other) noexcept { std::swap(source_, other.source_); }
    HostSource& operator=(HostSource&& other) noexcept {
        std::swap(source_, other.source_);
        return *this;
    }
    ~HostSource() { end(); }

    engine::AudioSource* operator->();

    // It plays or is paused.
    bool busy() const { return source_ && (source_->playing() || source_->paused()); }

    // In place of whatever it did. The clip before it ends, here and with `end`,
    // unless somebody else holds that.
    void play(engine::AudioClip* clip, double from_second = 0);
    void end();

private:
    engine::Ref<engine::AudioSource> source_;
};

}  // namespace client
