#include <thread>

#include "core/files/file_helper_ex.h"
#include "tests/core/folders_fixture.h"

namespace client {
namespace {

class FileHelperThreads : public FoldersTest {};

TEST_F(FileHelperThreads, WriteDifferentFilesIntoOneNewFolder) {
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread) {
        threads.emplace_back([thread] {
            for (int i = 0; i < 50; ++i) {
                const std::string name = std::to_string(thread) + "-" + std::to_string(i);
                const std::string place =
                    Util::GetWritablePath("new" + std::to_string(i) + "/" + name);
                EXPECT_TRUE(FileHelperEx::WriteFile(as_bytes(name), place, false));
                EXPECT_EQ(CommonProxy::Md5file(place), CommonProxy::MD5Buffer(as_bytes(name)));
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(file_count(), 200u);
}

}  // namespace
}  // namespace client
