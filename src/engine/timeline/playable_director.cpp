/*
 * Turns game time into calls on behaviours and mixers. play() builds a Run, update() moves time_
 * along the schedule's edges, calls the running behaviours and then shows the mixers, and stop()
 * gives the run up. Scripts called on the way may start, stop or move the same director, so each
 * order raises orders_, and update() and pass_up_to() compare it with an earlier copy before they
 * go on.
 */
#include "engine/timeline/playable_director.h"

#include "engine/application/time.h"
#include "engine/object/describe.h"

namespace engine {

struct PlayableDirector::Run {
    struct Clip {
        std::unique_ptr<PlayableBehaviour> behaviour;
        double duration;
    };

    std::vector<Clip> clips;  // by the schedule's spans
    std::vector<std::unique_ptr<TrackMixer>> mixers;
    Schedule schedule;
    double duration = 0;

    void pause(const std::vector<std::size_t>& spans) {
        for (const std::size_t span : spans) clips[span].behaviour->on_pause();
    }
    void start(std::size_t span, bool resumed) {
        clips[span].behaviour->on_play({clips[span].duration, resumed});
    }
};

void PlayableDirector::set_asset(TimelineAsset* asset) {
    if (std::exchange(asset_, asset).get() != asset) stop();
}

void PlayableDirector::set_reference(const std::string& name, SceneObject* object) {
    std::erase_if(references_, [&](const Reference& known) { return known.name == name; });
    references_.push_back({name, object});
}

SceneObject* PlayableDirector::reference(const std::string& name) const {
    const auto found = std::ranges::find(references_, name, &Reference::name);
    return found == references_.end() ? nullptr : found->object.get();
}

std::shared_ptr<PlayableDirector::Run> PlayableDirector::build() const {
    auto run = std::make_shared<Run>();
    std::vector<TimeSpan> spans;
    for (const Ref<TrackAsset>& track : asset_->tracks) {
        if (!track) continue;
        if (auto mixer = track->create(*this)) run->mixers.push_back(std::move(mixer));
        for (const TimelineClip& clip : track->clips) {
            auto behaviour = clip.asset ? clip.asset->create(*this) : nullptr;
            if (!behaviour) continue;
            // Pushed in step with `spans`, so that a number from the schedule also finds the
            // behaviour. Clips without a behaviour get no span.
            run->clips.push_back({std::move(behaviour), clip.span.length()});
            spans.push_back(clip.span);
        }
    }
    run->schedule = Schedule(std::move(spans));
    // set_time() works without a run too, so a run may begin at a time other than 0.
    run->schedule.seek(time_);
    run->duration = duration();
    return run;
}

void PlayableDirector::set_state(State state) {
    state_ = state;
    played_in_frame_ = Time::frame();
    ++orders_;
}

void PlayableDirector::set_time(double seconds) {
    // In a timeline of 10 seconds, -1 becomes 0 and 12 becomes 10. The order of the arguments to
    // max matters: NaN compares false, so max returns its first argument, 0.
    time_ = std::min(std::max(0.0, seconds), duration());
    ++orders_;
    if (!run_) return;
    const std::vector<std::size_t> ended = run_->schedule.seek(time_);
    // In a pause these clips have already had their on_pause().
    if (state_ == State::kPlaying) run_->pause(ended);
}

void PlayableDirector::play() {
    if (run_) return resume();
    if (!asset_) return;
    run_ = build();
    set_state(State::kPlaying);
    // The mixers show the first moment at once, while clips start only in update().
    show(run_);
}

void PlayableDirector::pause() {
    if (state_ != State::kPlaying) return;
    set_state(State::kPaused);
    run_->pause(run_->schedule.running());
}

void PlayableDirector::resume() {
    if (state_ != State::kPaused) return;
    set_state(State::kPlaying);
    for (const std::size_t span : run_->schedule.running()) run_->start(span, true);
}

void PlayableDirector::stop() {
    // Running clips get their on_pause() here, while the run is still in place.
    pause();
    set_state(State::kStopped);
    time_ = 0;
    // run_ is empty before the mixers let go, so a script that this sets off can begin a new run
    // while the local pointer keeps the old one alive.
    if (const std::shared_ptr<Run> run = std::exchange(run_, nullptr)) {
        for (const auto& mixer : run->mixers) mixer->release();
    }
}

void PlayableDirector::update() {
    const std::shared_ptr<Run> run = run_;
    const std::uint32_t orders = orders_;
    const float delta = played_in_frame_ == Time::frame() ? 0 : Time::delta();
    // The state is tested first, since without a run there is no duration to read. A frame of 0.1
    // from 9.95 in a timeline of 10 goes only to 10.
    if (state_ == State::kPlaying && pass_up_to(std::min(time_ + delta, run->duration), *run)) {
        for (const std::size_t span : run->schedule.running()) {
            run->clips[span].behaviour->on_frame(delta);
        }
    }
    show(run_);
    // An order given during this frame outranks the end, so a jump back by a script isn't undone
    // by a stop.
    if (orders_ == orders && state_ == State::kPlaying && time_ >= run->duration) stop();
}

// False when a script has given it other orders.
bool PlayableDirector::pass_up_to(double time, Run& run) {
    const std::uint32_t orders = orders_;
    while (const std::optional<Schedule::Edge> edge = run.schedule.next(time)) {
        // Scripts that read time() see the moment of the edge, not the frame's end. In a frame
        // from 1.0 to 1.1 with a clip from 1.02 to 1.05, time_ goes through 1.02 and 1.05 to 1.1.
        // The max keeps it from falling back to an edge that lies before it.
        time_ = std::max(time_, edge->time);
        if (edge->begins) {
            run.start(edge->span, false);
        } else {
            run.clips[edge->span].behaviour->on_pause();
        }
        if (orders_ != orders) return false;
    }
    time_ = time;
    return true;
}

// Takes its own pointer, so that the mixer being called outlives a stop() from within. The loop
// then ends, as run_ is no longer this run.
void PlayableDirector::show(std::shared_ptr<Run> run) {
    // Activating an object may run scripts.
    for (std::size_t i = 0; run && run_ == run && i < run->mixers.size(); ++i) {
        run->mixers[i]->show(time_);
    }
}

void PlayableDirector::Reference::describe(Describe<Reference>& c) {
    c.stored<&Reference::name>("name").stored<&Reference::object>("value");
}

void PlayableDirector::describe(Describe<PlayableDirector>& c) {
    using T = PlayableDirector;
    c.base<Component>()
        .stored<&T::asset_>("playableAsset")
        .stored<&T::references_>("references")
        .enumeration<State>("State", {{"Stopped", State::kStopped},
                                      {"Playing", State::kPlaying},
                                      {"Paused", State::kPaused}})
        .property<&T::asset, &T::set_asset>("playableAsset")
        .property<&T::time, &T::set_time>("time")
        .property<&T::duration>("duration")
        .property<&T::state>("state")
        .function<&T::set_reference>("SetReference", "name, object")
        .function<&T::play>("Play")
        .function<&T::pause>("Pause")
        .function<&T::resume>("Resume")
        .function<&T::stop>("Stop");
}

}  // namespace engine
