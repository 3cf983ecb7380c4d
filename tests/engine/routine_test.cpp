/*
 * Follows routines, which are coroutines owned by a component, through waiting, nesting, stopping,
 * restarting and failing. They write their progress to Worker::done, and take() returns and clears
 * it, so each check sees only what happened since the last one. start_routine() runs a routine at
 * once up to its first wait, and each step() of the fixture moves the scene on by an eighth of a
 * second. Exact texts therefore show both the order of events and the frame they fall in.
 */
#include "engine/scene/routine.h"

#include <string>

#include "engine/object/describe.h"
#include "tests/engine/scene_fixture.h"

using namespace engine;

namespace {

class Worker : public Component {
public:
    std::string done;
    bool ready = false;

    // The name is passed by value because the coroutine keeps its parameters across waits; a
    // reference could outlive the caller's string.
    Routine Count(std::string name, int to) {
        for (int i = 1; i <= to; ++i) {
            done += name + std::to_string(i) + " ";
            co_await next_frame();
        }
    }
    Routine Nest(std::string name) {
        done += "( ";
        co_await Count(name + "-", 2);
        done += ") ";
    }
    Routine Fail() {
        // Waits first, so that the exception comes in a later frame, when others already wait for
        // this routine.
        co_await next_frame();
        throw std::runtime_error("broken");
    }
    std::string take() { return std::exchange(done, {}); }

    static void describe(Describe<Worker>& c) { c.base<Component>(); }
};

// Makes complete() callable from the test, which decides when the load ends.
struct Load : AsyncOperation {
    using AsyncOperation::complete;
};

class RoutineTest : public SceneTest {
protected:
    Worker* worker = SceneObject::create("worker")->add_component<Worker>();
};

TEST_F(RoutineTest, RunsToItsFirstWaitAndOnWithTheFrames) {
    const Routine count = worker->start_routine(worker->Count("a", 2));
    EXPECT_EQ(worker->take(), "a1 ");
    EXPECT_TRUE(count.running());
    step();
    EXPECT_EQ(worker->take(), "a2 ");
    step();
    EXPECT_EQ(worker->take(), "");
    EXPECT_TRUE(count.done());
    EXPECT_FALSE(count.running());
}

TEST_F(RoutineTest, WaitsForEverythingItCan) {
    const auto load = std::make_shared<Load>();
    // Takes what it needs as parameters: captures would live in the lambda object and not in the
    // coroutine.
    const auto all = [](Worker* worker, std::shared_ptr<Load> load) -> Routine {
        std::string& done = worker->done;
        // Two steps of 0.125 are needed, so the first one leaves the text empty.
        co_await seconds(0.25);
        done += "seconds ";
        co_await load;
        done += "load ";
        co_await until([=] { return worker->ready; });
        done += "ready ";
        const Ref<Worker> ref = worker;
        const auto gone = [ref] { return !ref->ready; };
        co_await until(gone);
        done += "gone ";
        co_await worker->Nest("a long enough name to need memory of its own ");
        co_await end_of_frame();
        done += "end ";
    };
    worker->start_routine(all(worker, load));
    step();
    EXPECT_EQ(worker->take(), "");
    step();
    EXPECT_EQ(worker->take(), "seconds ");
    step();
    load->complete();
    step();
    EXPECT_EQ(worker->take(), "load ");
    worker->ready = true;
    step();
    worker->ready = false;
    step();
    // Once the condition holds, the routine runs on in the same frame, through "gone" and into the
    // nested routines up to their first wait.
    EXPECT_EQ(worker->take(), "ready gone ( a long enough name to need memory of its own -1 ");
    step();
    EXPECT_EQ(worker->take(), "a long enough name to need memory of its own -2 ");
    step();
    // The inner routines end, the outer one goes on, and the end of that same frame is reached,
    // all in one step.
    EXPECT_EQ(worker->take(), ") end ");
}

// Whoever waits for a started routine goes on in the moment that it ends, whichever began first.
TEST_F(RoutineTest, FollowsAnotherStartedOne) {
    Routine count;
    // Gets a pointer because count is filled in only after this routine has started; the wait for
    // a frame leaves time for that.
    const auto follow = [](Worker* worker, Routine* count) -> Routine {
        co_await next_frame();
        co_await *count;
        worker->done += "after ";
    };
    worker->start_routine(follow(worker, &count));
    count = worker->start_routine(worker->Count("a", 2));
    step();
    EXPECT_EQ(worker->take(), "a1 a2 ");
    step();
    EXPECT_EQ(worker->take(), "after ");
}

TEST_F(RoutineTest, FollowersGoOnInTheOrderOfTheirLastStart) {
    Routine count;
    const auto follow = [](Worker* worker, Routine* count, std::string name) -> Routine {
        co_await next_frame();
        co_await *count;
        worker->done += name;
    };
    // All three get as far as waiting for count in the next step. Starting this one again puts it
    // behind "first", and it resumes at that wait, not from its beginning.
    Routine again = worker->start_routine(follow(worker, &count, "again "));
    Routine stopped = worker->start_routine(follow(worker, &count, "stopped "));
    worker->start_routine(follow(worker, &count, "first "));
    count = worker->start_routine(worker->Count("a", 2));
    step();
    stopped.stop();
    again.stop();
    worker->start_routine(again);
    EXPECT_TRUE(count.finish());
    EXPECT_EQ(worker->take(), "a1 a2 first again ");
}

TEST_F(RoutineTest, BelongsToItsComponent) {
    Routine count = worker->start_routine(worker->Count("a", 9));
    // Disabling the component does not stop its routines, but deactivating its object does, and
    // activating the object again does not bring them back.
    worker->set_enabled(false);
    step();
    EXPECT_EQ(worker->take(), "a1 a2 ");
    worker->object().set_active(false);
    EXPECT_FALSE(count.running());
    worker->object().set_active(true);
    step();
    EXPECT_EQ(worker->take(), "");

    // Started again where it stood, and then without frames.
    worker->start_routine(count);
    EXPECT_EQ(worker->take(), "a3 ");
    count.stop();
    // A stopped routine can be driven by hand: step() goes on to the next wait, and finish() runs
    // through all the remaining ones.
    EXPECT_TRUE(count.step());
    EXPECT_EQ(worker->take(), "a4 ");
    EXPECT_TRUE(count.finish());
    EXPECT_EQ(worker->take(), "a5 a6 a7 a8 a9 ");

    count = worker->start_routine(worker->Count("b", 9));
    destroy_now(worker);
    EXPECT_FALSE(count.running());
}

TEST_F(RoutineTest, MayEndItsOwnComponent) {
    const auto end = [](Worker* worker) -> Routine {
        const std::string kept = "a text that needs memory of its own";
        // The routine is running while its owner goes, so its locals must last until it waits.
        // After that it must not be resumed.
        destroy_now(&worker->object());
        co_await next_frame();
        ADD_FAILURE() << kept;
    };
    EXPECT_FALSE(worker->start_routine(end(worker)).running());
    step();

    // From within the last step of a routine that others wait for.
    worker = SceneObject::create("worker")->add_component<Worker>();
    const auto last = [](Worker* worker) -> Routine {
        co_await next_frame();
        worker->object().set_active(false);
    };
    const auto around = [](Routine inner) -> Routine {
        co_await inner;
        ADD_FAILURE();
    };
    // The innermost routine ends just after its object was switched off, so neither of the two
    // around it may go on.
    worker->start_routine(around(around(last(worker))));
    step();
    EXPECT_FALSE(worker->object().active());
}

TEST_F(RoutineTest, ABudgetTakesSeveralStepsAFrame) {
    // With so large a budget, waits for the next frame are passed at once and the whole count runs
    // within start_routine().
    worker->start_routine(worker->Count("a", 3), 1e6);
    EXPECT_EQ(worker->take(), "a1 a2 a3 ");
    const auto pause = [](Worker* worker) -> Routine {
        co_await worker->Count("b", 2);
        // A budget does not shorten a wait for time: "c" comes only after the step of 0.125
        // seconds.
        co_await seconds(0.1);
        worker->done += "c ";
    };
    worker->start_routine(pause(worker), 1e6);
    EXPECT_EQ(worker->take(), "b1 b2 ");
    step();
    EXPECT_EQ(worker->take(), "c ");
}

TEST_F(RoutineTest, FailuresReachWhoeverWaits) {
    const auto careful = [](Worker* worker, Routine failing) -> Routine {
        try {
            co_await failing;
        } catch (const std::exception& error) {
            worker->done += error.what();
        }
    };
    const auto hopeless = []() -> Routine {
        // A condition that throws ends the routine that waits on it.
        co_await until([]() -> bool { throw std::runtime_error("no such thing"); });
        ADD_FAILURE();
    };
    const Routine waiting = worker->start_routine(hopeless());
    worker->start_routine(careful(worker, worker->Fail()));
    // The exception must reach the waiting routine whether the failing one was started on its own
    // or is only awaited, as above.
    worker->start_routine(careful(worker, worker->start_routine(worker->Fail())));
    // Nobody waits for this one, so its exception must not escape from step(); the routine just
    // counts as done.
    const Routine alone = worker->start_routine(worker->Fail());
    step();
    EXPECT_EQ(worker->take(), "brokenbroken");
    EXPECT_TRUE(alone.done());
    EXPECT_FALSE(waiting.running());
}

}  // namespace
