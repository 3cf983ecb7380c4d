/*
 * Checks how bundles are loaded in batches: when a batch calls back, in which order bundles are
 * opened, how long they stay open and what happens when they have to be downloaded. A test creates
 * a batch, adds a loader for each path and then inserts the batch, after which the callback gets
 * it back. Later classes add a server whose answers and failures are set for each path, and a
 * clock that is moved by hand to follow the rests between tries. Results gather in strings and
 * lists, so that order and number can be checked together.
 */
#include "resources/loading/batch_manager.h"

#include <random>

#include "engine/application/application.h"
#include "engine/graphics/shading/material.h"
#include "tests/resources_loading/loading_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Batches : public LoadingTest {
protected:
    // Loads bundles, and notes the texts in them once they are there.
    void load(const std::string& name, const std::vector<std::string>& paths, AssetPRI priority,
              BatchOptions options = {.immediateCallBack = true}) {
        // The callback gets the batch itself and lets it go after noting its texts, so nothing
        // here keeps the bundles open.
        WWWLoaderBatch batch = loads().CreateBatchLoader(
            name, [this](WWWLoaderBatch batch) { done.push_back(told_by(batch)); },
            std::move(options));
        for (const std::string& path : paths) {
            loads().AddDependentLoaderToBatch(batch, path, priority);
        }
        // Comes after the last loader is added. An urgent batch may call back right inside this
        // call, so whatever the callback uses has to be ready before.
        batch.CmpInsertElementToBatch();
    }
    // Gives, for example, "both:aba" for a batch of that name with three loaders, in the order in
    // which they were added.
    static std::string told_by(const WWWLoaderBatch& batch) {
        std::string told = batch.GetBatchName() + ":";
        if (!batch.CheckBatchValid()) return told + "invalid";
        for (const auto& loader : batch.dependentLoaderQueue()) {
            told += text_of(loader->LoadAll().at(0));
        }
        return told;
    }
    // The bundle that a request would get without opening one.
    static engine::Bundle* loads_again(const std::string& path) {
        WWWLoaderBatch batch = loads().CreateBatchLoader("", nullptr);
        // With no bundle allowed to open, whatever the loader already has must be a bundle that
        // was open before. The batch is never inserted and ends with the function.
        CommonConst::MaxConcurrentWWWCnt = 0;
        engine::Bundle* bundle =
            loads().AddDependentLoaderToBatch(batch, path, DownloadPRI_Common)->assetBundle();
        CommonConst::MaxConcurrentWWWCnt = 3;
        return bundle;
    }

    std::vector<std::string> done;
};

// Urgent bundles are opened on the spot, and the callback has run when load() returns. The same
// path may be added twice and is then told twice. Progress is reported four times for three
// loaders and ends at 4/3, so a receiver can't count on 1 as the upper end.
TEST_F(Batches, CompleteWithinTheCallWhenEverythingIsUrgent) {
    const std::string a = text_bundle("a"), b = text_bundle("b");
    std::vector<float> progress;
    load("both", {a, b, a}, DownloadPRI_Layout,
         {.immediateCallBack = true, .progress = [&](float part) { progress.push_back(part); }});
    EXPECT_THAT(done, ElementsAre("both:aba"));
    EXPECT_THAT(progress, ElementsAre(1, 1, 1, 4 / 3.0f));
}

// Without immediateCallBack a batch waits for a frame even if its bundle is already open, and one
// batch is told in each frame, in the order of insertion.
TEST_F(Batches, CompleteInTheirTurnOtherwise) {
    const std::string a = text_bundle("a");
    load("first", {a}, DownloadPRI_FromFile, {});
    load("second", {a}, DownloadPRI_FromFile, {});
    EXPECT_THAT(done, IsEmpty());
    frame();
    EXPECT_THAT(done, ElementsAre("first:a"));
    frame();
    EXPECT_THAT(done, ElementsAre("first:a", "second:a"));
}

// One resource that can't be loaded makes the whole batch invalid, and so does having none. The
// last batch has an ordinary priority but still fails within the call, since its file exists
// nowhere and there is nothing to open.
TEST_F(Batches, TellOfBundlesThatAreMissingOrDamaged) {
    const std::string a = text_bundle("a"), damaged = text_bundle("damaged");
    make_file(writable + damaged, "no bundle");
    load("missing", {a, "/assetbundle/android/x"}, DownloadPRI_FromFile);
    load("damaged", {damaged}, DownloadPRI_FromFile);
    load("empty", {}, DownloadPRI_FromFile);
    load("later", {damaged + "2"}, DownloadPRI_Common);
    EXPECT_THAT(
        done, ElementsAre("missing:invalid", "damaged:invalid", "empty:invalid", "later:invalid"));
    // The log names one resource of the batch to help find it, here the first, which isn't the one
    // that is missing.
    EXPECT_TRUE(has_logged("Batch Invalid:Batch name = missing, one res in batch = " + a));
    EXPECT_TRUE(has_logged("res_status:RESOURCE_NOT_FOUND"));
    EXPECT_TRUE(
        has_logged("Load resource from file failed, but resource exist\n->URL:[" + damaged));
}

// Loads a material whose shader lies in another bundle, to see that the reference between the two
// is resolved wherever their bytes come from.
class Painted : public Batches {
protected:
    static std::string packed(const tools::BundleFiles& files) {
        const auto bytes = tools::pack_bundle(files);
        return std::string(bytes.begin(), bytes.end());
    }
    void expect_painted_coat(AssetPRI priority) {
        std::string found;
        WWWLoaderBatch batch = loads().CreateBatchLoader("coat", [&](WWWLoaderBatch batch) {
            // The coat is the second loader, because the paint was added before it. A lost shader
            // gives "none", so that the wait below ends and the check fails with a result.
            auto* const material = batch.dependentLoaderQueue()[1]->Load<engine::Material>("coat");
            found = material && material->shader() ? material->shader()->name() : "none";
        });
        loads().AddDependentLoaderToBatch(batch, paint, priority);
        loads().AddDependentLoaderToBatch(batch, coat, priority);
        batch.CmpInsertElementToBatch();
        frames_until([&] { return !found.empty(); });
        EXPECT_EQ(found, "Paint") << priority;
        frames(CommonConst::BundleDelayUnLoadFrame + 2);  // the next opens them anew
    }

    const std::string paint = Util::GetAssetPath("paint.kessab"),
                      coat = Util::GetAssetPath("coat.kessab");
    const std::string paint_bundle = packed({{"paint.shader", "shader Paint\npass\n"}});
    const std::string coat_bundle = packed(
        {{"coat.material.json", R"({"shader": {"asset": "paint", "bundle": "paint.kessab"}})"}});
};

// As in an installed package, which the phone opens no files of.
TEST_F(Painted, ContentIsWholeWithoutFiles) {
    // The bundles exist only as rows, so there is no path from which the engine could open them.
    // Both priorities are tried, as urgent and ordinary loads may open a bundle in different ways.
    data_db_has({{paint, {1, paint_bundle}}, {coat, {1, coat_bundle}}});
    service().OpenDataNetDB();
    expect_painted_coat(DownloadPRI_FromFile);
    expect_painted_coat(DownloadPRI_Common);
}

TEST_F(Painted, ContentIsWholeInARemappedPackage) {
    make_file(package + "/x/1", paint_bundle);
    make_file(package + "/x/2", coat_bundle);
    // The list still has the original names, while the files lie at other places. The map below
    // connects the two, without the leading slash on either side.
    package_has({{paint, {1}}, {coat, {1}}});
    Util::isConfuse = Util::isCheckConfuse = true;
    Util::resConfuseDirMap = {{paint.substr(1), "x/1"}, {coat.substr(1), "x/2"}};
    // A new instance is started so that the package is read with the map in place.
    ResService::DestroyInstance();
    service().Reset();
    expect_painted_coat(DownloadPRI_FromFile);
    expect_painted_coat(DownloadPRI_Common);
}

// With three places, a, b and c start at once, and the order in which they end is left open. Of
// those waiting, f has the higher priority and overtakes d and e, which keep their order.
TEST_F(Batches, OpenAFewBundlesAtATimeTheMostUrgentFirst) {
    // Nothing that is under way can end before the next frame.
    for (const std::string name : {"a", "b", "c", "d", "e", "f"}) {
        load(name, {text_bundle(name)}, name == "f" ? DownloadPRI_High : DownloadPRI_Common);
    }
    // From here on one bundle opens at a time. With three places f, d and e would be under way
    // together and their order would prove nothing.
    CommonConst::MaxConcurrentWWWCnt = 1;
    frames_until([this] { return done.size() == 6; });
    EXPECT_EQ(done[3], "f:f");
    EXPECT_EQ(done[4], "d:d");
    EXPECT_EQ(done[5], "e:e");
}

// A bundle stays open as long as a batch or even a single loader is held, and then for some frames
// more, in case someone asks again soon.
TEST_F(Batches, KeepTheirBundlesOpenAndSomeFramesLonger) {
    const std::string a = text_bundle("a");
    WWWLoaderBatch kept;
    std::shared_ptr<WWWLoader> loader;
    WWWLoaderBatch batch = loads().CreateBatchLoader(
        "", [&](WWWLoaderBatch batch) { kept = std::move(batch); }, {.immediateCallBack = true});
    loads().AddDependentLoaderToBatch(batch, a, DownloadPRI_FromFile);
    batch.CmpInsertElementToBatch();
    // This reference only watches: it doesn't keep the bundle open and becomes empty once the
    // bundle is gone.
    const engine::Ref<engine::Bundle> bundle = kept.dependentLoaderQueue()[0]->assetBundle();
    frames(9);
    EXPECT_TRUE(bundle);

    loader = kept.dependentLoaderQueue()[0];
    // The batch is gone, but the loader taken from it in the line before is enough to keep the
    // bundle.
    kept = {};
    frames(9);
    EXPECT_TRUE(bundle);
    const engine::Ref<engine::Object> text = loader->Load("a");
    loader = nullptr;
    frames(3);
    EXPECT_TRUE(bundle);
    // A request in the meantime gets the very same bundle. As it holds on to nothing, it doesn't
    // put off the closing, which comes with the fourth frame.
    EXPECT_EQ(loads_again(a), bundle.get());
    frame();
    EXPECT_FALSE(bundle);
    // Assets that were loaded outlast their bundle.
    EXPECT_TRUE(text);
}

// Nothing closes for three frames. Then two bundles go with each frame, 5 to 3 to 1 to 0, which
// spreads the work of closing. TryReleaseBatchImmediate() skips both the delay and the spreading.
TEST_F(Batches, CloseTwoBundlesAFrameOrAllAtOnceOnRequest) {
    std::vector<engine::Ref<engine::Bundle>> bundles;
    const auto open = [&] { return std::ranges::count_if(bundles, [](auto& b) { return !!b; }); };
    const auto load_five = [&](bool release) {
        bundles.clear();
        WWWLoaderBatch batch =
            loads().CreateBatchLoader("",
                                      [&, release](WWWLoaderBatch batch) {
                                          for (const auto& loader : batch.dependentLoaderQueue()) {
                                              // The references are noted before the batch is
                                              // released, because its loaders can't be asked
                                              // afterwards.
                                              bundles.push_back(loader->assetBundle());
                                          }
                                          if (release)
                                              loads().TryReleaseBatchImmediate(std::move(batch));
                                      },
                                      {.immediateCallBack = true});
        for (const std::string name : {"a", "b", "c", "d", "e"}) {
            loads().AddDependentLoaderToBatch(batch, text_bundle(name), DownloadPRI_FromFile);
        }
        batch.CmpInsertElementToBatch();
    };
    load_five(false);
    frames(3);
    EXPECT_EQ(open(), 5);
    for (const int left : {3, 1, 0}) {
        frame();
        EXPECT_EQ(open(), left);
    }
    load_five(true);
    EXPECT_EQ(open(), 0);
}

// ClearWithoutUnLoadBundle() passes the bundle to the caller. The manager no longer closes it,
// even after many frames, and the caller has to unload it. Once that is done, the same path can be
// loaded again and gives a usable bundle.
TEST_F(Batches, HandABundleOver) {
    const std::string a = text_bundle("a");
    engine::Ref<engine::Bundle> taken;
    const auto take = [&] {
        WWWLoaderBatch batch = loads().CreateBatchLoader(
            "",
            [&](WWWLoaderBatch batch) {
                taken = batch.dependentLoaderQueue()[0]->ClearWithoutUnLoadBundle();
            },
            {.immediateCallBack = true});
        loads().AddDependentLoaderToBatch(batch, a, DownloadPRI_FromFile);
        batch.CmpInsertElementToBatch();
    };
    take();
    frames(9);
    ASSERT_TRUE(taken);
    taken->unload(false);
    take();
    ASSERT_TRUE(taken);
    taken->unload(false);
}

// A batch that goes out of scope without being inserted calls nothing, neither its callback nor
// its progress. This matters because both may refer to variables that have ended with it.
TEST_F(Batches, AreForgottenWhenTheyEndBeforeTheirInsertion) {
    const std::string a = text_bundle("a");
    {
        WWWLoaderBatch batch = loads().CreateBatchLoader(
            "", [&](WWWLoaderBatch) { done.push_back("called"); },
            {.immediateCallBack = true, .progress = [&](float) { done.push_back("progress"); }});
        loads().AddDependentLoaderToBatch(batch, a, DownloadPRI_Common);
        // An empty path gets no loader, so callers who use the result have to expect null.
        EXPECT_EQ(loads().AddDependentLoaderToBatch(batch, "", DownloadPRI_Common), nullptr);
    }
    // The loader serves the next one, who asks while it is still opening.
    load("next", {a}, DownloadPRI_Common);
    frames_until([&] { return !done.empty(); });
    // These frames would bring out a late call of the forgotten batch.
    frames(9);
    EXPECT_THAT(done, ElementsAre("next:a"));
}

// The last argument of AddDependentLoaderToBatch() makes the loader wait until all assets in the
// bundle are loaded too. That takes frames, so even an urgent batch that may call back at once
// doesn't do so within the insertion.
TEST_F(Batches, WaitForAllAssetsOnRequest) {
    std::string path = bundle("many.kessab", {{"1.txt", "1"}, {"2.txt", "2"}});
    // Stays at -1 until the callback has run, which tells "not yet called" from "no assets".
    int assets = -1;
    WWWLoaderBatch batch =
        loads().CreateBatchLoader("",
                                  [&](WWWLoaderBatch batch) {
                                      EXPECT_TRUE(batch.CheckBatchValid());
                                      assets = static_cast<int>(engine::Asset::all().size());
                                  },
                                  {.immediateCallBack = true});
    loads().AddDependentLoaderToBatch(batch, path, DownloadPRI_FromFile, true);
    batch.CmpInsertElementToBatch();
    EXPECT_EQ(assets, -1);
    frames_until([&] { return assets >= 0; });
    EXPECT_EQ(assets, 2);
}

// While the application is paused, and in the same frame after it resumes, urgent batches are put
// off like others. They then come in their order, and a batch inserted after those frames
// completes within the call again.
TEST_F(Batches, DoNotCompleteAtOnceAroundAPause) {
    const std::string a = text_bundle("a");
    frame();
    engine::Application::paused(true);
    frames(3);
    load("paused", {a}, DownloadPRI_FromFile);
    EXPECT_THAT(done, IsEmpty());
    engine::Application::paused(false);
    load("resumed", {a}, DownloadPRI_FromFile);
    EXPECT_THAT(done, IsEmpty());
    frames(2);
    EXPECT_THAT(done, ElementsAre("paused:a", "resumed:a"));
    load("later", {a}, DownloadPRI_FromFile);
    EXPECT_EQ(done.back(), "later:a");
}

// Callbacks start, keep, release and hand over whatever they like, while others are being told.
TEST_F(Batches, SurviveAnythingThatTheirCallbacksDo) {
    // Twelve good bundles and one path that doesn't exist are shared by 3000 batches. The fixed
    // seed gives the same random numbers at each run.
    std::vector<std::string> paths;
    for (int i = 0; i < 12; ++i) paths.push_back(text_bundle("t" + std::to_string(i)));
    paths.push_back("/assetbundle/android/missing");
    std::mt19937 random(7);
    const auto pick = [&](int count) { return static_cast<int>(random() % unsigned(count)); };

    int begun = 0, ended = 0;
    std::vector<WWWLoaderBatch> kept;
    std::vector<engine::Ref<engine::Bundle>> taken;
    // Callbacks call this again, possibly from within an insertion, so begin() runs nested. It has
    // to be a std::function to be able to refer to itself.
    std::function<void()> begin = [&] {
        if (begun == 3000) return;
        ++begun;
        // Each batch has a flag of its own, shared with its callback; a second call would find it
        // already true.
        const auto called = std::make_shared<bool>();
        WWWLoaderBatch batch = loads().CreateBatchLoader(
            "any",
            [&, called](WWWLoaderBatch batch) {
                EXPECT_FALSE(std::exchange(*called, true));
                ++ended;
                for (const auto& loader : batch.dependentLoaderQueue()) {
                    EXPECT_TRUE(loader->isDone());
                    // A loader fails exactly when its path is the missing one, whatever other
                    // callbacks have done to the same bundle.
                    EXPECT_EQ(loader->loadedSuccess(), loader->url() != paths.back());
                }
                // Starts none to two batches, one on average, so that chains of batches go on
                // while others end.
                for (int i = pick(3); i > 0; --i) begin();
                switch (pick(5)) {
                    case 0:
                        kept.push_back(std::move(batch));
                        break;
                    case 1:
                        loads().TryReleaseBatchImmediate(std::move(batch));
                        break;
                    case 2:
                        // An earlier batch is released from inside the callback of another,
                        // perhaps with loaders in common. What is left after the move is an empty
                        // batch, which the next line removes.
                        if (!kept.empty()) loads().TryReleaseBatchImmediate(std::move(kept.back()));
                        if (!kept.empty()) kept.pop_back();
                        break;
                    case 3:
                        taken.emplace_back(
                            batch.dependentLoaderQueue()[0]->ClearWithoutUnLoadBundle());
                        break;
                }
            },
            {.immediateCallBack = pick(2) == 0});
        // Counting down to 0 inclusive adds one to four loaders, so no batch is empty.
        for (int i = pick(4); i >= 0; --i) {
            loads().AddDependentLoaderToBatch(batch, paths[std::size_t(pick(int(paths.size())))],
                                              AssetPRI(pick(DownloadPRI_Max)), pick(4) == 0);
        }
        if (pick(10) == 0) {
            // One batch in ten isn't inserted. No callback will count it, so it is counted here,
            // or ended would never reach begun.
            ++ended;  // forgotten
        } else {
            batch.CmpInsertElementToBatch();
        }
    };
    CommonConst::BatchCallBackCntEachFrame = 50;
    frames_until([&] {
        // Five new batches a frame keep the test going even when all chains have ended.
        for (int i = 0; i < 5; ++i) begin();
        return begun == 3000 && ended == begun;
    });
    CommonConst::BatchCallBackCntEachFrame = 1;
    kept.clear();
    // Bundles that were handed over belong to the test and have to be unloaded here. Some
    // references are empty, as the missing path has no bundle to give.
    for (const auto& bundle : taken) {
        if (bundle) bundle->unload(false);
    }
    frames(40);  // and the fixture finds every bundle closed
}

// Writes down in one string what the loads tell: "missing " when something has to be fetched
// first, then the text of the bundle or "invalid". A test can thus compare the course of several
// loads at once.
class Downloads : public Loading<DownloadTest> {
protected:
    void load(const std::string& path, AssetPRI priority = DownloadPRI_FromFile) {
        load(path,
             {.immediateCallBack = true,
              .not_found = [this](const std::string&) { heard += "missing "; }},
             priority);
    }
    // Such a load goes on waiting after a failed download for as long as wanted() gives true. It
    // has no not_found, so it never adds "missing ".
    void load_patiently(const std::string& path, std::function<bool()> wanted) {
        load(path, {.immediateCallBack = true, .patient = std::move(wanted)});
    }
    void load(const std::string& path, BatchOptions options,
              AssetPRI priority = DownloadPRI_FromFile) {
        WWWLoaderBatch batch = loads().CreateBatchLoader(
            "",
            [this](WWWLoaderBatch batch) {
                heard += batch.CheckBatchValid()
                             ? text_of(batch.dependentLoaderQueue()[0]->LoadAll().at(0))
                             : "invalid";
            },
            std::move(options));
        loads().AddDependentLoaderToBatch(batch, path, priority);
        batch.CmpInsertElementToBatch();
    }
    std::string heard;
};

// The client has version 1 at most, and the server offers 2, so the old bundle isn't opened. The
// second load joins the download that is already under way and doesn't report it again; both then
// get the new text.
TEST_F(Downloads, ComeBeforeTheBundleIsOpened) {
    CommonProxy::bPlayResDownload = true;
    const std::string a = text_bundle("a");
    const auto bytes = tools::pack_bundle({{"new.txt", "new"}});
    publish({{a, {2, std::string(as_text(bytes))}}});
    load(a);
    EXPECT_EQ(heard, "missing ");
    load(a);
    EXPECT_EQ(heard, "missing ");
    // They don't keep others from opening.
    load(text_bundle("b"));
    EXPECT_EQ(heard, "missing b");
    // "missing b" has nine characters, so this waits for whatever comes after it.
    frames_until([&] { return heard.size() > 9; });
    EXPECT_EQ(heard, "missing bnewnew");
}

// Record and server agree on version and md5, so a comparison of versions finds nothing to fetch.
// Only the failure to open the garbage shows the damage and leads to a download, with either
// priority.
TEST_F(Downloads, ComeAgainWhenTheyAreDamagedOnTheDisk) {
    CommonProxy::bPlayResDownload = true;
    const auto bytes = tools::pack_bundle({{"a.txt", "a"}});
    for (const AssetPRI priority : {DownloadPRI_FromFile, DownloadPRI_Common}) {
        const std::string path = text_bundle(std::to_string(priority));
        publish({{path, {1, std::string(as_text(bytes))}}});
        service().UpdateRes(path, 1, CommonProxy::MD5Buffer(bytes));
        make_file(writable + path, "garbage");
        heard.clear();
        load(path, priority);
        frames_until([&] { return heard == "missing a"; });
    }
}

TEST_F(Downloads, FailTheLoadWhenTheyFailAndBeginAnewWhenAnUpdateHasStoppedThem) {
    CommonProxy::bPlayResDownload = true;
    // The files are listed, but the server has no answer for them, so the load fails after it was
    // reported as missing.
    server_has({{"/a", {2, "a"}}, {"/b", {2, "b"}}});
    load("/a");
    frames_until([&] { return heard == "missing invalid"; });
    EXPECT_TRUE(has_logged("Download Resource Failed: /a"));

    const auto bytes = tools::pack_bundle({{"new.txt", "new"}});
    const std::string content(as_text(bytes));
    for (const std::string name : {"waiting", "under_way"}) {
        heard.clear();
        const std::string path = text_bundle(name);
        server_has({{path, {2, content}}});
        // The server is still at it when the update stops the client's interest.
        studio.answer(at(path), {.body = content, .delay = std::chrono::milliseconds(100)});
        load(path);
        // In one round the update comes right after the load, in the other only once the server
        // has got the request. Both have to end alike.
        if (name == "under_way") frames_until([&] { return !studio.requests(at(path)).empty(); });
        service().StopDownloadOrWriteFile();
        frames(3);
        // Being stopped is no failure: the load is neither told as invalid nor completed, and
        // waits for restart_downloads(). It goes on as the same load, so "missing " isn't
        // repeated.
        EXPECT_EQ(heard, "missing ");
        service().Start();
        loads().restart_downloads();
        frames_until([&] { return heard == "missing new"; });
    }
}

// Three loads share one download that fails. The impatient one is told at once, while the others
// wait through rests that double: 1, 2, 4 and then 8 seconds.
TEST_F(Downloads, ComeLaterForThePatient) {
    CommonProxy::bPlayResDownload = true;
    DownloadQueue::m_download_max_retry_time = 1;
    double seconds = 0;
    // The rests are measured with this clock, so the test moves through them without waiting.
    engine::Time::set_clock([&] { return seconds; });
    const std::string a = Util::GetAssetPath("a.kessab");
    const auto bytes = tools::pack_bundle({{"a.txt", "a"}});
    const Files files = {{a, {1, std::string(as_text(bytes))}}};
    const auto tries = [&] { return std::ranges::count(requested(), at(a)); };
    const auto fails_again = [&] {
        // Failures are counted in the log, because patient loads say nothing when a try fails.
        const auto before = logged("Download Resource Failed: " + a);
        frames_until([&] { return logged("Download Resource Failed: " + a) > before; });
    };
    server_has(files);
    for (const std::string root : {"/res", "/backup"}) {
        studio.answer(at(a, root), {.fate = service::Fate::kRefused});
    }

    bool wanted = true;
    load_patiently(a, for_good);
    load_patiently(a, [&] { return wanted; });
    load(a);
    fails_again();
    EXPECT_EQ(heard, "invalid");  // the one that isn't patient
    for (const double rest : {1, 2, 4}) {
        const auto before = tries();
        // Stops a tenth of a second short of the rest and sees no new request; the remaining tenth
        // then brings one.
        seconds += rest - 0.1;
        frames(20);
        EXPECT_EQ(tries(), before);
        seconds += 0.1;
        fails_again();
    }
    EXPECT_EQ(heard, "invalid");
    // A patient load is asked again when a try fails. As it is no longer wanted, it ends here,
    // while the one that waits for good stays.
    wanted = false;
    seconds += 8;
    fails_again();
    EXPECT_EQ(heard, "invalidinvalid");

    // Soon the next to ask needn't wait, and has it come for all.
    publish(files);
    load(a);
    // The last failure is too fresh, so this load gets it as its own answer without a new request.
    // A second later a load has the file fetched anew, which also serves the patient one: hence
    // two texts.
    EXPECT_EQ(heard, "invalidinvalidinvalid");
    heard.clear();
    seconds += 1;
    load(a);
    frames_until([&] { return heard == "missing aa"; });
    // What is nowhere, or something else, doesn't come by itself.
    load_patiently("/nowhere", for_good);
    frames_until([&] { return heard.ends_with("aainvalid"); });
    const std::string b = Util::GetAssetPath("b.kessab");
    server_has({{b, {1, "as listed"}}});
    for (const std::string root : {"/res", "/backup"}) {
        studio.answer(at(b, root), {.body = "something else"});
    }
    load_patiently(b, for_good);
    frames_until([&] { return heard.ends_with("aainvalidinvalid"); });
    // The clock refers to a local variable and has to go before it does.
    engine::Time::set_clock({});
}

// Sets up a file that is listed but answered with whatever a test chooses, the same at both
// servers, under a clock that stands still until it is moved.
class Refused : public Downloads {
protected:
    Refused() {
        CommonProxy::bPlayResDownload = true;
        engine::Time::set_clock([this] { return seconds; });
        server_has(files);
    }
    // The clock reads a member of this class, so it is taken away before the members and the base
    // classes end.
    ~Refused() override { engine::Time::set_clock({}); }

    void answer(const service::Answer& refusal) {
        for (const std::string root : {"/res", "/backup"}) studio.answer(at(a, root), refusal);
    }
    // Shows that the next try comes when the rest is over and not earlier: no failure in 20 frames
    // at a tenth of a second before it, then one after the last tenth.
    void fails_after(double rest) {
        const auto failures = [this] { return logged("Download Resource Failed: " + a); };
        const auto before = failures();
        seconds += rest - 0.1;
        frames(20);
        EXPECT_EQ(failures(), before);
        seconds += 0.1;
        frames_until([&] { return failures() > before; });
    }

    double seconds = 0;
    const std::string a = Util::GetAssetPath("a.kessab");
    const Files files = {{a, {1, std::string(as_text(tools::pack_bundle({{"a.txt", "a"}})))}}};
};

// A network that wants a login answers any request with its own page. The rests between tries
// start at 8 seconds, double to 16 and then stay at 30, so that the file comes soon after the
// login without many requests before it.
TEST_F(Refused, ComeOnceTheirPlayerHasLoggedIntoTheNetwork) {
    answer({.body = "<html>Welcome to the hotel"});
    load(a);
    load_patiently(a, for_good);
    frames_until([&] { return heard == "missing invalid"; });
    // The first try isn't to be counted: the five that follow make ten requests, one at each of
    // the two servers.
    studio.forget_requests();
    for (const double rest : {8, 16, 30, 30, 30}) fails_after(rest);
    EXPECT_EQ(requested().size(), 2 * 5u) << "each time once at either server";
    EXPECT_EQ(heard, "missing invalid");
    publish(files);
    seconds += 30;
    frames_until([&] { return heard == "missing invalida"; });
}

// With bears_refusals_for at 0, an answer that isn't the file ends the load, although it is
// patient for good. A connection that fails is another matter: the load waits through it and gets
// its bundle once the server is back.
TEST_F(Refused, ArentAwaitedByWhoDoesWithoutThem) {
    const auto try_to_load = [&] {
        load(a, {.immediateCallBack = true, .patient = for_good, .bears_refusals_for = 0});
    };
    for (const service::Answer& refusal :
         {service::Answer{.status = 404}, service::Answer{.body = "<html>Welcome to the hotel"}}) {
        answer(refusal);
        try_to_load();
        frames_until([&] { return heard == "invalid"; });
        heard.clear();
        // Lets the failure grow old enough for the next round to make a request of its own.
        seconds += 1;
    }
    DownloadQueue::m_download_max_retry_time = 1;
    answer({.fate = service::Fate::kRefused});
    const auto failures = [&] { return logged("Download Resource Failed: " + a); };
    const auto before = failures();
    try_to_load();
    frames_until([&] { return failures() > before; });
    EXPECT_EQ(heard, "");
    publish(files);
    seconds += 1;
    frames_until([&] { return heard == "a"; });
}

// One load stops wanting the file while the download is under way. It is let go at the first
// failure, without waiting for a rest to pass, and the other remains.
TEST_F(Refused, LetGoOfWhoHasGivenUpMeanwhile) {
    answer({.status = 404});
    bool wanted = true;
    load_patiently(a, [&] { return wanted; });
    load_patiently(a, for_good);
    wanted = false;
    frames_until([&] { return logged("Download Resource Failed: " + a) > 0; });
    EXPECT_EQ(heard, "invalid");
}

// The refusals last 8 seconds after the second try, 24 after the third and 54 after the fourth.
// The load that bears 20 is told at 24, and the one with the default limit, though patient for
// good, at 54.
TEST_F(Refused, HoldUpNobodyForGood) {
    answer({.status = 404});
    load_patiently(a, for_good);
    load(a, {.immediateCallBack = true, .patient = for_good, .bears_refusals_for = 20});
    frames_until([&] { return logged("Download Resource Failed: " + a) > 0; });
    fails_after(8);
    EXPECT_EQ(heard, "");
    fails_after(16);
    EXPECT_EQ(heard, "invalid");
    fails_after(30);
    EXPECT_EQ(heard, "invalidinvalid");
    heard = "invalid";
    // Enough frames for the old loader to be dropped, so that the next load begins with a new one.
    frames(CommonConst::BundleDelayUnLoadFrame + 2);
    seconds += 5;
    // The time is counted from the first refusal and not from the arrival of a load, so a newcomer
    // doesn't get a period of its own and fails without the clock being moved.
    load_patiently(a, for_good);
    frames_until([&] { return heard == "invalidinvalid"; });

    // Who does without it can wait on.
    std::string late;
    WWWLoaderBatch batch = loads().CreateBatchLoader("", [&](WWWLoaderBatch batch) {
        // The batch has already failed when it gets here. when_downloaded() lets the caller do
        // without the bundle for now and still hear of it when the file comes.
        loads().when_downloaded(batch.dependentLoaderQueue(), for_good,
                                [&](bool came) { late = came ? "came" : "failed"; });
    });
    loads().AddDependentLoaderToBatch(batch, a, DownloadPRI_Common);
    batch.CmpInsertElementToBatch();
    frames(9);
    EXPECT_EQ(late, "");
    publish(files);
    seconds += 5;
    frames(9);
    // The file is there by now, but the rest since the last try isn't over, so nobody has asked
    // for it yet.
    EXPECT_EQ(late, "");
    load(a, {.patient = for_good, .bears_refusals_for = kAsLongAsWanted});  // has it tried at once
    frames_until([&] { return late == "came"; });
}

}  // namespace
}  // namespace client
