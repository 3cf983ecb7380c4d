/*
 * Tells by its path whether a file is content, using a list of lower-case folders that can grow.
 */
#include "resources/store/content_place.h"

#include <algorithm>

#include "core/text/text.h"
#include "engine/reset.h"

namespace client {

std::vector<std::string> content_folders{"/assetbundle/", "/misc/", "/platform/", "/scriptspak/",
                                         "/version/remote/"};
static const engine::Reset reset{content_folders};

void add_content_folder(std::string_view packaged_path) {
    // The search starts behind the leading slash: "/Extra/a/b" gives "/extra/", while "/a.txt" has
    // no folder and adds nothing.
    const std::size_t end = packaged_path.find('/', 1);
    if (end == packaged_path.npos) return;
    const std::string folder = in_lower_case(packaged_path.substr(0, end + 1));
    // "/version/" mustn't be added whole, as only its "remote" folder counts.
    const bool has_notes = folder == "/pack/" || folder == "/version/";
    if (!has_notes && std::ranges::find(content_folders, folder) == content_folders.end()) {
        content_folders.push_back(folder);
    }
}

bool is_content(std::string_view path) {
    // Some phones' disks take capitals for small letters.
    const std::string place = in_lower_case(path);
    // Comes first, so hidden and ".new" files are refused even inside a content folder.
    if (place.find("/.") != place.npos || place.ends_with(".new")) return false;
    return place.ends_with(".zip") ||  // is unpacked, and each file in it asked for
           std::ranges::any_of(content_folders, [&](const std::string& folder) {
               return place.starts_with(folder);
           });
}

}  // namespace client
