// Finds the entity that belongs to a scene object.
#pragma once

#include "engine/container/service.h"
#include "engine/streams/subscription.h"

class GameEntity;

/// The keys are the hashes of views. An entry is removed when its entity is destroyed or loses its view.
struct ILinkedEntityRepository : Interface {
    virtual std::vector<GameEntity*> GetAllItems() const = 0;
    /// Changes nothing if there is an entry already.
    virtual void Add(int64_t id, GameEntity& entity) = 0;
    /// Throws if there is none.
    virtual GameEntity& Get(int64_t id) const = 0;
    /// Null if there is none.
    virtual GameEntity* TryGet(int64_t id) const = 0;
    virtual bool HasItem(int64_t id) const = 0;
    /// Does nothing if there is no entry.
    virtual void Update(int64_t id, GameEntity& entity) = 0;
    /// Throws if there is none.
    virtual void Delete(int64_t id) = 0;
};

class LinkedEntityRepository final : public Implements<ILinkedEntityRepository> {
public:
    std::vector<GameEntity*> GetAllItems() const override;
    void Add(int64_t id, GameEntity& entity) override;
    GameEntity& Get(int64_t id) const override { return *links_.at(id).entity; }
    GameEntity* TryGet(int64_t id) const override;
    bool HasItem(int64_t id) const override { return links_.contains(id); }
    void Update(int64_t id, GameEntity& entity) override;
    void Delete(int64_t id) override;

private:
    struct Link {
        GameEntity* entity;
        Subscription destroyed, lostView;
    };
    Link LinkTo(int64_t id, GameEntity& entity);

    std::unordered_map<int64_t, Link> links_;
};
