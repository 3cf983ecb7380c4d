/*
 * Checks callbacks, which call a handler of a component by its name with one stored argument, and
 * the values they carry. Callbacks are run from a list, followed into a copied object, and their
 * arguments written to JSON and read back. A callback that can't be run is passed over without
 * stopping those after it.
 */
#include "engine/scene/callback.h"

#include <nlohmann/json.hpp>

#include "tests/engine/scene_fixture.h"

using namespace engine;

namespace {

// Has handlers with two, one and no parameters, and notes in one text who was called and in what
// order.
class Bell : public Component {
public:
    std::string heard;
    std::vector<Callback> onRing;

    void Hear(SceneObject* who, float loud) { heard += who->name() + std::to_string(int(loud)); }
    void HearOne(SceneObject* who) { heard += who->name() + " "; }
    void HearText(std::string text) { heard += text + " "; }
    void HearNothing() { heard += "nothing "; }

    static void describe(Describe<Bell>& c) {
        c.base<Component>()
            .stored<&Bell::onRing>("onRing")
            .handler<&Bell::Hear>("Hear")
            .handler<&Bell::HearOne>("HearOne")
            .handler<&Bell::HearText>("HearText")
            .handler<&Bell::HearNothing>("HearNothing");
    }
};

// The only object that anything can refer to.
struct One : References {
    explicit One(Object* object) : object(object) {}
    void write(Json& out, const AnyRef& ref) const override { out = ref.id(); }
    // Gives the object only if both the id and the wanted class fit, and otherwise null.
    AnyRef read(const Json& in, const ClassInfo& wanted) const override {
        return in == object->id() && object->is(wanted) ? object : nullptr;
    }
    Object* object;
};

using CallbackTest = SceneTest;

TEST_F(CallbackTest, CallsByNameAndFollowsItsCopy) {
    SceneObject* tower = SceneObject::create("tower");
    Bell* bell = tower->add_component<Bell>();
    // The first three are heard. HearNothing ignores its 5, but HearText can't take a number for a
    // text, and a missing handler or a null target is passed over.
    bell->onRing = {{bell, "HearOne", tower}, {bell, "HearText", "dong"}, {bell, "HearNothing", 5},
                    {bell, "HearText", 5},    {bell, "Missing", {}},      {nullptr, "Hear", {}}};
    Callback::call(bell->onRing);
    EXPECT_EQ(std::exchange(bell->heard, ""), "tower dong nothing ");

    // In the copy both the target and the argument point to the copied objects, so the first bell
    // must stay silent.
    Bell* twin = copy(tower)->component<Bell>();
    Callback::call(twin->onRing);
    EXPECT_EQ(twin->heard, "tower(Clone) dong nothing ");
    EXPECT_EQ(bell->heard, "");

    const std::vector<Value> two{tower, 3};
    const Handler* hear = class_of<Bell>().handler("Hear");
    // A list fills both parameters, the 3 becoming a float. A single value isn't enough for Hear,
    // so the call fails and adds nothing to the text.
    EXPECT_TRUE(hear->run(bell, two));
    EXPECT_FALSE(hear->call(bell, tower));
    EXPECT_EQ(bell->heard, "tower3");
}

TEST_F(CallbackTest, ArgumentsRoundTripThroughContent) {
    Classes::add<SceneObject>();
    SceneObject* object = SceneObject::create("object");
    const One refs(object);
    // One value of each kind, the empty one included.
    for (const Value& value : {Value(), Value(true), Value(0.5), Value("text"),
                               Value(Vector3(1, 2, 3)), Value(Color{1, 0, 0, 1}), Value(object)}) {
        Json json, again;
        write_value(json, value, refs);
        // Starts out full, so that reading an empty value has to clear it and can't pass by doing
        // nothing.
        Value read = "something else";
        read_value(json, read, refs);
        write_value(again, read, refs);
        // Compares the two written forms, which must be the same if reading lost nothing.
        EXPECT_EQ(json, again);
        EXPECT_EQ(read.empty(), value.empty());
    }
    Value value;
    EXPECT_THROW(read_value(Json{{"object", 1}}, value, refs), ContentError);
    // Five numbers are neither a vector of three nor a colour of four.
    EXPECT_THROW(read_value(Json{1, 2, 3, 4, 5}, value, refs), ContentError);
}

}  // namespace
