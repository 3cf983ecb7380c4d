/*
 * Keeps one current piece and a list of those that fade out. `play` moves a running piece to that
 * list, and `step` shifts the shares, sets the volumes and drops what is silent or over. Once the
 * current source is quiet, `follow` starts the next piece or repeats this one. Volume, loop and
 * fade are only stored when set, and need a step to be heard.
 */
#include "app/desktop/phone/desktop_music.h"

#include <algorithm>

namespace client {

void DesktopMusic::play(engine::AudioClip* clip, float volume) {
    // A paused piece is dropped at once, without a fade.
    if (current_ && !paused_) leaving_.push_back(std::move(*current_));
    current_ = Piece{{}, volume, 0};
    current_->source->set_volume(fade > 0 ? 0 : volume);
    current_->source.play(clip);
    // Only after the source has the clip, which `follow` takes from `next_`.
    next_.reset();
    silence_ = 0;
    paused_ = false;
}

void DesktopMusic::play_next(engine::AudioClip* clip, float volume) {
    if (!current_) return play(clip, volume);
    clip->load_data();
    next_ = {clip, volume};
}

void DesktopMusic::set_paused(bool paused) {
    paused_ = paused;
    if (paused) leaving_.clear();
    if (current_) paused ? current_->source->pause() : current_->source->unpause();
}

void DesktopMusic::seek(double seconds) {
    if (current_) current_->source->set_time(seconds);
}

void DesktopMusic::set_volume(float volume) {
    if (current_) current_->volume = volume;
}

void DesktopMusic::step(double seconds) {
    if (!current_) return;
    if (!paused_ && !current_->source.busy()) follow(seconds);

    // With a fade of 2 seconds, a frame of 0.02 moves the share by 0.01. Without a fade, 1
    // completes it at once.
    const double change = fade <= 0 ? 1 : paused_ ? 0 : seconds / fade;
    const auto fade_by = [](Piece& piece, double by) {
        piece.share = std::clamp(piece.share + by, 0.0, 1.0);
        piece.source->set_volume(piece.volume * float(piece.share));
    };
    fade_by(*current_, change);
    for (Piece& piece : leaving_) fade_by(piece, -change);
    leaving_.remove_if([](const Piece& piece) { return piece.share == 0 || !piece.source.busy(); });

    // Only the source itself repeats without a gap.
    current_->source->set_loop(loop && gap <= 0 && !next_);
}

void DesktopMusic::follow(double seconds) {
    if (next_) return play(next_->clip.get(), next_->volume);
    // Silence is counted only for a loop.
    if (!loop || (silence_ += seconds) < gap) return;
    silence_ = 0;
    current_->source->play();
}

}  // namespace client
