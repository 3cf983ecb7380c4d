/*
 * Keeps the enabled players in one list and gives them their turns. The animation step advances
 * each by the frame's time and poses those that aren't culled; the listener before a camera's
 * culling poses whoever was marked since. The first player to be enabled adds both listeners, the
 * last to leave removes them.
 */
#include "engine/animation/clip_player.h"

#include <cmath>
#include <vector>

#include "engine/application/time.h"
#include "engine/finite.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/frame.h"

namespace engine {
namespace {

// Posing calls nobody, so the list never changes while it is walked.
std::vector<ClipPlayer*> players;
bool any_unposed = false;
int step_listener = 0, camera_listener = 0;  // while there are players

}  // namespace

void ClipPlayer::set_speed(float speed) { speed_ = finite_or_zero(speed); }

void ClipPlayer::step(float seconds) {
    // Endless or undefined seconds let no time pass, but the pose is still written.
    if (std::isfinite(seconds)) advance(double(seconds) * speed_);
    pose();
    unposed_ = false;
}

void ClipPlayer::pose_before_drawing() { unposed_ = any_unposed = true; }

void ClipPlayer::enable() {
    if (players.empty()) {
        step_listener = Frame::animation.add(step_all);
        camera_listener = Camera::on_before_cull().add(pose_newcomers);
    }
    place_ = players.size();
    players.push_back(this);
    pose_before_drawing();
}

void ClipPlayer::disable() {
    // The last player fills the gap, so leaving takes no search, but the list's order changes.
    players[place_] = players.back();
    players[place_]->place_ = place_;
    players.pop_back();
    if (players.empty()) {
        Frame::animation.remove(step_listener);
        Camera::on_before_cull().remove(camera_listener);
    }
}

void ClipPlayer::step_all() {
    for (ClipPlayer* player : players) {
        player->advance(double(Time::delta()) * player->speed_);
        // The exchange stands first so that the mark is cleared in any case, and a marked player
        // is posed even when culled.
        if (std::exchange(player->unposed_, false) || !player->culled()) player->pose();
    }
    any_unposed = false;
}

void ClipPlayer::pose_newcomers(Camera&) {
    if (!std::exchange(any_unposed, false)) return;
    for (ClipPlayer* player : players) {
        if (player->unposed_) player->step(0);
    }
}

void ClipPlayer::describe(Describe<ClipPlayer>& c) {
    c.base<Component>()
        .property<&ClipPlayer::speed, &ClipPlayer::set_speed>("speed")
        .function<&ClipPlayer::step>("Step", "seconds");
}

}  // namespace engine
