// Plays at random with the scene, also from within its steps, and looks after each move whether all
// of it still holds together. Each round can be played again by its number.

#include <random>

#include "engine/object/describe.h"
#include "engine/scene/routine.h"
#include "tests/engine/scene_fixture.h"

using namespace engine;

namespace {

// Every choice is drawn from here, and each round seeds it with its own number, so a round repeats
// its moves.
std::mt19937 dice;
int pick(int sides) { return static_cast<int>(dice() % static_cast<unsigned>(sides)); }

// Callbacks make moves that cause more callbacks; without this limit they could recurse without
// end.
int depth = 0;  // of moves within steps of moves
constexpr int kDeepest = 3;

void move();

// Knows which of its steps may come next.
class Player : public Component {
public:
    // The allowed path is kNew, kOff, then any number of changes between kOn and kOff, and at last
    // kEnded from kOff. So even a component that ends while on must be disabled first.
    enum State { kNew, kOff, kOn, kEnded };
    State state = kNew;
    bool started = false;
    Ref<Player> friend_in_tree;

    void awake() override { go(kNew, kOff); }
    void enable() override { go(kOff, kOn); }
    void disable() override { go(kOn, kOff); }
    void end() override { go(kOff, kEnded); }
    void start() override {
        // Fails on a second start, since the old value would then be true.
        EXPECT_FALSE(std::exchange(started, true));
        go(kOn, kOn);
    }
    void fixed_update() override { update(); }
    void late_update() override { update(); }
    void update() override {
        // No update of any kind may come before start().
        EXPECT_TRUE(started);
        go(kOn, kOn);
    }
    void Hear() { meddle(); }

    // Nests up to three deep with an argument of 2. The parameter hides the global depth here,
    // while meddle() still counts with the global one.
    Routine Wait(int depth) {
        for (int i = 0; i < 3; ++i) {
            // An ended player must not have its routines resumed, which would show here.
            EXPECT_NE(state, kEnded);
            meddle();
            if (pick(3) == 0) co_await end_of_frame();
            if (depth > 0) co_await Wait(depth - 1);
            co_await next_frame();
        }
    }

    static void describe(Describe<Player>& c) {
        c.base<Component>().stored<&Player::friend_in_tree>("friend").handler<&Player::Hear>(
            "Hear");
    }

private:
    void go(State from, State to) {
        EXPECT_EQ(state, from);
        // The new state is set before meddle(), because a move made there can call back into this
        // same player and must find it up to date.
        state = to;
        meddle();
    }
    // Makes a move in about one call of ten, right inside a callback, where changes to the scene
    // are most delicate.
    void meddle() {
        if (depth >= kDeepest || pick(10) != 0) return;
        ++depth;
        move();
        --depth;
    }
};

// These entries become null when their object is destroyed, so any_object() can return null even
// if the list is not empty.
std::vector<Ref<SceneObject>> objects;

SceneObject* any_object() {
    return objects.empty() ? nullptr : objects[std::size_t(pick(int(objects.size())))].get();
}

void move() {
    const Ref<SceneObject> object = any_object();
    if (!object || pick(6) == 0) {
        objects.emplace_back(SceneObject::create("object"));
        objects.back()->add_component<Player>();
        return;
    }
    const Ref<SceneObject> other = any_object();
    // Null if an earlier move destroyed the object's player.
    Player* player = object->component<Player>();
    switch (pick(14)) {
        case 0:
        case 1:
            return object->set_active(pick(2));
        case 2:
        case 3:
            // Hanging an object below one of its own descendants would close a loop in the tree.
            if (!other || !other->transform().is_child_of(&object->transform())) {
                object->transform().set_parent(other ? &other->transform() : nullptr, pick(2));
            }
            return;
        case 4:
            return object->transform().set_parent(nullptr);
        case 5:
            // Copying repeats whole subtrees, so the list is capped to keep a round from growing
            // out of hand.
            if (objects.size() < 100) objects.emplace_back(copy(object.get()));
            return;
        case 6:
            return destroy(object.get());
        case 7:
            return destroy_now(object.get());
        case 8:
            return object->broadcast_message("Hear");
        case 9:
            object->add_component<Player>();
            return;
        case 10:
            return destroy_now(player);
        case 11:
            if (player && object->active()) player->start_routine(player->Wait(2));
            return;
        case 12:
            if (player && other) player->friend_in_tree = other->component<Player>();
            return;
        default:
            if (player) player->set_enabled(pick(2));
    }
}

// Works out from the root down what should be active and compares it with what the scene says: an
// object is active if it and all its ancestors are switched on, a component if it is enabled as
// well.
void check(const SceneObject& object, bool above) {
    const bool active = above && object.active_self();
    EXPECT_EQ(object.active(), active);
    for (Component* component : object.all_components()) {
        EXPECT_TRUE(Ref<Component>(component));
        EXPECT_EQ(component->active(), active && component->enabled());
        if (const auto* player = as<Player>(component)) {
            // The callbacks received must agree with the scene: a player is in kOn exactly while
            // it is active.
            EXPECT_EQ(player->state == Player::kOn, player->active());
        }
    }
    for (const Transform* child : object.transform().children()) {
        EXPECT_EQ(child->parent(), &object.transform());
        check(child->object(), active);
    }
}

class ScenePlay : public SceneTest {};

TEST_F(ScenePlay, HoldsTogetherWhateverItsStepsDo) {
    for (unsigned round = 0; round < 20 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        dice.seed(round);
        for (int i = 0; i < 200 && !HasFailure(); ++i) {
            move();
            // Steps come after about one move in four, so that changes also pile up between
            // frames.
            if (pick(4) == 0) step();
            // Drops the entries whose objects have been destroyed.
            std::erase(objects, nullptr);
            for (const Transform* root : Scene::roots()) check(root->object(), true);
        }
        // At the deepest level meddle() returns at once, so callbacks during clear() cannot create
        // objects that would be left over.
        depth = kDeepest;  // the end brings nothing new
        Scene::clear();
        depth = 0;
        objects.clear();
        EXPECT_TRUE(Scene::roots().empty());
    }
}

}  // namespace
