/*
 * Keeps a map from ids to entities that cleans itself up. Each link holds two subscriptions to its
 * entity, and their callbacks erase the entry by id. Callers can also replace or delete entries by
 * hand.
 */
#include "model/systems/linked_entity_repository.h"

#include "engine/container/named_services.h"
#include "model/game.h"

std::vector<GameEntity*> LinkedEntityRepository::GetAllItems() const {
    std::vector<GameEntity*> all;
    for (auto& [id, link] : links_) all.push_back(link.entity);
    return all;
}

LinkedEntityRepository::Link LinkedEntityRepository::LinkTo(int64_t id, GameEntity& entity) {
    auto lostView = [this, id](Entity&, const ComponentChange& change) {
        bool ofView = change.slot == GameComponentsLookup::Link || change.slot == GameComponentsLookup::Transform;
        // A null `after` means that the component was removed. A mere replacement keeps the entry.
        if (ofView && !change.after) links_.erase(id);
    };
    return {&entity, entity.OnDestroy([this, id](Entity&) { links_.erase(id); }), entity.OnChange(lostView)};
}

void LinkedEntityRepository::Add(int64_t id, GameEntity& entity) {
    // Tested first, so that no subscriptions are made for an id that is already taken.
    if (!HasItem(id)) links_.emplace(id, LinkTo(id, entity));
}

GameEntity* LinkedEntityRepository::TryGet(int64_t id) const {
    auto found = links_.find(id);
    return found == links_.end() ? nullptr : found->second.entity;
}

void LinkedEntityRepository::Update(int64_t id, GameEntity& entity) {
    // Replaces the whole link, so the subscriptions change together with the entity.
    if (auto found = links_.find(id); found != links_.end()) found->second = LinkTo(id, entity);
}

void LinkedEntityRepository::Delete(int64_t id) {
    if (!links_.erase(id)) throw std::out_of_range("[LinkedEntityRepository] There is no entity with this id");
}

REGISTER_MATCH_SERVICE(LinkedEntityRepository)
