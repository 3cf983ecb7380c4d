/*
 * Turns a module's file back into a shared library, loads it and asks it for the driver's class.
 * `load` tries a downloaded module first; whatever goes wrong there is logged and leads to the
 * packaged one, whose own failure reaches the caller. Both take the same way through `open`.
 */
#include "app/logic_module.h"

#include <dlfcn.h>
#include <sys/mman.h>
#include <unistd.h>

#include <stdexcept>
#include <string>

#include "core/data/data_deflate.h"
#include "core/data/data_encrypt.h"
#include "core/data/release_signature.h"
#include "core/files/dll_status.h"
#include "core/files/files.h"
#include "core/host.h"
#include "engine/application/log.h"
#include "engine/object/class_info.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

constexpr const char* kFolder = "misc/android/";
// The update flow and earlier clients name the new module differently.
constexpr const char* kNewNames[] = {"zynLogic.bytes.new", "zyn.bytes.new"};

// The newest that came after the package, for which an older one wasn't compiled.
std::optional<Bytes> downloaded() {
    const DllStatus status = DllStatus::read();
    // Equal flags, both set or both clear, leave the downloaded files unread.
    if (status.Replace == status.Update) return {};
    std::optional<Bytes> newest;
    int version = ResService::packaged_number("version/version.txt");
    for (const char* name : kNewNames) {
        const std::string path = host().persistent_data_path() + "/" + kFolder + name;
        if (!file_exists(path)) continue;
        const Bytes file = read_file(path);
        const auto released = released_code(file, DllStatus::kModule);
        if (!released) {
            // The bar starts at the package's number and rises with each file taken. With 5 in the
            // package and files of 7 and 6, the 7 stays; at equal numbers a download beats the
            // package, and the second name beats the first.
            engine::log_error("Load assembly failed; error: the studio didn't sign " + path);
        } else if (released->version >= version) {
            newest = Bytes(released->code.begin(), released->code.end());
            version = released->version;
        }
    }
    // The status is written anew as soon as a module is chosen, before it is known whether that
    // one loads.
    if (newest && status.Replace) DllStatus().write();
    return newest;
}

Bytes plain(Bytes module) {
    DataEncrypt::DecryptHashTableData(module, LogicModule::ENCRYPT_SEED);
    Bytes library(module.size() * 10);  // the library itself says where it ends
    if (!DataDeflate::Inflate(module, library)) throw std::runtime_error("Inflate dll error");
    return library;
}

const engine::ClassInfo& open(Bytes module) {
    const Bytes library = plain(std::move(module));
    // `dlopen` wants a path, and the one under "/proc/self/fd" gives it the library without a file
    // on disk.
    const int file = memfd_create("logic", MFD_CLOEXEC);
    const bool written =
        file >= 0 && write(file, library.data(), library.size()) == ssize_t(library.size());
    const std::string path = "/proc/self/fd/" + std::to_string(file);
    // `RTLD_NOW` makes missing symbols fail here, where `load` can still turn to the packaged
    // module, and not at some later call.
    void* handle = written ? dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL) : nullptr;
    if (!handle) {
        if (file >= 0) close(file);
        throw std::runtime_error(written ? dlerror() : "no memory for the module");
    }
    // The file stays open: the next module would get its path, and the loader take it for this one.
    const auto driver =
        reinterpret_cast<const engine::ClassInfo* (*)()>(dlsym(handle, "client_driver"));
    if (!driver) throw std::runtime_error("the module has no driver");
    // The class lies within the loaded library, so the handle is never closed.
    return *driver();
}

}  // namespace

const engine::Reset LogicModule::reset_{ENCRYPT_SEED};

const engine::ClassInfo& LogicModule::load() {
    try {
        if (std::optional<Bytes> module = downloaded()) return open(std::move(*module));
    } catch (const std::exception& error) {
        engine::log_error(std::string("Load assembly failed; error: ") + error.what());
    }
    std::optional<Bytes> module = host().read_packaged(std::string(kFolder) + "zynLogic.bytes");
    if (!module) throw std::runtime_error("the package has no logic module");
    return open(std::move(*module));
}

}  // namespace client
