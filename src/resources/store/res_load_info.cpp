/*
 * Turns the status that a resource was given into a path or its bytes, on first request, and keeps
 * the result. A path exists only for plain files; `GetData` also serves what lies in a database or
 * the expansion file.
 */
#include "resources/store/res_load_info.h"

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "core/text/format.h"
#include "platform/activity_helper.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

// `ToString` uses the status as an index, so the order must stay that of `LocalResourceStatus`.
constexpr const char* kNames[] = {"READ_STREAMINGASSETS", "READ_PERSISTENTDATA",
                                  "READ_DATABASE_FROM_NET", "READ_DATABASE_FROM_PACKAGE",
                                  "RESOURCE_NOT_FOUND"};

void report(const char* operation, std::string_view reason, const std::string& name) {
    VLog::LogError("ResLoadInfo.{0}  error  {1}\tres[{2}]", operation, reason, name);
}

constexpr std::string_view kNotExist = "res not exist!";

}  // namespace

bool ResLoadInfo::CanLoadWithPath() const {
    const bool is_file = m_status == READ_STREAMINGASSETS || m_status == READ_PERSISTENTDATA;
    return is_file && !CommonConst::OpenOBB;
}

const std::string& ResLoadInfo::path(std::string& kept, const char* operation, Find find) {
    if (!Exist()) {
        report(operation, kNotExist, m_name);
    } else if (!CanLoadWithPath()) {
        report(operation, "res is in database, cannot load with path!", m_name);
    } else if (kept.empty()) {
        // An empty result isn't remembered: the next call asks the service again.
        kept = (ResService::Instance().*find)(m_name, m_status);
    }
    return kept;
}

const std::string& ResLoadInfo::GetPathForRead() {
    return path(m_path_for_read, "GetPathForRead", &ResService::GetFilePathWithVersion);
}

const std::string& ResLoadInfo::GetPathForLoadfromfile() {
    return path(m_path_for_loadfromfile, "GetPathForLoadfromfile",
                &ResService::GetFilePathWithVersionForLoadFromFile);
}

std::optional<Bytes>& ResLoadInfo::GetData() {
    if (!Exist()) {
        report("GetData", kNotExist, m_name);
    } else if (m_data) {
        // Once the caller has moved the bytes out, the optional still counts as filled, so a later
        // call doesn't read them again. A read that gave none is tried anew.
        return m_data;
    } else if (CommonConst::OpenOBB && m_status == READ_STREAMINGASSETS) {
        m_data = ActivityHelper::ReadObbBytesFromAssets4K(m_name);
    } else {
        m_data = ResService::Instance().ReadFileWithVersion(m_name, m_status);
    }
    return m_data;
}

std::string ResLoadInfo::ToString() const {
    return format("\nres_name:{0},\nres_status:{1}", m_name, kNames[m_status]);
}

}  // namespace client
