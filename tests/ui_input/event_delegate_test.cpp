/*
 * Checks lists of callbacks, where an entry is either a lambda or a component's method called by
 * name with stored arguments. Bell is the target: what it registers in describe() can be reached
 * by name. The fixture gathers letters from lambdas in `said` and log lines in `log`, and run()
 * executes the list and hands back the letters, emptying them for the next run.
 */
#include "ui/toolkit/input/event_delegate.h"

#include <gmock/gmock.h>

#include "core/log/vlog.h"
#include "engine/lua/named_member.h"
#include "engine/object/describe.h"
#include "tests/engine/scene_fixture.h"

using namespace client;
using engine::SceneObject;
using testing::HasSubstr;

namespace {

class Bell : public engine::Component {
public:
    std::string heard;
    EventDelegate::List onRing;
    engine::Ref<SceneObject> ringer;
    float loudness = 0;

    void Hear(SceneObject* who, float loud) { heard += who->name() + std::to_string(int(loud)); }
    void Ding() { heard += " ding"; }

    // A handler missing here cannot be found by name, and the stored fields are those that
    // delegates and write_member address as text.
    static void describe(engine::Describe<Bell>& c) {
        c.base<Component>()
            .stored<&Bell::onRing>("onRing")
            .stored<&Bell::ringer>("ringer")
            .stored<&Bell::loudness>("loudness")
            .handler<&Bell::Hear>("Hear")
            .handler<&Bell::Ding>("Ding");
    }
};

class EventDelegateTest : public engine::SceneTest {
protected:
    EventDelegateTest() {
        log.clear();
        // The echo lambda captures nothing, so `log` has to be static, and it is emptied for each
        // test because it outlives the fixture.
        VLog::remote_echo = [](std::string_view line) { log += line; };
    }
    ~EventDelegateTest() override { VLog::remote_echo = nullptr; }

    // Copies of one result compare equal, while two separate calls give different delegates.
    EventDelegate saying(char letter) {
        return [this, letter] { said += letter; };
    }
    std::string run() {
        EventDelegate::Execute(list);
        return std::exchange(said, "");
    }

    static inline std::string log;
    std::string said;
    EventDelegate::List list;
    SceneObject* tower = SceneObject::create("tower");
    Bell* bell = tower->add_component<Bell>();
};

TEST_F(EventDelegateTest, CallsByNameAndFollowsItsCopy) {
    bell->onRing = {{bell, "Hear", {{.obj = tower}, {.mValue = 3}}}, {bell, "Ding"}};
    EventDelegate::Execute(bell->onRing);
    EXPECT_EQ(std::exchange(bell->heard, ""), "tower3 ding");

    // Both the target and the argument pointed into the copied object, so in the twin they must
    // point to the twin: it hears its own name and the first bell hears nothing.
    Bell* twin = copy(tower)->component<Bell>();
    EventDelegate::Execute(twin->onRing);
    EXPECT_EQ(twin->heard, "tower(Clone)3 ding");
    EXPECT_EQ(bell->heard, "");

    list = bell->onRing;
    destroy_now(bell);
    EXPECT_FALSE(EventDelegate::IsValid(list));
    // The delegate outlives its target; executing it reports false instead of calling.
    EXPECT_FALSE(list[1].Execute());
}

TEST_F(EventDelegateTest, ReadsAnArgumentFromAFieldAtEachCall) {
    EventDelegate ring{
        bell, "Hear", {{.obj = bell, .field = "ringer"}, {.obj = bell, .field = "loudness"}}};
    EXPECT_TRUE(write_member(*bell, "ringer", tower));
    // The field takes a SceneObject, so a Bell is refused, as is text for a number. Refused writes
    // leave the old value, and "tower" is still read below.
    EXPECT_FALSE(write_member(*bell, "ringer", bell));
    EXPECT_FALSE(write_member(*bell, "loudness", "very"));
    for (const int loudness : {1, 2}) {
        EXPECT_TRUE(write_member(*bell, "loudness", loudness));
        ring.Execute();
    }
    EXPECT_EQ(bell->heard, "tower1tower2");
}

TEST_F(EventDelegateTest, WhatFailsIsLoggedAndTheRestRuns) {
    list = {{bell, "Missing"}, {bell, "Hear", {{.obj = tower}, {.mValue = "loud"}}}};
    // Added as a one-shot, it leaves the list even though it throws: four entries become three.
    // The lone brace must reach the log unchanged.
    EventDelegate::Add(
        list, [] { throw std::runtime_error("cracked {"); }, true);
    EventDelegate::Add(list, saying('a'));
    EXPECT_EQ(run(), "a");
    EXPECT_THAT(log, HasSubstr("Could not find method 'Missing' on Bell"));
    EXPECT_THAT(log, HasSubstr("Error calling Bell.Hear: "));
    EXPECT_THAT(log, HasSubstr("Received: SceneObject, text\n"));
    EXPECT_THAT(log, HasSubstr("cracked {"));
    EXPECT_EQ(list.size(), 3u);
}

TEST_F(EventDelegateTest, TheListMayChangeWhileItRuns) {
    // Captures itself by reference, so it can remove the equal copy that sits in the list while
    // that copy runs.
    EventDelegate leaving = [&] { said += 'a', EventDelegate::Remove(list, leaving); };
    EventDelegate::Add(list, leaving);
    EventDelegate::Add(list, saying('b'));
    EventDelegate::Add(
        list, [&] { said += 'c', EventDelegate::Add(list, saying('d')); }, true);
    // Removing 'a' does not skip 'b', and 'd', added during the run, still gets its turn in it.
    // The one-shot 'c' is then gone, which leaves "bd".
    EXPECT_EQ(run(), "abcd");
    EXPECT_EQ(run(), "bd");

    // Clearing the list from its first entry must end the run there.
    list.insert(list.begin(), [&] { list.clear(), said += 'x'; });
    EXPECT_EQ(run(), "x");
}

TEST_F(EventDelegateTest, EqualOnesAreKeptOnceAndRemovedAlone) {
    const EventDelegate a = saying('a'), b = saying('b');
    for (const EventDelegate& each : {a, b, a, {bell, "Ding"}, {bell, "Ding"}}) {
        EventDelegate::Add(list, each);
    }
    // The second 'a' and the second Ding are dropped; named delegates are equal by target and
    // method.
    EXPECT_EQ(list.size(), 3u);
    EXPECT_TRUE(EventDelegate::Remove(list, b));
    EXPECT_FALSE(EventDelegate::Remove(list, b));
    EXPECT_EQ(run(), "a");
}

}  // namespace
