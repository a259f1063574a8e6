// For tests: a game that is saved to real files and started again.
#pragma once

#include "engine/container/named_services.h"
#include "engine/device/installation.h"
#include "engine/signals/declare_signals.h"
#include "items/container_settings.h"
#include "items/object_settings.h"
#include "missions/mission_graph.h"
#include "model/action.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "model/system_harness.h"
#include "model/systems/match_mode_service.h"
#include "model/systems/uid_generator.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "player/player_settings.h"
#include "player/progress/perk_settings.h"
#include "world/fake_location.h"
#include "world/state_dao.h"

namespace saved_game {

// Reads the version at each call instead of keeping the one from the start.
struct AppVersion final : IAppVersionService {
    Version GetVersion() const override { return Version::FromString(DeviceInfo().appVersion); }
};

/// One run of the game, in one location.
struct Session {
    // The objects that the container gets from here are declared before `game` and so are
    // destroyed after it, as the game still saves while it ends.
    Files files;
    AppVersion version;
    FakeLocation location;
    FakeLocationHolder holder;
    Resources resources;
    SignalBus bus;
    Clock wall; // outlives the game, which saves when it ends
    DateTimeService dateTime{wall};
    SystemHarness game{{"GeneralLoadSystem", "LocationLoadSystem", "SaveSystem"}};
    int stored = 0;
    // Declared after `bus` and `stored`, so it is destroyed before both.
    Subscription heard;

    // These refer to contexts inside `game`, so they must stay below it.
    ContainerContext& containers = game.contexts.container();
    ContainerItemContext& items = game.contexts.containerItem();
    CraftStationContext& craftStations = game.contexts.craftStation();
    GameContext& world = game.contexts.game();

    // The folder and `prefs` belong to the caller and carry the progress over: a second session
    // with the same two starts from what the first one stored. `prefs` must outlive the session.
    Session(const std::filesystem::path& folder, IPlayerPrefsManager& prefs, ELocationType where)
        : files(folder), location(where) {
        holder.view = location;
        Container& container = *game.container;
        container.Bind<IFiles>().FromInstance(files);
        container.Bind<FrameLoop>().FromInstance(game.loop);
        container.Bind<IAppVersionService>().FromInstance(version);
        container.Bind<IPlayerPrefsManager>().FromInstance(prefs);
        container.Bind<IMatchModeService, MatchModeService>().AsSingle();
        container.Bind<ILocationViewHolder>().FromInstance(holder);
        container.Bind<Resources>().FromInstance(resources);
        container.Bind<SignalBus>().FromInstance(bus);
        Tables::Bind<IInventorySettingsBase>(container);
        Tables::Bind<IPerkBase>(container);
        Tables::Bind<IMissionGraphBase>(container);
        Tables::Bind<IPlayerParametersBase>(container);
        Tables::Bind<ILocationSettingsBase>(container);
        Tables::Bind<IObjectsSettingBase>(container);
        // Without this declaration the signal is not fired, and `Save` would wait through all its
        // frames.
        DeclareSignals<SignalGameStored, SignalShowNotification>(container);
        heard = bus.Subscribe<SignalGameStored>([this](auto&) { stored++; });
        container.Bind<IDateTimeService>().FromInstance(dateTime);
        BindServices(container, {"SaveNews", "PurchaseLedger", "StateStore", "GeneralStateDao", "GeneralStateHolder",
                                 "LocationStateDaoFactory", "LocationStateDaoHolder", "GeneralStateAccess",
                                 "LocationStateAccess", "StateSaver"});

        // Both holders are filled before the first frame, so no system runs before the save has
        // been read.
        container.Resolve<IGeneralStateHolder>().Value(container.Resolve<IGeneralStateDao>().Load());
        container.Resolve<ILocationStateDaoHolder>().Value(container.Resolve<ILocationStateDaoFactory>().Create(where));
        // Without a save there is no record that tells the location, so the environment is set up
        // by hand.
        if (!container.Resolve<IGeneralStateHolder>().Value()) {
            game.contexts.environment().isEnvironment(true);
            game.contexts.environment().environmentEntity()->ReplaceLocationType(where);
        }
        // This frame also lets the save system note that the match has begun. Before that, it does
        // not save at the end.
        game.Frames();
    }

    // Returns before anything is saved, as the request is picked up in a later frame.
    void AskForSave() { game.contexts.action().CreateEntity().isSaveGame(true); }
    /// Saves and waits for the result.
    void Save() {
        AskForSave();
        // `stored` grows only on success. After a failed save the loop gives up after 5000 frames,
        // which take at least five seconds, and reports nothing, so a test has to check `stored`
        // itself.
        for (int before = stored, frame = 0; stored == before && frame < 5000; frame++) {
            game.Frames();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    // --- creating things ---

    Uid Item(EObjectType type, Uid in) {
        // Nothing checks that a container with the `Uid` in `in` exists.
        auto& item = items.CreateEntity();
        item.AddUid(UidGenerator::Next());
        item.AddObjectType(type);
        item.AddInContainer(in);
        item.AddCount(1);
        return item.uid();
    }
    // Returns the entity itself, so that the caller can add what makes it a certain kind of thing,
    // as `Station` does.
    GameEntity& Thing(Uid owner, int index) {
        auto& thing = world.CreateEntity();
        thing.AddUid(UidGenerator::Next());
        thing.AddOwner(owner);
        thing.AddIndex(index);
        return thing;
    }
    Uid Station(Uid owner, int index) {
        auto& station = Thing(owner, index);
        station.AddStation(EStationType::Campfire);
        auto& craft = craftStations.CreateEntity();
        // A station is two entities in two contexts, joined by the same `Uid`. Only the one in
        // `world` has the index.
        craft.AddUid(station.uid());
        craft.AddStation(EStationType::Campfire);
        craft.AddOwner(owner);
        return station.uid();
    }
    // Unlike a station, a chest made here has no entity in `world`.
    Uid Chest(Uid owner, int index) {
        auto& container = containers.CreateEntity();
        container.AddUid(UidGenerator::Next());
        container.isChest(true);
        container.AddIndex(index);
        container.AddOwner(owner);
        return container.uid();
    }

    /// All entities with a `Uid`, with the names of their contexts.
    using Identities = std::set<std::pair<std::string, Uid>>;
    // The context name keeps entities apart that share a `Uid`: a station with the number 7 gives
    // two entries, a chest only one. Other contexts than the four below are not searched.
    Identities Alive() {
        Identities alive;
        auto add = [&]<class TContext>(TContext& context) {
            for (auto* entity : context.GetGroup(TContext::Matcher::Uid()))
                alive.emplace(context.Name(), entity->uid());
        };
        add(containers);
        add(items);
        add(craftStations);
        add(world);
        return alive;
    }
};

} // namespace saved_game
