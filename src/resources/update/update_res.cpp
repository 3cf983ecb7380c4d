#include "resources/update/update_res.h"

#include "engine/object/describe.h"

namespace client {

void UpdateRes::Confirm(bool confirm) {
    if (const auto callback = confirmCallback) callback(confirm);
}

void UpdateRes::describe(engine::Describe<UpdateRes>& c) {
    c.property<&UpdateRes::confirmCallback>("confirmCallback")
        .function<&UpdateRes::Confirm>("Confirm");
}

}  // namespace client
