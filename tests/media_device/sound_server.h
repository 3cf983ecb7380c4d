// `SoundServer`: a machine's sound server, with a device that plays to nobody, but in real time. It
// is the test's own: its socket lies in the test's folder, and it ends with this object, or with
// the test, however that ends.
//
//     std::optional<SoundServer> server(folder);
//     ASSERT_TRUE(Mixer::open_device());
//     server.reset();                              // the device is lost
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "tests/support/process.h"

class SoundServer {
public:
    explicit SoundServer(const std::string& folder)
        : server_(
              {"pulseaudio", "-n", "-v", "--daemonize=no", "--use-pid-file=no",
               "--exit-idle-time=-1", "--realtime=no", "--high-priority=no", "--disable-shm=yes",
               "-Lmodule-native-protocol-unix auth-anonymous=1 socket=" + socket_in(folder),
               "-Lmodule-null-sink norewinds=1", "-Lmodule-cli exit_on_eof=1"},
              {"HOME=" + folder, "PULSE_RUNTIME_PATH=" + folder}) {
        EXPECT_TRUE(server_.comes_to("startup complete")) << "the sound server doesn't start";
        setenv("PULSE_SERVER", ("unix:" + socket_in(folder)).c_str(), 1);
        setenv("ALSOFT_DRIVERS", "pulse", 1);  // read once in a process
    }

private:
    static std::string socket_in(const std::string& folder) { return folder + "/sound"; }

    Process server_;
};
