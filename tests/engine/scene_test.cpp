#include "engine/scene/scene.h"

#include <gtest/gtest.h>

#include "engine/object/describe.h"
#include "engine/scene/step_list.h"

using namespace engine;

namespace {

std::vector<std::string> heard;

// Tells of every step, and can do something in one of them.
class Witness : public Component {
public:
    std::string label = "w";
    Ref<Witness> friend_in_tree;
    std::function<void(const std::string&)> act;

    void tell(const std::string& step) {
        heard.push_back(label + " " + step);
        if (act) act(step);
    }
    void awake() override { tell("awake"); }
    void enable() override { tell("enable"); }
    void start() override { tell("start"); }
    void update() override { tell("update"); }
    void disable() override { tell("disable"); }
    void end() override { tell("end"); }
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

class SceneTest : public testing::Test {
protected:
    ~SceneTest() override {
        Scene::clear();
        Objects::end_frame();
        EXPECT_EQ(Objects::alive(), 0);
        heard.clear();
    }

    static std::vector<std::string> take() { return std::exchange(heard, {}); }
    static Witness* witness(const char* label, Transform* parent = nullptr) {
        SceneObject* object = SceneObject::create(label);
        if (parent) object->transform().set_parent(parent);
        object->set_active(false);
        Witness* made = object->add_component<Witness>();
        made->label = label;
        object->set_active(true);
        return made;
    }
    static void step() {
        Steps::starts.run_starts();
        Steps::updates.run<&Component::update>();
    }
    using Lines = std::vector<std::string>;
};

TEST_F(SceneTest, StepsFollowTheSwitches) {
    Witness* a = witness("a");
    EXPECT_EQ(take(), (Lines{"a awake", "a enable"}));
    step();
    step();
    EXPECT_EQ(take(), (Lines{"a start", "a update", "a update"}));
    a->set_enabled(false);
    a->set_enabled(false);
    a->object().set_active(false);
    step();
    EXPECT_EQ(take(), (Lines{"a disable"}));
    a->set_enabled(true);
    EXPECT_EQ(take(), Lines{});
    a->object().set_active(true);
    step();
    EXPECT_EQ(take(), (Lines{"a enable", "a update"}));
    destroy(a);
    step();
    EXPECT_EQ(take(), (Lines{"a update"}));
    Objects::end_frame();
    EXPECT_EQ(take(), (Lines{"a disable", "a end"}));
}

TEST_F(SceneTest, AnObjectTakesItsTreeWithIt) {
    Witness* a = witness("a");
    Witness* b = witness("b", &a->transform());
    take();
    b->act = [&](const std::string& step) {
        if (step == "end") heard.push_back(a->object().name() + " is present");
    };
    const Ref<Witness> ref = b;
    destroy_now(&a->object());
    EXPECT_EQ(take(), (Lines{"a disable", "b disable", "a end", "b end", "a is present"}));
    EXPECT_FALSE(ref);
}

TEST_F(SceneTest, CopiesTurnInnerReferencesInward) {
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
    ASSERT_EQ(twin_a, twin_b);
    twin_b = twin->components_in_children<Witness>(true).at(1);
    EXPECT_EQ(twin_a->friend_in_tree.get(), twin_b);
    EXPECT_EQ(twin_b->friend_in_tree.get(), outside);
    EXPECT_FALSE(twin_b->object().active_self());
    EXPECT_EQ(take(), (Lines{"a awake", "a enable"}));
}

TEST_F(SceneTest, ComponentsBringWhatTheyNeed) {
    SceneObject* object = SceneObject::create("x");
    object->add_component<Needy>();
    EXPECT_TRUE(object->component<Witness>());
    EXPECT_EQ(object->add_component(class_of<SceneObject>()), nullptr);
}

}  // namespace
