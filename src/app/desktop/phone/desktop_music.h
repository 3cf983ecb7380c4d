// `DesktopMusic`: the music of the desktop's audio player, one piece at a time. A new one fades in
// while the one before fades out.
#pragma once

#include <list>
#include <optional>

#include "app/desktop/phone/host_source.h"

namespace client {

class DesktopMusic {
public:
    bool loop = false;
    double gap = 0, fade = 0;  // seconds: of silence before it repeats, and of a change

    void play(engine::AudioClip* clip, float volume);
    // When the current piece is at its end, whether that loops or not.
    void play_next(engine::AudioClip* clip, float volume);
    void set_paused(bool paused);
    void seek(double seconds);
    void set_volume(float volume);

    void step(double seconds);  // each frame, and with 0 after a change

private:
    struct Piece {
        HostSource source;
        float volume;
        double share;  // of that, by its fade
    };
    struct Next {
        engine::Ref<engine::AudioClip> clip;
        float volume;
    };
    void follow(double seconds);

    std::optional<Piece> current_;
    std::list<Piece> leaving_;
    std::optional<Next> next_;
    double silence_ = 0;  // seconds since the current piece has ended
    bool paused_ = false;
};

}  // namespace client
