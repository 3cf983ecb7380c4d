// `DllStatus`: what an update leaves for the next start about the logic module
// (`app/logic_module.h`), in the file "dll_status.txt" of the writable folder.
#pragma once

namespace client {

struct DllStatus {
    // The resource that an update brings it as.
    static constexpr const char* kModule = "/misc/android/zyn.bytes";

    bool Replace = false;  // a new module came
    bool Update = false;   // none came, but the one from an earlier update is there

    // Neither while there is no such file. Throws when it is damaged.
    static DllStatus read();
    void write() const;
};

}  // namespace client
