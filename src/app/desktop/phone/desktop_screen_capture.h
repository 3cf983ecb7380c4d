// The desktop's screen capture: it needs no library.
#pragma once

#include "platform/services/host_screen_capture.h"

namespace client {

class DesktopScreenCapture : public HostScreenCapture {
public:
    void ScreenCaptureInit(int /*mode*/) override {}
    bool isReady() override { return true; }
    bool ScreenCapture(const std::string& path, int quality) override;
};

}  // namespace client
