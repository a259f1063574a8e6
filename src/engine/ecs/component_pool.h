// Where component objects live.
#pragma once

/// What a context knows of the components in one slot.
struct ComponentType {
    std::string_view name;      // "Health"
    std::string_view className; // as errors write it out
    const std::type_info* type = nullptr;
    uint32_t size = 0;          // 0 for a flag
    void (*end)(void* component) = nullptr; // null where nothing is to be done

    /// `T` is complete here. A flag is an empty class.
    template <class T>
    static constexpr ComponentType Of(std::string_view name, std::string_view className) {
        static_assert(alignof(T) <= alignof(std::max_align_t));
        if constexpr (std::is_empty_v<T>)
            return {name, className, &typeid(T)};
        else if constexpr (std::is_trivially_destructible_v<T>)
            return {name, className, &typeid(T), sizeof(T)};
        else
            return {name, className, &typeid(T), sizeof(T), [](void* component) { static_cast<T*>(component)->~T(); }};
    }
};

/// Memory for the components of one slot, in blocks that are kept. With the address sanitizer, reading a component
/// that went back is an error.
class ComponentPool {
public:
    explicit ComponentPool(const ComponentType& type) : type_(&type) {}

    /// Where the next object is to be made. It stays the next one until `Take`, so that a failure loses nothing.
    void* Next();
    void Take() { free_.pop_back(); }
    void GiveBack(void* component) {
        End(component);
        free_.push_back(component);
    }
    /// Ends an object that was made but not taken.
    void End(void* component);

private:
    const ComponentType* type_;
    std::vector<void*> free_;
    std::vector<std::unique_ptr<std::byte[]>> blocks_;
};
