// `PlayableDirector`: plays a timeline in game time, on the objects that it knows by name.
//
//     director->set_reference("door", door);
//     director->play();
//
// Playing from a stop begins a run: references are resolved, and behaviours made anew. Clips start
// and end in its frame step, in order of time, also those shorter than a frame. A pause pauses the
// running clips, and resuming starts them again. It stops at the timeline's end and when it is
// disabled. A script that a clip calls may do anything to the director.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/scene_object.h"
#include "engine/timeline/timeline_asset.h"

namespace engine {

class PlayableDirector : public Component {
public:
    enum class State : int { kStopped, kPlaying, kPaused };

    struct Reference {
        std::string name;
        Ref<SceneObject> object;

        static void describe(Describe<Reference>& c);
    };

    TimelineAsset* asset() const { return asset_.get(); }
    void set_asset(TimelineAsset* asset);  // another one stops it

    // The names are those of the clips' exposed references, and of tracks that work on an object.
    void set_reference(const std::string& name, SceneObject* object);
    SceneObject* reference(const std::string& name) const;
    template <typename T>
    T* resolve(const std::string& name) const {
        const SceneObject* const object = reference(name);
        return object ? object->component<T>() : nullptr;
    }

    State state() const { return state_; }
    double duration() const { return asset_ ? asset_->duration() : 0; }

    // Setting it jumps: clips that lie between are left out. A stop puts it back to 0.
    double time() const { return time_; }
    void set_time(double seconds);

    void play();  // also resumes. No time passes for it in the frame of the call
    void pause();
    void resume();
    void stop();

    void update() override;
    void disable() override { stop(); }
    void end() override { stop(); }

    static void describe(Describe<PlayableDirector>& c);

private:
    struct Run;

    std::shared_ptr<Run> build() const;
    void set_state(State state);
    bool pass_up_to(double time, Run& run);
    void show(std::shared_ptr<Run> run);

    Ref<TimelineAsset> asset_;
    std::vector<Reference> references_;

    State state_ = State::kStopped;
    double time_ = 0;
    std::uint32_t played_in_frame_ = 0;
    std::uint32_t orders_ = 0;  // rises with each change of state and each jump
    std::shared_ptr<Run> run_;  // shared with whoever is calling out of it
};

}  // namespace engine
