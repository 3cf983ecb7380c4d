#include "engine/application/application.h"

namespace engine {

void Application::quit() {
    if (ending_) return;
    ending_ = true;
    quitting();
}

}  // namespace engine
