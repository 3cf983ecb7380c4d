/*
 * Keeps two flags as a JSON object in one file: writing replaces the whole file, and reading falls
 * back to both flags being false when there is none.
 */
#include "core/files/dll_status.h"

#include "core/data/json_helper.h"
#include "core/files/files.h"
#include "core/host.h"

namespace client {
namespace {

std::string place() { return host().persistent_data_path() + "/dll_status.txt"; }

}  // namespace

DllStatus DllStatus::read() {
    if (!file_exists(place())) return {};
    const Json status = JsonHelper::ToObjectByPath(place());
    // A key that the object lacks counts as false.
    return {status.value("Replace", false), status.value("Update", false)};
}

void DllStatus::write() const {
    NewFile file(place());
    file.write(as_bytes(JsonHelper::ToJson({{"Replace", Replace}, {"Update", Update}})));
    file.put_in_place();
}

}  // namespace client
