// Converts the entities of one context to JSON, independently of the saves: {"States": [{"Mass": 5, "Usable": true},
// …]}
#pragma once

#include "engine/ecs/context.h"
#include "model/unit_item.h"
#include "saves/json_stores.h"
#include "saves/state.h"

struct GameEntityState {
    std::optional<int> Mass;
    std::optional<Vector3> Velocity;
    bool Ground = false, OnGround = false;
    std::optional<std::string> Description;
    bool Leader = false, Receipt = false, Usable = false, Used = false;
    std::optional<std::string> Name;
    std::optional<Vector3> Offset;
    std::optional<float> Speed;

    STATE_FIELDS(GameEntityState, Mass, Velocity, Ground, OnGround, Description, Leader, Receipt, Usable, Used, Name,
                 Offset, Speed)
};

struct MatchEntityState {
    bool PlayerFly = false;
    std::optional<float> CurrentTime, GroundSpeed;

    STATE_FIELDS(MatchEntityState, PlayerFly, CurrentTime, GroundSpeed)
};

FIELDS_OF(ItemAccessState, Id, Amount)
struct UnitState {
    int Id = 0;
    std::optional<Vector3> Position;
    std::optional<std::vector<ItemAccessState>> Items;

    using Copiers =
        StateCopiers<Ecs::Unit::IdPropertyAccess, Ecs::Unit::PositionPropertyAccess, Ecs::Unit::ItemsPropertyAccess>;
    FIELDS(UnitState, Id, Position, Items)
};

template <class TState>
struct StatesContainer {
    std::vector<TState> States;
    FIELDS(StatesContainer, States)
};

/// Leaves out entities that have none of the state's components.
template <class TState>
std::vector<TState> ConvertToStates(const auto& entities) {
    std::vector<TState> states;
    for (auto* entity : entities) {
        TState state;
        TState::Copiers::GetState(*entity, state);
        if (!SameFields(state, TState())) states.push_back(std::move(state));
    }
    return states;
}

template <class TContext, class TState>
std::vector<EntityOf<TContext>*> ConvertToEntities(TContext& context, const std::vector<TState>& states) {
    std::vector<EntityOf<TContext>*> entities;
    for (auto& state : states) TState::Copiers::SetState(*entities.emplace_back(&context.CreateEntity()), state);
    return entities;
}

/// Stores entities in the preferences.
template <class TContext, class TState>
class GamePersistenceService {
public:
    GamePersistenceService(IPlayerPrefsManager& playerPrefs, std::string key)
        : playerPrefs_(playerPrefs), key_(std::move(key)) {}

    void StoreEntities(const auto& entities) {
        playerPrefs_.SetValue(key_,
                              PersistenceUtils::ToText(StatesContainer<TState>{ConvertToStates<TState>(entities)}));
        playerPrefs_.Save();
    }
    std::vector<EntityOf<TContext>*> LoadAllEntitiesInContext(TContext& context) {
        if (!playerPrefs_.HasKey(key_)) return {};
        auto stored =
            PersistenceUtils::FromText<StatesContainer<TState>>(playerPrefs_.GetValue<std::string>(key_), key_);
        return ConvertToEntities(context, stored->States);
    }
    void RemoveStoredEntities() {
        playerPrefs_.DeleteKey(key_);
        playerPrefs_.Save();
    }

private:
    IPlayerPrefsManager& playerPrefs_;
    std::string key_;
};
