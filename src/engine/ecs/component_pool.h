#pragma once

#include "engine/ecs/entity.h"

#include <memory>

/// Memory for the components of one slot, in blocks that stay until the context ends. The address sanitizer reports any
/// use of a component that has been given back.
class ComponentPool {
public:
    explicit ComponentPool(const SlotType& type) : type_(&type) {}

    /// Returns the memory for the next object. It counts as used only after `Take`, so nothing leaks if the constructor
    /// throws.
    void* Next();
    void Take() { free_.pop_back(); }
    void GiveBack(void* component) {
        if (!type_->size) return; // all entities share the object of a flag
        End(component);
        free_.push_back(component);
    }
    /// Destroys an object that was made but not taken.
    void End(void* component);

private:
    const SlotType* type_;
    std::vector<void*> free_;
    std::vector<std::unique_ptr<std::byte[]>> blocks_;
};
