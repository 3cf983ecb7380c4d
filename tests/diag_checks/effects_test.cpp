// Reports on the game's effects: how long they take to copy, and what they lack.

#include <filesystem>

#include "core/data/json_helper.h"
#include "diag/checks/collect_effect_data_manager.h"
#include "diag/checks/effect_check_test.h"
#include "engine/graphics/textures/image_file.h"
#include "tests/effects/effects_fixture.h"
#include "tools/studio_service/http_service.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::MatchesRegex;
using testing::UnorderedElementsAre;

// ---- Times ----

class EffectTimes : public EffectsTest {
protected:
    // Members are destroyed after this body has run, so the client stops while studio can still
    // answer it.
    ~EffectTimes() override { end_client(); }  // before the service

    // The next report's form, field by field, the file last.
    std::vector<std::string> next_form() {
        wait([&] { return !studio.requests("/report").empty(); });
        // A copy, because the next line clears the stored requests. Forgetting them makes the
        // following call wait for a new upload.
        const service::Request request = studio.requests("/report").front();
        studio.forget_requests();
        const std::string& body = request.body;
        // The boundary follows "multipart/form-data; boundary=", which is 30 characters long. In
        // the body it is preceded by two dashes.
        const std::string rule = "--" + request.header("content-type").substr(30);
        std::vector<std::string> parts;
        // Skips the first boundary and its line break. Later parts start after a line break, the
        // boundary and another line break, hence the 4 below. The search ends after the closing
        // boundary, as none follows it.
        std::size_t begin = body.find(rule) + rule.size() + 2;
        for (std::size_t end; (end = body.find("\r\n" + rule, begin)) != body.npos;) {
            parts.push_back(body.substr(begin, end - begin));
            begin = end + rule.size() + 4;
        }
        return parts;
    }
    static Json report_of(const std::vector<std::string>& form) {
        // The file's headers end with an empty line, and the JSON begins just after those four
        // characters.
        return Json::parse(form.back().substr(form.back().find("\r\n\r\n") + 4));
    }

    service::HttpService studio;
};

TEST_F(EffectTimes, AreAddedUpFromReportToReport) {
    studio.answer("/report", {.body = "ok"});
    using Manager = CollectEffectDataManager;
    // Three samples add up to a count of 3, a total of 6, a maximum of 3 and a minimum of 1.
    for (const double time : {3, 1, 2}) Manager::CollectEffectInitInfo("hit", time);
    Manager::GetInstance().CollectEffectInitInfo(studio.url("/report"));
    const auto form = next_form();
    const std::string name = "Content-Disposition: form-data; name=";
    EXPECT_THAT(form, ElementsAre(HasSubstr(name + "\"deviceName\""),
                                  MatchesRegex(name + "\"time\"\r\n\r\n[0-9]{8}T[0-9]{6}"),
                                  HasSubstr(name + "\"type\"\r\n\r\nEffectInfoReport"),
                                  HasSubstr(name + "\"data\"; filename=\"data.dat\"")));
    const Json report = report_of(form);
    EXPECT_THAT(report.at("time"),
                MatchesRegex("[0-9]{4}-[0-9]{2}-[0-9]{2}T[0-9]{2}:[0-9]{2}:[0-9]{2}"));
    EXPECT_EQ(report.at("itemDic").at("EffectInitInfo"),
              Json::parse(R"([{"name": "hit", "count": 3.0, "totalTime": 6.0, "maxTime": 3.0,
                               "minTime": 1.0}])"));

    // Sending a report does not reset the figures, so one more sample brings the count to 4.
    // InitEffectInfoCount is what empties them, after which the list is null.
    Manager::CollectEffectInitInfo("hit", 4);
    Manager::GetInstance().CollectEffectInitInfo(studio.url("/report"));
    EXPECT_EQ(report_of(next_form())["itemDic"]["EffectInitInfo"][0]["count"], 4);

    Manager::GetInstance().InitEffectInfoCount();
    Manager::GetInstance().CollectEffectInitInfo(studio.url("/report"));
    EXPECT_TRUE(report_of(next_form())["itemDic"]["EffectInitInfo"].is_null());

    // No answer is set for this address, so the upload fails. The three before it went to /report
    // and succeeded.
    Manager::GetInstance().CollectEffectInitInfo(studio.url("/missing"));
    wait([] { return logged("[keyPath] EffectInitInfo upload profier data failed : ") == 1; });
    EXPECT_EQ(logged("[keyPath] EffectInitInfo upload profier data success"), 3);
}

TEST_F(EffectTimes, AreTakenOfEveryEffectThatTheListNames) {
    studio.answer("/report", {.body = "ok"});
    // Of the three names two end in _prefab, and just those are timed; the material is passed
    // over.
    download("/misc/android/effect.json",
             R"({"m_ResourcesInfo": {"puff_prefab": [], "spinner_prefab": [], "star_mat": []}})");
    lua("SceneFx.mSceneBuildInfo = nil effects:SendEffectInitMessage('" + studio.url("/report") +
        "')");
    const Json items = report_of(next_form())["itemDic"]["EffectInitInfo"];
    ASSERT_EQ(items.size(), 2u);
    for (const Json& item : items) {
        // Each effect is created ten times, so its figures rest on ten samples.
        EXPECT_EQ(item["count"], 10) << item["name"];
        EXPECT_GT(item["minTime"], 0.0);
        EXPECT_LE(item["minTime"], item["maxTime"]);
    }
    frames(3);
    // The copies made for timing must have been handed back after a few frames.
    EXPECT_EQ(CSceneFxManager::Instance().records_in_use(), 0);
}

// ---- Faults ----

class EffectFaults : public EffectsTest {
protected:
    EffectFaults() : EffectsTest(true), before_(std::filesystem::current_path()) {
        std::filesystem::create_directories(folder + "/work");
        // Reports are written relative to the working directory, so it is moved into the test's
        // own folder. The former one was saved in before_ beforehand and is restored by the
        // destructor.
        std::filesystem::current_path(folder + "/work");
        Util::m_streaming_assets_path = folder + "/checked";
    }
    ~EffectFaults() override { std::filesystem::current_path(before_); }

    // An effect of the package. Its children are given, and the rest of the object after them.
    void effect(const std::string& name, const std::string& children,
                const std::string& more = "") {
        const engine::Image image{1, 1, {{255, 0, 0, 255}}};
        const std::string png(as_text(engine::encode_png(image)));
        const auto shader = [](const std::string& name, const std::string& code) {
            return "shader \"" + name + "\"\nproperty _MainTex texture white\npass\nvertex\n" +
                   "void main() { gl_Position = to_clip(position); }\nend\nfragment\n" + code +
                   "\nend\n";
        };
        const std::string paint = "void main() { color_out = vec4(1); }";
        // Each bundle holds the complete set of materials, so the children passed in decide which
        // faults an effect has. pale and rim both lack a texture, and torn refers to a shader that
        // does not compile.
        install("effect/" + name + "_prefab",
                {{"bundle.json", R"({"main": "it"})"},
                 {"it.object.json", "{\"children\": [" + children + "]" + more + "}"},
                 {"plain.shader", shader("Test/Plain", paint)},
                 {"rim.shader", shader("V/Particles/TransparentRim", paint)},
                 {"torn.shader", shader("Test/Torn", "void main() { nonsense; }")},
                 {"red.png", png},
                 {"good.material.json",
                  R"({"shader": {"asset": "plain"}, "textures": {"_MainTex": {"asset": "red"}}})"},
                 {"pale.material.json", R"({"shader": {"asset": "plain"}})"},
                 {"rim.material.json", R"({"shader": {"asset": "rim"}})"},
                 {"torn.material.json",
                  R"({"shader": {"asset": "torn"}, "textures": {"_MainTex": {"asset": "red"}}})"}});
        // An empty file is enough here: the check takes the effect's name from this folder, while
        // the content comes from the installed bundle.
        make_file(folder + "/checked/assetbundle/android/effect/" + name + "_prefab.kessab", "");
    }
    static std::string shows(const std::string& renderer, const std::string& material) {
        // Builds a child with a single renderer. An empty material name gives an empty list, which
        // stands for a renderer without material.
        return R"({"components": [{"class": ")" + renderer + R"(", "materials": [)" +
               (material.empty() ? "" : R"({"asset": ")" + material + "\"}") + "]}]}";
    }
    void check() {
        EffectCheckTest& check = EffectCheckTest::Instance();
        check.checkMissEffect();
        // The check advances through OnUpdate, so the test calls it repeatedly until the log
        // mentions the report on inactive objects.
        wait([&] {
            check.OnUpdate();
            return logged("playing_active_prefab.log") > 0;
        });
    }

private:
    const std::filesystem::path before_;
};

TEST_F(EffectFaults, AreFoundInEachEffectOnce) {
    // Free of faults, although rim has no texture: its shader is accepted without one, unlike the
    // plain shader used by pale.
    effect("whole", shows("MeshRenderer", "good") + "," + shows("ParticleRenderer", "rim") +
                        R"(, {"name": "details_zj"})");
    effect("bare", shows("ParticleRenderer", "") + "," + shows("TrailRenderer", ""));
    // Has two faults and belongs in both lists: its texture is missing and the object itself is
    // inactive. In folded it is a child that is inactive.
    effect("pale", shows("LineRenderer", "pale"), R"(, "active": false)");
    effect("torn", shows("MeshRenderer", "torn"));
    effect("folded", R"({"active": false})");
    // Another name of the same one.
    make_file(folder + "/checked/assetbundle/android/effect/whole.prefab.kessab", "");
    check();

    const EffectCheckTest& found = EffectCheckTest::Instance();
    EXPECT_THAT(found.miss_mat_prefab_list, UnorderedElementsAre("bare", "pale", "torn"));
    EXPECT_THAT(found.active_prefab_list, UnorderedElementsAre("folded", "pale"));
    // The report starts with a UTF-8 byte order mark and has one line for each effect, in order of
    // name.
    EXPECT_EQ(content("effect_check_file/playing_miss_mat_prefab.log"),
              "\xEF\xBB\xBF"
              "bare   丢失了材质或贴图\npale   丢失了材质或贴图\ntorn   丢失了材质或贴图\n");
    EXPECT_EQ(content("effect_check_file/playing_active_prefab.log"),
              "\xEF\xBB\xBF"
              "folded   存在active为false\npale   存在active为false\n");
    // Only those that lack something are left to be looked at.
    EXPECT_EQ(lua("Engine.SceneObject.Find('EffectCheck').transform.childCount"), "3");

    // Once the check has finished, further updates must do nothing, not even log.
    forget_log();
    EffectCheckTest::Instance().OnUpdate();
    EXPECT_THAT(log(), IsEmpty());
}

TEST_F(EffectFaults, EndWithoutReportsWhereNoneCanBeWritten) {
    // A plain file takes the name of the report folder, so the folder cannot be created. The check
    // has to end without an exception and without logging success.
    make_file(folder + "/work/effect_check_file", "in the way");
    EffectCheckTest& check = EffectCheckTest::Instance();
    check.checkMissEffect();
    check.OnUpdate();
    EXPECT_EQ(logged("检测成功"), 0);
}

}  // namespace
}  // namespace client
