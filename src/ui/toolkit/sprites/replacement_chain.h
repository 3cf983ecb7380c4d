// An atlas or a font can name another that answers for it, which can name a third. These functions
// follow and change such a chain, and see to it that it ends. `link` is the field that names the
// replacement:
//
//     UIAtlas& last = end_of_chain(*this, &UIAtlas::mReplacement);
#pragma once

#include "core/log/vlog.h"
#include "engine/object/ref.h"

namespace client {

// The one that answers. A ring, which only content can make, is logged and opened.
template <typename T>
T& end_of_chain(T& first, engine::Ref<T> T::*link) {
    T *last = &first, *trailing = &first;
    for (bool trail = false; last->*link; trail = !trail) {
        if ((last->*link).get() == trailing) {
            VLog::LogError("The replacements of {0} form a ring", first.name());
            last->*link = nullptr;
        } else {
            last = (last->*link).get();
            if (trail) trailing = (trailing->*link).get();
        }
    }
    return *last;
}

// Whether `wanted` is the first or one of those after it.
template <typename T>
bool is_in_chain(T& first, engine::Ref<T> T::*link, const T* wanted) {
    end_of_chain(first, link);
    for (T* one = &first; one; one = (one->*link).get()) {
        if (one == wanted) return true;
    }
    return false;
}

// Readies `replacement` to answer for `self`: one that `self` answers for directly lets go of it.
// False, and logged, when it would close a longer ring.
template <typename T>
bool make_way(T& self, engine::Ref<T> T::*link, T* replacement) {
    if (!replacement) return true;
    if ((replacement->*link).get() == &self) replacement->*link = nullptr;
    if (!is_in_chain(*replacement, link, &self)) return true;
    VLog::LogError("{0} can't replace {1}: the replacements would form a ring", replacement->name(),
                   self.name());
    return false;
}

}  // namespace client
