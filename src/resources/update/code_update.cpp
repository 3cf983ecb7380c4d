#include "resources/update/code_update.h"

#include <filesystem>

#include "core/client_info.h"
#include "core/file_helper_ex.h"
#include "core/files.h"
#include "core/json_helper.h"
#include "core/release_signature.h"
#include "core/util.h"

namespace client {
namespace {

void write_dll_status(bool replace, bool update) {
    FileHelperEx::WriteAllText("dll_status.txt",
                               JsonHelper::ToJson({{"Replace", replace}, {"Update", update}}));
}

bool may_be_run(const std::string& code) {
    if (released_content(read_file(code))) return true;
    VLog::LogError("the downloaded code isn't signed by the studio: {0}", code);
    return false;
}

}  // namespace

void take_code_update() try {
    const std::string source =
        Util::GetWritablePath(format("misc/{0}/zyn.bytes", Util::GetPlatForm()));
    const std::string target = source + ".new";
    if (ClientInfo::IsOpenDllUpdate && file_exists(source) && may_be_run(source)) {
        std::filesystem::rename(source, target);
        write_dll_status(true, false);
    } else if (file_exists(target)) {
        write_dll_status(false, true);
    }
} catch (const std::exception& error) {
    // The game begins with the code that it has.
    VLog::LogError("the downloaded code can't be taken: {0}", error.what());
}

}  // namespace client
