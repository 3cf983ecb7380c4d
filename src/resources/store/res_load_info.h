// `ResLoadInfo`: where one resource is to be loaded from. It is found out once, when
// `ResService::GetResLoadInfo` makes it: a later download doesn't change it.
//
//     ResLoadInfo info = ResService::Instance().GetResLoadInfo(path);
//     if (info.CanLoadWithPath()) open(info.GetPathForLoadfromfile());
//     else if (info.Exist()) open(*info.GetData());
//
// Main thread.
#pragma once

#include <optional>
#include <string>

#include "core/data/bytes.h"
#include "resources/store/local_resource_status.h"

namespace client {

class ResService;

class ResLoadInfo {
public:
    ResLoadInfo(std::string name, LocalResourceStatus status)
        : m_name(std::move(name)), m_status(status) {}

    const std::string& name() const { return m_name; }
    LocalResourceStatus status() const { return m_status; }

    bool Exist() const { return m_status != RESOURCE_NOT_FOUND; }
    // False for what a database holds, and while the expansion file is in use.
    bool CanLoadWithPath() const;

    // Each is found once and kept. A path is empty when there is none.
    const std::string& GetPathForRead();
    const std::string& GetPathForLoadfromfile();
    // The content, which the caller may change or take away.
    std::optional<Bytes>& GetData();

    std::string ToString() const;

private:
    std::string m_name;  // the normalised path
    LocalResourceStatus m_status;
    std::string m_path_for_read;
    std::string m_path_for_loadfromfile;
    std::optional<Bytes> m_data;

    using Find = std::string (ResService::*)(const std::string&, LocalResourceStatus) const;
    const std::string& path(std::string& kept, const char* operation, Find find);
};

}  // namespace client
