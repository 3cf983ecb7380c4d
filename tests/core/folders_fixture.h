// A client with folders of its own for one test: a writable one and a package that is a folder.
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "core/files/files.h"
#include "core/host.h"
#include "core/util/util.h"

namespace client {

class FoldersTest : public testing::Test {
protected:
    FoldersTest() {
        std::string pattern = testing::TempDir() + "foldersXXXXXX";
        folder = mkdtemp(pattern.data());
        writable = folder + "/writable";
        package = folder + "/package";
        std::filesystem::create_directories(writable);
        std::filesystem::create_directories(package);
        host().data_path = [this] { return folder + "/base.apk"; };
        host().persistent_data_path = [this] { return writable; };
        host().streaming_assets_path = [this] { return package; };
        host().temporary_cache_path = [this] { return folder + "/cache"; };
        host().package_name = [] { return "com.studio.game"; };
        Util::Initpath();
        Util::isCheckConfuse = Util::isConfuse = false;
        Util::resConfuseDirMap.reset();
    }
    ~FoldersTest() override {
        std::filesystem::remove_all(folder);
        host() = Host();
        Util::Initpath();
    }

    static void make_file(const std::string& path, std::string_view content) {
        std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        NewFile file(path);
        file.write(as_bytes(content));
        file.put_in_place();
    }
    static std::string content(const std::string& path) {
        return std::string(as_text(read_file(path)));
    }
    // Everything below the test's folder, so that nothing forgotten stays unseen.
    std::size_t file_count() const {
        std::size_t count = 0;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            count += entry.is_regular_file();
        }
        return count;
    }

    std::string folder, writable, package;
};

}  // namespace client
