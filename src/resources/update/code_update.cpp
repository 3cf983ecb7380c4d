#include "resources/update/code_update.h"

#include "core/data/release_signature.h"
#include "core/files/dll_status.h"
#include "core/files/files.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "engine/application/disk.h"

namespace client {
namespace {

bool may_be_run(const std::string& code) {
    if (released_content(read_file(code))) return true;
    VLog::LogError("the downloaded code isn't signed by the studio: {0}", code);
    return false;
}

}  // namespace

void take_code_update() try {
    const std::string source = Util::GetWritablePath(format("misc/{0}/zyn.bytes", Util::kPlatform));
    const std::string target = source + ".new";
    if (ClientInfo::IsOpenDllUpdate && file_exists(source) && may_be_run(source)) {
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
