// From a script's request to its callback, and on to the pool.

#include "core/settings/client_info.h"
#include "engine/animation/animator.h"
#include "engine/graphics/marks/outline.h"
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/graphics/textures/texture_2d.h"
#include "model/model_effects.h"
#include "model/springbone/head_look_controller.h"
#include "model/springbone/spring_bone_controller.h"
#include "tests/model/model_fixture.h"
#include "tools/studio_service/http_service.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::Ref;
using engine::SceneObject;
using testing::IsEmpty;

class ModelLife : public ModelTest {
protected:
    // Dereferences the renderer unchecked, so the model must have its object already, and one with
    // a skinned renderer.
    static engine::SkinnedMeshRenderer& skin(ModelData& model) {
        return *model.GetInstance().Renderer();
    }
    static const TemplateFactoryManager::Factories& factories() {
        return TemplateFactoryManager::GetInstance().GetAllTemplateFactory();
    }
};

TEST_F(ModelLife, ThoseOfOneLookShareALoadAndKeepWhatTheyWereTold) {
    // All this is said before there is an object. Position, scale and first animation are kept
    // until it comes, while SetAnimation is refused with false.
    lua(R"(a, b = create(hero(), 'a'), create(hero(), 'b', false, Type.Weapon)
           a:SetPosition(1, 2, 3) a:SetScale(2) a:SetBornAnimName('wave')
           assert(not a:SetAnimation('walk', Wrap.Loop, Fade.True, 0) and not a:GetInstanceObj()))");
    wait_for("a");
    EXPECT_EQ(events(), "a, b");
    // Two requests for one look, but one factory: the second joins the load of the first.
    EXPECT_EQ(factories().size(), 1u);
    // Scripts count z the other way round, so the 3 that was set is read from the transform as -3.
    EXPECT_EQ(lua("rounded(a:GetTransform().position), rounded(a:GetTransform().localScale)"),
              "1 2 -3, 2 2 2");
    EXPECT_EQ(lua("rounded(b:GetTransform().position)"), "0 0 0");
    EXPECT_EQ(lua("a:GetCurrentAnimationName(), b:GetCurrentAnimationName()"), "wave, stat");
    // The look is the same, so the differences come from the type: b was created as a weapon,
    // which gives it another layer and one bone per vertex instead of four.
    EXPECT_EQ(lua("a:GetInstanceObj().layer, b:GetInstanceObj().layer"), "14, 0");
    EXPECT_EQ(skin(model("a")).bones_per_vertex(), 4);
    EXPECT_EQ(skin(model("b")).bones_per_vertex(), 1);
    EXPECT_EQ(lua("models:GetSceneKeyByObject(b:GetInstanceObj())"), "true, 2");
    EXPECT_EQ(lua("models:GetSceneKeyByObject(nil)"), "false, -100100000");

    // The misspelt clip is only logged, and the next call still works. The callback at a quarter
    // of the clip destroys the very model that is calling it, and creates another. A callback on a
    // clip that doesn't exist gets no handle.
    lua(R"(b:SetAnimation('wlak', Wrap.Loop, Fade.False, 0)
           b:SetAnimation('walk', Wrap.Loop, Fade.False, 0)
           b:RegisterAnimCallback('walk', tell('step'), ModelData.AnimCBMode.AnimCBOnce, 0.25)
           dropped = b:RegisterAnimCallback('walk', tell('no'), 1, ModelData.AnimCBTime.AnimStart)
           assert(b:UnRegisterAnimCallback(dropped) and not b:RegisterAnimCallback('fly', print, 1, 0))
           on.step = function() b:Destroy() c = create(hero(), 'c') end)");
    EXPECT_EQ(logged("has no clip \"wlak\"; there is \"walk\""), 1);
    // The handle is made of the clip's name and a number; the one for 'step' came before it.
    EXPECT_EQ(lua("dropped"), "walk#2");
    frames(64);
    EXPECT_EQ(events(), "a, b, step, c");
    EXPECT_EQ(lua("models:GetModelDataCount()"), "2");
    EXPECT_THAT(errors(), IsEmpty());
}

// Each callback destroys the model that is calling it and creates another, which takes over the
// freed record. When the callback returns, the code that called it stands in a record that belongs
// to a different model, and mustn't go on with it as if it were the old one.
TEST_F(ModelLife, ACallbackMayPutAnotherModelIntoItsRecord) {
    ModelData* const record = &make("a", "hero()");
    const ModelRef held = record;
    lua(R"(heard = {}
           a:ChangeElement(parts(nil, 'hero_coat2'), tell('changed'))
           on.changed = function() a:Destroy() b = create(hero(), 'b') end
           on.b = function() b:Destroy() c = create(hero(), 'c', true) end
           on.c = function() c:UseBackNormalRes(tell('real')) end
           on.real = function() c:Destroy() d = create(hero(), 'd') end)");
    wait_for("d");
    EXPECT_EQ(events(), "changed, b, c, real, d");
    // The address is the same after four models, so it doesn't tell them apart. The reference
    // does: it was taken for a and is empty now, and a script's a fails likewise.
    EXPECT_EQ(&model("d"), record);
    EXPECT_FALSE(held);
    EXPECT_THAT(lua_failure("a:GetId()"), testing::HasSubstr("destroyed"));
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLife, TheFirstRequesterMayGoInAnyFrameOfItsLoad) {
    // After twenty frames it only waits for the decoder, as long as that takes on this machine.
    for (int frames_before = 0; lua("first_came") != "true";
         frames_before += frames_before < 20 ? 1 : frames_before) {
        SCOPED_TRACE(frames_before);
        lua(R"(heard = {} on.a = function() first_came = true end
               a, b, c = create(hero(), 'a'), create(hero(), 'b'), create(hero(), 'c'))");
        // Frames of no length let the load move on without any cached thing growing older.
        for (int i = 0; i < frames_before; ++i) frame(0);
        lua("a:Destroy()");
        wait_for("c");
        // Both joined the load that a began. They must get all of it, three sub-meshes and a
        // texture, although the one who asked first has gone.
        for (const char* name : {"b", "c"}) {
            ASSERT_TRUE(skin(model(name)).mesh());
            EXPECT_EQ(skin(model(name)).mesh()->sub_meshes().size(), 3u);
            EXPECT_TRUE(skin(model(name)).shared_material()->main_texture());
        }
        lua("b:Destroy() c:Destroy()");
        // The next round has to load from the start again. With a factory left over, its models
        // would come from the cache and no load would be interrupted.
        frames(30, 100);  // all that was cached goes
        ASSERT_THAT(factories(), IsEmpty());
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLife, AFailedLoadIsMadeUpForByTheNext) {
    const std::string coat = "model/characters/hero_coat2";
    const std::string whole = content(package + path_of(coat));
    // Two ways to fail: the coat's bundle is there but can't be read, and the prefab 'late' isn't
    // there at all.
    make_file(package + path_of(coat), "damaged");
    lua("a = create(hero('hero_coat2'), 'a') box = create(prop('late'), 'box')");
    // An empty factory is one whose load is over and has brought nothing. Both must get there
    // before the files are put right, or the first load might still succeed.
    wait([] {
        return std::ranges::all_of(factories(), [](auto& it) { return it.second->IsEmpty(); });
    });
    EXPECT_EQ(lua("a:GetInstanceObj(), box:GetInstanceObj()"), "nil, nil");

    make_file(package + path_of(coat), whole);
    install("model/prefab/late", prop(1));
    frames(10);
    // Only b and box2 ask anew, yet a and box, whose own load had failed, are served by it as
    // well.
    lua("heard = {} b = create(hero('hero_coat2'), 'b') create(prop('late'), 'box2')");
    wait_for("a");
    wait_for("box");
    for (const char* name : {"a", "b"})
        EXPECT_EQ(skin(model(name)).mesh()->sub_meshes().size(), 3u);
    EXPECT_TRUE(model("box").GetSingleRender());
}

TEST_F(ModelLife, ADummyStandsInWhileABundleIsDownloaded) {
    service::HttpService studio;
    const std::string path = path_of("model/prefab/far"), bundle = packed(prop(2));
    studio.answer("/res/" + path, {.body = bundle});
    ClientInfo::resRoot = studio.url("/res");
    CommonProxy::bPlayResDownload = true;
    // The list names two bundles that aren't in the package. The service has an answer for the
    // first, with the size and checksum given here; for the texture it has none.
    make_file(writable + "/version/remote/android_remote_file.json",
              format(R"({{"{0}": {{"version": 2, "md5": "{1}", "size": {2}}},
                          "{3}": {{"version": 2, "md5": "", "size": 1}}}})",
                     path, CommonProxy::MD5Buffer(as_bytes(bundle)), bundle.size(),
                     path_of("model/characters/wet_png")));
    ResService::Instance().ReloadRemoteVersionJson();

    // But not for one that is there already, and only waits for another texture.
    const char* const wet =
        R"({"shader": {"asset": "character", "bundle": "shader/model.kessab"}})";
    install("model/characters/wet_mat",
            {{"wet.material.json", wet}, {"wet_info.json", R"({"_MainTex": "wet_png"})"}});
    make("live", "parts('hero', 'hero_body')");
    lua("heard = {} live:ChangeMaterial('wet_mat')");
    // The material is put on while its texture is still missing, and the model keeps its real
    // object meanwhile.
    wait([&] { return skin(model("live")).shared_material()->name() == "wet"; });
    EXPECT_EQ(lua("live:IsUsingDummy()"), "false");

    lua("a = create(prop('far'), 'a')");
    wait_for("a dummy");
    lua("a:UseBackNormalRes(tell('real'))");
    // The service starts only after the dummy has been announced and the callback for the real
    // object is set, so the order of events below is certain.
    ResService::Instance().Start();
    wait_for("a");
    EXPECT_EQ(events(), "a dummy, real, a");
    // Two renderers, as prop(2) was packed: this is the downloaded object and not the dummy.
    EXPECT_EQ(lua("#a:GetMeshRenders(), a:IsUsingDummy()"), "2, false");
    end_client();  // before the service
}

TEST_F(ModelLife, TheRealObjectTakesOverFromADummy) {
    // With true as its third argument the model begins as a dummy, which is announced at once. A
    // change of parts is refused while it is one, so 'no' is never told.
    lua(R"(a = create(prop('pair'), 'a', true)
           flag, bone = Engine.SceneObject.New('flag'), Engine.SceneObject.New('BIP_tail')
           flag.transform:SetParent(a:GetTransform()) bone.transform:SetParent(a:GetTransform())
           flag.transform.localPosition = Vector3(0, 3, 0)
           a:SetPosition(Vector3(5, 0, 0)) a:SetHideObject(true)
           a:ChangeElement(hero(), tell('no')))");
    EXPECT_EQ(logged("Model resources not load complete yet"), 1);
    const Ref<SceneObject> dummy = model("a").GetInstanceObjNoCheck();
    frame();
    EXPECT_EQ(events(), "a");
    // The dummy has needed no template: the load begins with UseBackNormalRes.
    EXPECT_THAT(factories(), IsEmpty());

    lua("a:UseBackNormalRes(tell('real'))");
    wait_for("real");
    EXPECT_FALSE(dummy);
    // The flag moves over with its local offset: the model at 5 0 0 and the flag 3 above it make 5
    // 3 0. That the model was hidden carries over too, so the new object starts inactive.
    EXPECT_EQ(lua("rounded(flag.transform.position), a:GetInstanceObj().active"), "5 3 0, false");
    // Both were hung on the dummy in the same way and only the name differs. One named like a bone
    // counts as part of the dummy and goes with it.
    EXPECT_THAT(lua_failure("return bone.name"), testing::HasSubstr("destroyed"));
    // The object is real by now, so this second request has nothing to do and its callback isn't
    // called.
    lua("a:SetHideObject(false) a:UseBackNormalRes(tell('no'))");
    frames(3);
    EXPECT_EQ(lua("a:GetInstanceObj().active"), "true");
    EXPECT_EQ(events(), "a, real");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLife, ADummyLeavesNothingOfItsOwn) {
    // With the empty dummy switched off, the type's default prefab stands in. Its two children
    // tell it apart from the crate.
    lua(R"(CommonConst.ModelUseEmptyDummySceneObject = false
           models:SetModelDefaultResPath(Type.MainRole, 'model/prefab/pair.kessab')
           a = create(prop('crate'), 'a', true)
           assert(a:GetTransform().childCount == 2)
           Engine.SceneObject.New('flag').transform:SetParent(a:GetTransform())
           a:UseBackNormalRes(tell('real')))");
    wait_for("real");
    // Only the flag, which a script had added, is left. The dummy's two children would make it 3.
    EXPECT_EQ(lua("a:GetTransform().childCount, a:GetTransform():Child(0).name"), "1, flag");
}

TEST_F(ModelLife, TwoDummiesOfOtherPlayersShareAMaterial) {
    // Gives the prefab a child that is a copy of itself. The replacement is put together before
    // the text changes, so {"x": 1} becomes {"children": [{"x": 1}],"x": 1}.
    tools::BundleFiles with_child = prop(1);
    std::string& object = with_child[1].second;
    object.replace(0, 1, R"({"children": [)" + object + "],");
    install("model/prefab/first", prop(1));
    install("model/prefab/second", with_child);
    lua(R"(CommonConst.ModelUseEmptyDummySceneObject = false
           function stranger(dummy, event)
               models:SetModelDefaultResPath(Type.OtherRole, 'model/prefab/' .. dummy .. '.kessab')
               return create(prop('pair'), event, true, Type.OtherRole)
           end
           a, b = stranger('first', 'a'), stranger('second', 'b'))");
    const auto materials = [this](const char* name) {
        std::vector<engine::Material*> all;
        for (const auto* part :
             model(name).GetInstanceObjNoCheck()->components_in_children<engine::MeshRenderer>()) {
            all.push_back(part->shared_material());
        }
        return all;
    };
    ASSERT_EQ(materials("b").size(), 2u);
    // The second dummy's root shows the material of the first. Its own mustn't be destroyed for
    // that, as the child goes on using it.
    EXPECT_EQ(materials("b")[0], materials("a")[0]);
    EXPECT_TRUE(materials("b")[1]) << "its own, which its child still shows";
}

TEST_F(ModelLife, ALookThatIsChangedMeanwhileBlocksNoOther) {
    lua(R"(look = parts('hero', 'hero_body')
           a = create(look, 'a', true)
           look:addPartElement('hair', 'hero_hair', 'hero_hair_mat')
           a:UseBackNormalRes(tell('real'))
           create(parts('hero', 'hero_body', 'hero_hair'), 'b'))");
    wait_for("b");
    EXPECT_EQ(events(), "a, real, b");
}

TEST_F(ModelLife, PartsChangeOneChangeAtATime) {
    make("first", "hero()");
    ModelData& a = make("a", "hero()");
    // Clears what was heard first, or the wait would be over at once with the 'changed' of an
    // earlier call.
    const auto change = [&](const std::string& look) {
        lua("heard = {} a:ChangeElement(" + look + ", tell('changed'))");
        wait_for("changed");
    };
    const engine::Mesh* const shared = skin(a).mesh();

    // No parts at all are refused. A part that doesn't exist is accepted, since that shows only
    // when it is loaded. The third is refused because the second is still under way.
    EXPECT_EQ(lua(R"(a:ChangeElement(parts(nil), tell('no')),
                     a:ChangeElement(parts(nil, 'hero_nothing'), tell('no')),
                     a:ChangeElement(parts(nil, 'hero_coat2'), tell('no')))"),
              "false, true, false");
    EXPECT_EQ(logged("ChangeElement failed:invalid VisualPropertyInfo"), 1);
    EXPECT_EQ(logged("The previous changeElement not finish yet"), 1);
    wait([] { return logged("Batch Invalid") > 0; });
    frames(3);
    // The failed change leaves the mesh as it was, still shared with the first model, and tells
    // nobody.
    EXPECT_EQ(skin(a).mesh(), shared);
    EXPECT_EQ(events(), "a");

    const Ref<engine::Material> copy = a.GetCopyMaterials().at(0);
    change("parts(nil, 'hero_coat2')");
    EXPECT_EQ(skin(a).mesh()->sub_meshes().size(), 3u);
    EXPECT_TRUE(a.GetPartElementMat("coat2"));
    // The copies belonged to the old set of parts and go with it, while the first model keeps the
    // shared mesh.
    EXPECT_FALSE(copy);
    EXPECT_EQ(skin(model("first")).mesh(), shared);

    // Another skeleton is another object. What hung on a bone that it lacks is set down.
    const Ref<engine::Mesh> changed = skin(a).mesh();
    // Sets up what has to outlast the change of object: a direction, a model bound to a bone, a
    // layer and a highlight.
    lua("a:ImmediateDir(Vector3(0, 0, 1)) first:BindModel(stick('Bip_Prop1'), a) "
        "a:SetLayer(5) a:ConstantHighLightOn(Color(1, 0, 0, 1))");
    const Ref<SceneObject> old = a.GetInstanceObj();
    change("parts('beast', 'beast_body')");
    EXPECT_FALSE(old || changed);
    EXPECT_EQ(lua("a:GetBoneByName('Ride') ~= nil, rounded(a:GetRightDir())"), "true, 0 0 -1");
    EXPECT_EQ(lua("first:GetTransform().parent.name"), "ModelInstanceRoot");
    EXPECT_EQ(a.GetInstanceObj()->layer(), 5);
    EXPECT_TRUE(a.GetInstanceObj()->component<engine::Outline>()->color());

    const Ref<engine::Mesh> last = skin(a).mesh();
    lua("a:Destroy()");
    frame();
    EXPECT_EQ(pooled(), 0);
    // A mesh joined for this model alone has no other user, so it must go with the model and not
    // wait in the pool.
    EXPECT_FALSE(last);

    make("whole", "beast()");
    // Asked twice, to show that the refusal leaves no change pending: the second call gets the
    // same answer and not the one about a previous change.
    lua("for i = 1, 2 do whole:ChangeElement(parts(nil, 'beast_saddle'), tell('no')) end");
    EXPECT_EQ(logged("only a model of several parts changes them"), 2);
}

TEST_F(ModelLife, OneChangeServesModelsOfDifferentLooks) {
    // The second of each look has loaded nothing itself.
    for (const char* name : {"first", "a"}) make(name, "hero()");
    for (const char* name : {"second", "b"})
        make(name, "parts('beast', 'beast_body', 'beast_saddle')");
    // One table serves both changes. If the first wrote a's other parts into it, b would get the
    // hero's hair with its saddle, and the last check would find it.
    lua("saddle = parts(nil, 'beast_saddle')");
    for (const char* name : {"a", "b"}) {
        lua(std::string("heard = {} ") + name + ":ChangeElement(saddle, tell('changed'))");
        wait_for("changed");
    }
    EXPECT_EQ(lua("a:GetPartElementMat('hero_hair') ~= nil, b:GetPartElementMat('hero_hair')"),
              "true, nil");
}

TEST_F(ModelLife, NothingOfAModelPassesToTheNextOfItsLook) {
    lua(R"(look = hero()
           local tail, hair = SpringBoneInfo.New(), SpringBoneControllerInfo.New()
           tail.mRootBoneTransformNames = 'Bip_Ponytail1'
           hair:AddSpringBoneInfo(tail)
           look:AddSpBoneCtrlInfo('hair', hair))");
    make("horse", "beast()");
    ModelData& a = make("a", "look");
    const Ref<SceneObject> object = a.GetInstanceObj();
    // The materials, and the height below, are noted before the script touches anything, to be
    // compared with those of the next model.
    const auto materials = skin(a).shared_materials();
    const float height = a.GetModelHeight();
    EXPECT_TRUE(object->component<SpringBoneController>());
    // Changes about everything a script can reach: scale, place, mount, materials, bounds,
    // animation, visibility, an added component and a single bone. Each could stay behind on an
    // object that is used again.
    lua(R"(horse:SetScale(3) a:OpenCircleShadow(true) shadow = a:GetCircleShadowObjTrans()
           a:SetScale(0.5) a:SetPosition(4, 5, 6) a:BindMount(horse, Vector3.zero)
           a:GetMaterials()[1]:SetFloat('_intensity', 9) a:ChangeMaterialAlpha(0.5)
           a:ChangeMaterialColor('_Color', Color(1, 0, 0, 1)) a:ConstantHighLightOn(Color(1, 0, 0, 1))
           a:AddHeadLookController(Vector3.zero) a:AddHeadLookController(Vector3.zero)
           a:SetSkinMeshRenderBounds(Vector3.zero, Vector3.one * 9) a:SetSkinMeshRenderAlwaysUpdate(true)
           a:PauseAnimation() a:SetHideObject(true) a:GetInstanceObj():AddComponent('TweenScale')
           a:GetBoneByName('Bip_Head').localScale = Vector3.one * 2)");
    Util::SetObjectAndChildrenLayer(object.get(), CommonConst::AvatarLayer);
    const auto copies = skin(a).shared_materials();
    lua("a:Destroy()");
    EXPECT_FALSE(object->active());
    EXPECT_EQ(pooled(), 2) << "a figure and a shadow";

    ModelData& b = make("b", "look");
    const SceneObject& next = *b.GetInstanceObj();
    // One of the two has been taken, yet the old object is gone: what the pool keeps is a spare,
    // not the object that a had.
    EXPECT_EQ(pooled(), 1);
    EXPECT_FALSE(object) << "or whoever follows it would follow the next";
    EXPECT_NE(lua_failure("shadow.localScale"), "");
    EXPECT_EQ(lua("rounded(b:GetTransform().position), rounded(b:GetTransform().eulerAngles)"),
              "0 0 0, 0 0 0");
    EXPECT_EQ(next.transform().local_scale(), engine::Vector3(1));
    EXPECT_EQ(b.GetBoneByName("Bip_Head")->object().layer(), 0);
    EXPECT_EQ(b.GetBoneByName("Bip_Head")->local_scale(), engine::Vector3(1));
    EXPECT_EQ(skin(b).shared_materials(), materials);
    // Neither way of changing a material may leave a trace: the copies are destroyed, and the
    // renderer has no block of overrides.
    EXPECT_FALSE(copies[0] || skin(b).property_block());
    EXPECT_TRUE(skin(b).enabled());
    EXPECT_FALSE(skin(b).update_when_off_screen());
    EXPECT_EQ(b.GetModelHeight(), height);
    EXPECT_EQ(next.component<engine::Animator>()->speed(), 1);
    // Its transform, renderer, animator and collider: the look has lost its spring bones.
    EXPECT_EQ(next.all_components().size(), 4u);
    // The shadow starts at its own size too, untouched by the horse's 3 and the 0.5 of the model
    // before.
    EXPECT_EQ(lua("b:OpenCircleShadow(true), b:GetCircleShadowObjTrans().localScale.x"), "true, 1");
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLife, MaterialsAreCopiedOnceAndPutBack) {
    ModelData& a = make("a", "hero()");
    make("box", "prop('pair')");
    const auto raw = skin(a).shared_materials();
    lua("a:ChangeMaterialShader(ShaderManager.Instance:FindShader('Sample/Lit'))");
    const auto copies = skin(a).shared_materials();
    lua("a:ChangeMaterialTextureArg('_MainTex', Vector2(2, 3), Vector2.zero)");
    // The first change has made the copies and the second works on them. Copying again would lose
    // the shader that was just set.
    EXPECT_EQ(skin(a).shared_materials(), copies);
    EXPECT_EQ(copies[2]->texture_scale(), engine::Vector2(2, 3));
    // The shared original keeps its scale of 1, or every model of this look would show the change.
    EXPECT_EQ(raw[2]->texture_scale(), engine::Vector2(1));
    EXPECT_EQ(lua("a:GetCurrentShaderName(), a:MaterialHasProperty('_intensity')"),
              "Sample/Lit, false");

    lua("a:SetNormalEffect()");
    // The copies are let go at once but destroyed with the frame, so it has to pass before the
    // check.
    frame();
    EXPECT_EQ(skin(a).shared_materials(), raw);
    EXPECT_FALSE(copies[0]);

    // Several renderers have no block in common: each gets materials of its own.
    lua("box:ChangeMaterialFloat('_intensity', 2)");
    const Ref<engine::Material> own = model("box").GetMeshRenders().at(1)->shared_material();
    EXPECT_EQ(own->get<float>("_intensity"), 2);
    // A second model of the same prefab still reads 1, so the 2 was written to a copy and not to
    // the shared material.
    EXPECT_EQ(make("other", "prop('pair')")
                  .GetMeshRenders()
                  .at(1)
                  ->shared_material()
                  ->get<float>("_intensity"),
              1);
    // A model without a skinned renderer has an empty shader name and no list of materials.
    // Destroy returns nothing, and as the last in the list it adds no value, so two remain.
    EXPECT_EQ(lua("box:GetCurrentShaderName(), box:GetMaterials(), box:Destroy()"), ", nil");
    frame();
    EXPECT_FALSE(own);
}

TEST_F(ModelLife, AReadyObjectGetsItsMaterialsBackToo) {
    for (const std::string name : {"crate", "pair"}) {
        // back() takes the last renderer, so with 'pair' it is seen that the change and its
        // undoing reach further than the first.
        const auto renderer = make("box", "prop('" + name + "')").GetMeshRenders().back();
        const Ref<engine::Material> raw = renderer->shared_material();
        // Two changes of different kinds, a keyword and the alpha, are undone together by one
        // SetNormalEffect.
        lua("box:EnableMaterialKeyword('FROST', true) box:ChangeMaterialAlpha(0.5)");
        const Ref<engine::Material> own = renderer->shared_material();
        EXPECT_NE(own, raw);
        lua("box:SetNormalEffect()");
        frame();
        EXPECT_EQ(renderer->shared_material(), raw);
        EXPECT_FALSE(own);
    }
}

TEST_F(ModelLife, ItsRendererShowsWhatScriptsAskFor) {
    ModelData& a = make("a", "hero()");
    lua(R"(a:SetCastRecevieShadow(true, 2) a:SetSkinMeshRenderQuality(2)
           a:ChangeMaterialVector('_Wind', Vector4(1, 2, 3, 4))
           a:ChangeMaterialTexture('_MainTex', WDGTTools.SpriteTexture))");
    EXPECT_EQ(skin(a).shadow_mode(), engine::ShadowMode::kTwoSided);
    EXPECT_TRUE(skin(a).receives_shadows());
    EXPECT_EQ(skin(a).bones_per_vertex(), 2);
    // With its single renderer the figure takes vectors and textures in a property block, where
    // several renderers would need copies of their materials.
    ASSERT_TRUE(skin(a).property_block());
    EXPECT_EQ(skin(a).property_block()->get<engine::Vector4>("_Wind"), engine::Vector4(1, 2, 3, 4));
    EXPECT_EQ(skin(a).property_block()->get<engine::Texture*>("_MainTex"),
              WDGTTools::SpriteTexture());

    // A highlight that was never on may have no outline at all, so a missing component counts as
    // not shown, as does an inactive one or one without a colour.
    const auto rim = [&] {
        const auto* outline = a.GetInstanceObj()->component<engine::Outline>();
        return outline && outline->active() && outline->color();
    };
    // Off before any on: it must get over there being nothing to end.
    lua("red, blue = Color(1, 0, 0, 1), Color(0, 0, 1, 1) a:FlashHighLightOff()");
    for (const auto& [on, off] :
         {std::pair{"a:ConstantHighLightOn(red)", "a:ConstantHighLightOff()"},
          {"a:FlashHighLightOn(red, blue, 2)", "a:FlashHighLightOff()"}}) {
        lua(on);
        EXPECT_TRUE(rim()) << on;
        lua(off);
        EXPECT_FALSE(rim()) << off;
    }
}

TEST_F(ModelLife, SpringBonesComeAndGoByParts) {
    lua(R"(local tail = SpringBoneInfo.New()
           tail.mRootBoneTransformNames = 'Bip_Ponytail1'
           hair = SpringBoneControllerInfo.New()
           hair:AddSpringBoneInfo(tail))");
    const SceneObject& object = *make("a", "hero()").GetInstanceObj();
    const auto controllers = [&] { return object.components<SpringBoneController>().size(); };
    // Two calls for the same part add two controllers, neither replacing the other. Removing
    // 'hair' then takes both, and that of 'cape' is left.
    lua("for _, part in ipairs({ 'hair', 'hair', 'cape' }) do a:AddSpringBoneControllers(part, "
        "hair, 1) end");
    EXPECT_EQ(controllers(), 3u);
    lua("a:RemoveSpringBoneController('hair')");
    EXPECT_EQ(controllers(), 1u);

    // They get over a script's division by zero.
    lua("a:SetPosition(0 / 0, 0, 0)");
    frames(2, 0.05);
    lua("a:SetPosition(5, 0, 0)");
    frames(3, 0.05);
    EXPECT_EQ(lua("rounded(a:GetBoneByName('Bip_Ponytail2').position)"), "5 2 0");

    // After a change it has those of the new look.
    lua(R"(local look = parts(nil, 'hero_coat2')
           look:AddSpBoneCtrlInfo('coat', hair) look:AddSpBoneCtrlInfo('coat', hair)
           a:ChangeElement(look, tell('changed')))");
    wait_for("changed");
    // Two for 'coat', as the new look lists it twice. Had the one of 'cape' stayed, there would be
    // 3.
    EXPECT_EQ(controllers(), 2u);
}

TEST_F(ModelLife, WhatGoesToThePool) {
    // Whether a spare is left depends on how the model goes and on what was done to it.
    // Destroy(false) and RemoveModelData leave none. Changed materials don't keep a beast from the
    // pool, but they do keep a prop, while hiding one makes no difference.
    const struct {
        const char *look, *script;
        bool leaves_a_spare;
    } cases[] = {
        {"beast()", "a:Destroy(false)", false},
        {"beast()", "models:RemoveModelData(a:GetId())", false},
        {"beast()", "a:ChangeMaterialFloat('_intensity', 2) a:Destroy()", true},
        {"beast()", "a:EnableMaterialKeyword('WET', true) a:Destroy()", true},
        {"prop('crate')", "a:Destroy()", true},
        {"prop('crate')", "a:ChangeMaterialFloat('_intensity', 2) a:Destroy()", false},
        {"prop('pair')", "a:SetHideObject(true) a:Destroy()", true},
        {"prop('pair')", "a:ChangeMaterialAlpha(0.5) a:Destroy()", false},
    };
    for (const auto& [look, script, leaves_a_spare] : cases) {
        ModelData& a = make("a", look);
        const Ref<SceneObject> object = a.GetInstanceObj();
        EXPECT_TRUE(object->active());
        // Counted after the model is made, since making it may itself have taken the spare of an
        // earlier case.
        const int before = pooled();
        lua(script);
        EXPECT_FALSE(object->active());
        EXPECT_EQ(pooled() > before, leaves_a_spare) << look << ": " << script;
        frame();
        // The object itself goes in each case, also where the pool has grown: the spare is another
        // one.
        EXPECT_FALSE(object);
    }
    EXPECT_THAT(errors(), IsEmpty());
}

TEST_F(ModelLife, UnusedTemplatesGoInTime) {
    TemplateFactoryManager& manager = TemplateFactoryManager::GetInstance();
    make("kept", "prop('pair')");
    make("a", "prop('crate')");
    lua("a:Destroy()");
    EXPECT_EQ(pooled(), 1);
    frame(49);
    // After 49 seconds both templates are there, and still are right after this call. But it has
    // shortened the time left, so that 1.5 seconds more are enough for the unused one. The other
    // stays as long as its model lives.
    manager.SubCacheTimeAfterChangeScene();
    EXPECT_EQ(factories().size(), 2u);
    frame(1.5);
    EXPECT_EQ(factories().size(), 1u);
    EXPECT_EQ(pooled(), 0);

    // Asked for from inside a tick, the release follows it.
    scripts().GetLuaTable("_G").set(
        "release", std::function<void()>([&] { manager.ImmediateReleaseAllUnUsedFactory(); }));
    lua(R"(b = create(prop('crate'), 'b', true) b:UseBackNormalRes(tell('real'))
           on.real = function() b:Destroy() release() end)");
    wait_for("real");
    EXPECT_EQ(factories().size(), 1u);
    EXPECT_EQ(pooled(), 0);
}

TEST_F(ModelLife, AnInvalidLookGetsNothing) {
    EXPECT_EQ(lua("create(nil, 'none')"), "nil");
    // The first names no parts, the second has parts but no skeleton. Both still get a record, and
    // only the load is refused.
    lua("a, b = create(parts(nil), 'a'), create(parts(nil, 'hero_body', 'hero_hair'), 'b')");
    frames(3);
    EXPECT_EQ(logged("Create NoSkinObject failed:invalid VisualPropertyInfo sceneKey = 2"), 1);
    EXPECT_EQ(logged("Create MultiSkinObject failed:invalid VisualPropertyInfo sceneKey = 3"), 1);
    // Neither was announced, but both count until they are destroyed. The request for nil has used
    // up a scene key but no id, so a is number 1 with key 2.
    EXPECT_EQ(lua("#heard, a:GetId(), models:GetModelDataCount()"), "0, 1, 2");
    // Destroy returns nothing, which Lua makes nil when another value follows it in the list. The
    // count is taken last, after both have gone.
    EXPECT_EQ(lua("a:Destroy(), b:Destroy(), models:GetModelDataCount()"), "nil, nil, 0");
}

TEST_F(ModelLife, ItsEffectsAreToldWhatHappens) {
    struct Listener : ModelEffects {
        explicit Listener(std::string& heard) : heard(heard) {}
        ~Listener() override { heard += "reset"; }
        // Updates in a row are written once, as the number of frames that a load takes isn't
        // fixed.
        void update() override { heard += heard.ends_with("update ") ? "" : "update "; }
        void animation_changed() override { heard += "animation "; }
        void object_changed() override { heard += "object "; }
        void hide(bool) override { heard += "hide "; }
        void end() override { heard += "end "; }
        // Only a reference, and the destructor writes through it too, so the string must outlive
        // the listener.
        std::string& heard;
    };
    std::string heard;
    lua("a = create(beast(), 'a', true) a:UseBackNormalRes(tell('real'))");
    // The model is the only owner. Attached while it is still a dummy, the listener hears of the
    // change to the real object.
    model("a").effects = std::make_shared<Listener>(heard);
    lua("on.real = function() a:SetHideObject(true) a:Destroy() end");
    wait_for("real");
    // The new object's animation is told before the object itself. After the end the model must
    // let go of its effects, or the closing "reset" from the destructor would be missing.
    EXPECT_EQ(heard, "update animation object hide end reset");
}

}  // namespace
}  // namespace client
