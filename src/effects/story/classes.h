#pragma once

namespace client {

// Makes this folder's classes known to content and scripts.
void add_story_classes();

}  // namespace client
