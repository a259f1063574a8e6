/*
 * Hands out memory from a stack of free places and makes a new block when the stack is empty.
 * `Next` only looks at the top, so a place stays free until `Take`.
 */
#include "engine/ecs/component_pool.h"

#if defined(__has_feature)
#if __has_feature(address_sanitizer)
#define __SANITIZE_ADDRESS__
#endif
#endif
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
#else
#define ASAN_POISON_MEMORY_REGION(address, size) ((void)(address), (void)(size))
#define ASAN_UNPOISON_MEMORY_REGION(address, size) ((void)(address), (void)(size))
#endif

void* ComponentPool::Next() {
    if (free_.empty()) {
        constexpr size_t align = alignof(std::max_align_t);
        // Rounds up to the strictest alignment: with 16, a size of 20 takes 32 bytes.
        size_t step = (type_->size + align - 1) / align * align;
        size_t count = size_t{16} << std::min<size_t>(blocks_.size(), 6); // 1024 at most
        std::byte* block = blocks_.emplace_back(new std::byte[step * count]).get();
        ASAN_POISON_MEMORY_REGION(block, step * count);
        // Pushed backwards, so that the block is used from its start.
        for (size_t i = count; i-- > 0;) free_.push_back(block + i * step);
    }
    ASAN_UNPOISON_MEMORY_REGION(free_.back(), type_->size);
    return free_.back();
}

void ComponentPool::End(void* component) {
    if (type_->end) type_->end(component);
    ASAN_POISON_MEMORY_REGION(component, type_->size);
}
