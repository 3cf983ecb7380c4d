// Previews, as scripts open them and players see them.

#include "engine/application/device.h"
#include "engine/application/input.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene.h"
#include "tests/model/model_fixture.h"
#include "tests/support/picture.h"

namespace client {
namespace {

using engine::Camera;
using engine::ClearMode;
using engine::Input;
using engine::TouchPhase;
using engine::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Previews : public ModelTest {
protected:
    explicit Previews(bool drawn = false) : ModelTest(drawn) {
        make("a", "hero()");
        // show() connects the sprite before it creates the preview on it, and replaces the global
        // `sprite`, so that names the latest one. Its `deep` selects both the 17 in place of 1.5
        // and the perspective view. In self_shadow() a size of 0 is passed on as 0, because Lua
        // counts zero as true; only a missing size becomes 1.2.
        lua(R"(
            avatars = AvatarManager.GetInstance()
            root = WDGTTools.CreateUI(false).object
            function show(model, x, deep)
                local preview = avatars:CreateAvatar(model, 500, 860, deep and 17 or 1.5, deep or false)
                sprite = UISprite.Create("preview", root)
                sprite.transform.localPosition = Vector3(x or 0, 0, 0)
                preview:SetUiSprite(sprite, true)
                preview:CreateAvatarPreview(sprite)
                preview:SetCameraArg(Vector3(0, 1.8, 0), Vector3(13, 180, 0), 30)
                model:ImmediateDir(Vector3(0.3, 0, 1))
                return preview
            end
            function mirror(preview, on, fade)
                preview:SetOpenMirror(on, 0, true, fade or false, false, 0.9, 0.55)
            end
            function shadow(preview, on)
                preview:SetOpenShadow(on, Color(0, 0, 0, 0.6), Vector4(-3, 6, 5, 0), 0.3)
            end
            function self_shadow(preview, on, size)
                return preview:SetOpenSelfShadow(on, 512, 2.5, size or 1.2, Vector3(0.5, -0.7, -0.5),
                    Vector3(0, 0.9, 0), Color(0.1, 0.1, 0.1, 1))
            end)");
    }
    // Other cameras, such as the main one, are left out by name. The order of the list is kept, as
    // the tests compare which camera clears what.
    static std::vector<ClearMode> clear_modes() {
        std::vector<ClearMode> modes;
        for (const Camera* camera : Camera::all()) {
            if (camera->name().ends_with("AvatarCamera")) modes.push_back(camera->clear_mode());
        }
        return modes;
    }
    // Starts in the middle of the screen and travels 80 to the right, in moves of 50 and 30. Each
    // phase gets a frame of its own, or a later one would replace it before it was seen.
    void drag() {
        const engine::Vector2 middle(engine::Screen::width() / 2, engine::Screen::height() / 2);
        for (const auto& [phase, x] : {std::pair{TouchPhase::kBegan, 0},
                                       {TouchPhase::kMoved, 50},
                                       {TouchPhase::kMoved, 80},
                                       {TouchPhase::kEnded, 80}}) {
            Input::touch(0, phase, middle + engine::Vector2(x, 0));
            frame();
        }
    }
    std::string yaw() { return lua("rounded(a:GetTransform().eulerAngles)"); }
};

class PreviewPictures : public Previews {
protected:
    PreviewPictures() : Previews(true) {
        // Larger than the surface the base asks for, to hold three previews side by side.
        engine::Screen::set_size(640, 360);
        make("b", "hero('hero_coat2')");
        make("c", "hero()");
        Camera::main()->set_background({0.55f, 0.6f, 0.7f, 1});
    }
    // From the left: a fading mirror with both shadows; a clear mirror in soft borders, seen in
    // perspective and in half floats; the shadow on the floor alone.
    void expect_three_previews() {
        // The sprites are 520 apart for previews 500 wide, so they don't overlap. The middle one
        // passes 0 as the size of its self-shadow, which fits it to the model.
        lua(R"(local left, middle, right = show(a, -520), show(b, 0, true), show(c, 520)
               mirror(left, true, true) shadow(left, true) self_shadow(left, true)
               a:SetAnimation('wave', Wrap.Loop, Fade.False, 0.4)
               mirror(middle, true) self_shadow(middle, true, 0)
               middle:OpenBorderTransparent(true, 0, 0.3, 0, 0) middle:ReCreateHDRFullTexture()
               right:SetOpenShadow(true, Color(0, 0, 0, 0.6), Vector4(-3, 6, 5, 0), 0.3, true)
               c:SetAnimation('walk', Wrap.Loop, Fade.False, 0.2))");
        // No time passes in these frames, so the poses stay put for the comparison.
        frames(3, 0);
        EXPECT_TRUE(
            engine::looks_like(engine::Graphics::capture(), "previews", "model_avatar/pictures"));
        EXPECT_THAT(errors(), IsEmpty());
    }
};

TEST_F(PreviewPictures, ShowMirrorShadowAndSelfShadow) { expect_three_previews(); }

TEST_F(PreviewPictures, LookTheSameWithTransparentBlend) {
    // Set before the previews are created, and compared with the same stored picture as the test
    // above.
    lua("MyAvatar.EnableTransparentBlend = true");
    expect_three_previews();
}

TEST_F(Previews, TakeTheNextFreePlaceAndTheEleventhShares) {
    // open() shows the same model again and again and reports where the newest preview has put it.
    lua(R"(all = {}
           function open() all[#all + 1] = avatars:CreateAvatar(a, 8, 8, 1, false)
                           return rounded(a:GetPosition()) end)");
    // Places lie 60 apart, starting from -600.
    EXPECT_EQ(lua("open() .. ', ' .. open()"), "-600 -800 0, -660 -800 0");
    lua("open() avatars:DestroyAvatar(all[2])");
    // The third took -720. The freed -660 isn't used yet: the search goes on from the last place
    // given.
    EXPECT_EQ(lua("open()"), "-780 -800 0");
    // Six more fill -840 to -1140, the last of the ten places, so the next search comes round to
    // the gap at -660.
    lua("for i = 1, 6 do open() end");
    EXPECT_EQ(lua("open()"), "-660 -800 0");
    EXPECT_THAT(errors(), IsEmpty());

    lua("all[2]:Destroy()");  // again: its place is another's by now
    // Ten are open by now, so this one has to share, and the message tells of it. Had the second
    // Destroy() freed the place, there would have been room and no message.
    EXPECT_EQ(lua("open()"), "-660 -800 0");
    EXPECT_THAT(errors(), ElementsAre(HasSubstr("avatar count > 10")));
    lua("avatars:Clear()");
    EXPECT_THAT(clear_modes(), IsEmpty());
}

TEST_F(Previews, TheFirstCameraClearsThePicture) {
    lua("p = show(a) mirror(p, true) shadow(p, true)");
    // With several cameras on one picture, a later one that cleared the colour would wipe what was
    // drawn before it; these clear depth or nothing.
    EXPECT_THAT(clear_modes(),
                ElementsAre(ClearMode::kColor, ClearMode::kNothing, ClearMode::kDepth));
    lua("shadow(p, false)");
    // With the shadow's camera gone, the other two keep their modes.
    EXPECT_THAT(clear_modes(), ElementsAre(ClearMode::kColor, ClearMode::kDepth));
    lua("mirror(p, false)");
    EXPECT_THAT(clear_modes(), ElementsAre(ClearMode::kColor));
    // Switching the shadow on while the preview is inactive must not start a camera.
    lua("p:SetActive(false) shadow(p, true)");  // which would wipe the picture that stays
    EXPECT_THAT(clear_modes(), IsEmpty());
}

TEST_F(Previews, AFingerTurnsTheModelUntilThePreviewOrTheModelEnds) {
    // The first sprite stands 600 to the side and the second in the middle, where drag() begins,
    // so the finger works only if the preview has moved over to the second.
    lua(R"(p = show(a, 600)
           sprite = UISprite.Create('another window', root)
           p:SetUiSprite(sprite, true)
           p:CreateAvatarPreview(sprite)
           a:SetRotateByEuler(Vector3(0, 100, 0))
           p:OnDrag(nil, Vector2(5, 0)))");
    frames(2);
    drag();
    // A finger's travel of 80 turns 100 down to 20. The 5 handed to OnDrag() from the script
    // leaves no trace in the sum.
    EXPECT_EQ(yaw(), "0 20 0");
    // The preview remembers the angle the finger gave, and refreshing puts it back over what the
    // script set.
    lua("a:SetRotateByEuler(Vector3.zero) p:RefreshAvatar()");
    EXPECT_EQ(yaw(), "0 20 0");

    // The next model gets both the record and the object.
    lua("a:Destroy()");
    frames(2);
    make("a", "hero()");
    const std::string fresh = yaw();
    // The preview still belongs to the model that ended, so this drag must not turn its successor,
    // even though record and object are the same.
    drag();
    EXPECT_EQ(yaw(), fresh);
    EXPECT_EQ(lua("p:RefreshAvatar()"), "false");

    // Calls on a destroyed preview must do nothing, not even raise an error; the checks below look
    // for what they could have brought back.
    lua("p:ChangeModel(a) p:Destroy() p:RefreshAvatar() mirror(p, true) self_shadow(p, true)");
    drag();
    EXPECT_EQ(yaw(), fresh);
    EXPECT_EQ(lua("sprite.atlas"), "nil");
    EXPECT_EQ(engine::Scene::find("AvatarObject"), nullptr);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(Previews, ASpriteStaysWithItsLatestPreview) {
    make("b", "hero()");
    // The second preview takes over the sprite while the first still exists. The first one's end
    // must then leave the sprite's picture and touch alone.
    lua(R"(old = show(a)
           new = avatars:CreateAvatar(b, 500, 860, 1.5, false)
           shown = new:SetUiSprite(sprite, true)
           new:CreateAvatarPreview(sprite)
           old:Destroy())");
    frames(2);
    EXPECT_EQ(lua("sprite.atlas == shown"), "true");
    const std::string before = lua("rounded(b:GetTransform().eulerAngles)");
    drag();
    EXPECT_NE(lua("rounded(b:GetTransform().eulerAngles)"), before);
    // Now the preview that owns the sprite ends, and the picture goes with it.
    lua("new:Destroy()");
    EXPECT_EQ(lua("sprite.atlas"), "nil");
}

TEST_F(Previews, AFittedSelfShadowHoldsTheWholeModelWhereverItGoes) {
    lua("p = show(a) self_shadow(p, true, 0)");
    frames(3);
    // Moves the model after the shadow was fitted, so a fit made once at the start would miss it.
    lua("a:SetPositionByDistance(Vector3(7, 0, 0))");
    frame();
    // Read from the model's own material, so this is the matrix that its shader gets.
    const auto to_map =
        model("a").GetCurrentMaterials().front()->get<engine::Matrix4x4>("_UIModelLightTrans");
    const engine::Bounds box = model("a").GetSingleRender()->bounds();
    float widest = 0;
    for (int corner = 0; corner < 8; ++corner) {
        // The three bits of the number choose the sides: corner 5 is binary 101, so x and z are at
        // +1 and y at -1.
        const Vector3 side(corner & 1 ? 1 : -1, corner & 2 ? 1 : -1, corner & 4 ? 1 : -1);
        const Vector3 at = to_map * engine::Vector4(box.center + box.extents * side, 1);
        // The map runs from 0 to 1, so 0.5 is its middle, and the distance from there may be 0.5
        // at most.
        widest = std::max({widest, std::abs(at.x - 0.5f), std::abs(at.y - 0.5f)});
        EXPECT_LT(std::abs(at.z), 1);
    }
    // Close to 0.5 from both sides: more would cut the model off, less would waste part of the
    // map.
    EXPECT_NEAR(widest, 0.5f, 0.01f);

    lua("self_shadow(p, false)");
    EXPECT_EQ(engine::Scene::find("shadowMapCamera"), nullptr);
    EXPECT_EQ(clear_modes().size(), 1u);
}

TEST_F(Previews, ATurntableSpinsByFramesAndFollowsThePointer) {
    lua("a:SetRotateByEuler(Vector3.zero) table_ = a:AddComponent('ModelRotateHelp', false)");
    // 30 frames give 60 degrees, so two a frame, however long the frames take.
    frames(30);
    EXPECT_EQ(yaw(), "0 60 0");
    lua("table_:EnableRotate(false)");
    // The press gets a frame before the pointer moves, so the drag starts from 100.
    Input::move_pointer({100, 9}), Input::press_mouse(0, true), frame();
    Input::move_pointer({125, 9}), frame();
    // The pointer moved 25 to the right, which takes 25 off the 60.
    EXPECT_EQ(yaw(), "0 35 0");
}

}  // namespace
}  // namespace client
