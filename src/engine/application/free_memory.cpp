/*
 * Asks the C library, by the call it has, to return free heap memory.
 */
#include "engine/application/free_memory.h"

#include <malloc.h>

namespace engine {

void give_free_memory_back() {
#ifdef M_PURGE
    mallopt(M_PURGE, 0);  // phones
#else
    malloc_trim(0);
#endif
}

}  // namespace engine
