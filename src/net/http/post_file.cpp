#include "net/http/post_file.h"

namespace client {

HttpResponse post_file(const std::string& url, HttpForm form, const std::string& param,
                       const std::string& file, const std::string& content_type,
                       engine::StopToken stop) {
    constexpr std::chrono::milliseconds kTimeLimit(3000);
    form.add_file_at(file, param, file, content_type);
    return http_fetch(
        {.url = url, .post = form.encode(), .time_limit = kTimeLimit, .stop = std::move(stop)});
}

}  // namespace client
