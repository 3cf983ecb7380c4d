// `CollectionElementCount`: finds lists that keep growing.
//
//     CollectionElementCount::OpenCollectionElementCount = true;
//     CollectionElementCount::AddOneNewInstance(panel);
//     ...
//     CollectionElementCount::UpdateCollectionElementInfo();      // now and then
//     CollectionElementCount::AnalyzeCollectionElementCount();    // logs what it has seen
//
// It knows the containers that a class describes as its own (`Describe::collection`). For vectors
// it compares the room that they had at first with the room at the last sampling. Records stay
// alive with it; of an engine object that has ended, the last figures stay. While it is off, none
// of these does anything. Main thread.
#pragma once

#include <memory>

#include "engine/object/object.h"

namespace client {

class CollectionElementCount {
public:
    static inline bool OpenCollectionElementCount = false;
    static inline bool onlyPrintInfoWhenNeeded = false;  // leaves out vectors that didn't grow

    static void AddOneNewInstance(engine::Object* o);
    template <typename T>
    static void AddOneNewInstance(std::shared_ptr<T> o) {
        add_record(std::move(o), engine::class_of<T>());
    }

    static void UpdateCollectionElementInfo();
    static void AnalyzeCollectionElementCount();

private:
    static void add_record(std::shared_ptr<void> o, const engine::ClassInfo& type);
};

}  // namespace client
