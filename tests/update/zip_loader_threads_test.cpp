/*
 * Unpacks one archive that exists and one that does not, while every frame also reloads, changes
 * and reads the versions that the resource service keeps. Both requests are made before the first
 * Update(), and their results must arrive in the order of the requests.
 */
#include "resources/update/zip_loader.h"
#include "tests/resources/res_service_fixture.h"
#include "tests/support/run_frames.h"
#include "tools/studio_service/studio.h"

namespace client {
namespace {

using ZipLoaderTest = ResServiceTest;

TEST_F(ZipLoaderTest, UnpacksWhileTheGameGoesOnWithItsFiles) {
    package_has({{"/other", {1}}});
    service().Reset();
    Files files;
    service::Studio::Files packed;
    for (int i = 0; i < 100; ++i) {
        // The archive holds just path and content. The version, 5, stands only in the server's
        // list, so the last check shows that an unpacked file takes its version from there.
        const std::string path = "/files/" + std::to_string(i);
        files[path] = {5, path};
        packed[path] = path;
    }
    server_has(files);
    make_file(writable + "/a.zip", service::zip(packed));

    std::vector<UnzipResult> results;
    const auto hear = [&results](UnzipResult result) { results.push_back(result); };
    ZipLoader::Instance().UnzipFile({"/a.zip"}, hear);
    ZipLoader::Instance().UnzipFile({"/missing.zip"}, hear);
    const auto frame = [&] {
        const std::size_t before = results.size();
        ZipLoader::Instance().Update();
        EXPECT_LE(results.size(), before + 1) << "one a frame";
        service().ReloadRemoteVersionJson();
        service().UpdateRes("/played", 1, "");
        service().SetLocalLevel(1);
        service().GetLocalResourceStatus("/files/50");
    };
    // The loop ends on two results of either kind, so a failed archive counts as an answer and
    // does not stall the frames.
    run_frames_until(frame, [&] { return results.size() == 2; });
    EXPECT_THAT(results, testing::ElementsAre(UnzipResult::Success, UnzipResult::UnzipError));
    EXPECT_EQ(service().GetLocalResVersion("/files/99"), 5);
}

}  // namespace
}  // namespace client
