#include "core/game_state_machine.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Writes down what happens to its states: "+a" entered, "a" updated, "-a" left.
class Recorder : public IGameStateListner {
public:
    void OnStateEnter(StateMachineState& state) override {
        log += "+" + state.GetName() + " ";
        if (on_enter) std::exchange(on_enter, nullptr)();
    }
    void OnStateUpdate(StateMachineState& state, float) override { log += state.GetName() + " "; }
    void OnStateQuit(StateMachineState& state) override { log += "-" + state.GetName() + " "; }
    void Free() override { log += "free "; }

    std::string take() { return std::exchange(log, {}); }

    std::string log;
    std::function<void()> on_enter;
};

class GameStateMachineTest : public testing::Test {
protected:
    GameStateMachineTest() {
        machine.CreateSink("main");
        for (const char* name : {"a", "b"}) machine.CreateNormalState(name, "main");
        machine.CreateComposeState("both", "main");
        for (const char* name : {"x", "y"}) machine.CreateSubState(name, "main", "both");
        for (const char* name : {"a", "b", "both", "x", "y"}) {
            machine.FindState(name)->SetCallbackAsCListner(&recorder);
        }
    }

    Recorder recorder;
    GameStateMachine machine;
};

TEST_F(GameStateMachineTest, GivesIdsInOrderAndRefusesWhatHasNoPlace) {
    GameStateMachine fresh;
    for (unsigned i = 0; i < MAX_STATE_SINK_NUM; ++i) {
        ASSERT_TRUE(fresh.CreateSink("sink" + std::to_string(i)));
        EXPECT_EQ(fresh.GetSinkIdFromName("sink" + std::to_string(i)), i);
    }
    EXPECT_FALSE(fresh.CreateSink("one more"));
    EXPECT_FALSE(fresh.CreateSink(16));
    for (unsigned i = 0; i < MAX_STATE_NUM; ++i) {
        ASSERT_EQ(fresh.CreateNormalState("state", "sink0")->GetId(), i);
    }
    EXPECT_EQ(fresh.CreateNormalState("state", "sink0"), nullptr);
    EXPECT_EQ(fresh.GetStateIdFromName("state"), 63);

    EXPECT_EQ(machine.CreateNormalState(0, 0), nullptr);
    EXPECT_EQ(machine.CreateNormalState(64, 0), nullptr);
    EXPECT_EQ(machine.CreateNormalState(9, 1), nullptr);
    EXPECT_EQ(machine.CreateSubState("z", "main", "a"), nullptr);
    EXPECT_EQ(machine.CreateNormalState(9, 0)->GetName(), "_def_state_9");
    EXPECT_EQ(machine.GetSinkRunState("main"), std::nullopt);
    EXPECT_EQ(machine.GetSinkRunState(0), NULL_STATE_ID);
}

TEST_F(GameStateMachineTest, LeavesAStateOnlyForItsSuccessorsUnlessForced) {
    EXPECT_TRUE(machine.ChangeState("a"));
    EXPECT_FALSE(machine.ChangeState("b"));
    EXPECT_FALSE(machine.ChangeState("a"));
    EXPECT_FALSE(machine.ChangeStateForce("a"));
    EXPECT_FALSE(machine.ChangeStateForce("unknown"));
    EXPECT_EQ(recorder.take(), "+a ");

    machine.FindState("a")->AddOutStateName("b");
    EXPECT_TRUE(machine.ChangeState("b"));
    EXPECT_TRUE(machine.ChangeStateForce("a"));
    machine.FindState("a")->SetStateCanReEnter(true);
    EXPECT_TRUE(machine.ChangeState("a"));
    machine.Update(0.1f);
    machine.SinkToNullState("main");
    machine.Update(0.1f);
    EXPECT_EQ(recorder.take(), "-a +b -b +a -a +a a -a ");
    EXPECT_EQ(machine.FindSink("main")->previous_state_id, 0);
}

TEST_F(GameStateMachineTest, LetsAStateForceTheNextOneWhileItIsEntered) {
    recorder.on_enter = [this] { machine.ChangeStateForce("b"); };
    EXPECT_TRUE(machine.ChangeStateForce("a"));
    EXPECT_EQ(recorder.take(), "+a -a +b ");
    EXPECT_EQ(machine.GetSinkRunState("main"), "b");
    EXPECT_EQ(machine.FindSink("main")->previous_state_id, 0);
}

TEST_F(GameStateMachineTest, RunsOneSubStateInsideAComposeStateAndRemembersIt) {
    machine.ChangeStateForce("a");
    recorder.take();
    EXPECT_TRUE(machine.ChangeStateForce("x"));
    EXPECT_EQ(recorder.take(), "-a +both +x ");
    EXPECT_TRUE(machine.IsInState("x") && machine.IsInState("both"));
    EXPECT_EQ(machine.GetSinkRunState("main"), "both");

    EXPECT_FALSE(machine.ChangeState("y"));
    machine.FindState("x")->AddOutStateId(machine.GetStateIdFromName("y"));
    EXPECT_TRUE(machine.ChangeState("y"));
    machine.Update(0.1f);
    machine.ChangeStateForce("a");
    EXPECT_FALSE(machine.IsInState("y"));
    machine.ChangeStateForce("both");
    EXPECT_EQ(recorder.take(), "-x +y both y -y -both +a -a +both +y ");
}

TEST_F(GameStateMachineTest, DestroysStatesWithTheirSubStates) {
    machine.ChangeStateForce("x");
    recorder.take();
    machine.DestroyState("both");
    EXPECT_EQ(recorder.take(), "-x -both ");
    for (const char* name : {"both", "x", "y"}) EXPECT_EQ(machine.FindState(name), nullptr) << name;
    EXPECT_EQ(machine.GetSinkRunState(0), NULL_STATE_ID);
    EXPECT_EQ(machine.CreateNormalState("late", "main")->GetId(), 5);
}

TEST_F(GameStateMachineTest, CallsFunctionsAndTablesOfFunctions) {
    StateMachineState& a = *machine.FindState("a");
    std::string log;
    const auto note = [&](std::string what) {
        return [&log, what](const std::string& state, std::optional<float> elapsed) {
            log += what + "(" + state + (elapsed ? ", " + std::to_string(*elapsed) : "") + ") ";
        };
    };
    a.SetCallbackAsTable([&](std::string_view name) -> StateMachineState::Function {
        if (name == "StateEnter") return note("table");
        return nullptr;
    });
    EXPECT_EQ(recorder.take(), "free ");
    machine.ChangeStateForce("a");
    machine.Update(1);
    a.SetCallbackAsMultiFuctions(nullptr, note("update"), note("quit"));
    machine.Update(1);
    machine.ChangeStateForce("b");
    EXPECT_EQ(log, "table(a) update(a, 1.000000) quit(a) ");
}

}  // namespace
}  // namespace client
