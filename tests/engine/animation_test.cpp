/*
 * Checks curves and gradients built in C++, read from a record and made by Lua scripts. Each way
 * should give keys in order of time and the same smooth, stepped or clamped values between and
 * beyond them.
 */
#include <limits>

#include "core/math/curve_data.h"
#include "engine/animation/classes.h"
#include "engine/lua/state.h"
#include "engine/object/describe.h"
#include "tests/engine/content_fixture.h"
#include "tests/support/source_path.h"

using namespace engine;

namespace {

constexpr float kInfinite = std::numeric_limits<float>::infinity();

TEST(Curve, GoesThroughItsKeysWithTheirSlopes) {
    // y = x * x * x up to 2, a step at 3, and a jump at 4.
    const Curve curve({{4, 1}, {0, 0}, {2, 8, 12, kInfinite}, {3, 1}, {4, 7}});
    // A key is time, value, slope in, slope out. Slope 12 is that of the cube at 2, so 0.5 gives
    // 1.25 - 1.125 = 0.125. An infinite slope out holds 8 until 3. Two keys share time 4: sorting
    // must keep their order, so that 3.9 still sees 1 and 4 gives 7.
    const std::pair<float, float> cases[]{{-kInfinite, 0}, {0.5f, 0.125f}, {1.5f, 3.375f},
                                          {2, 8},          {2.9f, 8},      {3, 1},
                                          {3.9f, 1},       {4, 7},         {1e30f, 7}};
    for (const auto& [time, value] : cases) EXPECT_FLOAT_EQ(curve.evaluate(time), value) << time;
    EXPECT_EQ(Curve().evaluate(1), 0);
}

using StoredCurve = ContentTest;

TEST_F(StoredCurve, IsPutInOrder) {
    Classes::add<client::CurveData>();
    // The later key comes first, and the other leaves out its time and value, which count as 0. In
    // order they make a line of slope 2, so 0.5 gives 1.
    const auto* data = open({{"jump.record.json", R"({"class": "CurveData", "cname": "jump",
        "curve": {"keys": [{"time": 2, "value": 4, "inTangent": 2}, {"outTangent": 2}]}})"}})
                           ->load<client::CurveData>("jump");
    ASSERT_TRUE(data);
    EXPECT_FLOAT_EQ(data->curve.evaluate(0.5f), 1);
}

TEST(Animation, ScriptsMakeCurvesAndGradients) {
    add_animation_classes();
    lua::State state;
    lua_State* L = state.main();
    ASSERT_EQ(luaL_dofile(L, source_path("sample/scripts/core/global.lua").c_str()), 0);
    lua_pushvalue(L, LUA_GLOBALSINDEX);
    for (const char* name : {"Curve", "CurveKey", "Gradient", "ColorKey", "AlphaKey"}) {
        state.classes().bind(L, *Classes::find(name), name);
    }
    // A key whose time is not a number is dropped, while such a time in Evaluate gives the last
    // value. Gradient keys are sorted too: red at 0 and blue at 1 give 0.75 and 0.25 at 0.25. The
    // alpha inside a colour key doesn't count; without alpha keys the alpha is 1.
    const bool failed = luaL_dostring(L, R"lua(
        local curve = Curve.New({CurveKey.New(1, 10), CurveKey.New(0, 0), CurveKey.New(0/0, 5)})
        assert(curve.length == 2 and curve.keys[2].value == 10 and curve:Evaluate(0.5) == 5)
        curve:AddKey(0.5, 1)
        assert(curve:Evaluate(0.5) == 1 and curve:Evaluate(0/0) == 10)
        assert(Curve.Linear(1, 1, 3, 5):Evaluate(1.5) == 2)
        assert(not pcall(Curve.New, {1}))

        local gradient = Gradient.New()
        assert(gradient:Evaluate(0.3).g == 1)
        gradient:SetKeys({ColorKey.New(Color.New(0, 0, 1, 0), 1), ColorKey.New(Color.New(1, 0, 0, 0), 0)},
                         {AlphaKey.New(1, 0.5), AlphaKey.New(0, 1)})
        local early, late = gradient:Evaluate(0.25), gradient:Evaluate(0.75)
        assert(early.r == 0.75 and early.b == 0.25 and early.a == 1 and late.a == 0.5)
        gradient.alphaKeys = nil
        assert(gradient:Evaluate(9).b == 1 and gradient:Evaluate(9).a == 1)
    )lua");
    EXPECT_FALSE(failed) << lua_tostring(L, -1);
}

}  // namespace
