// Lists of entities: live ones that may change while they are walked, and borrowed ones for a moment's work.
#pragma once

#include "engine/ecs/entity.h"

/// Entities in order of joining. A loop over it may change it: who left is skipped, who joins comes in the next loop.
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

    /// Where each entity stands, by its id; -1 for those in no list. Lists that never share an entity may share it.
    using Positions = std::vector<int32_t>;
    void Add(Entity& entity, Positions& positions);
    void Remove(Entity& entity, Positions& positions);

private:
    void Compact(Positions& positions);

    std::vector<Entity*> entities_; // with holes
    int count_ = 0;
    mutable int walks_ = 0;
};

/// A list that is borrowed from a pool and holds its entities while it lives.
template <class TEntity>
class PooledEntities {
public:
    PooledEntities() {
        if (!Spare().empty()) {
            list_ = std::move(Spare().back());
            Spare().pop_back();
        }
    }
    PooledEntities(PooledEntities&& other) noexcept : list_(std::exchange(other.list_, {})) {}
    PooledEntities& operator=(PooledEntities&& other) noexcept {
        std::swap(list_, other.list_);
        return *this;
    }
    ~PooledEntities() {
        for (TEntity* entity : list_) entity->Release();
        list_.clear();
        if (list_.capacity()) Spare().push_back(std::move(list_));
    }

    void Add(TEntity& entity) {
        list_.push_back(&entity);
        entity.Retain();
    }
    size_t size() const { return list_.size(); }
    bool empty() const { return list_.empty(); }
    TEntity* operator[](size_t i) const { return list_[i]; }
    TEntity* const* begin() const { return list_.data(); }
    TEntity* const* end() const { return list_.data() + list_.size(); }

private:
    static std::vector<std::vector<TEntity*>>& Spare() {
        static std::vector<std::vector<TEntity*>> spare;
        return spare;
    }
    std::vector<TEntity*> list_;
};

/// A live list as its users see it. Cheap to copy; `for (GameEntity* entity : list)`.
template <class TEntity>
class Entities {
public:
    explicit Entities(const EntityList& list) : list_(&list) {}

    class Walk : public EntityList::Walk {
    public:
        using EntityList::Walk::Walk;
        TEntity* operator*() const { return static_cast<TEntity*>(&EntityList::Walk::operator*()); }
    };
    Walk begin() const { return Walk(*list_); }
    EntityList::End end() const { return {}; }

    int Count() const { return list_->Count(); }
    /// The entities as they are now, in a borrowed list.
    PooledEntities<TEntity> GetEntities() const {
        PooledEntities<TEntity> copy;
        for (TEntity* entity : *this) copy.Add(*entity);
        return copy;
    }

private:
    const EntityList* list_;
};
