// The lists that the studio's tools write beside the bundles, in "/misc/<platform>/".
//
//     const auto names = read_config("model_shader.json", [](std::string_view text) { ... });
//
// Gives what `parse` makes of the newest copy. None when there is no such file, or `parse` throws,
// which is an error in the log.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/log/vlog.h"
#include "core/util/util.h"
#include "resources/store/res_service.h"

namespace client {

template <typename Parse>
auto read_config(const std::string& file, Parse parse)
    -> std::optional<decltype(parse(std::string_view()))> {
    constexpr std::string_view kComplaint = "Load File {0} error: {1}";
    const std::string path = format("/misc/{0}/{1}", Util::kPlatform, file);
    ResService& service = ResService::Instance();
    do {
        try {
            if (const std::optional<Bytes> text = service.ReadFileWithVersion(path)) {
                return parse(as_text(*text));
            }
            VLog::Log(kComplaint, file, "no such file");
        } catch (const std::exception& error) {
            VLog::LogError(kComplaint, file, error.what());
        }
    } while (service.drop_if_damaged(path));
    return std::nullopt;
}

}  // namespace client
