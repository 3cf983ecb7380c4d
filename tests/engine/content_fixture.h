// What tests of content share: described classes and bundles made of texts.
#pragma once

#include "engine/application/log.h"
#include "engine/content/bundle.h"
#include "engine/content/text_asset.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "tests/support/client_fixture.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace engine {

// A record that refers to others.
class Card : public Asset {
public:
    std::string title;
    std::vector<Ref<Card>> next;
    Ref<SceneObject> shown;
    // Known to each_ref but not to the description, so content can't set it.
    Ref<Asset> hidden;  // not described

    // Adds the reference that the description leaves out; without this a visitor wouldn't be told
    // of it.
    void each_ref(const RefVisitor& visitor) override {
        Asset::each_ref(visitor);
        visitor(hidden, class_of<Asset>());
    }
    static void describe(Describe<Card>& c) {
        c.base<Asset>()
            .stored<&Card::title>("title")
            .stored<&Card::next>("next")
            .stored<&Card::shown>("shown");
    }
};

// A component that refers to components, objects and assets.
class Pointer : public Component {
public:
    // Names in the order of waking, shared by every Pointer, so the fixture must clear it before
    // each test.
    static inline std::vector<std::string> woken;

    int number = 0;
    Ref<Pointer> other;
    // Content calls it "object". The member has another name because object() is the component's
    // own scene object.
    Ref<SceneObject> object_ref;
    Ref<Card> card;

    void awake() override { woken.push_back(name()); }
    static void describe(Describe<Pointer>& c) {
        c.base<Component>()
            .stored<&Pointer::number>("number")
            .stored<&Pointer::other>("other")
            .stored<&Pointer::object_ref>("object")
            .stored<&Pointer::card>("card");
    }
};

class ContentTest : public client::ClientTest {
protected:
    // Runs for each test, as each has a fixture of its own, so adding the classes again must do no
    // harm.
    ContentTest() {
        Classes::add<Card, Pointer>();
        Pointer::woken.clear();
    }

    // Goes through real packing and reading, and gives null if the bundle is refused.
    static Bundle* open(const tools::BundleFiles& files) {
        return Bundle::open(tools::pack_bundle(files));
    }
};

}  // namespace engine
