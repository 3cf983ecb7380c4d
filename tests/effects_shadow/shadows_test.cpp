// The three shadows that show a figure's pose, and the blur of a preview's shadow.

#include "effects/shadow/avatar_shadow_blur.h"
#include "effects/shadow/character_plane_shadow.h"
#include "effects/shadow/projection_shadow_map.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/scene/scene.h"
#include "tests/model/model_fixture.h"
#include "tests/support/allocations.h"
#include "tests/support/picture.h"

namespace client {
namespace {

using engine::Camera;
using testing::IsEmpty;

// Gives each test a hero `a` on the player layer and Lua helpers that move the view, open the
// shadow map or open the plane shadow. Tests on this class are not drawn: they read the shadow
// camera's recorded commands and settings instead. The helpers leave `map`, `plane`, `view` and
// `eye` as globals, so later scripts can go on using them.
class Shadows : public ModelTest {
protected:
    explicit Shadows(bool drawn = false) : ModelTest(drawn) {
        make("a", "hero()");
        // `players` is a mask and not a layer number: layer 8, for instance, would give 2 ^ 8 =
        // 256.
        lua(R"(
            view = ImageEffectManager.GetMainCamera()
            eye, players = view.transform, 2 ^ CommonConst.PlayerLayer
            function look_from(x, y, z)
                eye.position = Vector3(x, y, z)
                eye:LookAt(Vector3(0.2, 0.95, 0))
            end
            function open_map()
                ProjectionShadowMap.EnableShadow(true)
                map = ProjectionShadowMap.instance
                map.mainRoleTrans, map.MainCameraTrans = a:GetTransform(), eye
                map.shadowLength = 1
                map.sceneLightDirection = Vector3(1, -1, 0.7)
                map:AddSceneObject(a:GetInstanceObj())
            end
            function open_plane(on)
                plane = CharacterPlaneShadow.CreatePlaneShadow()
                plane:OpenPlaneShadow(on, Color(0, 0, 0, 0.4), Vector4(1, -1.2, 0.7, 0), players, a)
            end
            a:SetLayer(CommonConst.PlayerLayer)
            look_from(0, 2.2, -1.6))");
    }
    // Looked up anew at each call, through the map's current instance, on whose object the camera
    // sits.
    static Camera& light() {
        return *ProjectionShadowMap::instance()->object().component<Camera>();
    }
    // Of the heroes, whose materials are three.
    static std::size_t recorded_parts() {
        // One command in the buffer draws no part and is taken off: a hero of three materials
        // makes four commands and counts as 3. With no buffer hung on the camera the answer is 0.
        const auto hung = light().commands(engine::CameraEvent::kBeforeEffects);
        return hung.empty() ? 0 : hung.front()->commands().size() - 1;
    }
};

// Draws the same hero on a crate as ground and compares screens. The sun's direction is the one
// that `open_plane` uses, and the pictures named "none" are shared, so each kind of shadow must
// leave the same bare scene behind when it is off.
class ShadowPictures : public Shadows {
protected:
    ShadowPictures() : Shadows(true) {
        make("ground", "prop('crate')");
        lua(R"(ground:SetScale(20) ground:SetLayer(CommonConst.TerrainLayer)
               ground:ChangeMaterialColor('_Color', Color(0.6, 0.75, 0.45, 1))
               a:ImmediateDir(Vector3(0.6, 0, -1))
               a:SetAnimation('walk', Wrap.Loop, Fade.False, 0.25))");
        engine::shader_globals().set("_SunDirection", engine::Vector4(1, -1.2f, 0.7f, 0));
        engine::shader_globals().set("_SunColor", engine::Color{0.55f, 0.52f, 0.45f, 1});
        engine::shader_globals().set("_SkyColor", engine::Color{0.5f, 0.53f, 0.6f, 1});
        engine::shader_globals().set("_FogColor", engine::Color{0.7f, 0.8f, 0.9f, 1});
    }
    void expect_picture(const std::string& name) {
        // The frames have length 0, so the walk stays in one pose and several pictures within a
        // test can be compared with the same file.
        frames(3, 0);
        EXPECT_TRUE(
            engine::looks_like(engine::Graphics::capture(), name, "effects_shadow/pictures"));
        EXPECT_THAT(errors(), IsEmpty());
    }
};

TEST_F(ShadowPictures, TheMapShowsAlsoAfterOffAndOnInOneFrame) {
    lua("open_map() map.mapLevel = 2.7");
    expect_picture("map");
    EXPECT_EQ(lua("map.renderTexture.width"), "2048");
    // Both switches happen in one script with no frame between them, and the shadow must still
    // come back as it was.
    lua("ProjectionShadowMap.EnableShadow(false) ProjectionShadowMap.EnableShadow(true)");
    expect_picture("map");
    lua("ProjectionShadowMap.EnableShadow(false)");
    expect_picture("none");
}

TEST_F(ShadowPictures, TheProjectorsFallsStraightDownAndLeavesTheScreenAloneWhenOff) {
    // The main camera's `orthographicSize` is changed here as well, yet the picture without a
    // shadow must equal that of the other tests.
    lua(R"(view.orthographicSize = 4
           shadow = CharacterShadow.CreateProjectShadow()
           shadow.ShadowCullingMask, shadow.ProjectIgnoreLayer = players, players
           shadow:SetArg(8, 6, 0.5, 1024, 0, 0)
           shadow:SetTarget(a, Vector3.zero, 0))");
    expect_picture("projector");
    lua("shadow.enabled = false");
    expect_picture("none");
}

TEST_F(ShadowPictures, ThePlanesStaysAtTheFeetWhenTheViewTurnsAlsoUnderAScreenEffect) {
    // The shadow is opened and shown for one frame from another place. Only then does the view
    // move to where the picture is taken, so a shadow fixed to the first view would be seen.
    lua("look_from(4, 5, 1) open_plane(true)");
    frame(0);
    lua("look_from(0, 2.2, -1.6)");
    expect_picture("plane");

    lua("function wave(on) ImageEffectManager.ScreenWaveEffect(on, 1, Vector2(0.5, 0.5), 60, 0, 0, "
        "0) end");
    lua("wave(true)");
    expect_picture("plane");
    // Under the screen effect the shadow's own camera is off, though the picture just compared
    // still has the shadow.
    EXPECT_FALSE(CharacterPlaneShadow::PlaneShadowCam->enabled());
    // The wave is still on here, so closing the shadow has to work in that state too.
    lua("open_plane(false)");
    expect_picture("none");
    lua("wave(false)");
    frames(2, 0);
    lua("open_plane(true)");
    expect_picture("plane");

    lua("plane:Clear() open_plane(true)");  // the old one ends after the new one began
    expect_picture("plane");
}

TEST_F(ShadowPictures, APreviewsShadowIsBlurred) {
    lua(R"(local preview = AvatarManager.GetInstance():CreateAvatar(a, 1200, 800, 1.2, false)
           local sprite = UISprite.Create("preview", WDGTTools.CreateUI(false).object)
           preview:SetUiSprite(sprite, false)
           preview:CreateAvatarPreview(sprite)
           preview:SetCameraArg(Vector3(0.4, 4.4, 0), Vector3(25, 180, 0), 30)
           preview:SetOpenShadow(true, Color(0, 0, 0, 0.7), Vector4(-5, 6, 3, 0), 0.1)
           a:ImmediateDir(Vector3(0.4, 0, 1)))");
    // The camera is found by name, so this has to follow `SetOpenShadow`; the blur is then added
    // to it by hand.
    auto* const blur = engine::Scene::find("shadowAvatarCamera")->add_component<AvatarShadowBlur>();
    blur->power = blur->iterations = 2;
    blur->radius = 8;
    expect_picture("blurred");
}

TEST_F(Shadows, ACasterEntersInsideTheSquareAndLeavesBeyondItsMargin) {
    make("b", "hero()");
    // The light has no x component, so moving the caster along x measures its way out of the
    // square directly.
    lua("open_map() map.CameraSize = 6 map.sceneLightDirection = Vector3(0, -1, 1)");
    lua("b:SetPosition(Vector3(9, 0, 0)) map:AddSceneObject(b:GetInstanceObj())");
    // The order matters. At 5.9 the caster enters, at 6.9 it stays although it is past the size of
    // 6, and at 7.1 it leaves. At 6.5 it is in the same margin as before but now comes from
    // outside, so it stays out.
    for (const auto& [x, parts] :
         {std::pair{"6.1", 3u}, {"5.9", 6}, {"6.9", 6}, {"7.1", 3}, {"6.5", 3}}) {
        lua(std::string("b:SetPosition(Vector3(") + x + ", 0, 0))");
        frames(2);
        EXPECT_EQ(recorded_parts(), parts) << x;
    }
    lua("map:Clear()");
    frames(2);
    EXPECT_EQ(recorded_parts(), 3u) << "a change of maps takes no shadow away";
}

TEST_F(Shadows, ACasterIsAllThatShowsOfIt) {
    make("sword", "hero()");
    lua("open_map()");
    // Each case starts from the state the last one left. The sword is itself a hero of three parts
    // and is never added to the map; it counts only while bound to `a` and not hidden.
    const std::pair<const char*, std::size_t> cases[]{
        {"a:SetPosition(Vector3.zero)", 3}, {"a:SetHideObject(true)", 0},
        {"a:SetHideObject(false)", 3},      {"sword:BindModel(stick('Bip_Prop1'), a)", 6},
        {"sword:SetHideObject(true)", 3},   {"sword:SetHideObject(false) sword:UnBindModel()", 3}};
    for (const auto& [script, parts] : cases) {
        lua(script);
        frames(2);
        EXPECT_EQ(recorded_parts(), parts) << script;
    }
    lua("a:ChangeElement(parts(nil, 'hero_sword'), tell('armed'))");
    // The new element arrives later than the call, so the count is taken only once the callback
    // has reported.
    wait_for("armed");
    frames(2);
    EXPECT_EQ(recorded_parts(), 4u) << "on the same renderer";
}

TEST_F(Shadows, ADestroyedCasterHidesNoCrossingBeforeIt) {
    make("b", "hero()");
    // The map holds `a`, then `b`, then `gone`, which has nothing to draw.
    lua("open_map() gone = Engine.SceneObject.New('gone') map:AddSceneObject(b:GetInstanceObj())");
    lua("map:AddSceneObject(gone)");
    frames(3);
    // Makes sure `b` is casting beforehand; otherwise the 3 at the end would prove nothing.
    ASSERT_EQ(recorded_parts(), 6u);
    // `b` leaves the square and the caster listed after it is destroyed between the same two
    // frames, and the loss of the one must not hide the leaving of the other.
    lua("b:SetPosition(Vector3(90, 0, 0)) Engine.SceneObject.DestroyNow(gone)");
    frames(2);
    EXPECT_EQ(recorded_parts(), 3u);
}

TEST_F(Shadows, NamesOfMaterialsChooseWhatCasts) {
    // `open_map` has already added `a` without names, so it is removed before it is added again
    // with a list. Two of its three parts then cast.
    lua(R"(open_map() map:RemoveSceneObjectFromShadow(a:GetInstanceObj())
           map:AddSceneObject(a:GetInstanceObj(), { 'hero_body and more', 'hero_hair', 'hero' }))");
    frames(3);
    EXPECT_EQ(recorded_parts(), 2u);
}

TEST_F(Shadows, TheSquareGrowsWithTheCamerasDistance) {
    lua("open_map()");
    // The growth is not even: the first ten units add 5.4545 and the next ten 4.5455.
    for (const auto& [distance, size] : {std::pair{"0", 4.0f}, {"10", 9.4545f}, {"20", 14.0f}}) {
        lua(std::string("eye.position = Vector3(0, 0, ") + distance + ")");
        // Gives the size time to settle before it is compared so closely.
        frames(80);
        EXPECT_NEAR(light().orthographic_size(), size, 2e-4f);
    }
}

TEST_F(Shadows, TheMapReachesItsCastersAlsoAfterOffAndOn) {
    lua("open_map()");
    EXPECT_EQ(light().far_plane(), 15);
    // The height is changed while the map is off, and must be taken up when it is turned on again.
    lua("ProjectionShadowMap.EnableShadow(false) map.shadowHeight = 20 "
        "ProjectionShadowMap.EnableShadow(true)");
    EXPECT_EQ(light().far_plane(), 40);
}

TEST_F(Shadows, ThePlanesFollowTheViewAlsoWhenTheirModelHasGone) {
    // The plane shadow was opened with `a` as its model, which is gone before the view moves.
    lua("open_plane(true) a:Destroy()");
    frame();
    lua("look_from(4, 5, 1)");
    frame();
    EXPECT_EQ(CharacterPlaneShadow::PlaneShadowCam->transform().position(),
              engine::Vector3(4, 5, 1));
}

TEST_F(Shadows, AHundredCastersAllocateNothing) {
    if (!allocations_are_counted()) GTEST_SKIP();
    lua("open_map()");
    for (int i = 0; i < 99; ++i) {
        // With `a` itself these make 100 casters of three parts, hence the 300 below.
        ProjectionShadowMap::instance()->AddSceneObject(model("a").GetCurrentSceneObjectCopy());
    }
    frames(3);
    ASSERT_EQ(recorded_parts(), 300u);
    // Only the map's update and the light's rendering are measured, not a whole frame, and the
    // frames before have already let the buffers grow.
    EXPECT_EQ(allocations_of([] { ProjectionShadowMap::instance()->update(), light().render(); }),
              0);
}

}  // namespace
}  // namespace client
