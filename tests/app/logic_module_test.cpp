/*
 * Decides by trial which driver module a start takes, the package's or a downloaded one. Each case
 * writes a status and a downloaded file, starts MainStart on a fresh object and reads the object's
 * name, which the loaded driver sets to its own origin. The status that the start leaves behind is
 * checked as well.
 */
#include "app/logic_module.h"

#include "app/main_start.h"
#include "core/data/data_deflate.h"
#include "core/data/data_encrypt.h"
#include "core/files/dll_status.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"
#include "tests/core/folders_fixture.h"
#include "tests/support/process.h"
#include "tests/support/release_key.h"
#include "tools/files.h"

namespace client {
namespace {

class LogicModuleTest : public FoldersTest {
protected:
    // The module as files hold it, with another text in place of one that it was built with.
    static std::string module_with(const std::string& text, const std::string& built) {
        std::string code = tools::read_file(Process::own_folder() / "driver_module.so");
        // The replacement should be as long as the original, as "updates" is for "package", or
        // everything behind it in the library would move. Two empty texts change nothing, and a
        // text that isn't found makes replace throw.
        code.replace(code.find(built), built.size(), text);
        Bytes module = DataDeflate::Deflate(as_bytes(code)).value();
        DataEncrypt::EncryptHashTableData(module, LogicModule::ENCRYPT_SEED);
        return std::string(as_text(module));
    }
    // Where the driver came from that a start takes.
    static std::string start() {
        engine::SceneObject* const home = engine::SceneObject::create("no driver");
        // The object is inactive while the component is added, so that ForceUseDll is set before
        // the component awakes. If no driver loads, the name stays "no driver".
        home->set_active(false);
        home->add_component<MainStart>()->ForceUseDll = true;
        home->set_active(true);
        return home->name();
    }
};

TEST_F(LogicModuleTest, TakesADownloadedDriverOnlyWhenItIsDueAndTheStudios) {
    const ReleaseKey studio;
    make_file(package + "/misc/android/zynLogic.bytes", module_with("", ""));
    const std::string updated =
        studio.released(DllStatus::kModule, 2, module_with("updates", "package"));
    // Renames the exported function in the file, which leaves a valid library in which
    // client_driver can't be found.
    const std::string without_driver =
        studio.released(DllStatus::kModule, 2, module_with("client_reader", "client_driver"));
    const std::string past =
        studio.released(DllStatus::kModule, 1, module_with("updates", "package"));
    // The package is at 2, so the file released as 1 is older although its signature is good.
    make_file(package + "/version/version.txt", "2");
    std::string changed = updated;
    // One flipped bit after the release is enough for the file to no longer match it.
    changed[1000] ^= 1;
    const struct {
        const char* name;
        DllStatus status;
        std::string file;
        const char* driver;
        bool still_due;
    } cases[] = {
        {"nothing came", {}, updated, "driver of the package", false},
        {"it just came", {.Replace = true}, updated, "driver of the updates", false},
        {"it stays", {.Update = true}, updated, "driver of the updates", true},
        {"both at once", {true, true}, updated, "driver of the package", false},
        {"someone changed it", {.Update = true}, changed, "driver of the package", true},
        {"older than the package", {.Update = true}, past, "driver of the package", true},
        {"no driver", {.Update = true}, without_driver, "driver of the package", true},
        {"no library",
         {.Update = true},
         studio.released(DllStatus::kModule, 2, "?"),
         "driver of the package",
         true},
    };
    // Under the other name.
    make_file(writable + "/misc/android/zynLogic.bytes.new", past);
    for (const auto& [name, status, file, driver, still_due] : cases) {
        SCOPED_TRACE(name);
        status.write();
        make_file(writable + "/misc/android/zyn.bytes.new", file);
        EXPECT_EQ(start(), driver);
        const DllStatus next = DllStatus::read();
        // One flag alone makes a download due; none or both mean the package's driver, as the
        // first and fourth case show. A module that was taken for the first time therefore isn't
        // due again after this start.
        EXPECT_EQ(next.Replace != next.Update, still_due);
    }
}

}  // namespace
}  // namespace client
