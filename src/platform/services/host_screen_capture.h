// `HostScreenCapture`: a library for pictures of the running game, which the host loads when it is
// asked to (`HostActivity::load_screen_capture`). Its operations have the library's own names. Main
// thread; any of them may throw.
#pragma once

#include <string>

namespace client {

class HostScreenCapture {
public:
    virtual ~HostScreenCapture() = default;

    virtual void ScreenCaptureInit(int mode) = 0;
    virtual bool isReady() = 0;
    // Into a JPEG file; the quality is at most 100. False when there is no picture.
    virtual bool ScreenCapture(const std::string& path, int quality) = 0;
};

}  // namespace client
