/*
 * Registers the networking classes with the engine in a single call; a class that isn't in this
 * list isn't registered here.
 */
#include "net/classes.h"

#include "engine/object/describe.h"
#include "net/game_server/heartbeat_thread.h"
#include "net/game_server/net_manager.h"
#include "net/game_server/protocal.h"
#include "net/http/http_manager.h"
#include "net/http/upload_file.h"

namespace client {

void add_net_classes() {
    engine::Classes::add<HeartbeatThread, HttpManager, NetManager, Protocal,
                         Singleton<HeartbeatThread>, Singleton<NetManager>, UploadFile>();
}

}  // namespace client
