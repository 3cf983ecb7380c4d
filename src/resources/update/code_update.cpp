#include "resources/update/code_update.h"

#include <filesystem>

#include "core/data/release_signature.h"
#include "core/files/dll_status.h"
#include "core/files/files.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"

namespace client {
namespace {

// 0 when the studio didn't release it.
int released_version(const Bytes& code) {
    const auto released = released_code(code, DllStatus::kModule);
    return released ? released->version : 0;
}

// False when it mayn't be run.
bool replace(const std::string& target, const std::string& source) {
    const Bytes code = read_file(source);
    const int version = released_version(code);
    if (version == 0 || (file_exists(target) && version < released_version(read_file(target)))) {
        VLog::LogError("the studio didn't release the downloaded code, or released newer: {0}",
                       source);
        return false;
    }
    // The checked content itself: a download may write the source anew at any time.
    NewFile file(target);
    file.write(code);
    file.put_in_place();
    std::filesystem::remove(source);
    return true;
}

}  // namespace

void take_code_update() try {
    const std::string source = Util::GetWritablePath(DllStatus::kModule);
    const std::string target = source + ".new";
    if (ClientInfo::IsOpenDllUpdate && file_exists(source) && replace(target, source)) {
        DllStatus{.Replace = true}.write();
    } else if (file_exists(target)) {
        DllStatus{.Update = true}.write();
    }
} catch (const std::exception& error) {
    // The game goes on with the code that it has.
    VLog::LogError("the downloaded code can't be taken: {0}", error.what());
}

}  // namespace client
