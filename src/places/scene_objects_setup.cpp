// Everything that was placed in a location gets its entity: the one that was saved, or a new one.
#include "building/construction_settings.h"
#include "building/constructions_service.h"
#include "crafting/station_setup.h"
#include "items/container_destroy_service.h"
#include "items/loot.h"
#include "items/loot_views.h"
#include "model/environment.h"
#include "model/game_ecs_systems.h"
#include "model/systems/location_initialize_system.h"
#include "model/systems/uid_generator.h"
#include "places/doors.h"
#include "places/location_objects.h"
#include "places/locked_doors.h"
#include "places/marked_places.h"
#include "places/notes.h"
#include "places/world_objects.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"
#include "world/location_parts.h"
#include "world/scene_views.h"

namespace {

/// What all of them work with.
class ASceneObjectsSystem : public ALocationInitializeSystem {
protected:
    ASceneObjectsSystem(EnvironmentContext& environment, GameContext& game, ILinkedEntityRepository& linkedEntities)
        : ALocationInitializeSystem(environment), game_(game), linkedEntities_(linkedEntities) {}

    // The location's entity must exist and have its uid before this is called.
    Uid Location() const { return game_.locationEntity()->uid().Value; }
    // Water and ladders do not go through here: their views have a Link of their own.
    void Link(GameEntity& entity, LinkableView& view) { LinkToView(entity, view, game_, linkedEntities_); }

    GameContext& game_;
    ILinkedEntityRepository& linkedEntities_;
};

// Makes a new entity for each note present, at every setup, without a search for a saved one. The
// uid passed to CreateNote is that of the location.
class ConfigureNoteOnLocationSystem final : public ASceneObjectsSystem {
public:
    ConfigureNoteOnLocationSystem(EnvironmentContext& environment, GameContext& game, ILinkedEntityRepository& linkedEntities, INoteViewHolder& notes)
        : ASceneObjectsSystem(environment, game, linkedEntities), notes_(notes) {}

protected:
    void InitializeLocation() override {
        if (auto notes = notes_.Value())
            for (NoteView* view : Present(notes->Notes())) Link(GameExtensions::CreateNote(game_, Location()), *view);
    }

private:
    INoteViewHolder& notes_;
};

// Water gets a new entity at every setup. Its uid and owner are added by hand here, and unlike a
// ladder it is not entered in the linked entities by this system.
class ConfigureWaterOnLocationSystem final : public ASceneObjectsSystem {
public:
    ConfigureWaterOnLocationSystem(EnvironmentContext& environment, GameContext& game, ILinkedEntityRepository& linkedEntities, ILocationViewHolder& location)
        : ASceneObjectsSystem(environment, game, linkedEntities), location_(location) {}

protected:
    void InitializeLocation() override {
        for (WaterView* view : Present(location_.Value()->WaterViews())) {
            GameEntity& water = game_.CreateEntity();
            water.AddUid(UidGenerator::Next());
            water.AddOwner(Location());
            view->Link(water, game_);
        }
    }

private:
    ILocationViewHolder& location_;
};

class ConfigureLaddersOnLocationSystem final : public ASceneObjectsSystem {
public:
    ConfigureLaddersOnLocationSystem(EnvironmentContext& environment, GameContext& game, ILinkedEntityRepository& linkedEntities, ILocationViewHolder& location)
        : ASceneObjectsSystem(environment, game, linkedEntities), location_(location) {}

protected:
    void InitializeLocation() override {
        for (LadderView* view : Present(location_.Value()->LadderViews())) {
            GameEntity& ladder = GameExtensions::CreateLadder(game_, Location());
            view->Link(ladder, game_);
            // The view's own Link is not given the repository, so the ladder is entered here,
            // under the hash of its view.
            linkedEntities_.Add(view->Hash(), ladder);
        }
    }

private:
    ILocationViewHolder& location_;
};

/// The player can build on the ground of a location. What he built there stands there again.
class ConfigureBuildingGroundOnLocationSystem final : public ASceneObjectsSystem {
public:
    ConfigureBuildingGroundOnLocationSystem(EnvironmentContext& environment, GameContext& game, ILinkedEntityRepository& linkedEntities,
                                            IDefaultStructureBase& structures, IFurnitureFactory& factory)
        : ASceneObjectsSystem(environment, game, linkedEntities), structures_(structures), factory_(factory) {}

protected:
    void InitializeLocation() override {
        // The ground is a construction container, made anew at every setup. It has to exist first,
        // because everything below is restored or created on it.
        GameEntity& ground = GameExtensions::CreateConstructionContainer(game_, {}, true);
        ground.AddOwner(Location());
        // Takes the saved things that have a place but no parent; one with a parent is not put on
        // the ground here.
        for (GameEntity* built : game_.GetGroup(GameMatcher::AllOf(GameMatcher::Place(), GameMatcher::Loaded()).NoneOf(GameMatcher::Parent())).GetEntities())
            factory_.Restore(ground, *built);
        // The default structures belong to the first visit. In a loaded game they would be created
        // again beside what has just been restored.
        if (game_.isGameLoaded()) return;
        // Angle turns a structure about the y axis only: an Angle of 90 becomes the Euler angles
        // (0, 90, 0).
        for (const DefaultStructureVo& structure : structures_.Structures())
            factory_.Create(ground, structure.type, structure.Place, Quaternion::Euler({0, static_cast<float>(structure.Angle), 0}));
    }

private:
    IDefaultStructureBase& structures_;
    IFurnitureFactory& factory_;
};

// Matches the blockages in the scene with saved ones by index. A saved one is initialized again
// with its settings and view; for any other index a new one is created.
class ConfigureBlockagesOnLocationSystem final : public ALocationInitializeSystem {
public:
    ConfigureBlockagesOnLocationSystem(EnvironmentContext& environment, GameContext& game, IBlockageViewHolder& blockages, IBlockagesBase& settings,
                                       IBlockageFactory& factory)
        : ALocationInitializeSystem(environment), game_(game), blockages_(blockages), settings_(settings), factory_(factory) {}

protected:
    void InitializeLocation() override {
        auto blockages = blockages_.Value();
        if (!blockages) return;
        // The index joins the scene to the saved entities. If it is changed in a scene, the saved
        // state no longer finds its view.
        auto restored = RestoredByIndex(game_, GameMatcher::Blockage());
        for (BlockageView* view : PresentIndexed(blockages->BlockageViews())) {
            const BlockageVo* settings = settings_.GetByType(view->blockageType);
            // A type without settings is skipped, even if an entity was saved for that index; the
            // loop goes on with the others.
            if (!settings) continue;
            // If 2 and 5 were saved and the scene has 2, 3 and 5, then 3 is created and the other
            // two go on with their saved entities.
            if (auto known = restored.find(view->Index()); known != restored.end()) factory_.InitExisting(*known->second, *settings, *view);
            else factory_.Create(*settings, *view);
        }
    }

private:
    GameContext& game_;
    IBlockageViewHolder& blockages_;
    IBlockagesBase& settings_;
    IBlockageFactory& factory_;
};

/// A door that was unlocked stays so.
class ConfigureDoorsOnLocationSystem final : public ASceneObjectsSystem {
public:
    ConfigureDoorsOnLocationSystem(EnvironmentContext& environment, GameContext& game, ILinkedEntityRepository& linkedEntities, ILockedDoorViewHolder& doors,
                                   ILockedDoorBase& locks)
        : ASceneObjectsSystem(environment, game, linkedEntities), doors_(doors), locks_(locks) {}

protected:
    void InitializeLocation() override {
        auto doors = doors_.Value();
        if (!doors) return;
        auto restored = RestoredByIndex(game_, GameMatcher::Door());
        for (DoorView* view : PresentIndexed(doors->DoorViews())) {
            // Operator [] puts a null pointer in the map for an index that was not saved. As door
            // is a reference to that slot, the entity made below is stored there too.
            GameEntity*& door = restored[view->Index()];
            if (!door) {
                door = &GameExtensions::CreateDoor(game_, view->Index(), Location());
                // Set only for a new door: a restored one keeps the lock state it was saved with.
                // A new door starts locked if its type has settings for a lock, and unlocked if
                // not.
                door->isLocked(locks_.HasSettings(view->doorType));
            }
            // From here on new and restored doors are treated alike. A restored door may have
            // these components already, hence Replace; the type set in the scene wins over the
            // saved one.
            door->ReplaceObjectType(EObjectType::Door);
            door->ReplaceDoor(view->doorType);
            door->isCanBeInteracted(true);
            Link(*door, *view);
        }
    }

private:
    ILockedDoorViewHolder& doors_;
    ILockedDoorBase& locks_;
};

// Hands the station views and the uid of the location to the service, which does all the work.
class ConfigureStationsOnLocationSystem final : public ASceneObjectsSystem {
public:
    ConfigureStationsOnLocationSystem(EnvironmentContext& environment, GameContext& game, ILinkedEntityRepository& linkedEntities, IStationViewHolder& stations,
                                      IGameStationInitService& setup)
        : ASceneObjectsSystem(environment, game, linkedEntities), stations_(stations), setup_(setup) {}

protected:
    void InitializeLocation() override {
        if (auto stations = stations_.Value()) setup_.InitStations(stations->StationViews(), Location());
    }

private:
    IStationViewHolder& stations_;
    IGameStationInitService& setup_;
};

// --- containers: they are filled anew at each visit ---

/// What the dead left behind is gone when the player comes back.
class RemoveLoadedAiContainersSystem final : public ALocationInitializeSystem {
public:
    // The group takes only containers without an index, so one that has an index is not removed
    // here.
    RemoveLoadedAiContainersSystem(EnvironmentContext& environment, GameContext& game, IContainerDestroyService& destroyer)
        : ALocationInitializeSystem(environment), game_(game), destroyer_(destroyer),
          containers_(game.GetGroup(GameMatcher::AllOf(GameMatcher::ContainerType()).NoneOf(GameMatcher::Index(), GameMatcher::Destroyed()))) {}

protected:
    void InitializeLocation() override {
        if (!game_.isGameLoaded()) return;
        // The group is not limited to loaded entities: a container of type Simple without an index
        // would also go if it were made before this runs. Other types stay.
        for (GameEntity* container : containers_.GetEntities())
            if (container->containerType().Value == EDropContainerType::Simple) destroyer_.DestroyContainer(*container);
    }

private:
    GameContext& game_;
    IContainerDestroyService& destroyer_;
    Group<GameEntity> containers_;
};

// Makes a new container for each view outside the houses, with the type and id that are set on the
// view itself.
class GenerateContainersOnLocationSystem final : public ASceneObjectsSystem {
public:
    GenerateContainersOnLocationSystem(EnvironmentContext& environment, GameContext& game, ILinkedEntityRepository& linkedEntities,
                                       IContainersOutsideHousesViewsHolder& containers, IDropContainerFactory& factory)
        : ASceneObjectsSystem(environment, game, linkedEntities), containers_(containers), factory_(factory) {}

protected:
    void InitializeLocation() override {
        // ReplaceOwner makes the location the owner, whether or not the factory has set one.
        if (auto containers = containers_.Value())
            for (auto* view : Present(containers->ContainersOutsideHouses()))
                factory_.CreateFromView(view->containerType, view->id, *view).ReplaceOwner(Location());
    }

private:
    IContainersOutsideHousesViewsHolder& containers_;
    IDropContainerFactory& factory_;
};

// Fills the containers in houses, one house at a time. The calculator splits the views of a house
// into filled and empty ones, and only the filled ones go to the factory.
class GenerateContainersInHouseSystem final : public ASceneObjectsSystem {
public:
    GenerateContainersInHouseSystem(EnvironmentContext& environment, GameContext& game, ILinkedEntityRepository& linkedEntities,
                                    IHousesWithContainersHolder& houses, IDropContainerFactory& factory, IHouseContainerPlacesCalculator& calculator)
        : ASceneObjectsSystem(environment, game, linkedEntities), houses_(houses), factory_(factory), calculator_(calculator) {}

protected:
    void InitializeLocation() override {
        auto houses = houses_.Value();
        if (!houses) return;
        for (auto& house : houses->HousesWithContainers()) {
            // The house supplies its main container and type. The type and id of a filled
            // container are then taken from this result, not from the view as they are outside.
            auto places = calculator_.Calculate(house.dropContainerViews, house.housePlace->mainContainerID, house.housePlace->mainContainerType);
            for (auto& filled : places.FilledContainers)
                factory_.CreateFromView(filled.ContainerType, filled.ContainerID, *filled.View).ReplaceOwner(Location());
            // An empty container remains in the scene as an object, but on the layer that raycasts
            // ignore.
            for (auto& empty : places.EmptyContainers) empty.View->GetObject().Layer(Layers::IgnoreRaycastLayer);
        }
    }

private:
    IHousesWithContainersHolder& houses_;
    IDropContainerFactory& factory_;
    IHouseContainerPlacesCalculator& calculator_;
};

} // namespace

REGISTER_GAME_SYSTEM(ConfigureNoteOnLocationSystem)
REGISTER_GAME_SYSTEM(ConfigureWaterOnLocationSystem)
REGISTER_GAME_SYSTEM(ConfigureLaddersOnLocationSystem)
REGISTER_GAME_SYSTEM(ConfigureBuildingGroundOnLocationSystem)
REGISTER_GAME_SYSTEM(ConfigureBlockagesOnLocationSystem)
REGISTER_GAME_SYSTEM(ConfigureDoorsOnLocationSystem)
REGISTER_GAME_SYSTEM(ConfigureStationsOnLocationSystem)
REGISTER_GAME_SYSTEM(RemoveLoadedAiContainersSystem)
REGISTER_GAME_SYSTEM(GenerateContainersOnLocationSystem)
REGISTER_GAME_SYSTEM(GenerateContainersInHouseSystem)
