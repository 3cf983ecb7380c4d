// Power cuts for a whole process. From this call on, its syncs go to a model of the disk that keeps
// of `home` only what was promised: of a file the content, and of a folder the names, that each had
// when it was last synced.
//
// Before one sync in `one_in`, by chance, what a power cut would leave is written to a new folder
// in `cuts`. Half of them have the names as they are at that moment instead, as a journal may: then
// a file that was renamed before it was synced is empty.
#pragma once

#include <string>

namespace power_cuts {

void begin(const std::string& home, const std::string& cuts, unsigned one_in);

// A cut now, of nothing but what was synced.
void cut(const std::string& name);

}  // namespace power_cuts
