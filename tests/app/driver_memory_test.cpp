/*
 * Sends low-memory warnings to zClientProxy under a clock that the test moves by hand, and reads
 * their effect from the cache settings and the log. Warnings 11 seconds apart are acted on, one
 * after 5 seconds isn't, nor is one at the very start.
 */
#include "core/settings/common_const.h"
#include "core/z_client_proxy.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "render/quality/hard_ware_quality.h"
#include "script/lua_script_mgr.h"
#include "tests/platform/host_fixture.h"

namespace client {
namespace {

class Carrier : public engine::Component {
public:
    static void describe(engine::Describe<Carrier>& c) { c.base<Component>(); }
};

class DriverMemoryTest : public HostTest {
protected:
    double now = 1000;

    DriverMemoryTest() {
        engine::Time::set_clock([this] { return now; });
        host->answers["GetNativeHeapAllocateSize"] = "3145728";
        // The proxy's instance only has to be some component in the scene, so an empty one does.
        zClientProxy::instance = engine::SceneObject::create()->add_component<Carrier>();
    }
};

TEST_F(DriverMemoryTest, LowMemoryEmptiesTheCachesOnceInAWhile) {
    CommonConst::ModelResCacheTime = 60;
    zClientProxy::OnLowMemory();
    EXPECT_EQ(CommonConst::ModelResCacheTime, 60) << "in the first seconds there is nothing yet";
    now += 11;
    zClientProxy::OnLowMemory();
    EXPECT_EQ(CommonConst::ModelResCacheTime, 30);
    EXPECT_EQ(logged("Do UnloadUnusedAssets"), 1);
    now += 5;
    zClientProxy::OnLowMemory();
    EXPECT_EQ(CommonConst::ModelResCacheTime, 30) << "the second one came too soon";
    // The cache time was halved from 60 to 30 and now reaches 15, where it stays through the
    // remaining warnings.
    for (int i = 0; i < 9; ++i) {
        now += 11;
        zClientProxy::OnLowMemory();
    }
    EXPECT_EQ(CommonConst::ModelResCacheTime, 15);
    EXPECT_EQ(HardWareQuality::GetQualityInfo().mWornTime, 60);
    EXPECT_EQ(CommonConst::SceneTileResMaxCacheCnt, 40);
    EXPECT_EQ(CommonConst::SceneTileResMinCacheCnt, 20);

    CommonConst::HandleLowMemoryWarning = false;
    now += 11;
    zClientProxy::OnLowMemory();
    // One unload from the first accepted warning and nine from the loop; the switched-off warning
    // adds none.
    EXPECT_EQ(logged("Do UnloadUnusedAssets"), 10);
    CommonConst::HandleLowMemoryWarning = true;
}

}  // namespace
}  // namespace client
