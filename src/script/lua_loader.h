// `LuaLoader`: finds the script packages and reads every script out of them.
//
//     loader.Init();                    // once: the installed packages' names, the hooks
//     if (!loader.ReloadPak()) ...      // after each update: the newest copy of every package
//     loader.Start();                   // the Lua state, with the scripts that are there now
//
// Packages come from the installed package and from the writable folder; where two hold one script,
// the one later in the list wins. An installed package is read from a copy in the writable folder.
// That copy is made again whenever it isn't what the installed package holds: so one that was cut
// short mends itself, scripts of an earlier installation never run, and authors play what they have
// just packed. Damage inside one script of a download shows only when that is read, and is mended
// at the next start.
//
// A client with a release key reads only packages that the installed one holds or the studio has
// signed (`core/data/release_signature.h`).
//
// Before the first load no script is known. Main thread only.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/data/bytes.h"
#include "core/singleton.h"
#include "native/script_packages.h"
#include "script/lua_script_mgr.h"

namespace client {

class LuaLoader : public Singleton<LuaLoader> {
public:
    ~LuaLoader();

    // What higher folders answer; until they do, packaged files are files of a folder.
    //
    // The names in a folder of the installed package.
    static std::function<std::vector<std::string>(const std::string& directory)> GetPakFiles;
    // Copies an installed file to a path in the writable folder, over what is there.
    static std::function<bool(const std::string& source, const std::string& destination)>
        ExportResourceFile;
    // Where the newest copy of a resource lies; empty when there is none.
    static std::function<std::string(const std::string& path)> GetFilePathWithVersion;
    // Hears of every package, as a resource, when one of them can't give a script that it lists.
    static std::function<void(const std::string& path)> check_downloaded;

    void Init();
    // Adds the names of the writable packages that aren't listed yet.
    void ReInitPakFiles();
    bool ReloadPak();
    // Stops at the first package that can't be read.
    bool LoadPak();
    // Like `ReloadPak`, but reads the installed package where a newer one can't be read. That can
    // be undamaged: the update's key may have gone.
    bool reload_with_installed();
    // That one, as a resource; empty after a load that succeeded.
    const std::string& unread_package() const { return unread_package_; }
    // Whether it is because an installed package couldn't be copied: the disk is full.
    bool lacks_room() const { return lacks_room_; }
    void ClearLuaPak();

    bool IsFileExist(const std::string& file_path) const;
    ScriptText GetFileBuff(const std::string& file_path);

    // Copies the installed packages into the writable folder where no good copy is; with a path,
    // only that installed file.
    void ExportLuaPak(const std::string& pak_path = {});

    void Start() { Singleton<LuaScriptMgr>::Instance().Start(); }
    void RegisterAll();
    void FrameRegister();

    // Packages held in memory, apart from the game's own: read one, and take a script out of any.
    bool ParsePackageFile(std::optional<Bytes> stream);
    std::optional<Bytes> GetParsedFile(const std::string& file_path);
    int GetLuaPakCount() const { return parsed_; }

    const std::vector<std::string>& pak_files() const { return pak_files_; }

private:
    friend class Singleton<LuaLoader>;
    LuaLoader();

    struct Destroy {
        void operator()(native::ScriptPackages* packages) const {
            native::DestroyInstance(packages);
        }
    };
    using Packages = std::unique_ptr<native::ScriptPackages, Destroy>;

    bool load_packages(bool or_installed);
    bool load_package(const std::string& name, const std::string& path);
    bool parse(const std::string& path, const std::string& name);
    bool parse_with_a_key(const std::string& path);
    void distrust_packages() const;

    std::vector<std::string> pak_files_;  // without folders, in the order they are read
    Packages packages_;
    std::vector<std::string> keys_;  // texts that packages may be written with; empty for none
    std::string unread_package_;
    bool lacks_room_ = false;
    bool loaded_ = false;  // from the first load on
    Packages in_memory_;
    int parsed_ = 0;
};

}  // namespace client
