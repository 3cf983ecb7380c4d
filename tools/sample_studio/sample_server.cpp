#include "tools/sample_studio/sample_server.h"

#include <cstring>
#include <string>
#include <system_error>

namespace tools {
namespace {

// As in the scripts "game/studio" and "game/journal/chat".
enum Type : std::uint32_t { kJoin = 1, kGreeting = 2, kSay = 3, kSaid = 4 };
constexpr std::size_t kNameSize = 32, kGreetingSize = 64, kWordsSize = 128;

std::string field(std::string text, std::size_t size) {
    text.resize(size);
    return text;
}

void send(GamePeer& visitor, Type type, const std::string& fields) {
    std::vector<std::uint8_t> message(sizeof type + fields.size());
    std::memcpy(message.data(), &type, sizeof type);
    std::memcpy(message.data() + sizeof type, fields.data(), fields.size());
    visitor.send(message);
}

}  // namespace

void serve_visitor(GamePeer visitor) try {
    std::string name;
    while (const auto message = visitor.receive()) {
        std::uint32_t type = 0;
        if (message->size() < sizeof type) continue;
        std::memcpy(&type, message->data(), sizeof type);
        const std::string fields(message->begin() + sizeof type, message->end());
        if (type == kJoin && fields.size() == kNameSize) {
            name = fields.substr(0, fields.find('\0'));
            send(visitor, kGreeting, field("welcome, " + name, kGreetingSize));
        } else if (type == kSay && fields.size() == kWordsSize) {
            send(visitor, kSaid, field(name, kNameSize) + fields);
        }
    }
} catch (const std::system_error&) {
    // The visitor is gone.
}

}  // namespace tools
