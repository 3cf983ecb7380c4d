// A newer application over a home that an older one had updated.
//
// Whoever reads a file takes the copy in the writable folder first, and most don't ask for its
// version. So once another package is installed, each download that it has in the same or a newer
// version leaves that folder, with its row and what was made of it. Newer downloads stay, also the
// server's lists if they are as new, and whatever else lies there: saved tables, a tester's files.
//
// The installed package's numbers are recorded later (`ResService::RecordPackage`). Until then each
// start does this again: so a kill or a power cut in between loses nothing.
#pragma once

namespace client {

class ResDatabase;

// Whether the package is another one than was recorded.
bool is_new_package(const ResDatabase& records);

// Call it at the start, before any file of the game is read.
void make_way_for_new_package();

}  // namespace client
