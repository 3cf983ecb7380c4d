// A driver as the studio delivers it apart from the program. It names its object after its origin,
// which the test writes over in other copies.
#include <string>

#include "engine/object/describe.h"
#include "engine/scene/component.h"
#include "engine/scene/scene_object.h"

namespace {

volatile char origin[] = "driver of the package";

class DeliveredDriver : public engine::Component {
public:
    void awake() override {
        std::string name;
        for (const char letter : origin) name += letter;
        object().set_name(name.c_str());
    }
    static void describe(engine::Describe<DeliveredDriver>& c) { c.base<Component>(); }
};

}  // namespace

extern "C" const engine::ClassInfo* client_driver() { return &engine::class_of<DeliveredDriver>(); }
