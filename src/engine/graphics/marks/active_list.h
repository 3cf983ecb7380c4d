// `ActiveList`: a base for components of which cameras must know all that are active.
#pragma once

#include <vector>

#include "engine/scene/component.h"

namespace engine {

template <typename Self>
class ActiveList : public Component {
public:
    // In the order in which they became so.
    static const std::vector<Self*>& all() { return all_; }

    void enable() override { all_.push_back(static_cast<Self*>(this)); }
    void disable() override { std::erase(all_, this); }

private:
    static inline std::vector<Self*> all_;
};

}  // namespace engine
