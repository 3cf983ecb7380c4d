// `FirstMap`: hears when content of the first map is missing: one of its bundles, or what these
// refer to. The log names it.
//
//     if (map.is_given_up()) break;
//     return map.lacks_content() ? 1 : 0;
//
// It is for runs that nobody watches: a player sees the gap, and plays on. Main thread.
#pragma once

#include <optional>
#include <set>
#include <string>

namespace client {

class WWWLoader;

class FirstMap {
public:
    FirstMap();
    ~FirstMap();
    FirstMap(const FirstMap&) = delete;

    bool lacks_content() const { return first_gap_.has_value(); }
    // Some seconds later, so that the log also names what else is missing.
    bool is_given_up() const;

private:
    void hear(const WWWLoader& loader);
    void tell(const std::string& gap);

    int loads_, gaps_;   // the numbers of its listeners
    std::string name_;   // of the map, once the game has asked for one
    bool over_ = false;  // it has asked for another
    std::set<std::string> bundles_;
    std::optional<double> first_gap_;  // when it was told
};

}  // namespace client
