/*
 * Checks in which order components hear of their life, and what copying, messages and destruction
 * do to a tree of objects. Witness components write a line to the shared list heard for each
 * callback, and take() hands over the lines since the last call and empties the list, so a test
 * alternates between an action and an exact comparison. A Witness can also run a function from
 * inside a callback, which is how the tests change the scene while the engine is walking it.
 */
#include "engine/scene/scene.h"

#include "engine/object/describe.h"
#include "engine/scene/copy_onto.h"
#include "tests/engine/scene_fixture.h"

using namespace engine;

namespace {

std::vector<std::string> heard;

// Tells of every step, and can do something in one of them.
class Witness : public Component {
public:
    std::string label = "w";
    Ref<Witness> friend_in_tree;
    // Runs inside the callback, after its line is written, so whatever it sets off is heard behind
    // that line. It gets the step's name without the label.
    std::function<void(const std::string&)> act;

    void tell(const std::string& step) {
        heard.push_back(label + " " + step);
        // Calling a copy keeps the closure and its captures alive when the function clears act or
        // destroys this component. Nothing here touches a member after the call, which matters
        // once the component may be gone.
        if (const auto now = act) now(step);  // it may replace itself
    }
    void awake() override { tell("awake"); }
    void enable() override { tell("enable"); }
    void start() override { tell("start"); }
    void fixed_update() override { tell("fixed"); }
    void update() override { tell("update"); }
    void late_update() override { tell("late"); }
    void disable() override { tell("disable"); }
    void end() override { tell("end"); }
    // The force is cut to a whole number, so a message sent with 3 is heard as "hit 3".
    void OnHit(float force) { tell("hit " + std::to_string(int(force))); }

    static void describe(Describe<Witness>& c) {
        c.base<Component>()
            .stored<&Witness::label>("label")
            .stored<&Witness::friend_in_tree>("friend")
            .handler<&Witness::OnHit>("OnHit");
    }
};

class Needy : public Component {
public:
    static void describe(Describe<Needy>& c) { c.base<Component>().needs<Witness>(); }
};

using Lines = std::vector<std::string>;

Lines take() { return std::exchange(heard, {}); }

class LifeCycle : public SceneTest {
protected:
    // The list is global and outlasts a test, so lines left by an earlier one have to go before
    // the first comparison.
    LifeCycle() { heard.clear(); }

    static Witness* witness(const char* label, Transform* parent = nullptr) {
        SceneObject* object = SceneObject::create(label);
        if (parent) object->transform().set_parent(parent);
        // Awake would run at once on an active object and speak with the default label "w".
        // Switching the object off until the label is set makes the first line "a awake".
        object->set_active(false);
        Witness* made = object->add_component<Witness>();
        made->label = label;
        object->set_active(true);
        return made;
    }
};

TEST_F(LifeCycle, StepsFollowTheSwitches) {
    // With a fixed step of 10 no fixed update falls due in these few short frames, which keeps
    // "fixed" out of the expected lines.
    Time::set_fixed_step(10);
    Witness* a = witness("a");
    EXPECT_EQ(take(), (Lines{"a awake", "a enable"}));
    step();
    step();
    EXPECT_EQ(take(), (Lines{"a start", "a update", "a late", "a update", "a late"}));
    a->set_enabled(false);
    // Only a real change is told: the second switch-off and the object's own switch-off add no
    // further "disable".
    a->set_enabled(false);
    a->object().set_active(false);
    step();
    EXPECT_EQ(take(), (Lines{"a disable"}));
    // Enabling a component on an inactive object stays silent. The "enable" comes when the object
    // is active again, and without a second "start".
    a->set_enabled(true);
    EXPECT_EQ(take(), Lines{});
    a->object().set_active(true);
    step();
    EXPECT_EQ(take(), (Lines{"a enable", "a update", "a late"}));
    // destroy waits for the end of the frame, so the component still gets its update and late
    // update before "disable" and "end". destroy_now, used further down, acts within the call.
    destroy(a);
    step();
    EXPECT_EQ(take(), (Lines{"a update", "a late", "a disable", "a end"}));
}

TEST_F(LifeCycle, AFrameHasItsOrder) {
    // Two fixed steps of 0.0625 fit into the one frame below, so "a fixed" and "physics" come
    // twice. The start comes before the first of them, not just before the update.
    Time::set_fixed_step(0.0625f);
    witness("a");
    take();
    std::vector<int> listeners;
    const auto hook = [&](Event<>& event, const char* name) {
        return event.add([name] { heard.push_back(name); });
    };
    const int events = hook(Frame::events, "events"), physics = hook(Frame::physics, "physics"),
              animation = hook(Frame::animation, "animation"),
              cameras = hook(Frame::cameras, "cameras"), overlay = hook(Frame::overlay, "overlay");
    step();
    EXPECT_EQ(take(), (Lines{"events", "a start", "a fixed", "physics", "a fixed", "physics",
                             "a update", "animation", "a late", "cameras", "overlay"}));
    // The events of Frame are static and outlive this test. Hooks left in them would go on writing
    // to heard.
    Frame::events.remove(events);
    Frame::physics.remove(physics);
    Frame::animation.remove(animation);
    Frame::cameras.remove(cameras);
    Frame::overlay.remove(overlay);
    Time::set_fixed_step(10);
}

// Whatever a step does to the list that is being walked, each of the others gets its turn once.
TEST_F(LifeCycle, ListsMayChangeWhileTheyAreWalked) {
    Time::set_fixed_step(10);
    Witness* a = witness("a");
    Witness* b = witness("b");
    Witness* c = witness("c");
    Witness* d = witness("d");
    step();
    take();
    // At this point a has had its update and b is in the middle of its own, while c and d are
    // still to come. Both a and b are destroyed here, so neither gets a late update.
    b->act = [&](const std::string& step) {
        if (step != "update") return;
        b->act = nullptr;
        destroy_now(a);
        destroy_now(b);
        // Leaving and rejoining puts c at the end of the list, behind d. It gets no update in the
        // walk under way, but it takes part in the late one, and the next frame shows the order d,
        // c, new.
        c->set_enabled(false);
        c->set_enabled(true);
        // An object made during the walk wakes at once. It starts after the updates, is in this
        // frame's late update and has its first update in the next frame.
        witness("new");
    };
    step();
    EXPECT_EQ(take(), (Lines{"a update", "b update", "a disable", "a end", "b disable", "b end",
                             "c disable", "c enable", "new awake", "new enable", "d update",
                             "new start", "d late", "c late", "new late"}));
    d->act = [](const std::string& step) {
        // An exception ends only the callback that threw it: c and new still get their updates,
        // and d itself its late update.
        if (step == "update") throw std::runtime_error("oh");
    };
    step();
    EXPECT_EQ(take(),
              (Lines{"d update", "c update", "new update", "d late", "c late", "new late"}));
}

TEST_F(LifeCycle, MessagesReachActiveObjects) {
    Witness* a = witness("a");
    Witness* b = witness("b", &a->transform());
    Witness* c = witness("c", &b->transform());
    take();
    // A disabled component still hears messages; what silences it is an inactive object. Once b's
    // object is switched off, c below it is silent too, even when addressed directly.
    b->set_enabled(false);
    take();
    a->object().broadcast_message("OnHit", 3);
    EXPECT_EQ(take(), (Lines{"a hit 3", "b hit 3", "c hit 3"}));
    b->object().set_active(false);
    take();
    a->object().broadcast_message("OnHit", 3);
    c->object().send_message("OnHit", 4);
    // A message that no component has a handler for is dropped without a line.
    a->object().send_message("OnNothing");
    EXPECT_EQ(take(), (Lines{"a hit 3"}));
    Scene::send_message("OnHit", 6);
    EXPECT_EQ(take(), (Lines{"a hit 6"}));

    // Nobody hears anything after its end.
    Witness* late = a->object().add_component<Witness>();
    take();
    // Both components sit on one object and a hears the message first. It destroys the other
    // before that one's turn, so "w hit 7" must not appear.
    a->act = [&](const std::string&) { destroy_now(late); };
    a->object().send_message("OnHit", 7);
    EXPECT_EQ(take(), (Lines{"a hit 7", "w disable", "w end"}));
    // The function holds a reference to the local variable late, and a is still there when this
    // test returns. Left in place, it would run at a's next callback with that variable gone.
    a->act = nullptr;
}

TEST_F(LifeCycle, AnObjectTakesItsTreeWithIt) {
    Witness* a = witness("a");
    Witness* b = witness("b", &a->transform());
    take();
    b->act = [&](const std::string& step) {
        if (step == "end") heard.push_back(a->object().name() + " is present");
    };
    const Ref<Witness> ref = b;
    // The whole tree is disabled first and ended afterwards, parents before children. The object
    // of a can still be asked for its name in b's end, because nothing is freed until the ends
    // have run.
    destroy_now(&a->object());
    EXPECT_EQ(take(), (Lines{"a disable", "b disable", "a end", "b end", "a is present"}));
    EXPECT_FALSE(ref);
}

TEST_F(LifeCycle, AnEndMayEndWhatStandsAbove) {
    Witness* a = witness("a");
    Witness* b = witness("b", &a->transform());
    take();
    b->act = [&](const std::string& step) {
        // The tree destroyed here contains b, whose end is already running. It must not be ended a
        // second time, so "b end" is expected once.
        if (step == "end") destroy_now(&a->object());
    };
    const Ref<SceneObject> top = &a->object(), below = &b->object();
    destroy_now(&b->object());
    EXPECT_EQ(take(), (Lines{"b disable", "b end", "a disable", "a end"}));
    EXPECT_FALSE(top);
    EXPECT_FALSE(below);
}

TEST_F(LifeCycle, AnEndMaySaveWhatIsStillWhole) {
    Time::set_fixed_step(10);
    Witness* parent = witness("p");
    const Ref<Witness> a = witness("a", &parent->transform());
    const Ref<Witness> b = witness("b", &parent->transform());
    // By now p, a and b are disabled and p has ended. Moved out from under p, b has not begun its
    // end, so it is spared and enabled again; a is in its own end and goes anyway.
    a->act = [&](const std::string& step) {
        if (step != "end") return;
        b->transform().set_parent(nullptr);
        a->transform().set_parent(nullptr);  // too late
    };
    take();
    destroy_now(&parent->object());
    EXPECT_EQ(take(), (Lines{"p disable", "a disable", "b disable", "p end", "a end", "b enable"}));
    EXPECT_FALSE(a);
    // Disabled before it had ever started, b gets its start only now.
    step();
    EXPECT_EQ(take(), (Lines{"b start", "b update", "b late"}));
}

TEST_F(LifeCycle, CopiesTurnInnerReferencesInward) {
    Witness* a = witness("a");
    Witness* b = witness("b", &a->transform());
    Witness* outside = witness("outside");
    a->friend_in_tree = b;
    b->friend_in_tree = outside;
    b->object().set_active(false);
    take();

    SceneObject* twin = copy(&a->object());
    EXPECT_EQ(twin->name(), "a(Clone)");
    Witness* twin_a = twin->component<Witness>();
    Witness* twin_b = twin->component_in_children<Witness>();
    // The search in children begins with the object itself and passes over inactive ones, so it
    // finds a's copy here. With true it includes the inactive child, which is at index 1.
    ASSERT_EQ(twin_a, twin_b);
    twin_b = twin->components_in_children<Witness>(true).at(1);
    // A reference to something inside the copied tree turns to its counterpart in the copy, while
    // one that leads out keeps its target. The copy of b stays inactive and therefore doesn't
    // wake.
    EXPECT_EQ(twin_a->friend_in_tree.get(), twin_b);
    EXPECT_EQ(twin_b->friend_in_tree.get(), outside);
    EXPECT_FALSE(twin_b->object().active_self());
    EXPECT_EQ(take(), (Lines{"a awake", "a enable"}));

    // The two now refer to each other, so one of the links leads to something that is copied later
    // than the component holding it.
    b->friend_in_tree = a;
    copy_onto(outside->object(), a->object());
    const auto known = outside->object().components_in_children<Witness>(true);
    ASSERT_EQ(known.size(), 3u);
    EXPECT_EQ(known[0], outside);
    EXPECT_EQ(known[1]->friend_in_tree.get(), known[2]);
    EXPECT_EQ(known[2]->friend_in_tree.get(), known[1]);
    EXPECT_EQ(take(), (Lines{"a awake", "a enable"}));
}

// A plain struct without a base. It shows that references are turned inward also inside a stored
// value and inside the elements of a vector.
struct Bond {
    Ref<SceneObject> to;
    float strength = 0;
    static void describe(Describe<Bond>& c) {
        c.stored<&Bond::to>("to").stored<&Bond::strength>("strength");
    }
};

class Person : public Component {
public:
    bool kind = false;
    std::int16_t age = 0;
    int own = 1;  // isn't stored
    float height = 0;
    std::string title;
    Bond closest;
    std::vector<Bond> others;

    static void describe(Describe<Person>& c) {
        // The fields are described in another order than they are declared, and are of different
        // sizes.
        c.base<Component>()
            .stored<&Person::height>("height")
            .stored<&Person::kind>("kind")
            .stored<&Person::age>("age")
            .stored<&Person::title>("title")
            .stored<&Person::closest>("closest")
            .stored<&Person::others>("others");
    }
};

TEST_F(LifeCycle, CopiesHaveWhatIsStoredAndNothingElse) {
    SceneObject* const object = SceneObject::create("a");
    SceneObject* const outside = SceneObject::create("b");
    Person* const person = object->add_component<Person>();
    person->kind = true;
    person->age = 300;
    person->own = 5;
    person->height = 1.5f;
    person->title = "a title that is too long to be kept in place";
    person->closest = {object, 2};
    person->others = {{outside, 3}, {object, 4}, {}};

    SceneObject* const twin = copy(object);
    const Person& copied = *twin->component<Person>();
    // The field own isn't described, so the copy has its initial 1 and not the 5 set above. An age
    // of 300 needs more than one byte, which would show a copy that is cut short.
    EXPECT_EQ(std::tuple(copied.kind, copied.age, copied.own, copied.height, copied.title),
              std::tuple(true, 300, 1, 1.5f, person->title));
    EXPECT_EQ(copied.closest.to.get(), twin);
    EXPECT_EQ(copied.closest.strength, 2);
    ASSERT_EQ(copied.others.size(), 3u);
    EXPECT_EQ(copied.others[0].to.get(), outside);
    EXPECT_EQ(copied.others[1].to.get(), twin);
    EXPECT_FALSE(copied.others[2].to);
}

TEST_F(LifeCycle, ObjectsStandOnLayersThatExist) {
    SceneObject* object = SceneObject::create("x");
    object->set_layer(31);
    // Layers run from 0 to 31. A number outside is ignored, and the object stays on 31.
    for (const int layer : {-1, 32}) object->set_layer(layer);
    EXPECT_EQ(object->layer(), 31);
}

TEST_F(LifeCycle, ComponentsBringWhatTheyNeed) {
    SceneObject* object = SceneObject::create("x");
    // Needy names Witness in needs, so adding the one adds the other. A class that isn't a
    // component gives null instead of being added.
    object->add_component<Needy>();
    EXPECT_TRUE(object->component<Witness>());
    EXPECT_EQ(object->add_component(class_of<SceneObject>()), nullptr);
}

}  // namespace
