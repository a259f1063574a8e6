// The loot containers of a location. They are refilled at each visit, except the boxes of missions.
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

/// Removes the loot of dead enemies when the player comes back.
struct RemoveLoadedAiContainersSystem final : ALocationInitializeSystem {
    void InitializeLocation() override {
        // In a game that was not loaded there is no old loot to remove.
        if (!game_.isGameLoaded()) return;
        for (GameEntity* container : containers_.GetEntities())
            if (container->containerType() == EDropContainerType::Simple) destroyer_.DestroyContainer(*container);
    }

    GameContext& game_ = Need();
    IContainerDestroyService& destroyer_ = Need();
    // Containers with an Index are left out, so this system never removes them, and Destroyed ones
    // are not destroyed twice. The initialiser uses game_, which must therefore stay declared
    // above it.
    Group<GameEntity> containers_ = game_.GetGroup(
        GameMatcher::AllOf(GameMatcher::ContainerType()).NoneOf(GameMatcher::Index(), GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(RemoveLoadedAiContainersSystem)

struct GenerateContainersOnLocationSystem final : ASceneObjectsSystem {
    void InitializeLocation() override {
        auto location = location_.Value();
        if (!location) return;
        // Each container gets the location as its owner right after it is made, here and in the
        // loop below.
        for (auto* view : Present(location->ContainersOutsideHouses()))
            factory_.CreateFromView(view->containerType, view->id, *view).ReplaceOwner(Location());
        // A mission's box gets its container here only if it lies open; the others are passed
        // over.
        for (auto* view : Present(location->BoxesOfMissions()))
            if (view->LiesOpen()) CreateInQuest(*view, factory_, game_).ReplaceOwner(Location());
    }

    IGameLocationViewHolder& location_ = Need();
    IDropContainerFactory& factory_ = Need();
};
REGISTER_GAME_SYSTEM(GenerateContainersOnLocationSystem)

struct GenerateContainersInHouseSystem final : ASceneObjectsSystem {
    void InitializeLocation() override {
        auto location = location_.Value();
        if (!location) return;
        for (auto& house : location->HousesWithContainers()) {
            // The calculator divides the container places of a house into filled and empty ones,
            // given the id and type of its main container.
            auto places = calculator_.Calculate(house.dropContainerViews, house.housePlace->mainContainerID,
                                                house.housePlace->mainContainerType);
            // Only filled places get an entity, with the type and id that the calculator chose and
            // not those of the view.
            for (auto& filled : places.FilledContainers)
                factory_.CreateFromView(filled.ContainerType, filled.ContainerID, *filled.View)
                    .ReplaceOwner(Location());
            // An empty place keeps its object in the scene but moves to a layer that ray casts can
            // leave out, so it does not get in the way of picking other things.
            for (auto& empty : places.EmptyContainers) empty.View->GetObject().Layer(Layers::IgnoreRaycastLayer);
        }
    }

    IGameLocationViewHolder& location_ = Need();
    IDropContainerFactory& factory_ = Need();
    IHouseContainerPlacesCalculator& calculator_ = Need();
};
REGISTER_GAME_SYSTEM(GenerateContainersInHouseSystem)

} // namespace
