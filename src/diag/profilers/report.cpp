#include "diag/profilers/report.h"

#include "core/files/files.h"
#include "core/util/util.h"

namespace client {

void write_report(const std::string& name, const Json& report) {
    NewFile file(Util::GetWritablePath(name));
    file.write(as_bytes(JsonHelper::ToJson(report)));
    file.put_in_place();
}

void to_json(Json& json, const UIProfiler::ProfilerInfo& sample) {
    json = {
        {"cpuUsed", sample.cpuUsed()}, {"UseCount", sample.UseCount()}, {"Title", sample.Title()}};
}

}  // namespace client
