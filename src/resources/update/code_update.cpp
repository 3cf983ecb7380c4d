#include "resources/update/code_update.h"

#include "core/data/release_signature.h"
#include "core/files/dll_status.h"
#include "core/files/files.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "engine/application/disk.h"

namespace client {
namespace {

// 0 when the studio didn't release it.
int released_version(const std::string& code) {
    if (!file_exists(code)) return 0;
    const Bytes file = read_file(code);
    const auto released = released_code(file, DllStatus::kModule);
    return released ? released->version : 0;
}

bool may_replace(const std::string& source, const std::string& target) {
    const int version = released_version(source);
    if (version > 0 && version >= released_version(target)) return true;
    VLog::LogError("the studio didn't release the downloaded code, or released newer: {0}", source);
    return false;
}

}  // namespace

void take_code_update() try {
    const std::string source = Util::GetWritablePath(DllStatus::kModule);
    const std::string target = source + ".new";
    if (ClientInfo::IsOpenDllUpdate && file_exists(source) && may_replace(source, target)) {
        engine::put_in_place(source, target);
        DllStatus{.Replace = true}.write();
    } else if (file_exists(target)) {
        DllStatus{.Update = true}.write();
    }
} catch (const std::exception& error) {
    // The game goes on with the code that it has.
    VLog::LogError("the downloaded code can't be taken: {0}", error.what());
}

}  // namespace client
