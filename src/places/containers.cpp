// The containers of a location. They are filled anew at each visit.
#include "items/container_destroy_service.h"
#include "items/loot.h"
#include "items/loot_views.h"
#include "model/environment.h"
#include "model/game_ecs_systems.h"
#include "model/systems/location_initialize_system.h"
#include "places/marked_places.h"
#include "world/layer_masks.h"
#include "world/location_parts.h"
#include "world/scene_views.h"

namespace {

/// What the dead left behind is gone when the player comes back.
class RemoveLoadedAiContainersSystem final : public ALocationInitializeSystem {
public:
    RemoveLoadedAiContainersSystem(EnvironmentContext& environment, GameContext& game,
                                   IContainerDestroyService& destroyer)
        : ALocationInitializeSystem(environment), game_(game), destroyer_(destroyer),
          containers_(game.GetGroup(GameMatcher::AllOf(GameMatcher::ContainerType())
                                        .NoneOf(GameMatcher::Index(), GameMatcher::Destroyed()))) {}

protected:
    void InitializeLocation() override {
        if (!game_.isGameLoaded()) return;
        for (GameEntity* container : containers_.GetEntities())
            if (container->containerType().Value == EDropContainerType::Simple) destroyer_.DestroyContainer(*container);
    }

private:
    GameContext& game_;
    IContainerDestroyService& destroyer_;
    Group<GameEntity> containers_;
};

class GenerateContainersOnLocationSystem final : public ASceneObjectsSystem {
public:
    GenerateContainersOnLocationSystem(EnvironmentContext& environment, GameContext& game,
                                       ILinkedEntityRepository& linkedEntities,
                                       IContainersOutsideHousesViewsHolder& containers, IDropContainerFactory& factory)
        : ASceneObjectsSystem(environment, game, linkedEntities), containers_(containers), factory_(factory) {}

protected:
    void InitializeLocation() override {
        if (auto containers = containers_.Value())
            for (auto* view : Present(containers->ContainersOutsideHouses()))
                factory_.CreateFromView(view->containerType, view->id, *view).ReplaceOwner(Location());
    }

private:
    IContainersOutsideHousesViewsHolder& containers_;
    IDropContainerFactory& factory_;
};

class GenerateContainersInHouseSystem final : public ASceneObjectsSystem {
public:
    GenerateContainersInHouseSystem(EnvironmentContext& environment, GameContext& game,
                                    ILinkedEntityRepository& linkedEntities, IHousesWithContainersHolder& houses,
                                    IDropContainerFactory& factory, IHouseContainerPlacesCalculator& calculator)
        : ASceneObjectsSystem(environment, game, linkedEntities), houses_(houses), factory_(factory),
          calculator_(calculator) {}

protected:
    void InitializeLocation() override {
        auto houses = houses_.Value();
        if (!houses) return;
        for (auto& house : houses->HousesWithContainers()) {
            auto places = calculator_.Calculate(house.dropContainerViews, house.housePlace->mainContainerID,
                                                house.housePlace->mainContainerType);
            for (auto& filled : places.FilledContainers)
                factory_.CreateFromView(filled.ContainerType, filled.ContainerID, *filled.View)
                    .ReplaceOwner(Location());
            for (auto& empty : places.EmptyContainers) empty.View->GetObject().Layer(Layers::IgnoreRaycastLayer);
        }
    }

private:
    IHousesWithContainersHolder& houses_;
    IDropContainerFactory& factory_;
    IHouseContainerPlacesCalculator& calculator_;
};

} // namespace

REGISTER_GAME_SYSTEM(RemoveLoadedAiContainersSystem)
REGISTER_GAME_SYSTEM(GenerateContainersOnLocationSystem)
REGISTER_GAME_SYSTEM(GenerateContainersInHouseSystem)
