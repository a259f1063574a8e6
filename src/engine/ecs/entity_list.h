// Lists of entities: lists that follow all changes, even during a loop, and borrowed lists for short use.
#pragma once

#include "engine/ecs/entity.h"

/// Entities in the order in which they were added. The list may change during a loop: removed entities are skipped, and
/// new ones come in the next loop.
class EntityList {
public:
    EntityList() = default;
    EntityList(const EntityList&) = delete;
    EntityList& operator=(const EntityList&) = delete;

    int Count() const { return count_; }

    struct End {};
    class Walk {
    public:
        explicit Walk(const EntityList& list) : list_(list), end_(list.entities_.size()) {
            list_.walks_++;
            SkipHoles();
        }
        Walk(const Walk&) = delete;
        ~Walk() { list_.walks_--; }

        Entity& operator*() const { return *list_.entities_[at_]; }
        bool operator!=(End) const { return at_ < end_; }
        void operator++() {
            at_++;
            SkipHoles();
        }

    private:
        void SkipHoles() {
            while (at_ < end_ && !list_.entities_[at_]) at_++;
        }
        const EntityList& list_;
        size_t at_ = 0, end_;
    };
    Walk begin() const { return Walk(*this); }
    End end() const { return {}; }

    /// The position of each entity by its `ObjectId`, or -1 if it is in no list. Lists that never share an entity may
    /// share these positions.
    using Positions = std::vector<int32_t>;
    void Add(Entity& entity, Positions& positions);
    void Remove(Entity& entity, Positions& positions);

private:
    /// Closes the holes if they are at least half of the list, except during a loop.
    void Compact(Positions& positions);

    std::vector<Entity*> entities_; // null where an entity was removed
    int count_ = 0;
    mutable int walks_ = 0;
};

/// A list that is borrowed from a pool. Its entities are retained while it exists.
class PooledEntityList {
public:
    PooledEntityList();
    explicit PooledEntityList(const EntityList& entities);
    PooledEntityList(PooledEntityList&& other) noexcept;
    ~PooledEntityList();

    void Add(Entity& entity);
    /// Keeps the entities for which `keep` is true, in their order, and drops the others.
    template <class Keep>
    void Filter(Keep&& keep) {
        size_t kept = 0;
        for (size_t i = 0; i < list_.size(); i++)
            if (keep(*list_[i])) std::swap(list_[kept++], list_[i]);
        Shorten(kept);
    }
    size_t size() const { return list_.size(); }
    bool empty() const { return list_.empty(); }
    Entity* const* begin() const { return list_.data(); }
    Entity* const* end() const { return list_.data() + list_.size(); }

private:
    void Shorten(size_t size);
    std::vector<Entity*> list_; // takes no memory until something is added
};

template <class TEntity>
class PooledEntities : private PooledEntityList {
public:
    using PooledEntityList::PooledEntityList;
    using PooledEntityList::size, PooledEntityList::empty;

    using value_type = TEntity*;
    struct Iterator {
        using iterator_category = std::forward_iterator_tag;
        using value_type = TEntity*;
        using difference_type = std::ptrdiff_t;
        using pointer = TEntity* const*;
        using reference = TEntity*;

        Entity* const* at;
        TEntity* operator*() const { return static_cast<TEntity*>(*at); }
        Iterator& operator++() {
            at++;
            return *this;
        }
        Iterator operator++(int) { return {at++}; }
        bool operator==(const Iterator&) const = default;
    };
    using const_iterator = Iterator;
    Iterator begin() const { return {PooledEntityList::begin()}; }
    Iterator end() const { return {PooledEntityList::end()}; }
    TEntity* operator[](size_t i) const { return static_cast<TEntity*>(PooledEntityList::begin()[i]); }
    void Add(TEntity& entity) { PooledEntityList::Add(entity); }
};

/// A list that follows all changes: `for (GameEntity* entity : list)`. Cheap to copy.
template <class TEntity>
class Entities {
public:
    explicit Entities(const EntityList& list) : list_(&list) {}

    struct Walk : EntityList::Walk {
        using EntityList::Walk::Walk;
        TEntity* operator*() const { return static_cast<TEntity*>(&EntityList::Walk::operator*()); }
    };
    Walk begin() const { return Walk(*list_); }
    EntityList::End end() const { return {}; }

    int Count() const { return list_->Count(); }
    /// Copies the current entities into a borrowed list.
    PooledEntities<TEntity> GetEntities() const { return PooledEntities<TEntity>(*list_); }

private:
    const EntityList* list_;
};
