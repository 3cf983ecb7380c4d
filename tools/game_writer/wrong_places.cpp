#include "tools/game_writer/wrong_places.h"

#include <algorithm>

#include "resources/store/content_place.h"

namespace tools {
namespace {

// The client reads these in the package itself.
constexpr std::string_view kPackaged[] = {"/desktop.json", "/engineinfo.json", "/layers.json",
                                          "/resources.kessab"};

// Whether it comes to players whose installed game has another file in its folder.
bool may_be_new(const std::string& path) {
    const std::vector<std::string> before = client::content_folders;
    client::add_content_folder(path);
    const bool may_come = client::is_content(path);
    client::content_folders = before;
    return may_come;
}

}  // namespace

std::vector<Lack> wrong_places(const GameFiles& game) {
    std::vector<Lack> lacks;
    for (const auto& [path, content] : game) {
        if (client::is_content(path) || std::ranges::count(kPackaged, path) > 0) continue;
        const std::string folder = path.substr(0, path.find('/', 1) + 1);
        lacks.push_back({false, "package" + path + ": an update brings it only to players whose " +
                                    "installed game has " +
                                    (may_be_new(path) ? "files in package" + folder : "it")});
    }
    return lacks;
}

}  // namespace tools
