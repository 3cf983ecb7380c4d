// Effects on models.
#include "engine/content/unused_assets.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene.h"
#include "tests/effects/effects_fixture.h"
#include "tests/support/allocations.h"

namespace client {
namespace {

using testing::IsEmpty;

// Each test starts with the template puff loaded, a hero model m in Lua and an empty list of heard
// callbacks. With puff ready, an effect's object can be asked for right after attaching.
class AttachedEffects : public EffectsTest {
public:
    AttachedEffects() {
        preload("puff");
        make("m", "hero()");
        lua("heard = {}");
    }
    // Counts attached effects alone; those placed in the scene have their own manager. Tests read
    // it to see that refused and finished effects leave no record.
    static int records() { return CAttachedFxManager::Instance().records_in_use(); }
};

TEST_F(AttachedEffects, StickAsTheirModeSays) {
    // The model stands at x = 10 and looks along x; later at x = 20, and looks back.
    const struct {
        // What is expected after the second placing. An x of 10 or 20 tells whether the effect
        // stayed or went along; a yaw of 90 is the heading at the time of attaching, 180 the later
        // one and 0 neither. The scale is 2 where the model's own doubling reaches the effect. An
        // empty parent means none.
        const char *mode, *parent;
        float x, yaw, scale;
    } cases[]{
        {"Spawn", "SceneFxInstaceRoot", 10, 90, 1},
        {"UserBone", "Socket", 20, 180, 2},
        {"UserBoneNoRotation", "Socket", 20, 0, 2},
        {"UserBoneFixedZeroRotation", "Socket", 20, 180, 2},
        {"Follow", "model", 20, 180, 1},
        {"FollowNoRotation", "SceneFxInstaceRoot", 20, 90, 1},
        {"PartFollow", "", 10, 90, 1},
        {"BoxColiderTop", "model", 20, 180, 1},
        {"SpawnNoPerspective", "SceneFxInstaceRoot", 10, 90, 1},
        {"FollowNoRotationNoPerspective", "SceneFxInstaceRoot", 20, 90, 1},
        {"UserBoneNoFixedLocalScale", "Socket", 20, 180, 1},
        {"FollowFixedLocalScale", "model", 20, 180, 2},
        {"SpawnNoRotation", "SceneFxInstaceRoot", 10, 0, 1},
        {"FollowFixedRotaion", "SceneFxInstaceRoot", 20, 0, 1},
    };
    install("model/prefab/post", {{"post.object.json", R"({"children": [{"name": "Socket"}],
        "components": [{"class": "BoxCollider"}]})"}});
    engine::Transform& post = *make("post", "prop('post')").GetTransform();
    post.set_name("model");
    post.object().component<engine::BoxCollider>()->set_size({1, 2, 1});
    lua("post:SetPosition(Vector3(10, 0, 0)) on_post = {}");
    post.set_local_scale(engine::Vector3(2));
    post.set_euler_angles({0, 90, 0});
    for (const auto& c : cases) {
        lua(format("on_post.{0} = attach(post, 'puff', Stick.{0}, nil, nil, 'Socket')", c.mode));
    }
    frame();
    lua("post:SetPosition(Vector3(20, 0, 0))");
    post.set_euler_angles({0, 180, 0});
    frame();
    for (const auto& [mode, parent, x, yaw, scale] : cases) {
        SCOPED_TRACE(mode);
        const engine::Transform& place = object_of(format("on_post.{0}", mode)).transform();
        EXPECT_EQ(place.parent() ? place.parent()->name() : "", parent);
        EXPECT_NEAR(place.position().x, x, 0.01);
        // The difference is taken around the circle, so 359.95 against 0 counts as 0.05 and not as
        // nearly a full turn.
        EXPECT_NEAR(std::remainder(place.euler_angles().y - yaw, 360), 0, 0.1);
        EXPECT_NEAR(place.world_scale().x, scale, 0.01);
        EXPECT_EQ(place.object().layer(), CommonConst::AttachEffectLayer);
    }
    EXPECT_EQ(object_of("on_post.BoxColiderTop").transform().local_position().y, 3);
    // Despite the name, the value shows up as the turn about y. It holds in the world: the model
    // turns to 10 and the effect stays at 45.
    lua("on_post.UserBoneNoRotation:SetAbsoluteZ(45)");
    post.set_euler_angles({0, 10, 0});
    frame();
    EXPECT_NEAR(object_of("on_post.UserBoneNoRotation").transform().euler_angles().y, 45, 0.1);
}

TEST_F(AttachedEffects, MakeDoWithoutBoneOrObject) {
    EXPECT_EQ(lua("attach(m, 'puff', Stick.UserBone, nil, nil, 'Tail'):GetSceneObject()"
                  ".transform.parent == m:GetTransform()"),
              "true");
    // late has no object yet. Follow then gives nil, as do an unknown mode, an empty name and nil
    // in place of the arguments, and none of the four takes a record. UserBone makes an effect all
    // the same, one unit above the model's place.
    lua("late = create(beast(), 'late') late:SetPosition(Vector3(4, 0, 0))");
    EXPECT_EQ(lua("attach(late, 'puff', Stick.Follow), attach(m, 'puff', Stick.Unknown), "
                  "attach(m, '', Stick.Spawn), m:AttachFx(nil)"),
              "nil, nil, nil, nil");
    EXPECT_EQ(
        lua("rounded(attach(late, 'puff', Stick.UserBone):GetSceneObject().transform.position)"),
        "4 1 0");
    EXPECT_EQ(records(), 2);
    FxManager::hide_all_effects = true;
    EXPECT_EQ(lua("attach(m, 'puff', Stick.Spawn)"), "nil");
}

TEST_F(AttachedEffects, MoveFromADummyToTheirBoneOrTop) {
    // late starts as a dummy and then turns into the real model. Afterwards a has to sit on
    // Bip_Head with the scale it was given, b on the model itself, since Tail is not found, and
    // top at the real model's height. placed was moved by hand, and that height of 9 must survive
    // the change.
    lua(R"(late = create(hero(), 'late', true)
           a = attach(late, 'puff', Stick.UserBone, nil, nil, 'Bip_Head')
           b = attach(late, 'puff', Stick.UserBone, nil, nil, 'Tail')
           a:SetScale(2)
           top, placed = attach(late, 'puff', Stick.BoxColiderTop), attach(late, 'puff', Stick.BoxColiderTop)
           placed:GetSceneObject().transform.localPosition = Vector3(0, 9, 0)
           late:UseBackNormalRes(tell('real')))");
    wait_for("real");
    lua("place = a:GetSceneObject().transform");
    EXPECT_EQ(lua("place.parent.name, rounded(place.localPosition), rounded(place.localScale)"),
              "Bip_Head, 0 1 0, 2 2 2");
    EXPECT_EQ(lua("b:GetSceneObject().transform.parent == late:GetTransform()"), "true");
    lua("function height(fx) return fx:GetSceneObject().transform.localPosition.y end");
    EXPECT_EQ(
        lua("height(top) == height(attach(late, 'puff', Stick.BoxColiderTop)), height(placed)"),
        "true, 9");
}

TEST_F(AttachedEffects, LastAsTheirTypeSays) {
    // Type 7 is unknown. It is logged and still attached, but RemoveStaticFx does not find it, and
    // it outlives the model at the end.
    lua(R"(function typed(type, delay) return attach(m, 'puff', Stick.Follow, { FxType = type, PlayDelay = delay }) end
           anim, static, odd = typed(Attached.AnimFx), typed(Attached.StaticFx), typed(7)
           once = typed(Attached.PlayOnceFx, 0.5)
           once:SetHideObject(true))");
    EXPECT_EQ(logged("Unknown FxType to Attach, fxName=puff"), 1);
    // The delay does not run while the effect itself is hidden: after these 2 seconds it is still
    // waiting at 0.375 of its 0.5. Counted from the unhiding, it shows at 1.5 seconds and is gone
    // at 1.625.
    pass(2);
    lua("once:SetHideObject(false)");
    pass(0.375);
    EXPECT_FALSE(object_of("once").active());
    pass(1.125);
    EXPECT_TRUE(object_of("once").active());
    pass(0.125);
    EXPECT_EQ(lua("once:GetSceneObject(), m:RemoveStaticFx(once), m:RemoveStaticFx(odd)"),
              "nil, false, false");
    EXPECT_TRUE(system_of("static").playing());
    EXPECT_FALSE(system_of("anim").playing());

    lua("m:HideAllAttachedFx(true)");
    EXPECT_FALSE(object_of("static").active());
    lua("m:HideAllAttachedFx(false)");
    EXPECT_TRUE(object_of("static").active());
    lua("m:SetAnimation('walk', Wrap.Loop, Fade.True, 0) m:SetHideObject(true)");
    EXPECT_FALSE(object_of("static").active());
    EXPECT_EQ(lua("m:RemoveStaticFx(anim)"), "false") << "it ended with its animation";
    // These are static and odd; once has run out and anim went with the change to walk.
    EXPECT_EQ(records(), 2);
    // An effect that cannot be loaded has to give its record back.
    lua("attach(m, 'missing', Stick.Follow, { FxType = Attached.PlayOnceFx })");
    wait([] { return records() == 2; });
    lua("m:Destroy()");
    EXPECT_EQ(records(), 1) << "the one that is filed nowhere";
}

TEST_F(AttachedEffects, OfAHiddenModelPlayUnseen) {
    // Hiding the model lets the time run on: once is over within the 2.5 seconds that nobody sees,
    // while loop appears together with the model.
    lua(R"(m:SetHideObject(true)
           loop = attach(m, 'puff', Stick.Follow, { FxType = Attached.StaticFx })
           once = attach(m, 'puff', Stick.Follow, { FxType = Attached.PlayOnceFx }))");
    EXPECT_FALSE(object_of("loop").active());
    pass(0.5);
    EXPECT_FALSE(object_of("loop").active() || object_of("once").active());
    pass(2);
    lua("m:SetHideObject(false)");
    EXPECT_TRUE(object_of("loop").active());
    EXPECT_EQ(lua("m:RemoveStaticFx(once)"), "false") << "its time is over";
}

TEST_F(AttachedEffects, CallbacksMayRemoveThemOrTheirModel) {
    // The callbacks run from the last attached to the first. c removes its own effect and attaches
    // d, whose object is not active yet when b looks at it. b then destroys the model, so neither
    // a nor d is heard.
    lua(R"(a = attach(m, 'puff', Stick.FollowNoRotation, nil, 'a')
           b = attach(m, 'puff', Stick.FollowNoRotation, nil, 'b')
           c = attach(m, 'puff', Stick.FollowNoRotation, nil, 'c')
           on.c = function() m:RemoveStaticFx(c) d = attach(m, 'puff', Stick.Spawn, nil, 'd') end
           on.b = function() assert(not d:GetSceneObject().activeSelf) m:Destroy() end)");
    frames(2);
    EXPECT_EQ(events(), "c, b");
    EXPECT_EQ(records(), 0);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(AttachedEffects, ASteadyFrameAsksForNoMemory) {
    if (!allocations_are_counted()) GTEST_SKIP();
    preload("shrine_ring");
    // Loading that still goes on in the background would be counted too.
    wait([] { return logged("Load All ShaderEx complete") > 0; });
    lua(R"(for i = 1, 100 do
               place('shrine_ring', { forceCreate = true, spawnPos = Vector3(0, 0, 9) })
               attach(m, 'shrine_ring', Stick.FollowNoRotation, { ForceCreate = true })
           end)");
    pass(4);
    // Other threads count too, and fall silent in the end.
    long fewest = 1;
    // Starts above zero to enter the loop, then keeps the smallest of up to 30 counts and stops at
    // the first zero. One quiet count is enough, as memory that each frame asks for would show in
    // all of them.
    for (int i = 0; i < 30 && fewest > 0; ++i) fewest = allocations_of([this] { frames(4); });
    EXPECT_EQ(fewest, 0);
}

TEST_F(AttachedEffects, RandomUseLeavesNothingBehind) {
    preload("hit");
    // act picks one of eight things to do, and a callback calls it again half the time, so changes
    // also come from inside the managers. Many picks meet an empty list or something that is gone;
    // pcall swallows the error and the run goes on. people starts empty and fills through the last
    // act, where 4 of 60 draws put a new hero in one of three places. The first time there is no
    // old one to destroy, but that error comes after the new one is stored. The fixed seed repeats
    // the same random numbers.
    lua(R"(
        local random, names = math.random, { "puff", "spinner", "hit", "dust" }
        math.randomseed(5)
        local people, placed, attached = {}, {}, {}
        local function any(list) return list[random(#list)] end
        local function now_and_then() if random(2) == 1 and not ending then act() end end
        local acts = {
            function()
                placed[#placed + 1] = place(any(names), { fxType = random(0, 3), fxWeight = random(0, 2),
                    hideFxStrategy = random(0, 3), sucCallBack = now_and_then, destroyCallBack = now_and_then })
            end,
            function()
                local model = any(people)
                local fx = attach(model, any(names), random(0, 14), { FxType = random(0, 3),
                    PlayDelay = random() - 0.5, SucCallBack = now_and_then })
                attached[random(20)] = { model, fx }
            end,
            function() table.remove(placed, random(#placed)):Destroy() end,
            function() local pair = attached[random(20)] pair[1]:RemoveStaticFx(pair[2]) end,
            function() any(placed):SetScale(random(3)) end,
            function() attached[random(20)][2]:SetHideObject(random(2) == 1) end,
            function() any(people):SetAnimation(any({ "walk", "stat" }), Wrap.Loop, Fade.True, 0) end,
            function()
                local rare, i = random(60), random(3)
                if rare == 1 then pools:ClearAllCache(random(2) == 1) end
                if rare == 2 then effects:PreLoadMainRoleFxTemplate(any(names), now_and_then, 1, random(0, 3)) end
                if rare == 3 then any(people):ChangeElement(hero(any({ "hero_coat", "hero_coat2" })), now_and_then) end
                if rare == 4 then Engine.SceneObject.Destroy(any(placed):GetSceneObject()) end
                if rare < 57 then return end
                local old = people[i]
                people[i] = create(hero(), "made")
                old:Destroy()
            end,
        }
        function act() pcall(acts[random(#acts)]) end  -- what is gone raises an error
        function end_all()
            ending = true
            for _, model in pairs(people) do model:Destroy() end
            for _, fx in pairs(placed) do pcall(fx.Destroy, fx) end
            people, placed, attached = nil
        end)");
    // 10,000 acts, not counting those from callbacks, over 25 seconds of game time. The frame
    // after each 20 lets loads, delays and removals fall in between.
    for (int round = 0; round < 500; ++round) {
        lua("for i = 1, 20 do act() end");
        frame(0.05);
    }
    // The flag ending is set first, so callbacks that come during the clean-up start nothing new.
    lua("end_all()");
    // Loads still under way may bring in more, so the caches are cleared in each turn until no
    // instance is in use and dust is decoded.
    wait([this] {
        pass(0.5);
        lua("pools:ClearAllCache(true)");
        return effects().instances_in_use() == 0 && effects().IsDecodedEnd("dust");
    });
    frames(60);
    lua("pools:ClearAllCache(true)");
    effects().ReleaseAllCacheEffectTexture();
    // The order counts: caches and textures let go first, then the Lua collector drops what the
    // scripts held, and after that unload_unused_assets can find the assets without users.
    scripts().LuaGC();
    frame();
    engine::unload_unused_assets();
    frame();

    EXPECT_EQ(records(), 0);
    EXPECT_EQ(CSceneFxManager::Instance().records_in_use(), 0);
    EXPECT_EQ(effects().GetTotalEffectCount() + effects().GetTotalNonFakeEffectCount(), 0);
    for (const engine::Transform* node : engine::Scene::components<engine::Transform>(true)) {
        EXPECT_THAT(node->name(),
                    testing::Not(testing::AnyOf("_tempFxObj", "puff", "spinner", "hit", "dust")));
    }
    for (engine::Asset* asset : engine::Asset::all()) {
        EXPECT_THAT(asset->name(), testing::Not(testing::AnyOf("star", "puff", "puff_clamp")));
    }
    // Objects that Lua still holds sit in this table. A slot may be empty, hence the test of box
    // first; a record found here would mean that the scripts still hold an effect.
    const engine::lua::ObjectTable& held = scripts().state().objects();
    for (std::size_t i = 0; i < held.slots(); ++i) {
        const engine::lua::Box* const box = held.in_slot(i);
        EXPECT_FALSE(box && box->info->is(engine::class_of<FxRecord>()));
    }
    EXPECT_THAT(errors(), IsEmpty());
    EXPECT_EQ(logged("Warning"), 0);
}

}  // namespace
}  // namespace client
