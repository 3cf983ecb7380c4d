/*
 * Checks what a class's description makes possible: asking for its name and kinship, writing and
 * reading its fields as JSON, and calling handlers by name. References held by such objects are
 * tested as well. Objects marked by destroy end only with end_frame, so the tests call it before
 * they finish.
 */
#include "engine/object/describe.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

using namespace engine;

namespace {

// No object, only a described group of fields, so that one description can be nested in another.
struct Colours {
    Color main;
    std::vector<float> weights;
    static void describe(Describe<Colours>& c) {
        c.stored<&Colours::main>("main").stored<&Colours::weights>("weights");
    }
};

class Plant : public Object {
public:
    int height = 1;
    Ref<Plant> neighbour;
    Colours colours;
    // Not described, so it isn't written or read.
    std::string heard;

    void OnRain(float amount) { heard = "rain " + std::to_string(static_cast<int>(amount)); }
    void OnSun() { heard = "sun"; }

    static void describe(Describe<Plant>& c) {
        c.stored<&Plant::height>("height")
            .stored<&Plant::neighbour>("neighbour")
            .stored<&Plant::colours>("colours")
            .handler<&Plant::OnRain>("OnRain")
            .handler<&Plant::OnSun>("OnSun");
    }
};

// Adds nothing of its own: fields and handlers found on a Tree come through its base.
class Tree : public Plant {
public:
    static void describe(Describe<Tree>& c) { c.base<Plant>(); }
};

// Writes a reference as an id, but reads any as the one object it was given, whatever the JSON
// says.
struct ById : References {
    void write(Json& out, const AnyRef& ref) const override { out = ref.id(); }
    AnyRef read(const Json&, const ClassInfo&) const override { return known; }
    AnyRef known;
};

TEST(Describe, KnowsNamesAndKinship) {
    Tree* tree = make<Tree>();
    EXPECT_EQ(tree->class_info().name(), "Tree");
    EXPECT_EQ(as<Plant>(tree), tree);
    Plant* plant = make<Plant>();
    // A cast to a derived class gives null if the object isn't one.
    EXPECT_EQ(as<Tree>(plant), nullptr);
    destroy(tree);
    destroy(plant);
    Objects::end_frame();
}

TEST(Describe, RecordsRoundTripThroughContent) {
    Tree* a = make<Tree>();
    Tree* b = make<Tree>();
    a->height = 7;
    a->neighbour = b;
    // The infinite weight must come back unchanged too.
    a->colours = {{1, 0.5f, 0, 1}, {1, INFINITY}};

    ById refs;
    refs.known = b;
    Json json;
    write_record(json, a, a->class_info(), refs);
    EXPECT_EQ(json["neighbour"], b->id());
    // Reads what was written from a into b. As the reference resolves to b, it becomes its own
    // neighbour.
    read_record(json, b, b->class_info(), refs);
    EXPECT_EQ(b->height, 7);
    EXPECT_EQ(b->neighbour, Ref<Plant>(b));
    EXPECT_EQ(b->colours.main, a->colours.main);
    EXPECT_EQ(b->colours.weights, a->colours.weights);

    json["colours"]["main"] = "red";
    try {
        read_record(json, b, b->class_info(), refs);
        FAIL();
    } catch (const ContentError& error) {
        // The error names the way to the fault, from the class being read to the field inside the
        // nested group. It says Tree although Plant declares the field.
        EXPECT_STREQ(error.what(), "Tree.colours: Colours.main: expected 4 numbers");
    }
    destroy(a);
    destroy(b);
    Objects::end_frame();
}

TEST(Describe, HandlersHearMessagesByName) {
    Tree* tree = make<Tree>();
    const ClassInfo& info = tree->class_info();
    // The whole number is turned into the float that OnRain takes. A text can't be, so that call
    // below fails, while OnSun has no parameter and ignores its 5.
    EXPECT_TRUE(info.handler("OnRain")->call(tree, 3));
    EXPECT_EQ(tree->heard, "rain 3");
    EXPECT_FALSE(info.handler("OnRain")->call(tree, "much"));
    EXPECT_TRUE(info.handler("OnSun")->call(tree, 5));
    EXPECT_EQ(tree->heard, "sun");
    EXPECT_EQ(info.handler("OnSnow"), nullptr);
    destroy(tree);
    Objects::end_frame();
}

TEST(Ref, IsAbsentAfterTheEndButKeepsItsIdentity) {
    Plant* plant = make<Plant>();
    const Ref<Plant> a = plant, b = a;
    // Taken now, because the pointer may no longer be followed once the frame has ended.
    const std::uint32_t id = plant->id();
    destroy(plant);
    // Until the frame ends, a destroyed object still counts as there.
    EXPECT_TRUE(a);
    Objects::end_frame();
    EXPECT_FALSE(a);
    EXPECT_EQ(a, nullptr);
    // Both equal null by now, yet they also equal each other, and the id can still be asked for.
    EXPECT_EQ(a, b);
    EXPECT_EQ(a.id(), id);
}

}  // namespace
