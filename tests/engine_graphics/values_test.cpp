/*
 * Checks where a draw gets its values, keywords and render settings from, by drawing with the
 * recorder of Stage and reading back the recorded draw. Other tests look at materials alone:
 * values kept over a change of shader, and a renderer's own copies of a shared material.
 */
#include "stage.h"

using namespace engine;

namespace {

struct Values : Stage {};

TEST_F(Values, ComeFromBlockThenMaterialThenGlobalsThenShader) {
    Material* red = material("red");
    MeshRenderer* shown = show(red);
    Camera* eye = camera();
    // Clears the recorder first, so that draw 0 belongs to this render and not to an earlier one.
    const auto seen = [&] {
        recorder.clear();
        eye->render();
        return recorder.draws().at(0).get<Vector4>("_Color").x;
    };
    // Each source set from here on outranks those before it: 1 is the shader's default, 2 the
    // global, 3 the material's and 4 the block's. Removing the block brings back 3.
    EXPECT_EQ(seen(), 1);
    shader_globals().set("_Color", Vector4(2));
    EXPECT_EQ(seen(), 2);
    red->set("_Color", Vector4(3));
    EXPECT_EQ(seen(), 3);
    PropertyBlock block;
    block.set("_Color", Vector4(4));
    shown->set_property_block(&block);
    EXPECT_EQ(seen(), 4);
    block.set("_Color", Vector4(5));
    EXPECT_EQ(seen(), 4);  // the renderer keeps a copy
    shown->set_property_block(nullptr);
    EXPECT_EQ(seen(), 3);
}

TEST_F(Values, OfNumbersThatNoNameHasAreIgnored) {
    // Just below the known numbers, just past them, and far past them.
    for (const int number : {-1, Property::count(), 1 << 30}) {
        shader_globals().set(Property(number), 1.0f);
        EXPECT_EQ(shader_globals().find(number), nullptr);
    }
}

TEST_F(Values, SurviveAChangeOfShader) {
    Material* bare = make<Material>();
    bare->set("_Color", Color{0, 1, 0, 1});
    EXPECT_EQ(bare->get<float>("_Missing"), 0);
    // Called only because it makes the plain shader, which is still empty here.
    material("any");
    bare->set_shader(plain.get());
    EXPECT_EQ(bare->get<Color>("_Color"), (Color{0, 1, 0, 1}));
    // The shader's default texture, white, is not reported as a value of the material.
    EXPECT_EQ(bare->get<Texture*>("_MainTex"), nullptr);
    // Setting the offset alone must leave the scale at 1 and not at 0.
    bare->set_texture_offset({0.5f, 0});
    EXPECT_EQ(bare->texture_scale(), Vector2(1, 1));
}

TEST_F(Values, OwnMaterialsAreMadeOnceAndNamed) {
    Material* shared = material("wood");
    MeshRenderer* first = show(shared);
    MeshRenderer* second = show(shared);
    // The first call makes the renderer's own copy and later calls return it. The other renderer
    // keeps the shared one.
    Material* own = first->material();
    EXPECT_EQ(own->name(), "wood (Instance)");
    EXPECT_EQ(first->material(), own);
    EXPECT_EQ(second->shared_material(), shared);

    // A copy of the object shares it, and makes its own when asked.
    auto* copied = copy(&first->object())->component<MeshRenderer>();
    // Must come before the call to material(), which replaces the shared material with a new copy.
    EXPECT_EQ(copied->shared_material(), own);
    EXPECT_NE(copied->material(), own);
}

TEST_F(Values, KeywordsOfMaterialAndGlobalsChooseTheProgram) {
    Material* foggy = material("foggy");
    show(foggy);
    foggy->set_keyword("TINT", true);
    // The pass declares no such keyword, so it is left out of the recorded draw.
    foggy->set_keyword("UNKNOWN", true);
    shader_globals().keywords.set("FOG", true);
    camera()->render();
    EXPECT_EQ(recorder.draws()[0].keywords, (Names{"FOG", "TINT"}));
}

TEST_F(Values, RenderSettingsCanComeFromTheMaterial) {
    Material* masked =
        make<Material>(shader("shader Masked\npass\nstencil [_Stencil]\ncull front"));
    masked->set("_Stencil", 7.0f);
    // Inverting turns the pass's "cull front" into culling backs. It is switched off again right
    // after the draw, as it is global.
    Graphics::set_inverted_culling(true);
    Graphics::draw_mesh(quad(), Matrix4x4(1), masked);
    Graphics::set_inverted_culling(false);
    const DrawState state = recorder.draws()[0].state;
    EXPECT_EQ(state[Setting::kStencil], 7);
    EXPECT_EQ(state[Setting::kCull], int(Cull::kBack));
}

TEST_F(Values, WorkDoneInTwoStepsUsesThoseOfTheFirst) {
    Material* paint = material("paint");
    paint->set("_Color", Vector4(1));
    // The plain shader has one pass, so there is no pass 1.
    EXPECT_FALSE(Graphics::set_pass(paint, 1));
    ASSERT_TRUE(Graphics::set_pass(paint, 0));
    paint->set("_Color", Vector4(2));
    // Without a material, the draw uses the pass set before, with the values it had then: 1, not
    // the later 2.
    Graphics::draw_mesh(quad(), Matrix4x4(1));
    EXPECT_EQ(recorder.draws().at(0).get<Vector4>("_Color").x, 1);
}

}  // namespace
