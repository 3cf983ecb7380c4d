// A client whose package has a name and a place, as on a phone.
#pragma once

#include <filesystem>

#include "core/files/files.h"
#include "core/host.h"
#include "core/util/util.h"
#include "tests/support/client_fixture.h"

namespace client {

class FoldersTest : public ClientTest {
protected:
    FoldersTest() {
        host().data_path = [this] { return folder + "/base.apk"; };
        host().package_name = [] { return "com.studio.game"; };
        host().read_packaged = host().find_packaged = Host().read_packaged;
        Util::Initpath();
    }

    // Everything below the test's folder, so that nothing forgotten stays unseen.
    std::size_t file_count() const {
        std::size_t count = 0;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            count += entry.is_regular_file();
        }
        return count;
    }
};

}  // namespace client
