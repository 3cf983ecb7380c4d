/*
 * Loads a studio with the files of the installed package, then releases those of the newest one
 * that players may lack. The paths released so far outlive the process in a list beside the
 * package.
 */
#include "tools/sample_studio/sample_releases.h"

#include <fstream>
#include <set>

#include "tools/game_writer/game_writer.h"

namespace tools {
namespace {

// The paths that updates of this package have brought so far, a line each. Players may have a newer
// copy of these than the package.
class Released {
public:
    // `canonical` gives one list per package, however its path is written, and throws if there is
    // no package. A list that doesn't exist yet reads as empty.
    explicit Released(const std::filesystem::path& package)
        : list_(std::filesystem::canonical(package) += ".released") {
        std::ifstream lines(list_);
        for (std::string path; std::getline(lines, path);) paths_.insert(path);
    }

    bool has(const std::string& path) const { return paths_.contains(path); }
    void add(const GameFiles& files) {
        std::ofstream more(list_, std::ios::app);
        for (const auto& [path, content] : files) {
            if (paths_.insert(path).second) more << path << '\n';
        }
    }

private:
    const std::filesystem::path list_;
    std::set<std::string> paths_;
};

}  // namespace

void release_sample(service::Studio& studio, const std::filesystem::path& package,
                    const std::filesystem::path& newest, int version) {
    studio.remaining = missing_files(package);
    const int first = installed_version(package);
    for (const auto& [path, content] : installed_game(package)) {
        studio.files[path] = {first, content};
    }
    Released released(package);
    GameFiles changed = installed_game(newest);
    // Equal content alone isn't enough to skip a file: if version 2 changed it and version 3
    // changes it back, players of version 2 still need it.
    std::erase_if(changed, [&](const auto& file) {
        const auto before = studio.files.find(file.first);
        return before != studio.files.end() && before->second.content == file.second &&
               !released.has(file.first);
    });
    released.add(changed);
    studio.release(version, changed);
}

}  // namespace tools
