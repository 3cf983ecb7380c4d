/*
 * Shows one video over the whole screen, on an object made for it. `play` sets up a `VideoPlayer`
 * without a target, and two listeners on `Frame` do the rest: one ends the movie on a press, the
 * other draws the current picture. The player's own events destroy the object at the end or on an
 * error.
 */
#include "engine/video/movie.h"

#include <algorithm>

#include "engine/application/input.h"
#include "engine/application/log.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/graphics.h"
#include "engine/object/describe.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene_object.h"
#include "engine/video/video_player.h"

namespace engine {
namespace {

Ref<Movie> current;

Vector2 share_of_screen(Vector2 video, Vector2 screen, Movie::Scaling scaling) {
    // A 1920x1080 video on a 960x1080 screen has the share (2, 1). Fitting divides by the larger
    // part and gives (1, 0.5), with bars. Filling divides by the smaller and stays (2, 1), so the
    // sides are cut.
    const Vector2 share = video / screen;
    switch (scaling) {
        case Movie::Scaling::kNone:
            return share;
        case Movie::Scaling::kFill:
            return share / std::min(share.x, share.y);
        case Movie::Scaling::kStretch:
            return {1, 1};
        default:
            return share / std::max(share.x, share.y);
    }
}

}  // namespace

void Movie::play(std::string path, Color background, Control control, Scaling scaling) {
    if (current) destroy_now(&current->object());
    SceneObject* const object = SceneObject::create("Movie");
    object->keep_across_scenes();
    current = object->add_component<Movie>();
    current->background_ = {background.r, background.g, background.b, 1};
    current->control_ = control;
    current->scaling_ = scaling;

    auto* const player = object->add_component<VideoPlayer>();
    current->player_ = player;
    player->path = std::move(path);
    player->audio_source = object->add_component<AudioSource>();
    // Not `destroy_now`: both handlers are called from within the player's `update`, and the one
    // for errors still reads `path` afterwards.
    player->on_end = [](VideoPlayer* ended) { destroy(&ended->object()); };
    player->on_error = [](VideoPlayer* failed, const std::string& why) {
        destroy(&failed->object());
        log_error("the movie " + failed->path + " can't be played: " + why);
    };
    player->play();
}

void Movie::enable() {
    events_ = Frame::events.add([this] {
        // The presses are taken first, even when they can't end the movie. With the operands
        // swapped, a hidden control would leave them to the game.
        if (Input::take_new_presses() && control_ != Control::kHidden) destroy(&object());
    });
    overlay_ = Frame::overlay.add([this] { draw(); });
}

void Movie::disable() {
    Frame::events.remove(events_);
    Frame::overlay.remove(overlay_);
}

void Movie::draw() {
    RenderTexture& screen = *Graphics::screen();
    if (player_ && player_->prepared()) {
        const Vector2 video(player_->width(), player_->height());
        const Vector2 share = share_of_screen(video, {screen.width(), screen.height()}, scaling_);
        player_->draw(screen, share, background_);
    } else {
        // Until the first picture is there, the background alone covers the screen.
        Graphics::set_target(&screen);
        Graphics::clear(true, false, background_);
    }
}

void Movie::describe(Describe<Movie>& c) { c.base<Component>(); }

}  // namespace engine
