// `NearestName`: what somebody most likely meant who misspelt a name.
//
//     NearestName meant("medow");
//     for (const std::string& name : pictures) meant.consider(name);
//     log_error("no picture \"medow\"" + meant.hint());  // no picture "medow"; there is "meadow"
//
// Each letter that is wrong, missing, too much or has changed places with the next is a slip, and
// a capital in place of a small one is none. With more than one in four letters, a name isn't like
// it; but for want of a better one, the shortest that has all of it inside will do, as "mAtlasName"
// for "atlas". Any thread.
#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace engine {

class NearestName {
public:
    explicit NearestName(std::string_view wanted);

    void consider(std::string_view known);

    // Of those with the fewest slips, the one that came first; empty when none is like it.
    const std::string& name() const { return name_.empty() ? longer_ : name_; }

    // Ends a sentence that says what is missing; empty when none is like it.
    std::string hint() const { return name().empty() ? "" : "; there is \"" + name() + '"'; }

private:
    std::string wanted_, name_, longer_;
    std::size_t slips_;  // fewer are better
};

}  // namespace engine
