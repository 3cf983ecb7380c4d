// Where models stand and face, alone and on each other.

#include "engine/content/bundle.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene.h"
#include "tests/model/model_fixture.h"
#include "tests/support/allocations.h"

namespace client {
namespace {

using testing::ElementsAreArray;
using testing::IsEmpty;
using ModelPlacement = ModelTest;

TEST(ModelYaw, TurnsTheShorterWayInSteps) {
    // The steps add up to the shorter way: 0 to 190 is -170, so -100 and -70, and 350 to 120 is
    // 130 across zero, so 100 and 30. At exactly 180 both ways are equal, and the negative one is
    // expected. An equal or NaN target gives no steps.
    const struct {
        float from, to;
        std::vector<float> steps;
    } cases[] = {
        {0, 10, {10}},         {0, 100, {100}},       {0, 180, {-100, -80}}, {180, 0, {-100, -80}},
        {0, 190, {-100, -70}}, {350, 120, {100, 30}}, {20, 20, {}},          {20, NAN, {}},
    };
    for (const auto& [from, to, wanted] : cases) {
        Yaw yaw;
        yaw.mRoSpeed = 100;
        yaw.want(from);
        // Ends the first turn at once, so that the steps counted below belong to the second alone.
        yaw.finish();
        yaw.want(to);
        // Straight up has no heading. It must be refused and must leave the wanted angle as it
        // was, since the steps are compared afterwards.
        EXPECT_FALSE(yaw.want(engine::kUp));
        std::vector<float> steps;
        while (yaw.turning()) steps.push_back(yaw.step());
        EXPECT_THAT(steps, ElementsAreArray(wanted)) << from << " to " << to;
        // The comparison is exact: the yaw ends on the wanted number itself, 190 and not -170,
        // whatever the steps summed to. After NaN it is still the old angle.
        EXPECT_EQ(yaw.current(), std::isnan(to) ? from : to);
    }
}

TEST_F(ModelPlacement, ARiderSteersItsMountUntilEitherEnds) {
    make("horse", "beast()");
    make("a", "hero()");
    // A figure's front is its negative right axis, so facing +z is a yaw of 90 and facing +x a yaw
    // of 180.
    lua(R"(a:SetPosition(Vector3(3, 0, 4)) a:ImmediateDir(Vector3(0, 0, 1))
           assert(a:BindMount(horse, Vector3.zero))
           function front(model) return rounded(-model:GetRightDir()) end)");
    // On mounting, it is the mount that comes to the rider's place and takes its direction.
    EXPECT_EQ(lua("rounded(horse:GetTransform().position), front(horse)"), "3 0 4, 0 0 1");

    lua("a:SetPosition(Vector3(8, 0, 8)) a:SmoothDir(Vector3(1, 0, 0))");
    frames(3);
    // The turn from 90 to 180 goes by 15 degrees a frame, so three frames reach 135 and three more
    // finish it.
    EXPECT_EQ(lua("rounded(horse:GetTransform().eulerAngles)"), "0 135 0");
    frames(3);
    // The rider is one unit above the mount, on its bone, though the position it was given had
    // height 0.
    EXPECT_EQ(lua("rounded(a:GetTransform().position), front(horse), front(a)"),
              "8 1 8, 1 0 0, 1 0 0");

    // On a flying mount the rider turns alone; six frames of 15 are the quarter turn from +x to
    // -z.
    lua("horse:SetFlyMountModel(true) a:SmoothDir(Vector3(0, 0, -1))");
    frames(6);
    EXPECT_EQ(lua("front(horse), front(a)"), "1 0 0, 0 0 -1");

    // The next model gets the mount's record and its object.
    make("sword", "prop('crate')");
    // With its object unlinked, the sword can't be found through the object lookup when the horse
    // goes, and still has to come off the horse's bone.
    lua("models:UnLinkSceneObject2Model(sword:GetInstanceObj()) "  // no tap finds it
        "sword:BindModel(stick('Bip_Head'), horse) horse:Destroy()");
    make("other", "beast()");
    // If the rider still held on to its old mount, this would move the new model, which has the
    // same record.
    lua("a:SetPosition(Vector3(1, 0, 1))");
    EXPECT_EQ(lua("rounded(a:GetTransform().position), front(a), a:GetInstanceObj().active"),
              "1 0 1, 0 0 -1, true");
    // The new model hasn't moved, and the sword is back under the common root instead of in the
    // pool with the horse.
    EXPECT_EQ(lua("rounded(other:GetTransform().position), sword:GetTransform().parent.name"),
              "0 0 0, ModelInstanceRoot");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelPlacement, AMountKnowsItsWayAfterARide) {
    make("horse", "beast()");
    make("a", "hero()");
    // The ride ends in mid-turn: from -x, yaw 0, to -z, yaw 270, is 90 degrees the short way, and
    // the four frames below cover 60 of them.
    lua(R"(function front(model) return rounded(-model:GetRightDir()) end
           horse:ImmediateDir(Vector3(1, 0, 0)) a:ImmediateDir(Vector3(0, 0, 1))
           a:BindMount(horse, Vector3.zero)
           a:ImmediateDir(Vector3(-1, 0, 0)) a:SmoothDir(Vector3(0, 0, -1)))");
    frames(4);
    // The horse had this same direction before the ride. If it compared the request with what it
    // last wanted itself, it would see nothing to do and stay where the rider left it.
    lua("a:UnBindMount() horse:ImmediateDir(Vector3(1, 0, 0))");
    EXPECT_EQ(lua("front(horse)"), "1 0 0");
    lua("horse:SmoothDir(Vector3(0, 0, 1))");
    // 90 degrees at 15 a frame take six frames; the seventh is spare.
    frames(7);
    EXPECT_EQ(lua("front(horse)"), "0 0 1");
}

TEST_F(ModelPlacement, WhoTurnsIntoAnotherStaysOnItsMountAndCarriesOn) {
    make("horse", "parts('beast', 'beast_body', 'beast_saddle')");
    make("hat", "beast()");
    make("a", "hero()");
    // The torch is an object linked to the model's id without being the model's own, so the change
    // must not confuse the two. seen() looks the head bone up afresh, so the hat has to move over
    // to the new object's bone.
    lua(R"(a:SetPosition(Vector3(3, 0, 4)) a:ImmediateDir(Vector3(0, 0, 1)) a:SetScale(2)
           assert(a:BindMount(horse, Vector3.zero) and hat:BindModel(stick('Bip_Head'), a))
           local torch = Engine.SceneObject.New('torch')
           a:AttachObject(stick('Bip_Head'), torch)
           models:LinkSceneObject2Model(torch, a:GetId())
           function seen()
               local own, horses = a:GetTransform(), horse:GetTransform()
               return rounded(own.position), rounded(own.eulerAngles), rounded(own.localScale),
                   rounded(horses.position), rounded(horses.eulerAngles),
                   hat:GetTransform().parent == a:GetBoneByName('Bip_Head')
           end)");
    const std::string before = lua("seen()");
    // First it becomes the same kind of figure as its own mount, then a hero again.
    for (const char* look : {"parts('beast', 'beast_body')", "hero()"}) {
        // Both rounds use the same event name, so the first one's entry is cleared before the
        // second wait.
        lua("heard = {} a:ChangeElement(" + std::string(look) + ", tell('changed'))");
        wait_for("changed");
        EXPECT_EQ(lua("seen()"), before) << look;
    }
    // Binding again to the bone where the hat already hangs must not count as an earlier place to
    // return to: one unbinding leads to the root.
    lua("hat:BindModel(stick('Bip_Head'), a) hat:UnBindModel()");
    EXPECT_EQ(lua("hat:GetTransform().parent.name"), "ModelInstanceRoot");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelPlacement, WhatTurnsAModelBeforeItIsThereCounts) {
    // Order matters in some of these: a roll set before a direction, or set twice around a full
    // rotation, has to combine the same way whether or not the object exists.
    for (const std::string turn :
         {"m:ImmediateDir(Vector3(0.4, 0, -1))",
          "m:SetRotateZ(40) m:ImmediateDir(Vector3(1, 0, 0))",
          "m:SetRotateZ(40) m:SetRotateByEuler(Vector3(0, 60, 0)) m:SetRotateZ(10)",
          "m:SetLocalRotate(Vector3(20, 60, 0))"}) {
        make("there", "hero()");
        // The same calls run on a finished model and on one just created, whose callback hasn't
        // come. The finished one supplies the expected angles.
        lua("m = there " + turn + " m = create(hero(), 'late') " + turn);
        wait_for("late");
        EXPECT_EQ(lua("rounded(m:GetTransform().eulerAngles)"),
                  lua("rounded(there:GetTransform().eulerAngles)"))
            << turn;
    }
    lua("m = create(hero(), 'dummy', true) m:SmoothDir(Vector3(1, 0, 0))");
    // Half a circle takes 12 frames at 15 degrees, so the turn is over while the dummy is still
    // shown. The real object must then take up the direction from the model.
    frames(20);
    // Scripts that were written for it turn the new object themselves.
    lua("m:UseBackNormalRes(function() m:RefreshDir() hear('real') end)");
    wait_for("real");
    EXPECT_EQ(lua("rounded(-m:GetRightDir())"), "1 0 0");
}

TEST_F(ModelPlacement, NoModelCarriesItself) {
    for (const char* name : {"a", "b", "c"}) make(name, "beast()");
    // This makes a chain, a on b on c, so that the loop tried next also runs through a model in
    // between.
    lua("assert(a:BindMount(b, Vector3.zero) and b:BindMount(c, Vector3.zero))");
    EXPECT_EQ(lua("c:BindMount(c, Vector3.zero), c:BindMount(a, Vector3.zero), "
                  "c:BindModel(stick('Ride'), a)"),
              "false, false, false");
    // Itself, the top of its own chain, and a bone of that top: one message for each refusal.
    EXPECT_EQ(logged("can't carry itself"), 3);
    // Moving the uppermost rider is passed down both links to the mount at the bottom.
    lua("a:SetPosition(Vector3(2, 0, 0))");
    EXPECT_EQ(lua("rounded(c:GetTransform().position)"), "2 0 0");

    // A bone that doesn't exist makes the call fail, and the rider, which was on b until then,
    // ends up under the root.
    EXPECT_EQ(lua("a:BindMount(c, Vector3.zero, 'Nothing'), a:GetTransform().parent.name"),
              "false, ModelInstanceRoot");

    // It goes back to the bone where it was, once, unless that is in the pool by now.
    lua(R"(b:UnBindMount()
           a:BindModel(stick('Ride'), b) a:BindModel(stick('Bip_Head'), c) a:UnBindModel()
           assert(a:GetTransform().parent == b:GetBoneByName('Ride'))
           a:UnBindModel()
           assert(a:GetTransform().parent.name == 'ModelInstanceRoot')
           a:BindModel(stick('Ride'), b)
           a:BindModel(stick('Bip_Head'), c) b:Destroy() a:UnBindModel())");
    // The bone to return to belonged to b, which was destroyed in the meantime, so the root takes
    // its place.
    EXPECT_EQ(lua("a:GetTransform().parent.name"), "ModelInstanceRoot");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelPlacement, ARiderGetsDownUprightAtItsOwnSize) {
    make("horse", "beast()");
    make("a", "hero()");
    // The lean tips the horse by 20 degrees and turns it to 70, neither of which may stay with the
    // rider. A speed of 40 lets the next frame finish the rider's turn to 30.
    lua("function lean() horse:SetRotateByEuler(Vector3(20, 70, 0)) end "
        "a:SetSmoothRotateSpeed(40) a:SmoothDir(30)");
    frame();
    // The rider comes off in three ways: from the saddle, from a bone, and through the end of what
    // carries it. The horse is scaled while the rider is on it, so a rider that kept its size in
    // the world would end up scaled too.
    for (const char* script :
         {"a:BindMount(horse, Vector3.zero) horse:SetScale(3) a:UnBindMount()",
          "a:BindModel(stick('Ride'), horse) lean() horse:SetScale(2) a:UnBindModel()",
          "a:BindModel(stick('Ride'), horse) lean() horse:SetScale(6) horse:Destroy()"}) {
        lua(script);
        EXPECT_EQ(lua("rounded(a:GetTransform().localScale)"), "1 1 1") << script;
        EXPECT_EQ(lua("rounded(a:GetTransform().eulerAngles)"), "0 30 0") << script;
    }
}

TEST_F(ModelPlacement, ScriptsPlaceTurnAndMeasureIt) {
    ModelData& a = make("a", "hero()");
    // The rows run in order on one model and build on each other. A head light opened while the
    // model is hidden can't be found until it is shown again, and once closed, hiding and showing
    // must not bring it back. The wanted angle reads 30 at once, before the model has turned.
    const struct {
        const char *script, *seen, *expected;
    } cases[]{
        {"a:SetLocalPosition(1, 2, 3)", "rounded(a:GetTransform().localPosition)", "1 2 3"},
        {"a:SetLocalRotate(Vector3(0, 90, 0))", "rounded(a:GetForwardDir())", "1 0 0"},
        {"a:SetLocalRotate(Vector3(0, 0, 90))", "rounded(a:GetUpDir())", "-1 0 0"},
        {"a:SetLocalRotate(Vector3.zero) a:SetSmoothRotateSpeed(40) a:SmoothDir(30)",
         "rounded(a:GetWantedEulerAngle())", "0 30 0"},
        {"a:SetPosition(Vector3(5, 0, 0)) a:OpenCircleShadow(true) "
         "a:SetCircleShadowOffsetPosition(Vector3(0, 0, 2))",
         "rounded(a:GetCircleShadowObjTrans().position)", "5 0 2"},
        {"a:SetHideObject(true) a:OpenCircleShadow(false) a:OpenCircleShadow(true)",
         "a:GetCircleShadowObjTrans().object.active", "false"},
        {"a:OpenHeadLight(1, 1, 1, 0, Color(1, 1, 1, 1), 1, Vector3.zero)",
         "Engine.SceneObject.Find('HeadLight2D')", "nil"},
        {"a:SetHideObject(false)",
         "a:GetCircleShadowObjTrans().object.active, Engine.SceneObject.Find('HeadLight2D').active",
         "true, true"},
        {"a:CloseHeadLight() a:SetHideObject(true) a:SetHideObject(false)",
         "Engine.SceneObject.Find('HeadLight2D')", "nil"},
        {"a:AttachObject(stick('Bip_Head'), Engine.SceneObject.New('hat'))",
         "a:GetBoneByName('Bip_Head'):Find('hat') ~= nil", "true"},
        {"a:SetBoundsCenter(Vector3(0, 4, 0)) a:SetBoundsSize(Vector3(1, 8, 1))",
         "a:GetInstanceObj():GetComponent('BoxCollider').size.y", "8"},
    };
    for (const auto& [script, seen, expected] : cases) {
        lua(script);
        EXPECT_EQ(lua(seen), expected) << script;
    }
    // The turn asked for in the fourth row is still waiting, as no frame has run since.
    frame();
    EXPECT_EQ(lua("rounded(a:GetTransform().eulerAngles)"), "0 30 0") << "in one step of 40";
    EXPECT_EQ(a.GetInstance().Boxcollider()->center().y, 4);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelPlacement, AnotherSceneTakesNoModelAlong) {
    for (const char* name : {"free", "sword", "a"}) make(name, "hero()");
    // The first is unbound without having been bound, and the second hangs on a model whose object
    // is then replaced. Both have to end up where a change of scene doesn't reach them.
    lua(R"(CommonConst.ModelBindBone = { 'Bip_Prop1' }
           free:UnBindModel() sword:BindModel(stick('Bip_Prop1'), a)
           free:SetPosition(Vector3(3, 0, 4))
           free:OpenHeadLight(1, 1, 1, 0, Color(1, 1, 1, 1), 1, Vector3.zero)
           a:ChangeElement(parts('beast', 'beast_body'), tell('changed')))");
    wait_for("changed");
    install("map/next", {{"next.scene.json", R"({"objects": []})"}});
    engine::Bundle::open(writable + path_of("map/next"));
    // Without the new scene the checks below would prove nothing, so a failure stops here.
    ASSERT_TRUE(engine::load_scene("next"));
    EXPECT_TRUE(model("free").GetInstanceObj() && model("sword").GetInstanceObj());
    const engine::Vector3 light = engine::Scene::find("HeadLight2D")->transform().position();
    // The light followed its model to x 3 and z 4 and outlived the old scene as well; its height
    // isn't compared.
    EXPECT_EQ(engine::Vector2(light.x, light.z), engine::Vector2(3, 4));
}

TEST_F(ModelPlacement, ATapFindsModelsByTheirColliders) {
    make("far", "beast()");
    make("near", "hero()");
    // The wing's type needs its path pattern before the first model of that type is created.
    lua("models:SetModelResPath(Type.Wing, 'model/characters/{0}.kessab')");
    lua("wing = create(beast(), 'wing', false, Type.Wing)");
    wait_for("wing");
    // The wing is placed between the other two, at 7 against 5 and 9, so a ray that reaches the
    // far one has passed it.
    lua(R"(far:SetPosition(Vector3(0, -0.5, 9)) near:SetPosition(Vector3(0, -1, 5))
           wing:SetPosition(Vector3(0, -0.5, 7)) far:SetLayer(0)
           function hits(...)
               local middle = Vector3(Engine.Screen.width / 2, Engine.Screen.height / 2, 0)
               return table.concat(models:GetHitEntitysByScreenPos(middle, { ... }), ' ')
           end)");
    // Keys follow creation: far is 1, near 2, wing 3. The nearest comes first, and the wing isn't
    // reported.
    EXPECT_EQ(lua("hits()"), "2 1");
    // The layers given are left out: far was moved to layer 0 and remains, while near drops out.
    EXPECT_EQ(lua("hits(CommonConst.UserLayer)"), "1");
    EXPECT_NEAR(model("near").GetInstance().Boxcollider()->size().y, 1.7f, 0.1f);
    EXPECT_NEAR(model("near").GetModelHeight(), 1.7f, 0.1f);
}

TEST_F(ModelPlacement, ItsColliderFitsHoweverItWasTurnedAndScaledBefore) {
    lua("m = create(prop('crate'), 'm') m:SetScale(3) m:SetRotateZ(45)");
    wait_for("m");
    // The size is in the object's own units, so the square gives 2 0 2. Measured after the scale
    // of 3 and the roll, it would come out larger.
    EXPECT_EQ(lua("rounded(m:GetInstanceObj():GetComponent('BoxCollider').size)"), "2 0 2");
}

TEST_F(ModelPlacement, ASteadyFrameOfTheRegistryAllocatesNothing) {
    if (!allocations_are_counted()) GTEST_SKIP();
    ModelData& a = make("a", "hero()");
    // A shadow, a waiting callback and a turn give the updates below something to do.
    lua("a:OpenCircleShadow(true) a:RegisterAnimCallback('stat', print, 1, 99) a:SmoothDir(170)");
    // One frame goes first, so that allocations made on first use aren't counted.
    frame();
    // The updates are called directly, so the rest of a frame doesn't enter the count.
    EXPECT_EQ(allocations_of([&] {
                  a.SetPositionByDistance({1, 0, 0});
                  ModelDataManager::Instance().OnUpdate();
                  TemplateFactoryManager::GetInstance().update();
                  ModelDataManager::Instance().OnLateUpdate();
              }),
              0);
}

}  // namespace
}  // namespace client
