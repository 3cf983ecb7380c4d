/*
 * Parses the request once into a map of texts, from which every later lookup is answered; a number
 * is a text too and is converted when asked for.
 */
#include "app/desktop/phone/request_data.h"

#include "core/data/json_helper.h"
#include "platform/bridge_text.h"
#include "platform/host_activity.h"

namespace client {

RequestData::RequestData(const std::string& json)
    : members_(JsonHelper::ToObject<decltype(members_)>(json)) {}

const std::string& RequestData::text(const std::string& name) const {
    const auto found = members_.find(name);
    if (found == members_.end()) throw HostError("the request has no " + name);
    return found->second;
}

std::int32_t RequestData::number(const std::string& name) const {
    // A missing member already throws in `text`, before any conversion.
    return read_answer<std::int32_t>(name, text(name));
}

}  // namespace client
