/*
 * Parses shader text into a ShaderDescription, makes a Shader of it, and checks what can be read
 * back: properties, tags, passes, render states and source code. Other tests follow a shader's
 * life in the lookup by name, the choice of a variant by level, and the messages for faulty text.
 * A separate one steps the clock given to shaders over long times. Tests that change the global
 * level or make objects put things back themselves with reset, destroy_now and end_frame.
 */
#include "engine/graphics/shading/shader.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/content/unused_assets.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/graphics/shading/shader_time.h"
#include "tests/support/client_fixture.h"

using namespace engine;

namespace {

constexpr std::string_view kText = R"(# A remark
shader "Unlit/Two Words"
property _MainTex texture black
property _Size vector 1 2.5
variant
level 300
tag Queue Transparent+10
tag RenderType Glow
blend source_alpha one_minus_source_alpha
pass "First"
both
    varying vec2 place;  # kept as it is
end
vertex
    void main() {}
end
pass "Second"
blend one zero zero one
stencil [_Stencil]
stencil_test greater
cull off
variant
level 100
pass
)";

TEST(Shader, ReadsItsText) {
    Shader* shader = make<Shader>(ShaderDescription::parse(kText));
    EXPECT_EQ(shader->name(), "Unlit/Two Words");
    EXPECT_EQ(Shader::find("Unlit/Two Words"), shader);
    EXPECT_EQ(shader->find_property("_Size")->initial.rows()[0], Vector4(1, 2.5f, 0, 0));
    EXPECT_FALSE(shader->has_property("_Other"));
    EXPECT_EQ(shader->queue(), 3010);
    EXPECT_EQ(shader->tag("RenderType"), "Glow");
    EXPECT_EQ(shader->find_pass("Second"), 1);
    EXPECT_EQ(shader->find_pass("Third"), -1);

    const ShaderPass& first = shader->variant()->passes[0];
    EXPECT_EQ(first.vertex,
              "#line 12\n    varying vec2 place;  # kept as it is\n#line 15\n    void main() {}\n");
    // With two factors, blend uses them for alpha as well as colour. The second pass gives four,
    // and there the third, zero, is the source factor for alpha.
    EXPECT_EQ(first.state.fixed[Setting::kDestinationAlphaBlend], int(Blend::kOneMinusSourceAlpha));
    const RenderState& second = shader->variant()->passes[1].state;
    EXPECT_EQ(second.fixed[Setting::kSourceAlphaBlend], int(Blend::kZero));
    EXPECT_EQ(second.fixed[Setting::kStencilTest], int(Compare::kGreater));
    // A setting in brackets stores the number of the property, and its value is looked up when
    // drawing.
    EXPECT_EQ(second.properties[int(Setting::kStencil)], Property("_Stencil").number());
    EXPECT_EQ(second.fixed[Setting::kCull], int(Cull::kOff));

    destroy_now(shader);
    EXPECT_EQ(Shader::find("Unlit/Two Words"), nullptr);
    Objects::end_frame();
}

// Whoever finds one by name while unused assets end over some frames can keep it.
TEST(Shader, IsNotFoundOnceItIsToEnd) {
    // Each round looks the shader up one step later, so that the lookup falls into different
    // stages of the work. A time of zero keeps the steps small. If the work ends before the chosen
    // step, found stays empty.
    for (int wait = 0; wait < 12; ++wait) {
        make<Shader>(ShaderDescription::parse(kText));
        for (int i = 0; i < 3; ++i) make<Material>();
        Ref<Shader> found;
        UnusedAssets work;
        for (int step = 0; !work.step(std::chrono::nanoseconds(0)); ++step) {
            if (step == wait) found = Shader::find("Unlit/Two Words");
        }
        // A reference with an id but no object would mean that the lookup gave out a shader which
        // was then destroyed.
        EXPECT_TRUE(found || !found.id()) << wait;
        found = nullptr;
        unload_unused_assets();
        Objects::end_frame();
    }
}

TEST(Shader, UsesTheFirstVariantWithinTheLevel) {
    Shader* shader = make<Shader>(ShaderDescription::parse(kText));
    EXPECT_EQ(shader->variant()->level, 300);
    shader_globals().max_level = 200;
    EXPECT_EQ(shader->variant()->level, 100);
    // The shader's own limit of 50 is below both variants, 300 and 100, so none is left.
    shader->set_max_level(50);
    EXPECT_EQ(shader->variant(), nullptr);
    EXPECT_FALSE(shader->supported());
    shader_globals().reset();
    destroy_now(shader);
    Objects::end_frame();
}

using ShaderTime = client::ClientTest;
TEST_F(ShaderTime, TellsFramesApartAfterDaysAndBeginsAnewWithoutAJump) {
    frame(7099.99);
    const double before = shader_time();
    frame(0.02);
    // After 20 pi seconds each multiple of 0.1 has made whole turns, and 113 times that is
    // 7099.9994, between the two frames. A clock that begins anew there shows no jump in these
    // sines.
    for (double speed = 0.1; speed < 10; speed += 0.1) {
        EXPECT_NEAR(std::sin(speed * shader_time()), std::sin(speed * (before + 0.02)), 0.01);
    }
    frame(10 * 24 * 3600);
    // As a float, 864000 seconds has steps of 0.0625, too coarse for a frame of 1/60. Below 8192
    // the steps are under 0.0005, which the tolerance of 0.001 allows for.
    const auto days_later = float(shader_time());
    frame(1.0 / 60);
    EXPECT_NEAR(float(shader_time()) - days_later, 1.0 / 60, 0.001);
}

TEST(Shader, TellsTheLineOfAFault) {
    const std::pair<const char*, const char*> cases[]{
        {"", "line 0: no shader named"},
        {"shader A\nproperty _X colour", "line 2: unknown word \"colour\""},
        {"shader A\nshine on", "line 2: unknown word \"shine\""},
        {"shader A\nlevel high", "line 2: expected a number, not \"high\""},
        {"shader A\npass\nvertex\nvoid", "line 3: code without an \"end\""},
        {"shader A\npass\nblend one", "line 3: \"blend\" needs more"},
    };
    for (const auto& [text, message] : cases) {
        try {
            ShaderDescription::parse(text);
            ADD_FAILURE() << text;
        } catch (const ContentError& error) {
            EXPECT_STREQ(error.what(), message);
        }
    }
}

}  // namespace
