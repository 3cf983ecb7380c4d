// Models come, change and go at random, also from inside callbacks, and leave nothing behind.

#include "engine/application/time.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/material.h"
#include "engine/scene/scene.h"
#include "model/spawn/model_resource_manager.h"
#include "script/lua_script_mgr.h"
#include "tests/model/model_fixture.h"

namespace client {
namespace {

// The generator starts from a fixed seed, so its numbers come in the same order in each run;
// random(n) gives 1 to n. A callback takes a further step half the time, even in the middle of
// another deed, and draws on the same count, which bounds the nesting. Three of the 13 deeds add
// and two remove; with no models one is added, above 24 one is removed. remove() takes the model
// off the list before destroying it, so a callback from its end can't pick it again.
constexpr const char* kScript = R"(
    local seed = 1
    local function random(n)
        seed = seed * 16807 % 2147483647
        return seed % n + 1
    end
    local function any(list) return list[random(#list)] end

    local looks = { hero, beast, function() return hero('hero_coat2') end,
        function() return parts('beast', 'beast_body', 'beast_saddle') end,
        function() return prop('crate') end, function() return prop('pair') end }
    local changes = { { nil, 'hero_coat' }, { nil, 'hero_coat2' }, { 'beast', 'beast_body' },
        { 'hero', 'hero_body' } }
    local live, red = {}, Color(1, 0, 0, 1)
    steps = 0

    local function inside() if steps > 0 and random(2) == 1 then step() end end
    local function add()
        local look = any(looks)()
        look:setRapidCreate(random(2) == 1)
        local model = models:CreateModelData(0, Type.MainRole, inside, look, random(4) == 1, inside)
        live[#live + 1] = model
    end
    local function remove() table.remove(live, random(#live)):Destroy(random(5) > 1) end
    local deeds = { add, add, add, remove, remove,
        function(m) m:UseBackNormalRes(inside) end,
        function(m) local to = any(changes) m:ChangeElement(parts(to[1], to[2]), inside) end,
        function(m) m:BindMount(any(live), Vector3.zero, any({ 'Ride', 'Bip_Head' })) end,
        function(m) m:BindModel(stick('Bip_Head'), any(live)) end,
        function(m) if random(2) == 1 then m:UnBindMount() else m:UnBindModel() end end,
        function(m) m:RegisterAnimCallback('stat', inside, 1, 0) m:SetPosition(random(9), 0, 0) end,
        function(m)
            any({ m.GetMaterials, m.GetCopyMaterials, m.SetNormalEffect })(m)
            if random(3) == 1 then m:ChangeMaterialAlpha(0.5) end
            if random(3) == 1 then m:ChangeMaterial('hero_coat_mat') end
        end,
        function(m)
            m:OpenCircleShadow(true) m:ConstantHighLightOn(red) m:SetHideObject(random(2) == 1)
            m:OpenHeadLight(1, 1, 1, 0, red, 1, Vector3.zero)
        end,
    }
    function step()
        steps = steps - 1
        if #live == 0 then add() elseif #live > 24 then remove() else any(deeds)(any(live)) end
    end
    function destroy_all() while #live > 0 do remove() end end
)";

class RandomLives : public ModelTest {
protected:
    // Now and then all goes, so that looks are loaded again and again.
    void play(int rounds, int steps) {
        // Models live on from frame to frame within a round and are cleared between rounds, so the
        // next round starts with an empty list.
        for (int round = 0; round < rounds; ++round) {
            lua(format("steps = {0}", steps));
            // Up to six steps fall between two frames, besides those that callbacks take. The
            // count may pass below zero, so the loop asks whether it is still positive.
            while (lua("for i = 1, 6 do step() end return steps > 0") == "true") {
                frame();
                // A failure leaves play() alone; the test goes on in its caller.
                ASSERT_TRUE(all_real_models_have_objects());
            }
            // The count is used up by now, so callbacks during the clearing take no steps and add
            // no new models.
            lua("destroy_all()");
            // After rounds 4, 8 and so on, eight frames of 100 seconds let what waits unused grow
            // old. The four warm-up rounds thus include this once, and the 28 that follow seven
            // times.
            if (round % 4 == 3) frames(8, 100);
        }
        // A template still loading would arrive after the count and look like a leftover.
        wait([] {
            return std::ranges::none_of(
                TemplateFactoryManager::GetInstance().GetAllTemplateFactory(),
                [](const auto& it) { return it.second->IsLoading(); });
        });
        // Half a second has to pass on the real clock as well, however long the frames claim to
        // be.
        frames_until([start = engine::Time::real()] { return engine::Time::real() > start + 0.5; });
        // The release is repeated, with time between, because letting one thing go may free
        // another that it held.
        for (int i = 0; i < 3; ++i) {
            frames(30, 100);
            ModelResourceManager::GetInstance().ImmediateReleaseAllUnUsedCache();
        }
        // Lua finalizes an unreachable object in one collection and frees its memory in a later
        // one, hence two.
        lua("collectgarbage() collectgarbage()");
        frames(2);
    }

    // None was taken to the pool, or to its end, by another.
    static bool all_real_models_have_objects() {
        // Walks the pool with its inactive objects included and asks the registry about each. An
        // object there that still leads to a model was pooled while in use.
        const ModelDataManager& models = ModelDataManager::Instance();
        const engine::SceneObject* const pool = engine::Scene::find("ModelInstancePool");
        // Before the pool exists, nothing can have been taken to it.
        if (!pool) return true;
        return std::ranges::none_of(pool->components_in_children<engine::Transform>(true),
                                    [&](engine::Transform* place) {
                                        return models.GetModelDataByObject(&place->object());
                                    });
    }

    // Objects in the scene, materials and meshes, and what the scripts hold.
    std::map<std::string, long> census() {
        // Counting by name makes a failed comparison say which object or asset was left over.
        std::map<std::string, long> counts;
        for (const engine::Transform* place : engine::Scene::components<engine::Transform>(true)) {
            ++counts["object " + place->name()];
        }
        for (engine::Asset* asset : engine::Asset::all()) {
            // The outlines' one material stays for good from whenever the first is seen.
            const bool copy = engine::as<engine::Material>(asset) && asset->name() != "wood" &&
                              asset->name() != "Engine/Rim";
            // "wood" belongs to the installed props, so it isn't taken for a copy. Meshes count
            // when their name ends in one of the two suffixes.
            if (copy || asset->name().ends_with("_changeElement") ||
                asset->name().ends_with("_newMesh")) {
                ++counts["asset " + asset->name()];
            }
        }
        counts["slots"] = scripts().GetCRTLuaObjCount();
        counts["cached"] = long(ModelResourceManager::GetInstance().GetResMap().size());
        return counts;
    }
};

TEST_F(RandomLives, LeaveNothingBehind) {
    lua(kScript);
    // Roots, pools and the like appear with first use, so the count to compare with is taken after
    // a short run and not at the start.
    play(4, 250);  // makes what stays for good
    const auto before = census();
    // Checked by itself, since the comparison below would also accept a cache that held the same
    // number both times.
    EXPECT_EQ(before.at("cached"), 0);

    play(28, 500);
    // The maps must match as a whole, so a name that is new fails as surely as a higher count.
    EXPECT_EQ(census(), before);
    EXPECT_EQ(lua("models:GetModelDataCount()"), "0");
    EXPECT_THAT(errors(), testing::IsEmpty());
}

}  // namespace
}  // namespace client
