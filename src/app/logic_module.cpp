#include "app/logic_module.h"

#include <dlfcn.h>
#include <sys/mman.h>
#include <unistd.h>

#include <stdexcept>
#include <string>

#include "core/data_deflate.h"
#include "core/data_encrypt.h"
#include "core/file_helper_ex.h"
#include "core/files.h"
#include "core/host.h"
#include "core/json_helper.h"
#include "core/release_signature.h"
#include "engine/application/log.h"
#include "engine/object/class_info.h"

namespace client {
namespace {

constexpr const char* kFolder = "misc/android/";
// The update flow and earlier clients name the new module differently.
constexpr const char* kNewNames[] = {"zynLogic.bytes.new", "zyn.bytes.new"};

std::string writable(const std::string& path) { return host().persistent_data_path() + "/" + path; }

// Whether the downloaded module shall be used. Its first use after it was brought is noted.
class Status {
public:
    Status() {
        if (!file_exists(path_)) return;
        const Json status = JsonHelper::ToObjectByPath(path_);
        replace_ = status.value("Replace", false);
        update_ = status.value("Update", false);
    }
    bool use_new() const { return replace_ != update_; }
    void used() const {
        if (!replace_) return;
        NewFile file(path_);
        const std::string text = JsonHelper::ToJson({{"Replace", false}, {"Update", false}});
        file.write({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
        file.put_in_place();
    }

private:
    const std::string path_ = writable("dll_status.txt");
    bool replace_ = false, update_ = false;
};

std::optional<Bytes> downloaded() {
    const Status status;
    if (!status.use_new()) return {};
    for (const char* name : kNewNames) {
        const std::string path = writable(std::string(kFolder) + name);
        if (!file_exists(path)) continue;
        const Bytes file = read_file(path);
        const auto content = released_content(file);
        if (!content) {
            engine::log_error("Load assembly failed; error: the studio didn't sign " + path);
            continue;
        }
        status.used();
        return Bytes(content->begin(), content->end());
    }
    return {};
}

Bytes plain(Bytes module) {
    DataEncrypt::DecryptHashTableData(module, LogicModule::ENCRYPT_SEED);
    Bytes library(module.size() * 10);  // the library itself says where it ends
    if (!DataDeflate::Inflate(module, library)) throw std::runtime_error("Inflate dll error");
    return library;
}

const engine::ClassInfo& open(Bytes module) {
    const Bytes library = plain(std::move(module));
    const int file = memfd_create("logic", MFD_CLOEXEC);
    const bool written =
        file >= 0 && write(file, library.data(), library.size()) == ssize_t(library.size());
    const std::string path = "/proc/self/fd/" + std::to_string(file);
    void* handle = written ? dlopen(path.c_str(), RTLD_NOW | RTLD_LOCAL) : nullptr;
    if (file >= 0) close(file);
    if (!handle) throw std::runtime_error(written ? dlerror() : "no memory for the module");
    const auto driver =
        reinterpret_cast<const engine::ClassInfo* (*)()>(dlsym(handle, "client_driver"));
    if (!driver) throw std::runtime_error("the module has no driver");
    return *driver();
}

}  // namespace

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
