// From bundles to a model, also where these are damaged.

#include "core/content_age.h"
#include "engine/animation/animator.h"
#include "engine/graphics/textures/image_file.h"
#include "model/spawn/texture_names.h"
#include "model/springbone/spring_bone_controller.h"
#include "resources/loading/batch_manager.h"
#include "tests/model_spawn/spawn_fixture.h"
#include "tools/webp_file.h"

namespace client {
namespace {

using testing::IsEmpty;

class ModelLoading : public SpawnTest {
protected:
    // A blank picture, 8 pixels high. Its width is what tells the cases apart.
    static std::string webp(int width) {
        return *tools::encode_webp(
            {width, 8, std::vector<engine::Color32>(std::size_t(width) * 8)});
    }
    // The helpers give Lua expressions and not models, so that a test can put them into create(),
    // make() or ChangeElement().
    static std::string both(const std::string& name) {
        return format("parts('{0}', '{0}_body', '{0}_badge')", name);
    }
    static std::string body(const std::string& name) {
        return format("parts('{0}', '{0}_body')", name);
    }
};

TEST_F(ModelLoading, ALookAppearsWhateverBecomesOfItsTexture) {
    // Two sound pictures on either side of a width of 129 to 130, and five ways to have none: no
    // bundle, a bundle without the file, bytes of another kind, no bytes, and a picture cut off
    // after 50 bytes. The model has to appear in each case.
    const struct {
        std::string name;
        std::optional<std::string> picture;  // none: no bundle either
        bool shown;
        const char* file = "_picture0.webp";
    } cases[]{{"small", webp(129), true},
              {"large", webp(130), true},
              {"nobundle", std::nullopt, false},
              {"nofile", webp(8), false, "_other.webp"},
              {"nowebp", "nonsense", false},
              {"empty", "", false},
              {"cut", webp(600).substr(0, 50), false}};
    for (const auto& [name, picture, shown, ending] : cases) {
        SCOPED_TRACE(name);
        Bundles bundles = figure(name);
        // The figure's own picture goes first, so that the case alone decides what is found under
        // that name.
        bundles.erase(name + "_picture0_png");
        if (picture) bundles[name + "_picture0_png"] = {{name + ending, *picture}};
        install_all(bundles);
        // The second shares the material while its texture is under way, the third afterwards.
        lua("heard = {} a = create(" + body(name) + ", 'a') b = create(" + both(name) + ", 'b')");
        wait_for("b");
        // Checked as soon as "b" reports itself: a model may not be announced before its texture
        // is there or given up.
        EXPECT_EQ(skin(model("b")).shared_material()->main_texture() != nullptr, shown);
        wait_for("a");
        make("c", format("parts('{0}', '{0}_badge', '{0}_body')", name));
        // The parts of "c" come in the other order, so its body material is number 1 where that of
        // "a" is number 0. Both must be the same object, also when the texture failed.
        EXPECT_EQ(skin(model("c")).shared_material(1), skin(model("a")).shared_material());
    }
}

TEST_F(ModelLoading, ANameMeansAnotherThingInEachFolderWithEachSetAndAfterAnUpdate) {
    const auto install_in = [&](const std::string& folder, const Bundles& bundles) {
        for (const auto& [name, files] : bundles) install("model/" + folder + "/" + name, files);
    };
    // Both bundles go by the name "wolf" but hold different meshes, so the number of vertices
    // tells which of them a model was made from.
    const Bundles plain = figure("wolf"),
                  other = figure("wolf", R"({"parts": {"body": {"mesh": "Badge"}}})");
    install_all(figure("fox"));
    install_in("monster", plain);
    install_in("mount", other);
    const auto vertices = [&](const std::string& name, const std::string& type) {
        lua("heard = {}");
        lua(format("{0} = create({1}, '{0}', false, Type.{2})", name, body("wolf"), type));
        wait_for(name);
        return skin(model(name)).mesh()->positions().size();
    };
    const std::size_t of_monster = vertices("monster", "Monster");
    EXPECT_NE(vertices("mount", "Mount"), of_monster);

    // The look keeps its parts and skeleton, and just the set of animations changes. A cache that
    // left the set out of its key would give the first controller again.
    const auto set_of = [&](const std::string& set) {
        lua(format("look = {0} look:setBoneAndAnim('fox_bone', '{1}_anim')", body("fox"), set));
        make("a", "look");
        return model("a").GetInstanceObj()->component<engine::Animator>()->controller();
    };
    install_all(figure("hare"));
    EXPECT_NE(set_of("fox"), set_of("hare"));

    // The files in the folder change under the same names. Models made after the next age begins
    // must get the new mesh, while the living one keeps its old mesh.
    install_in("monster", other);
    ContentAge::begin_next();
    BatchManager::Instance().forget_open_bundles();
    EXPECT_NE(vertices("updated", "Monster"), of_monster);
    EXPECT_EQ(skin(model("monster")).mesh()->positions().size(), of_monster);
    // Both the old and the new model are given up here, so spares of either age may lie ready for
    // the next request.
    lua("monster:Destroy() updated:Destroy()");
    EXPECT_NE(vertices("next", "Monster"), of_monster) << "the old one's spare isn't for it";
}

TEST_F(ModelLoading, AReadyPictureIsTakenAsItIsAndNormalMapsWaitForTheQuality) {
    // With a null bundle the shader is looked for in the material's own bundle, where the next
    // statement puts it.
    Bundles bundles =
        figure("f", R"({"material": {"shader": {"asset": "bumpy", "bundle": null}}})");
    bundles["f_body_mat"].push_back({"bumpy.shader",
                                     "shader \"Bumpy\"\nproperty _MainTex texture white\n"
                                     "property _NormalMap texture white\npass\n"});
    // Replaces the figure's list of textures: each property of the shader gets the name of a
    // texture, whose bundle is added below.
    file(bundles["f_body_mat"], "f_body_info.json") =
        R"({"_MainTex": "f_rawformat_png", "_NormalMap": "f_normals_rawformat_png"})";
    // A width of 3 is easy to recognise, and shows below that the picture itself became the
    // texture.
    const auto png = engine::encode_png({3, 1, std::vector<engine::Color32>(3)});
    for (const std::string name : {"f_rawformat", "f_normals_rawformat"}) {
        bundles[name + "_png"] = {{name + ".png", {png.begin(), png.end()}}};
    }
    install_all(bundles);
    CommonConst::OpenTextureFormatASTCCheck = true;
    lua("HardWareQuality.SetPlayerQualityLevel(0)");
    // A reference to the one material, so that the normal map has to arrive in it later and not in
    // a copy.
    const engine::Material& material = *skin(make("a", body("f"))).shared_material();
    ASSERT_TRUE(material.main_texture());
    EXPECT_EQ(material.main_texture()->width(), 3);
    const auto normal_map = [&] { return material.get<engine::Texture*>("_NormalMap"); };
    EXPECT_FALSE(normal_map());

    // Raising the quality must fetch the normal map for a model that already stands there, without
    // its being made again.
    lua("HardWareQuality.SetPlayerQualityLevel(2)");
    wait(normal_map);
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLoading, AMaterialMayEndWhileItsTextureIsDecoded) {
    Bundles bundles = figure("f");
    bundles["f_picture0_png"] = {{"f_picture0.webp", webp(300)}};
    install_all(bundles);
    // With no decoding allowed in a frame, the texture stays under way for as long as the test
    // wants.
    CommonConst::MaxOneFrameDecodeTextureCount = 0;
    lua("a = create(" + body("f") + ", 'a')");
    wait([] { return cache().TryGetCacheAnim(kept("f_anim")) != nullptr; });
    frames(30, 0);
    // Proves that the model is still waiting, so that the material is destroyed in the middle of
    // its loading and not afterwards.
    EXPECT_EQ(events(), "");
    engine::destroy_now(cache().TryGetCacheMaterial(kept("f_body_mat")));
    // Decoding goes on and finds its material gone. The model must be finished all the same.
    CommonConst::MaxOneFrameDecodeTextureCount = 1;
    wait_for("a");
}

TEST_F(ModelLoading, DamagedContentFreesTheFactory) {
    Bundles split = figure("f", R"({"split": true})");
    // A number stands where the description of a clip belongs.
    file(split["f_anim"], "animinfo.json") = R"({"stat": 5})";
    install_all(split);
    install("model/prefab/hollow", {{"note.txt", "no object"}});
    // Three failures at different points: a set that can't be read, a bundle without an object in
    // it, and a bundle that was never installed.
    for (const auto& [look, named] : {std::pair{body("f"), "f_anim"},
                                      {"prop('hollow')", "hollow"},
                                      {"prop('missing')", "missing"}}) {
        forget_log();
        lua("a = create(" + look + ", 'a')");
        // The factory must become empty again, or it would go on waiting for a model that can't
        // come. The log has to name the bundle at fault.
        wait([&] { return model("a").GetTemplateFactory()->IsEmpty(); });
        EXPECT_GT(logged(named), 0) << look;
    }
}

TEST_F(ModelLoading, AFailedChangeLeavesAllAsItWas) {
    install_all(figure("f"));
    make("first", "hero()");
    make("copy", "hero()");
    make("other", both("f"));  // so that its skeleton is taken at once
    for (const std::string name : {"first", "copy"}) {
        const engine::Ref object = model(name).GetInstanceObj();
        const std::size_t vertices = skin(model(name)).mesh()->positions().size();
        forget_log();
        // The skeleton of "f" is at hand but the hair doesn't exist. The model must not take the
        // one before it knows about the other.
        lua("heard = {} " + name + ":ChangeElement(parts('f', 'no_hair'), tell('failed'))");
        wait([] { return logged("Batch Invalid") > 0; });

        // A part that the model already wears, so that a sound change after the failed one should
        // give exactly the old figure.
        lua(name + ":ChangeElement(parts(nil, 'hero_coat'), tell('changed'))");
        wait_for("changed");
        // The failed change doesn't call back, neither at once nor during the change that follows.
        EXPECT_EQ(events(), "changed");
        EXPECT_EQ(model(name).GetInstanceObj(), object.get());
        EXPECT_EQ(skin(model(name)).mesh()->positions().size(), vertices);
    }
}

// A mesh whose bundle holds something else.
TEST_F(ModelLoading, PartsThatCantBeCombinedDontSpoilTheNextChange) {
    install_all(figure("f"));
    lua(R"(function change(model, event, skeleton, part, mesh)
               local look = parts(skeleton)
               look:addPartElement(part, mesh, 'hero_coat_mat')
               model:ChangeElement(look, tell(event))
           end
           function with_ponytail()
               local chain, info, look = SpringBoneInfo.New(), SpringBoneControllerInfo.New(), hero()
               chain.mRootBoneTransformNames = 'Bip_Ponytail1'
               info:AddSpringBoneInfo(chain)
               look:AddSpBoneCtrlInfo('hair', info)
               return look
           end)");
    make("good", "hero()");
    // "good" takes the right change without a wrong one before it. Its vertices are the measure
    // for the others.
    lua("change(good, 'done', nil, 'hair', 'hero_coat2')");
    wait_for("done");
    // The wrong change is tried with the model's own skeleton and with another one, as the second
    // would also replace the object.
    for (const char* skeleton : {"nil", "'f'"}) {
        const engine::Ref object = make("a", "with_ponytail()").GetInstanceObj();
        lua(format("change(a, 'wrong', {0}, 'coat', 'hero_coat_mat')", skeleton));
        // Unlike a change with a missing bundle, this one does report back, though nothing could
        // be combined.
        wait_for("wrong");
        // Lets pending destruction happen, so that the check sees what really remains.
        frame();
        EXPECT_TRUE(object->component<SpringBoneController>()) << skeleton;
        lua("change(a, 'right', nil, 'hair', 'hero_coat2')");
        wait_for("right");
        EXPECT_EQ(model("a").GetInstanceObj(), object.get()) << skeleton;
        EXPECT_EQ(skin(model("a")).mesh()->positions().size(),
                  skin(model("good")).mesh()->positions().size())
            << skeleton;
        // The length of a clip from the hero's set shows that the set wasn't exchanged for that of
        // "f" either.
        EXPECT_EQ(lua("a:GetAnimateLength('wave')"), "2") << skeleton;
    }
}

TEST_F(ModelLoading, ClipsOfASplitSetComeWhenTheyAreNeeded) {
    install_all(figure("f", R"({"split": true})"));
    ModelData& a = make("a", both("f"));
    const auto set = cache().TryGetCacheAnim(kept("f_anim"));
    // A split set keeps its clips in bundles of their own. The one for standing is there from the
    // start, the others are still missing.
    EXPECT_TRUE(set->GetOneAnimationLoadCompleted("stat"));
    EXPECT_EQ(lua("a:GetAllAnimationLoadCompleted(), a:GetCurrentAnimationName()"), "false, stat");

    // One who changes over to the set loads from it, and leaves the others of his look alone.
    make("b", "hero()");
    make("c", "hero()");
    lua("b:SetAnimationSpeed(0.5) b:ChangeElement(" + both("f") + ", tell('changed'))");
    wait_for("changed");
    // Asking for the length is enough to bring the clip in. "c" shares the look that "b" left and
    // must still find its own clips.
    EXPECT_EQ(lua("c:GetAnimateLength('walk') > 0, b:GetAnimateLength('lower')"), "true, 1");
    // The speed was set before the change and has to be carried over to the new animator.
    EXPECT_EQ(model("b").GetInstanceObj()->component<engine::Animator>()->speed(), 0.5f);

    lua("a:SetAnimation('lower', Wrap.Once, Fade.False, 0)");
    EXPECT_EQ(a.GetInstanceObj()->component<engine::Animator>()->state().length, 1);
    EXPECT_EQ(lua("a:GetAllAnimationLoadCompleted()"), "true");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLoading, ALoopPlaysOnceItsClipHasArrived) {
    Bundles bundles = figure("f", R"({"split": true})");
    // Takes the clip's bundle out with its name, so that the very same one can be installed later.
    const auto late = bundles.extract("f_anim_lower");
    ASSERT_TRUE(late);
    install_all(bundles);
    const ModelData& a = make("a", both("f"));
    const std::string play = "a:SetAnimation('lower', Wrap.Loop, Fade.False, 0)";
    lua(play);
    // The model already counts the clip as its current one, though there is nothing to play yet.
    EXPECT_EQ(lua("a:GetCurrentAnimationName()"), "lower");

    install("model/characters/" + late.key(), late.mapped());
    // The same call again. A loop that is already playing is otherwise left alone, and that rule
    // must not stop this one, which hasn't begun.
    lua(play);
    EXPECT_EQ(a.GetInstanceObj()->component<engine::Animator>()->state().name, "lower");
}

TEST_F(ModelLoading, AnUnanimatedPartGetsItsSkeletonAndASingleOneAnotherMaterial) {
    install_all(figure("f"));
    // A look with the name of a skeleton but no set of animations.
    lua("still = parts(nil, 'f_badge') still:setBoneName('f_bone')");
    const ModelData& still = make("a", "still");
    ASSERT_EQ(skin(still).bones().size(), 1u);
    EXPECT_EQ(skin(still).bones()[0]->name(), "Badge");
    EXPECT_EQ(skin(still).shared_material()->name(), "f_badge");

    const ModelData& moving = make("b", body("f"));
    // Two changes without a frame between them: the later one has to win, whichever is loaded
    // first.
    lua("b:ChangeMaterial('hero_coat_mat') b:ChangeMaterial('f_badge_mat')");
    EXPECT_EQ(skin(moving).shared_material()->name(), "f_badge");
    lua("b:ChangeMaterial('hero_hair_mat')");
    wait([&] { return skin(moving).shared_material()->main_texture(); });
    EXPECT_EQ(skin(moving).shared_material()->name(), "hero_hair");
    // The effect lasts 0.1 seconds and is over after the three frames. What it puts back must be
    // the changed material and not the one the model was made with.
    lua("b:SetBlinkEffectRimLight(0.1, 2, Color(0, 0, 0, 1), Color(1, 0, 0, 1))");
    frames(3, 0.1);
    EXPECT_EQ(skin(moving).shared_material()->name(), "hero_hair") << "also after a hit";
    lua("b:ChangeMaterialAlpha(0.5)");
    // Changing the material of a transparent model must give the new one the transparent shader
    // and the same alpha, both for a material used before and for the current one.
    for (const char* name : {"hero_hair", "f_badge"}) {
        lua(format("b:ChangeMaterial('{0}_mat')", name));
        EXPECT_EQ(skin(moving).shared_material()->name(), name);
        EXPECT_EQ(skin(moving).shared_material()->shader()->name(), "V/Character/ModelTransparent");
        EXPECT_EQ(skin(moving).shared_material()->get<engine::Color>("_Color").a, 0.5f);
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLoading, TheCacheReleasesInTimeAndOneInAFrame) {
    install_all(figure("f"));
    make("a", both("f"));
    EXPECT_EQ(cache().GetResMap().size(), 7u);  // two meshes, two materials, texture, skeleton, set
    const engine::Ref texture = cache().TryGetCacheTexture2D(kept("f_picture0_png"));
    lua("a:Destroy()");
    frame(0);
    // Neither call may shorten the time that the main role's things are kept.
    TemplateFactoryManager::GetInstance().ImmediateReleaseAllUnUsedFactory();
    cache().ImmediateReleaseAllUnUsedCache();
    frames(179 * 4, 0.25);  // the main role's are kept for 180 seconds
    EXPECT_EQ(cache().GetResMap().size(), 7u);

    // Waits at most 6 more seconds for the first to go, so the exact frame after the 180 seconds
    // doesn't matter.
    for (int i = 0; i < 6 * 4 && cache().GetResMap().size() == 7; ++i) frame(0.25);
    // These frames take no time, so the steps 6, 5, 4, 3 come from the limit of one release in a
    // frame and not from the clock.
    for (std::size_t left = 6; left >= 3; --left, frame(0))
        EXPECT_EQ(cache().GetResMap().size(), left);
    // Its entry may be gone or not, but the texture itself is still alive here and ends in the 11
    // seconds that follow.
    EXPECT_TRUE(texture);
    frames(11 * 4, 0.25);
    EXPECT_FALSE(texture);
    cache().ReleaseAllIdleMeshHolder();
    EXPECT_THAT(cache().GetResMap(), IsEmpty());
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLoading, AnimationCallbacksFireOnceForEachPlay) {
    install_all(figure("f"));
    make("a", body("f"));
    // "early" is registered last and heard first, so it can remove "never" before its turn at the
    // same moment, while the callbacks are being gone through.
    lua(R"(heard = {}
           local Mode = ModelData.AnimCBMode
           a:RegisterAnimCallback('lower', tell('end'), Mode.AnimCBLoop, 1.0)
           a:RegisterAnimCallback('lower', tell('half'), Mode.AnimCBOnce, 0.5)
           local never = a:RegisterAnimCallback('lower', tell('never'), Mode.AnimCBOnce, 0.5)
           a:RegisterAnimCallback('lower', tell('early'), Mode.AnimCBOnce, 0.5)
           on.early = function() a:UnRegisterAnimCallback(never) end
           function lower() return a:SetAnimation('lower', Wrap.Once, Fade.True, 0) end)");
    // Standing is already playing as a loop, so asking for it again changes nothing and gives
    // false.
    EXPECT_EQ(lua("a:SetAnimation('stat', Wrap.Loop, Fade.False, 0), lower()"), "false, true");
    frames(30, 0.1);
    EXPECT_EQ(events(), "early, half, end");

    // "half" was for one time and is used up; "end" stays registered for each play. Paused, the
    // clip must not reach its end in 3 seconds. Later the callback destroys the very model that is
    // calling it.
    lua("heard = {} lower() a:PauseAnimation() on['end'] = function() a:Destroy() end");
    frames(30, 0.1);
    EXPECT_EQ(events(), "");
    lua("a:ResumeAnimation()");
    frames(30, 0.1);
    EXPECT_EQ(events(), "end");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLoading, AClipOfAnUpperLayerGoesByItsOwnClock) {
    install_all(figure("f", R"({"clips": {"lower": {"layer": 1}}})"));
    make("a", body("f"));
    // Standing has now run for 1.5 seconds, so its clock is past a full round when the upper clip
    // begins.
    frames(15, 0.1);
    lua("heard = {} a:SetAnimation('lower', Wrap.Once, Fade.False, 0, 1) "
        "a:RegisterAnimCallback('lower', tell('end'), ModelData.AnimCBMode.AnimCBOnce, 1.0)");
    // The clip lasts one second: at 0.5 nothing may be heard, at 1.3 its end must be. The clock of
    // the lower layer would have given the end at once.
    frames(5, 0.1);
    EXPECT_EQ(events(), "");
    frames(8, 0.1);
    EXPECT_EQ(events(), "end");

    // The upper clip has ended before this, so its new callback must wait for a new play. The loop
    // below goes on and reaches its next end within the half second.
    lua("heard = {} "
        "a:RegisterAnimCallback('lower', tell('next end'), ModelData.AnimCBMode.AnimCBOnce, 1.0) "
        "a:RegisterAnimCallback('stat', tell('stat'), ModelData.AnimCBMode.AnimCBOnce, 1.0)");
    frames(5, 0.1);
    EXPECT_EQ(events(), "stat") << "the next play is still to begin";
    lua("heard = {} a:SetAnimation('lower', Wrap.Once, Fade.False, 0, 1)");
    frames(5, 0.1);
    EXPECT_EQ(events(), "");
    frames(8, 0.1);
    EXPECT_EQ(events(), "next end");
}

TEST_F(ModelLoading, AClipsEndIsHeardWhileAnotherLayerPlays) {
    // A second clip made from the same animation, put on the layer above.
    install_all(figure("f", R"({"clips": {"above": {"from": "Lower", "layer": 1}}})"));
    make("a", body("f"));
    lua(R"(heard = {}
           for _, clip in ipairs { 'lower', 'above' } do
               a:RegisterAnimCallback(clip, tell(clip), ModelData.AnimCBMode.AnimCBOnce, 1.0)
           end
           a:SetAnimation('lower', Wrap.Once, Fade.False, 0, 0))");
    frames(5, 0.1);
    lua("a:SetAnimation('above', Wrap.Once, Fade.False, 0, 1)");
    // At 1.2 seconds "lower" has passed its end, while "above", begun half a second later, is at
    // 0.7. Five more frames bring that to 1.2.
    frames(7, 0.1);
    EXPECT_EQ(events(), "lower");
    frames(5, 0.1);
    EXPECT_EQ(events(), "lower, above");
}

TEST_F(ModelLoading, AClipsEndIsHeardAlsoOnALayerThatTheFigureLacks) {
    make("a", "hero()");
    // One number above the figure's layers and one below zero. The clip must still come to its
    // end, or whoever waits for it would wait for good.
    for (const std::string layer : {"9", "-1"}) {
        lua(R"(heard = {}
               a:RegisterAnimCallback('walk', tell('end'), ModelData.AnimCBMode.AnimCBOnce, 1.0, true)
               a:SetAnimation('walk', Wrap.Once, Fade.False, 0, )" +
            layer + ")");
        frames(60, 0.1);
        EXPECT_EQ(events(), "end") << layer;
        lua("a:SetAnimation('stat', Wrap.Loop, Fade.False, 0) "
            "a:RegisterAnimCallback('walk', tell('next'), ModelData.AnimCBMode.AnimCBOnce, 1.0)");
        // Standing plays now, so a callback for walking has nothing to wait on. Neither the old
        // play nor the odd layer may set it off.
        frames(60, 0.1);
        EXPECT_EQ(events(), "end") << "it doesn't play";
    }
}

TEST_F(ModelLoading, ALoopReturnsAfterAFadeToAnotherClip) {
    const ModelData& a = make("a", "hero()");
    // A fade without duration leaves the model walking, so the return to standing must count as a
    // new play and give true, unlike the same call on a model that already stands.
    lua("a:SetAnimateCrossFade('walk', 0)");
    EXPECT_EQ(lua("a:SetAnimation('stat', Wrap.Loop, Fade.False, 0)"), "true");
    EXPECT_EQ(a.GetInstanceObj()->component<engine::Animator>()->state().name, "stat");
}

TEST(ModelAssetNames, FollowTheirBundles) {
    // The folder, the ending and both "_mat" go, also the one in the middle.
    EXPECT_EQ(material_name_in("model/npc/old_mat_hat_mat.kessab"), "old_hat");
    // The dot belongs to the folder and is no ending; just the last "_png" is taken off. A name
    // without such a part gives an empty one.
    EXPECT_EQ(texture_name_in("a.b/wool_rawformat_png"), "wool_rawformat");
    EXPECT_EQ(texture_name_in("x"), "");
}

}  // namespace
}  // namespace client
