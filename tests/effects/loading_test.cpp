// How effects are loaded, preloaded and forgotten.
#include "core/content_age.h"
#include "engine/graphics/meshes/renderer.h"
#include "render/quality/hard_ware_quality.h"
#include "resources/loading/batch_manager.h"
#include "tests/effects/effects_fixture.h"
#include "tests/support/source_path.h"

namespace client {
namespace {

using testing::ElementsAre, testing::IsEmpty;

// Follows effects from the request to the loaded object and on to the pools and templates that
// keep them. The tests install small bundles, ask for effects in Lua and then compare the order of
// callbacks, the logged errors and the objects found under the pools' roots. dependencies replaces
// the list of what bundles need, and texture_of shows whether a material got its texture.
class EffectLoading : public EffectsTest {
public:
    // Takes the inside of the m_ResourcesInfo object as JSON members. The written file must be
    // announced to ResService before the effects read their configuration again.
    void dependencies(const std::string& members) {
        make_file(writable + "/misc/android/effect.json",
                  R"({"m_ResourcesInfo": {)" + members + "}}");
        ResService::Instance().UpdateRes("/misc/android/effect.json", 2, "");
        effects().ReadEffectDependencyConfig();
    }
    // The named child must exist, but the texture may be null, which one test expects.
    engine::Texture* texture_of(const std::string& effect, const char* node) {
        const auto& part = object_of(effect).transform().find(node)->object();
        return part.component<engine::Renderer>()->shared_material()->main_texture();
    }
};

// Three effects wait for the same bundle and one of them is destroyed meanwhile, which must not
// disturb the other two.
TEST_F(EffectLoading, ServesAllWhoWaitWithTexturesOfBothSizes) {
    lua("a, b, c = place('shrine_ring', {}, 'a'), place('shrine_ring', {}, 'b'), "
        "place('shrine_ring', {}, 'c')"
        "b:Destroy() d = place('hit', {}, 'd')");
    // Until the bundle has arrived, an effect has a temporary object and counts as hidden.
    EXPECT_EQ(lua("a:GetSceneObject().name, a:IsFxHideByPerformance()"), "_tempFxObj, true");
    wait_for("c");
    wait_for("d");
    // Either bundle may be ready first, but those who wait for the same one are served in the
    // order they asked. The destroyed one hears its end and no success.
    EXPECT_THAT(events(), testing::AnyOf("b gone, a, c, d", "b gone, d, a, c"));
    EXPECT_EQ(effects().GetTotalNonFakeEffectCount(), 3);
    EXPECT_EQ(object_of("a").layer(), CommonConst::SceneEffectLayer);
    ASSERT_TRUE(texture_of("a", "runes") && texture_of("a", "motes"));
    EXPECT_EQ(texture_of("a", "runes")->width(), 384);  // from a decoder's thread
    EXPECT_EQ(texture_of("a", "runes")->wrap(), engine::WrapMode::kClamp);
    // Two effects that name the same texture share one object, which the cache also gives out.
    EXPECT_EQ(texture_of("a", "motes"), texture_of("d", "flash"));
    EXPECT_EQ(texture_of("a", "motes"), effects().TryGetCacheTexture("star_clamp"));
    EXPECT_THAT(errors(), IsEmpty());
}

// With this switch set the effect still arrives, but its material is left without a main texture.
TEST_F(EffectLoading, DirectlyReadsNoPropertyMaps) {
    lua("effects.use_ASTC_packaging_effects = 1 a = place('hit', {}, 'a')");
    wait_for("a");
    EXPECT_FALSE(texture_of("a", "flash"));
}

// One name has no bundle at all, the other a bundle without an object in it. Both are asked for by
// an effect and by a preload.
TEST_F(EffectLoading, IsTriedAgainAfterAFailure) {
    install("effect/wrong_prefab", {{"wrong.txt", "no object"}});
    for (const std::string name : {"missing", "wrong"}) {
        lua("heard = {} a = place('" + name + "', {}, 'a')");
        preload(name);
        frames(8);
        // The failure is not reported as a success: the effect hears nothing and remains hidden.
        EXPECT_EQ(lua("#heard, a:IsFxHideByPerformance()"), "0, true");

        install("effect/" + name + "_prefab", {{"late.object.json", puff("")}});
        lua("b = place('" + name + "', {}, 'b')");
        wait_for("b");
        // The first effect was still waiting, so the load that the second one starts serves both,
        // the older first.
        EXPECT_EQ(events(), "a, b");
    }
    EXPECT_EQ(logged("Error: Effect Prefab Gameobject is null!!: wrong"), 1);
}

// Four of the five dependencies are damaged, each in its own way: a property map that is a list,
// one that names a torn and an absent texture, a bundle without a material, and a picture cut off
// after its first four bytes. The effect must still arrive.
TEST_F(EffectLoading, GoesOnWithoutWhatIsDamaged) {
    dependencies(R"("puff_prefab": ["a_mat", "b.1_mat", "c_mat", "torn_png", "photo.1_jpg"])");
    install("effect/a_mat", {{"a.material.json", "{}"}, {"a_info.json", "[1]"}});
    install("effect/b.1_mat",
            {{"b.1_info.json", R"({"_A": "torn", "_B": "absent"})"}, {"b.1.material.json", "{}"}});
    install("effect/c_mat", {{"bundle.json", "{}"}});
    install("effect/torn_png", {{"torn.webp", "RIFF"}});
    install("effect/photo.1_jpg",
            {{"photo.1.png", content(source_path("sample/bundles/world/shrine/shadow.png"))}});
    lua("a = place('puff', {}, 'a')");
    wait_for("a");
    EXPECT_EQ(logged("effect/a_mat.kessab is damaged"), 1);
    EXPECT_EQ(logged("mat is null  Effect  Name:  puff  bundle name b.1_mat   obj Name b.1_info "),
              1);
    EXPECT_EQ(logged("GetTextureInfo failed ! texture name = torn"), 1);
    EXPECT_EQ(logged("can't find loader in dictionary, keyName = absent"), 1);
    // The sound picture comes after the damaged ones and is loaded all the same. Its key keeps the
    // dot in the name and loses just the ending.
    EXPECT_TRUE(effects().TryGetCacheTexture("photo.1"));
}

TEST_F(EffectLoading, ListsDependenciesDeepestFirstAndNeverWithoutEnd) {
    std::string doubling;
    // Every name needs the next one twice, so n0 would expand to 2 + 4 + 8 and so on up to 2^60
    // names if nothing stopped it.
    for (int i = 0; i < 60; ++i) doubling += format(R"("n{0}": ["n{1}", "n{1}"], )", i, i + 1);
    dependencies(doubling +
                 R"("a": ["b", "c"], "b": ["d"], "c": ["d"], "d": null, "x": ["y"], "y": ["x"])");
    // The levels below "a" are "b c" and then "d d". The deepest level comes first, the order
    // within a level stays, and repeated names are kept.
    EXPECT_EQ(lua("table.concat(effects:GetAllDepenciesByPrefabName('a'), ' ')"), "d d b c");
    EXPECT_THAT(errors(), IsEmpty());
    // In a circle the list ends when it gets back to a name it has had; the prefab itself is then
    // among its own dependencies.
    EXPECT_THAT(effects().GetAllDepenciesByPrefabName("x"), ElementsAre("x", "y"));
    EXPECT_LE(effects().GetAllDepenciesByPrefabName("n0").size(), 10'000u);
    // One error for the circle and one for the list that grew too long; the plain case before them
    // logged none.
    EXPECT_EQ(errors().size(), 2u);
    EXPECT_FALSE(effects().GetShaderDependencyConfig());
}

// A second request for the same template is refused, both while the first is loading and after it
// is done.
TEST_F(EffectLoading, ReservesOneCopyForTheMainRole) {
    const std::string ask =
        "effects:PreLoadMainRoleFxTemplate('puff', tell('ready'), 1, Hide.HideHighLevel)";
    EXPECT_EQ(lua(ask + ", " + ask), "true, false");
    wait_for("ready");
    EXPECT_EQ(lua(ask), "false");
    // The reserved copy waits under a root of its own. The first effect with the same strategy
    // takes it, and the second has to get another.
    lua(R"(function ask() return place('puff', { hideFxStrategy = Hide.HideHighLevel }) end
           reserve = Engine.SceneObject.Find('PreInstanceMainRoleEffectRoot').transform
           reserved = reserve:Find('puff').object
           a, b = ask(), ask())");
    EXPECT_EQ(lua("a:GetSceneObject() == reserved, b:GetSceneObject() == reserved"), "true, false");
    // The strategy HideHighLevel switches off the child ending in "_gj" and leaves the one ending
    // in "_zj" on.
    EXPECT_FALSE(object_of("a").transform().find("fine_gj")->object().active_self());
    EXPECT_TRUE(object_of("a").transform().find("coarse_zj")->object().active_self());
    lua("a:Destroy() b:Destroy() pools:ClearAllCache(false)");
    // Clearing with false puts a fresh copy in reserve; it is not the object that was lent out
    // before.
    EXPECT_EQ(lua("reserve.childCount, reserve:Find('puff').object == reserved"), "1, false");
    for (int i = 0; i < 3; ++i) {
        // Destroy adds nothing to the returned values, so the name is the whole answer. It would
        // be "_tempFxObj" if the template had to be loaded again.
        EXPECT_EQ(lua("a = ask() return a:GetSceneObject().name, a:Destroy()"), "puff")
            << "its template went with the last map";
    }
    lua("pools:ClearAllCache(true)");
    EXPECT_EQ(lua("reserve.childCount"), "0");
}

TEST_F(EffectLoading, AnUpdateBringsTheNewOneAtOnce) {
    EXPECT_TRUE(lua("effects:PreLoadMainRoleFxTemplate('puff', tell('ready'), 0)") == "true");
    wait_for("ready");
    lua("old = place('puff', { hideFxStrategy = Hide.NotHide, fxType = Scene.PlayLoop })");

    install("effect/puff_prefab", {{"puff.object.json", R"({"children": [{"name": "new"}]})"}});
    ContentAge::begin_next();
    BatchManager::Instance().forget_open_bundles();
    effects().ReadEffectDependencyConfig();
    // The old effect lives through the update and is given back just before the new request, which
    // must not be served with that outdated instance.
    lua("old:Destroy() heard = {} a = place('puff', { hideFxStrategy = Hide.NotHide }, 'a')");
    wait_for("a");
    EXPECT_TRUE(object_of("a").transform().find("new"));
}

// Three templates differ in what holds them: nothing for "puff", a lasting weight for "spinner",
// and a pooled instance for "hit".
TEST_F(EffectLoading, TemplatesExpireUnlessTheyAreKept) {
    const auto kept = [this] {
        return lua(R"(local root = Engine.SceneObject.Find('FxTemplatePool').transform
                      return root:Find('puff') ~= nil, root:Find('spinner') ~= nil, root:Find('hit') ~= nil)");
    };
    for (const char* name : {"puff", "spinner", "hit"}) preload(name);
    lua("effects:PreLoadCommonFxTemplate('spinner', nil, Weight.DontDestroyOnLoad)"
        "place('hit', { hideFxStrategy = Hide.NotHide }):Destroy()");
    HardWareQuality::GetQualityInfo().mWornTime = 1000;
    // Two frames of 61 seconds, 122 in all, are not yet enough to expire.
    frames(2, 61);
    EXPECT_EQ(kept(), "true, true, true");
    lua("FxManager.mIsOnlyChangeSceneRelease = true");
    // This brings the total to 305 seconds, enough for "puff" to expire, but while the switch is
    // on time alone releases no template.
    frames(3, 61);
    EXPECT_EQ(kept(), "true, true, true");
    lua("FxManager.mIsOnlyChangeSceneRelease = false");
    frame();
    EXPECT_EQ(kept(), "false, true, true") << "one is pooled";
    lua("pools:ClearAllCache(false)");
    // Clearing the pools takes away the instance that held "hit", so its template goes too, while
    // the weight still protects "spinner".
    EXPECT_EQ(kept(), "false, true, false");
    // The assert inside preload shows that an expired template is accepted as a new request.
    preload("puff");
}

}  // namespace
}  // namespace client
