#include "tools/sample_studio/sample_releases.h"

#include "tools/game_writer/game_writer.h"

namespace tools {

void release_sample(service::Studio& studio, const std::filesystem::path& package,
                    const std::filesystem::path& newest, int version) {
    studio.remaining = missing_files(package);
    const int first = installed_version(package);
    for (const auto& [path, content] : installed_game(package)) {
        studio.files[path] = {first, content};
    }
    GameFiles changed = installed_game(newest);
    std::erase_if(changed, [&studio](const auto& file) {
        const auto before = studio.files.find(file.first);
        return before != studio.files.end() && before->second.content == file.second;
    });
    studio.release(version, changed);
}

}  // namespace tools
