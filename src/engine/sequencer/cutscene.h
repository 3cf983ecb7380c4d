// `Cutscene`: fires the items on the objects below it (`cutscene_items.h`) as game time passes.
//
//     cutscene->finished.add([] { ... });
//     cutscene->play();
//
// Items fire in its frame step, in order of time and each once, however long the frame; those of
// one moment in the order of the tree. One that is inactive then, or lies beyond the duration, is
// left out. Of the shots that are running, the camera of the one that began last is on, and no
// other. Whatever an item calls may pause, stop or destroy the cutscene.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/animation/schedule.h"
#include "engine/application/event.h"
#include "engine/scene/component.h"

namespace engine {

class Camera;
class CutsceneItem;

class Cutscene : public Component {
public:
    enum class State { kReady, kPlaying, kPaused, kFinished };

    float duration = 0;

    // Once for each run: at its end or inside `stop`, never inside `play`. No item fires after it.
    Event<> finished;

    State state() const { return state_; }
    double time() const { return time_; }

    // Gathers the items and their times, which else `play` does.
    void prepare();

    // From the start, or on from a pause. No time passes for it in the frame of the call.
    void play();
    // Fires what is due now instead of in the next frame step: for one that follows another.
    void catch_up() { fire_up_to(time_); }
    void pause();  // holds its sounds too
    void stop();   // also finishes one that never played

    void update() override;

    static void describe(Describe<Cutscene>& c);

private:
    bool fire_up_to(double time);
    void hold_items(bool held);
    void switch_camera();

    State state_ = State::kReady;
    bool prepared_ = false;
    double time_ = 0;
    std::uint32_t played_in_frame_ = 0;
    std::uint32_t runs_ = 0;
    std::vector<Ref<CutsceneItem>> items_;
    Schedule schedule_;
    Ref<Camera> camera_;  // the one that is on
};

}  // namespace engine
