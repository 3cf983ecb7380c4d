// `ControlsTest`: a player, and a UI that comes from a stored layout.
#pragma once

#include <nlohmann/json.hpp>

#include "engine/content/object_tree.h"
#include "engine/object/describe.h"
#include "tests/support/player.h"
#include "ui/toolkit/input/event_delegate.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

using testing::ElementsAre, testing::IsEmpty;

class ControlsTest : public PlayerTest {
public:
    // A control on a widget of 100 x 100 that can be pressed.
    template <typename T>
    T* control(Vector2 at = {0, 0}) {
        return add_target<UIWidget>(at)->object().add_component<T>();
    }

    // A copy of that tree below the root.
    SceneObject* layout(const char* json) {
        struct NoAssets : engine::References {
            void write(engine::Json&, const engine::AnyRef&) const override {}
            engine::AnyRef read(const engine::Json&, const engine::ClassInfo&) const override {
                return nullptr;
            }
        };
        const engine::Json stored = engine::Json::array({engine::Json::parse(json)});
        engine::ObjectTree tree(stored);
        tree.link(NoAssets());
        WDGTTools::SetLayer(tree.roots()[0], root->object().layer());
        SceneObject* const made = engine::copy(tree.roots()[0], &root->transform());
        engine::destroy(tree.roots()[0]);
        return made;
    }
    static SceneObject& child(SceneObject* parent, const char* name) {
        return parent->transform().find(name)->object();
    }

    // Notes that word when the list runs.
    void listen(EventDelegate::List& list, std::string word) {
        EventDelegate::Add(list, [this, word] { heard.push_back(word); });
    }
    Lines news() { return std::exchange(heard, {}); }
    Lines heard;
};

}  // namespace client
