// Which files of the writable folder are the game's content.
//
// An update is a list of files that somebody else has written. The writable folder also holds what
// the client keeps for itself: saved tables, logs, and its notes on all that has come. So an update
// brings content, and nothing else.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace client {

// Where content lies, in small letters. The client keeps nothing of its own there, except for
// hidden files and those that end in ".new".
extern std::vector<std::string> content_folders;

// Adds the first folder of a file that the installed package has, unless the client keeps its notes
// in one of that name. `ResService` tells of every such file before anything is downloaded.
void add_content_folder(std::string_view packaged_path);

// Whether an update may bring a file, whose path begins at the writable folder. What the installed
// package has in other places may come as well, which only `ResService` can tell. Any thread.
bool is_content(std::string_view path);

}  // namespace client
