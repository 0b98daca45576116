#include "app/host/heap.h"

#include "platform/engine/action/task_pool.h"

#include <cstdint>
#include <cstdlib>
#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

void prepareHeap()
{
    constexpr int megabyte = 1 << 20;

    // All threads take their buffers from one heap, and a buffer that is freed stays there to be used again.
    mallopt(M_ARENA_MAX, 1);
    mallopt(M_MMAP_THRESHOLD, 32 * megabyte);
    mallopt(M_TRIM_THRESHOLD, 64 * megabyte);

    // The heap grows at once by all that the start needs, which costs no memory until it is touched.
    mallopt(M_TOP_PAD, 160 * megabyte);
    const auto pageSize = static_cast<uintptr_t>(getpagesize());
    const uintptr_t begin = reinterpret_cast<uintptr_t>(sbrk(0)) / pageSize * pageSize;
    void* volatile growth = std::malloc(megabyte);
    std::free(growth);

    // A system without huge pages refuses this advice, and the game only starts a little later.
    madvise(reinterpret_cast<void*>(begin), reinterpret_cast<uintptr_t>(sbrk(0)) - begin, MADV_HUGEPAGE);
}

void returnFreedMemory()
{
    vestra::TaskPool::enqueue(vestra::TaskPool::Others, [] { malloc_trim(0); });
}
