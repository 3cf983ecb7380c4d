/*
 * Runs a timeline over the items below the object. Preparing turns them into a schedule of spans,
 * and each update fires the beginnings and ends that have come due, then stops at the duration. A
 * span's index is also the index of its item in items_, so the two are replaced together and only
 * between runs.
 */
#include "engine/sequencer/cutscene.h"

#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "engine/sequencer/cutscene_items.h"

namespace engine {

void Cutscene::prepare() {
    if (state_ == State::kPlaying || state_ == State::kPaused) return;
    const auto items = object().components_in_children<CutsceneItem>(true);
    items_.assign(items.begin(), items.end());
    std::vector<TimeSpan> spans;
    for (const CutsceneItem* item : items) {
        spans.push_back(TimeSpan::of(item->firetime, item->length()));
    }
    schedule_ = Schedule(std::move(spans));
    prepared_ = true;
}

void Cutscene::play() {
    if (state_ == State::kPlaying) return;
    if (state_ == State::kPaused) {
        hold_items(false);
    } else {
        if (!prepared_) prepare();
        // The gathered items serve one run; the next play gathers them anew unless prepare is
        // called before it.
        prepared_ = false;
        time_ = 0;
        ++runs_;
        for (const Ref<CutsceneItem>& item : items_) {
            const Shot* const shot = as<Shot>(item.get());
            // switch_camera turns off only the camera it turned on itself, so the others have to
            // be off from the start.
            if (shot && shot->camera) shot->camera->set_enabled(false);
        }
    }
    state_ = State::kPlaying;
    played_in_frame_ = Time::frame();
}

void Cutscene::pause() {
    if (state_ != State::kPlaying) return;
    state_ = State::kPaused;
    hold_items(true);
}

void Cutscene::hold_items(bool held) {
    for (const std::size_t running : schedule_.running()) {
        if (items_[running]) items_[running]->hold(held);
    }
}

void Cutscene::stop() {
    if (std::exchange(state_, State::kFinished) == State::kFinished) return;
    // Emptied before the items finish, so that switch_camera finds no running shot and turns the
    // last camera off.
    const Schedule broken_off = std::exchange(schedule_, Schedule());
    prepared_ = false;
    for (const std::size_t running : broken_off.running()) {
        if (items_[running]) items_[running]->finish();
    }
    switch_camera();
    finished();
}

void Cutscene::update() {
    if (state_ != State::kPlaying) return;
    const double end = std::max(0.0f, duration);
    const double passed = played_in_frame_ == Time::frame() ? 0 : Time::delta();
    // Once fire_up_to has given false, this may be destroyed, so time_ is read only after true.
    if (fire_up_to(std::min(time_ + passed, end)) && time_ >= end) stop();
}

// False when an item has broken it off.
bool Cutscene::fire_up_to(double time) {
    const Ref<Cutscene> self = this;
    const std::uint32_t run = runs_;
    // Asks self first, as the other two are members. The run number tells a cutscene that an item
    // stopped and started again from one that simply went on.
    const auto going = [&] { return self && state_ == State::kPlaying && runs_ == run; };
    while (going()) {
        const std::optional<Schedule::Edge> edge = schedule_.next(time);
        if (!edge) {
            time_ = time;
            return true;
        }
        time_ = edge->time;
        CutsceneItem* const item = items_[edge->span].get();
        if (!item) continue;
        if (!edge->begins) {
            item->finish();
        } else if (item->active()) {
            item->trigger();
        }
        if (as<Shot>(item)) switch_camera();
    }
    return false;
}

void Cutscene::switch_camera() {
    Camera* wanted = nullptr;
    const std::vector<std::size_t>& running = schedule_.running();
    for (auto latest = running.rbegin(); latest != running.rend() && !wanted; ++latest) {
        const Shot* const shot = as<Shot>(items_[*latest].get());
        // A shot that is inactive or has no camera leaves wanted null, and the search goes on to
        // the one that began before it.
        if (shot && shot->active()) wanted = shot->camera.get();
    }
    if (camera_.get() == wanted) return;
    if (camera_) camera_->set_enabled(false);
    camera_ = wanted;
    if (!wanted) return;
    wanted->set_enabled(true);
    wanted->object().set_active(true);
}

void Cutscene::describe(Describe<Cutscene>& c) {
    c.base<Component>().stored<&Cutscene::duration>("duration");
}

}  // namespace engine
