// The desktop's side of `ImagePicker`.
#pragma once

#include <optional>
#include <string>

namespace client {

// That file, or else the one that the player chooses in zenity's dialog while the game goes on, is
// copied into the temporary folder and reported as "/name". No choice is reported as empty text.
void pick_photo(const std::optional<std::string>& file);

// With the data of "ResizeJpegImage": to exactly that size, and only within the temporary folder.
// Done when it returns; a failure is a warning.
void resize_photo(const std::string& data);

}  // namespace client
