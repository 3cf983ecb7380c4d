/*
 * Keeps the guests of the game and passes on the news of each to the others. Guests of the
 * program's own come through `enter`; a client gets a thread that runs `serve`, which turns its
 * messages into the same calls and the news it hears into messages. News is told under
 * `guests_lock_`, so guests hear of events in one order. `clients_lock_` guards only the list of
 * connections.
 */
#include "tools/sample_studio/sample_server.h"

#include <cstring>
#include <optional>
#include <system_error>

namespace tools {
namespace {

// As in the scripts "game/studio", "game/visitors" and "game/journal/chat".
enum Type : std::uint32_t {
    kJoin = 1,      // s32: the visitor's name
    kGreeting = 2,  // s64
    kSay = 3,       // s128
    kSaid = 4,      // I s32 s128: who, by number and name; one's own words come with the number 0
    kGo = 5,        // s16 f f: the map, x and z
    kWent = 6,      // I s32 s16 f f
    kLeft = 7,      // I
};
constexpr std::size_t kNameSize = 32, kGreetingSize = 64, kWordsSize = 128, kMapSize = 16;

// A message's fields, as `Protocal` packs them.
class Writer {
public:
    explicit Writer(Type type) { *this << type; }

    // Appends the bytes as they lie in memory, in the machine's own order and with no padding
    // between fields.
    template <typename Number>
    Writer& operator<<(Number number) {
        const auto* const bytes = reinterpret_cast<const std::uint8_t*>(&number);
        bytes_.insert(bytes_.end(), bytes, bytes + sizeof number);
        return *this;
    }
    // Fills a short text with zeros and cuts a long one. A text of just `size` bytes has no zero
    // at its end.
    Writer& text(std::string text, std::size_t size) {
        text.resize(size);
        bytes_.insert(bytes_.end(), text.begin(), text.end());
        return *this;
    }
    const std::vector<std::uint8_t>& bytes() const { return bytes_; }

private:
    std::vector<std::uint8_t> bytes_;
};

// Gives zeros behind the message's end.
class Reader {
public:
    explicit Reader(std::span<const std::uint8_t> bytes) : bytes_(bytes) {}

    template <typename Number>
    Number number() {
        // `take` returns the full size even when the message is too short, so a `kGo` that ends
        // after its map gives 0 for x and z.
        const std::string taken = take(sizeof(Number));
        Number number;
        std::memcpy(&number, taken.data(), sizeof number);
        return number;
    }
    // `c_str` ends the text at its first zero, which drops the filling.
    std::string text(std::size_t size) { return take(size).c_str(); }

private:
    std::span<const std::uint8_t> bytes_;

    std::string take(std::size_t size) {
        const auto taken = bytes_.first(std::min(size, bytes_.size()));
        bytes_ = bytes_.subspan(taken.size());
        std::string text(taken.begin(), taken.end());
        text.resize(size);
        return text;
    }
};

// The number is the first field after the type in all three kinds. A `kSaid` takes 4 + 4 + 32 +
// 128 = 168 bytes, a `kWent` 4 + 4 + 32 + 16 + 8 = 64, and a `kLeft` 8.
Writer message_of(const SampleServer::News& news) {
    using News = SampleServer::News;
    if (news.kind == News::kLeft) return Writer(kLeft) << news.who;
    Writer message(news.kind == News::kSaid ? kSaid : kWent);
    (message << news.who).text(news.name, kNameSize);
    if (news.kind == News::kSaid) return message.text(news.words, kWordsSize);
    return message.text(news.place.map, kMapSize) << news.place.x << news.place.z;
}

}  // namespace

SampleServer::SampleServer() : thread_(&SampleServer::let_in, this) {}

SampleServer::~SampleServer() {
    // The order matters: once `let_in` is over no client can be added, then hanging up ends the
    // `serve` loops, and clearing the list joins their threads while the guests still exist.
    server_.close();
    thread_.join();
    hang_up();
    clients_.clear();
}

// ---- Visitors ----

void SampleServer::tell_all(const News& news) {
    for (const auto& [visitor, guest] : guests_) {
        // `hear` runs with the guests locked, which is why it mustn't call the server: it would
        // wait for its own lock.
        if (visitor != news.who) guest.hear(news);
    }
}

SampleServer::Visitor SampleServer::enter(std::string name, Hear hear) {
    const std::lock_guard guard(guests_lock_);
    // The newcomer hears of the guests and joins them under one lock, so that no move is lost in
    // between. Those who haven't gone anywhere yet are left out.
    for (const auto& [visitor, guest] : guests_) {
        if (!guest.place.map.empty()) hear({News::kWent, visitor, guest.name, guest.place, {}});
    }
    guests_[++last_] = {std::move(name), {}, std::move(hear)};
    return last_;
}

void SampleServer::go(Visitor visitor, Place place) {
    const std::lock_guard guard(guests_lock_);
    Guest& guest = guests_.at(visitor);
    guest.place = std::move(place);
    tell_all({News::kWent, visitor, guest.name, guest.place, {}});
}

void SampleServer::say(Visitor visitor, std::string words) {
    const std::lock_guard guard(guests_lock_);
    const Guest& guest = guests_.at(visitor);
    const News news{News::kSaid, visitor, guest.name, guest.place, std::move(words)};
    tell_all(news);
    News own = news;
    // The speaker gets its words as from 0, and can so tell them from those of others.
    own.who = 0;
    guest.hear(own);
}

void SampleServer::leave(Visitor visitor) {
    const std::lock_guard guard(guests_lock_);
    // Removed first, so that the guest's `hear` isn't called any more once this returns.
    guests_.erase(visitor);
    tell_all({News::kLeft, visitor, {}, {}, {}});
}

// ---- Clients ----

void SampleServer::hang_up() {
    const std::lock_guard guard(clients_lock_);
    for (Client& client : clients_) client.peer.hang_up();
}

void SampleServer::let_in() try {
    for (;;) {
        GamePeer peer = server_.accept();
        const std::lock_guard guard(clients_lock_);
        // Clients that are over stay in the list until the next one comes. Erasing joins their
        // threads, which have nothing left to do once `gone` is set.
        std::erase_if(clients_, [](const Client& client) { return client.gone.load(); });
        // A list keeps its elements in place, so the thread's reference holds while others come
        // and go.
        Client& client = clients_.emplace_back(std::move(peer));
        client.thread = std::thread([this, &client] {
            serve(client.peer);
            client.gone = true;
        });
    }
} catch (const std::system_error&) {
    // The server is closed.
}

void SampleServer::serve(GamePeer& peer) {
    std::optional<Visitor> visitor;
    // Also runs on the threads of other guests, through `hear`, so an error of this connection
    // mustn't reach them. After the greeting it is called only with the guests locked, so two
    // threads don't send to one peer at once.
    const auto tell = [&peer](const Writer& message) {
        try {
            peer.send(message.bytes());
        } catch (const std::system_error&) {
            // The client is gone: `receive` will say so.
        }
    };
    try {
        while (const auto message = peer.receive()) {
            Reader fields(*message);
            const auto type = fields.number<std::uint32_t>();
            // A second join, and anything but a join before the first, is passed over without an
            // answer.
            if (type == kJoin && !visitor) {
                const std::string name = fields.text(kNameSize);
                tell(Writer(kGreeting).text("welcome, " + name, kGreetingSize));
                visitor = enter(name, [tell](const News& news) { tell(message_of(news)); });
            } else if (type == kGo && visitor) {
                const std::string map = fields.text(kMapSize);
                const auto x = fields.number<float>(), z = fields.number<float>();
                go(*visitor, {map, x, z});
            } else if (type == kSay && visitor) {
                say(*visitor, fields.text(kWordsSize));
            }
        }
    } catch (const std::system_error&) {
        // The client is gone.
    }
    // Must come before the return: the guest's `hear` refers to `peer`.
    if (visitor) leave(*visitor);
    peer.hang_up();
}

}  // namespace tools
