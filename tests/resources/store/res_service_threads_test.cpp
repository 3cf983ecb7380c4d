/*
 * Runs the resource service from three workers while the main thread reloads the lists that they
 * read. The workers split 200 files among them and record each at the server's version, then
 * expect their own record to hold at once. A final count shows that no record was lost.
 */
#include <list>

#include "engine/threads/thread.h"
#include "tests/resources/res_service_fixture.h"

namespace client {
namespace {

TEST_F(ResServiceTest, LetsWorkersAskAndRecordWhileListsAreReloaded) {
    constexpr int kFiles = 200;
    Files files;
    for (int i = 0; i < kFiles; ++i) files["/" + std::to_string(i)] = {3, "x"};
    service().Reset();
    server_has(files);

    std::list<engine::Thread> workers;
    for (int worker = 0; worker < 3; ++worker) {
        workers.emplace_back([worker, &service = service()] {
            // Worker 1, for example, takes files 1, 4, 7 and so on, so no two workers record the
            // same path.
            for (int i = worker; i < kFiles; i += 3) {
                const std::string path = "/" + std::to_string(i);
                service.UpdateRes(path, 3, service.GetRemoteResMd5(path));
                EXPECT_EQ(service.GetLocalResVersion(path), 3);
                EXPECT_FALSE(service.CheckIsNeedUpdate(path));
            }
        });
    }
    std::vector<std::string> needed;
    for (int i = 0; i < 10; ++i) {
        service().ReloadRemoteVersionJson();
        service().ignoreRemainJson = true;
        service().ReloadRemainFileJson();
        service().BatchEnsureFileList(*service().remainFileList(), needed);
        service().SetTempVersion(i);
    }
    // The workers must have finished before the count: it is 0 only when all 200 files are
    // recorded at version 3.
    workers.clear();
    needed.clear();
    EXPECT_EQ(service().BatchEnsureFileList(*service().remainFileList(), needed), 0);
}

}  // namespace
}  // namespace client
