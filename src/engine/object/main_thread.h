// The main thread is the one that started the process. Objects, references to them, scripts and
// services belong to it, which builds with assertions check.
#pragma once

namespace engine {

bool on_main_thread();

}  // namespace engine
