// Closes connections without losing what was sent over them. Closing alone drops what isn't out
// yet, and, where something unread has come, also what is on its way.
//
//     say_farewell(std::move(connection.socket), std::move(connection.outgoing));
//     ...
//     finish_farewells(std::chrono::seconds(2));            // before the program ends
//
// Neither the peer nor the line holds up the caller: what they aren't ready for is sent on a thread
// of its own. That gives up when nothing moves for two seconds, and drops what still comes in. A
// new connection to the same peer doesn't wait for it. Any thread.
#pragma once

#include <chrono>

#include "native/byte_queue.h"
#include "native/socket.h"

namespace native {

void say_farewell(Socket socket, ByteQueue outgoing);

void finish_farewells(std::chrono::milliseconds longest);

}  // namespace native
