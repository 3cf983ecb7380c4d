// `ComponentPool<T>`: an `ObjectPool` of components, each on a scene object of its own.
//
//     ComponentPool<engine::AudioSource> voices;
//     voices.Initialize(5, 200, home, "voice");               // `home` is a scene object
//     engine::AudioSource* voice = voices.RentObject();
//
// Idle components lie under the parent with their objects switched off.
#pragma once

#include "core/pools/object_pool.h"
#include "engine/scene/scene_object.h"

namespace client {

template <typename T>
class ComponentPool : public ObjectPool<T, engine::Ref<T>> {
    using Base = ObjectPool<T, engine::Ref<T>>;

public:
    // A later call only changes where new objects go, and what they are called.
    bool Initialize(int minNum, int shrinkPoint, engine::SceneObject* parent, std::string name) {
        mParent = parent;
        mName = std::move(name);
        Base::Initialize(minNum, shrinkPoint);
        return true;
    }

protected:
    engine::Ref<T> make() override {
        engine::SceneObject* object = engine::SceneObject::create(mName);
        if (mParent) object->transform().set_parent(&mParent->transform());
        T* component = object->template add_component<T>();
        object->set_active(false);
        return component;
    }
    void unmake(engine::Ref<T> component) override {
        if (component) {
            destroy(&component->object());
        } else {
            VLog::LogWarning("ComponentPool DestroyOneObject error");
        }
    }
    void on_rented(T& component) override { component.object().set_active(true); }
    void on_given_back(T& component) override { component.object().set_active(false); }
    void on_given_back_twice(typename Base::Key) override {}

private:
    engine::Ref<engine::SceneObject> mParent;
    std::string mName;
};

}  // namespace client
