// Posts a file behind a form's text fields. Blocks; any thread. It gives up when nothing moves for
// three seconds.
#pragma once

#include <string>

#include "net/http/http_form.h"

namespace client {

HttpResponse post_file(const std::string& url, HttpForm form, const std::string& param,
                       const std::string& file, const std::string& content_type,
                       engine::StopToken stop = {});

}  // namespace client
