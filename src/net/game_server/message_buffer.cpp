#include "net/game_server/message_buffer.h"

namespace client {

// Out of line, so that writing and reading a field stays a few instructions.
void MessageBuffer::fail() { throw FieldError("the field reaches beyond the message's end"); }

}  // namespace client
