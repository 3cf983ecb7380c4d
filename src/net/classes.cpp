#include "net/classes.h"

#include "engine/object/describe.h"
#include "net/http_manager.h"
#include "net/upload_file.h"

namespace client {

void add_net_classes() { engine::Classes::add<HttpManager, UploadFile>(); }

}  // namespace client
