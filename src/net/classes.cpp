#include "net/classes.h"

#include "engine/object/describe.h"
#include "net/heartbeat_thread.h"
#include "net/http_manager.h"
#include "net/net_manager.h"
#include "net/protocal.h"
#include "net/upload_file.h"

namespace client {

void add_net_classes() {
    engine::Classes::add<HeartbeatThread, HttpManager, NetManager, Protocal,
                         Singleton<HeartbeatThread>, Singleton<NetManager>, UploadFile>();
}

}  // namespace client
