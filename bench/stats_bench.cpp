/*
 * Times two diagnostic paths: reporting an error that is already known, and searching for leaked
 * objects.
 */
#include <string>

#include "bench/ratio.h"
#include "diag/stats/performance_module.h"
#include "diag/stats/stat_helper.h"
#include "engine/scene/scene.h"

namespace {

using client::PerformanceModule;
using client::StatHelper;

const bench::Group errors([] {
    const std::string error =
        "game/hero.lua:212: attempt to index field 'target' (a nil value)\nstack traceback:\n"
        "\tgame/hero.lua:212: in function 'strike'\n\tgame/fight.lua:40: in function 'update'";
    StatHelper::mErrorPrint = StatHelper::m_upload_lua_error = true;
    // The text never changes, so after the first call it is a repeated one.
    bench::ratio(
        "an error that was reported before, to its MD5", 2,
        [&] { StatHelper::AlertWindow("lua", error, true); }, [&] { StatHelper::StrToMD5(error); });
});

const bench::Group leaks([] {
    const auto search_among = [](int objects) {
        // Steps by two because each object brings a transform: 100,000 takes 50,000 calls.
        for (int i = 0; i < objects; i += 2) engine::SceneObject::create();  // with a transform
        PerformanceModule& stats = PerformanceModule::Instance();
        stats.BeginObjectLeakChecks();
        stats.EndObjectLeakChecks();
        engine::Scene::clear();
        engine::Objects::end_frame();
    };
    // Both sides handle 100,000 objects in total. A search in linear time gives a ratio near 1, a
    // quadratic one near 10.
    bench::ratio(
        "100,000 objects made and searched for leaks, to ten times 10,000", 2,
        [&] { search_among(100'000); },
        [&] {
            for (int i = 0; i < 10; ++i) search_among(10'000);
        });
});

}  // namespace
