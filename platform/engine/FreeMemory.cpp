/*
 * Fixes the mmap threshold, which also ends glibc's own adjusting of it, and trims the heaps;
 * without glibc, does nothing.
 */
#include "platform/engine/FreeMemory.h"

#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace Engine {

#ifdef __GLIBC__
void ReturnLargeBlocks() {
    mallopt(M_MMAP_THRESHOLD, 128 * 1024);
}

void ReturnFreeMemory() {
    malloc_trim(0);
}
#else
void ReturnLargeBlocks() {}
void ReturnFreeMemory() {}
#endif

}  // namespace Engine
