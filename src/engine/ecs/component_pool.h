// Where component objects live.
#pragma once

#include "engine/ecs/entity.h"

/// Memory for the components of one slot, in blocks that are kept. With the address sanitizer, reading a component
/// that went back is an error.
class ComponentPool {
public:
    explicit ComponentPool(const SlotType& type) : type_(&type) {}

    /// Where the next object is to be made. It stays the next one until `Take`, so that a failure loses nothing.
    void* Next();
    void Take() { free_.pop_back(); }
    void GiveBack(void* component) {
        if (!type_->size) return; // all entities share the object of a flag
        End(component);
        free_.push_back(component);
    }
    /// Ends an object that was made but not taken.
    void End(void* component);

private:
    const SlotType* type_;
    std::vector<void*> free_;
    std::vector<std::unique_ptr<std::byte[]>> blocks_;
};
