// A web address as it may be logged: values of the query and the login are replaced by "***".
//
//     mask_address("http://host/login?user=ann&token=7")     http://host/login?user=***&token=***
#pragma once

#include <string>
#include <string_view>

namespace client {

std::string mask_address(std::string_view address);

}  // namespace client
