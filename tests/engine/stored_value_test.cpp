/*
 * Writes values to JSON and reads them back, and checks that malformed JSON is refused. References
 * go through a small resolver that knows a single object, so the test depends on no bundle or
 * scene lookup.
 */
#include "engine/content/stored_value.h"

#include <nlohmann/json.hpp>

#include "engine/object/describe.h"
#include "tests/engine/scene_fixture.h"

using namespace engine;

namespace {

// The only object that anything can refer to.
struct One : References {
    explicit One(Object* object) : object(object) {}
    void write(Json& out, const AnyRef& ref) const override { out = ref.id(); }
    AnyRef read(const Json& in, const ClassInfo& wanted) const override {
        // A reference may be a bare id or an object such as {"object": id}. An unknown id or an
        // object of the wrong class gives null, not an error.
        const Json& id = in.is_object() ? in["object"] : in;
        return id == object->id() && object->is(wanted) ? object : nullptr;
    }
    Object* object;
};

using StoredValueTest = SceneTest;

TEST_F(StoredValueTest, RoundTripsThroughContent) {
    Classes::add<SceneObject>();
    SceneObject* object = SceneObject::create("object");
    const One refs(object);
    for (const Value& value : {Value(), Value(true), Value(0.5), Value("text"),
                               Value(Vector3(1, 2, 3)), Value(Color{1, 0, 0, 1}), Value(object)}) {
        Json json, again;
        write_value(json, value, refs);
        // Starting from another value shows a read that leaves its target untouched. An empty
        // value has to empty it too.
        Value read = "something else";
        read_value(json, read, refs);
        // Comparing what is written the second time with the first covers the differing types
        // without comparing the values themselves.
        write_value(again, read, refs);
        EXPECT_EQ(json, again);
        EXPECT_EQ(read.empty(), value.empty());
    }
    Value value;
    read_value(Json{{"object", object->id()}}, value, refs);
    EXPECT_EQ(value.get<SceneObject*>(), object);
    // Neither an object with an unknown key nor an array of five numbers stands for a value, so
    // both throw ContentError.
    EXPECT_THROW(read_value(Json{{"thing", 1}}, value, refs), ContentError);
    EXPECT_THROW(read_value(Json{1, 2, 3, 4, 5}, value, refs), ContentError);
}

}  // namespace
