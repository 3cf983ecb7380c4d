// What the panels' pass begins with: the step of the framework's HUD texts, which install it.
#pragma once

namespace client {

inline void (*update_hud_texts)() = nullptr;

}  // namespace client
