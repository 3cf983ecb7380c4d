// What tests of content share: described classes, bundles made of texts, and the log's errors.
#pragma once

#include <gmock/gmock.h>

#include "engine/application/log.h"
#include "engine/content/bundle.h"
#include "engine/content/classes.h"
#include "engine/content/text_asset.h"
#include "engine/scene/scene.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace engine {

// A record that refers to others.
class Card : public Asset {
public:
    std::string title;
    std::vector<Ref<Card>> next;
    Ref<SceneObject> shown;
    Ref<Asset> hidden;  // not described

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
    static inline std::vector<std::string> woken;

    int number = 0;
    Ref<Pointer> other;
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

class ContentTest : public testing::Test {
protected:
    ContentTest() {
        static const bool added = (add_content_classes(), Classes::add<Card, Pointer>(), true);
        EXPECT_TRUE(added);
        listener_ = log_messages().add([this](LogKind kind, const std::string& text) {
            if (kind != LogKind::kInfo) logged.push_back(text);
        });
    }
    ~ContentTest() override {
        for (Transform* root : std::vector(Scene::roots())) destroy_now(&root->object());
        for (const Ref<Bundle>& bundle : opened_) {
            if (bundle) bundle->unload(true);
        }
        for (Asset* asset : std::vector(Asset::all().begin(), Asset::all().end())) {
            destroy_now(asset);
        }
        Objects::end_frame();
        EXPECT_EQ(Objects::alive(), 0);
        log_messages().remove(listener_);
        Pointer::woken.clear();
    }

    Bundle* open(const tools::BundleFiles& files) {
        Bundle* bundle = Bundle::open(tools::pack_bundle(files));
        opened_.emplace_back(bundle);
        return bundle;
    }

    std::vector<std::string> logged;

private:
    std::vector<Ref<Bundle>> opened_;
    int listener_;
};

}  // namespace engine
