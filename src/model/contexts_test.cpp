/*
 * Checks the entity contexts together with the code around them: unique components, lookup by key,
 * log text, events, cleanup and the copying of components to save records. Every test starts with
 * its own empty `Contexts`, so creation indexes begin at 0 and counts can be exact. The event
 * tests change entities first and then call `Execute`, after which they compare what the listeners
 * wrote down. The longest test plays whole matches on the same contexts and compares the totals
 * between them.
 */
#include "model/all_contexts.h"

#include "engine/data/text.h"
#include "engine/ecs/reactive_system.h"
#include "model/component_text.h"
#include "model/components/unit_item.h"
#include "model/components/virtual_balance_source.h"
#include "model/entity_interfaces.h"
#include "model/event_systems.h"
#include "model/events/attribute_action.h"
#include "model/events/game.h"
#include "model/property_access.h"
#include "model/records/game_mode.h"
#include "model/records/keys.h"
#include "model/records/position_units.h"

#include <gmock/gmock.h>

namespace {

struct ContextsTest : testing::Test {
    Contexts contexts;
    // Must stay below `contexts`, because members are initialized in the order of their
    // declaration and this one refers into it.
    GameContext& game = contexts.game();
};

// Setting a unique component twice is an error, while replacing it changes the value on the entity
// that already has it. That is why `mode`, taken before the replacement, reads the new value.
TEST_F(ContextsTest, AUniqueComponentExistsOnlyOnce) {
    GameEntity& mode = game.SetGameMode(GameMode::Placement);
    // The whole text is compared, so a change of wording in the message has to be made here as
    // well.
    EXPECT_THAT([&] { game.SetGameMode(GameMode::Game); },
                testing::ThrowsMessage<std::logic_error>("Could not set GameMode!\nGame already has an entity with "
                                                         "Ecs.Game.Components.Flags.Unique.GameModeComponent!\n"
                                                         "You should check if the context already has a gameModeEntity "
                                                         "before setting it or use context.ReplaceGameMode()."));
    game.ReplaceGameMode(GameMode::Game);
    EXPECT_EQ(mode.gameMode(), GameMode::Game);

    game.isCamera(true);
    game.cameraEntity()->AddPosition({1, 2, 3});
    // Repeating the flag must not create a second camera. The count of 2 stands for the game mode
    // entity and one camera entity.
    game.isCamera(true);
    EXPECT_EQ(game.Count(), 2);
    // Removing a unique flag or component takes its entity away too, even though the camera also
    // has a position. Hence the count of 0 below.
    game.isCamera(false);
    game.RemoveGameMode();
    EXPECT_EQ(game.Count(), 0);
}

TEST_F(ContextsTest, OwnFieldsComeBeforeInheritedFields) {
    auto& change = contexts.attributeAction().CreateEntity();
    // The balance source is passed first, followed by the target and the amount. The checks show
    // that the last two reach the right fields.
    change.AddChangeCoins(VirtualBalanceSource{}, Uid{7}, -30);
    EXPECT_EQ(change.changeCoins().Target, Uid{7});
    EXPECT_EQ(change.changeCoins().Delta, -30);
}

TEST_F(ContextsTest, EntitiesAreFoundByKey) {
    GameEntity &train = game.CreateEntity(), &door = game.CreateEntity();
    train.AddUid(Uid{1});
    door.AddUid(Uid{2});
    door.AddOwner(Uid{1});
    EXPECT_EQ(game.GetEntityWithUid(Uid{2}), &door);
    EXPECT_EQ(game.GetEntityWithUid(Uid{3}), nullptr);
    // This loop would also pass if it found nothing. The count of 1 in the next line rules that
    // out.
    for (GameEntity* owned : game.GetEntitiesWithOwner(Uid{1})) EXPECT_EQ(owned, &door);
    EXPECT_EQ(game.GetEntitiesWithOwner(Uid{1}).Count(), 1);
    EXPECT_EQ(game.GetEntitiesWithOwner(Uid{2}).Count(), 0);

    // A reset empties the key lookup and starts the creation indexes again at 0, although the
    // train and the door had already used 0 and 1. `game` remains usable afterwards, but the old
    // entity references must not be used.
    contexts.Reset();
    EXPECT_EQ(game.GetEntityWithUid(Uid{1}), nullptr);
    EXPECT_EQ(game.CreateEntity().CreationIndex(), 0);
}

// The components are added in a different order from the one in the expected text, which shows
// that the text does not follow the order of the calls. Flags appear as a name without a value.
TEST_F(ContextsTest, EntitiesAreReadableInLogs) {
    GameEntity& entity = game.CreateEntity();
    entity.AddUid(Uid{42});
    entity.AddEnemyType(EEnemyType{});
    entity.AddDollyPosition(3.5f, PositionUnits::Normalized);
    entity.isDead(true);
    entity.isInteracted(true);
    // The enemy type goes through `Format` on both sides, so the test does not depend on how that
    // member is called.
    EXPECT_EQ(
        ToText(entity),
        Format("Game #0 (IsDead, EnemyType: {0}, DollyPosition: 3.5 Normalized, Interacted, Uid #42)", EEnemyType{}));
}

/// Works for every entity class with this component.
template <IHealthEntity TEntity>
float HealthOf(const TEntity& entity) {
    return entity.health();
}

TEST_F(ContextsTest, ATemplateAcceptsEveryEntityClassWithTheComponent) {
    // Checked while compiling. The negated case matters as well: it proves that the concept
    // rejects an entity class without health.
    static_assert(IHealthEntity<GameEntity> && IHealthEntity<AttributeEntity> && !IHealthEntity<QuestEntity>);
    auto& item = contexts.containerItem().CreateEntity();
    item.AddHealth(5);
    EXPECT_EQ(HealthOf(item), 5);
}

// --- events ---

struct Notes : IGameDestroyedListener,
               IGameCountdownListener,
               IGameCountdownRemovedListener,
               IChangeHealthListener,
               IGamePlayerListener {
    // One list for all callbacks, so the order between different kinds of events can be compared.
    std::vector<std::string> lines;

    void OnDestroyed(GameEntity& entity) override { lines.push_back(Format("{0} destroyed", entity.CreationIndex())); }
    void OnCountdown(GameEntity& entity, float seconds) override {
        lines.push_back(Format("{0} countdown {1}", entity.CreationIndex(), seconds));
    }
    void OnCountdownRemoved(GameEntity& entity) override {
        lines.push_back(Format("{0} countdown gone: {1}", entity.CreationIndex(), ToText(entity)));
    }
    // Writes the target and amount that the event carries and ignores the entity that carried it.
    void OnChangeHealth(AttributeActionEntity&, Uid target, float delta) override {
        lines.push_back(Format("{0} {1}", target, delta));
    }
    void OnPlayer(GameEntity& entity) override { lines.push_back(Format("{0} is the player", entity.CreationIndex())); }
};

// The changes are made in the order player, destroyed, countdown, but are reported as countdown,
// destroyed, player. The order thus comes from the event systems and not from the calls.
TEST_F(ContextsTest, ListenersAreCalledInTheOrderOfTheTable) {
    GameEventSystems events(contexts);
    AttributeActionEventSystems healthEvents(contexts);
    Notes notes;
    GameEntity &entity = game.CreateEntity(), &other = game.CreateEntity();
    entity.AddGameDestroyedListener(notes);
    entity.AddGameCountdownListener(notes);
    entity.AddGamePlayerListener(notes);
    other.isPlayer(true); // its events go to all listeners
    entity.isDestroyed(true);
    entity.AddCountdown(2.5f);
    events.Execute();
    EXPECT_THAT(notes.lines, testing::ElementsAre("0 countdown 2.5", "0 destroyed", "1 is the player"));

    // Without this, the lines of the first part would still be in the list at the second check.
    notes.lines.clear();
    // The listener sits on a different entity from the one with the health change, and still has
    // to be told.
    contexts.attributeAction().CreateEntity().AddChangeHealthListener(notes);
    contexts.attributeAction().CreateEntity().AddChangeHealth(Uid{3}, -2);
    healthEvents.Execute();
    EXPECT_THAT(notes.lines, testing::ElementsAre("Uid #3 -2"));
}

TEST_F(ContextsTest, ADestroyedEntityIsEmptyInItsLastEvents) {
    struct Listener : IPlayerDeadRemovedListener {
        // Text is appended, so a second call would show up as a doubled sentence.
        std::string told;
        void OnPlayerDeadRemoved(GameEntity& entity) override { told += ToText(entity); }
    } listener;
    GameEventSystems events(contexts);
    game.CreateEntity().AddPlayerDeadRemovedListener(listener);
    GameEntity& player = game.CreateEntity();
    player.isPlayerDead(true);
    // Destroying the entity takes the flag off, which causes the removal event. It is delivered
    // only in `Execute`, when the entity has already lost its components, so a listener cannot
    // read them any more.
    player.Destroy();
    events.Execute();
    EXPECT_EQ(listener.told, "a destroyed Game entity");
}

/// Destroys flagged entities at the end of a frame.
template <class TContext>
struct Cleaner final : ICleanupSystem {
    explicit Cleaner(TContext& context) : destroyed(context.GetGroup(TContext::Matcher::Destroyed())) {}
    void Cleanup() override {
        for (auto* entity : destroyed) entity->Destroy();
    }
    // The type is taken from the same expression that the constructor uses, so the template works
    // for every context without naming its group type.
    decltype(std::declval<TContext&>().GetGroup(TContext::Matcher::Destroyed())) destroyed;
};

template <class TEntity>
struct Reaction final : AReactiveSystemWithPool<TEntity> {
    Reaction(Context<TEntity>& context, Matcher<TEntity> flag)
        : AReactiveSystemWithPool<TEntity>(context), flag(flag) {}
    // Reacts to both changes of the flag, so an entity counts when it is marked and again when
    // `Cleaner` destroys it. The system does nothing with the entities; it is there to collect and
    // subscribe.
    Trigger<TEntity> GetTrigger() const override { return flag.AddedOrRemoved(); }
    bool Filter(const TEntity&) const override { return true; }
    void Execute(std::span<TEntity* const>) override {}
    Matcher<TEntity> flag;
};

TEST_F(ContextsTest, AMatchLeavesNoEntitiesOrSubscribersBehind) {
    auto play = [&] {
        // Hides the `game` of the fixture. Inside `play` this name means the group of systems, not
        // the game context.
        Feature game;
        std::vector<std::unique_ptr<ISystem>> systems;
        auto add = [&](std::unique_ptr<ISystem> system) {
            Arm(*system);
            // `systems` owns the system and the feature gets a reference. Growth of the vector
            // moves only the pointers, so the reference stays valid.
            game.Add(*systems.emplace_back(std::move(system)));
        };
        std::vector<std::function<void()>> spawn;
        EachContext(contexts, [&]<class TContext>(TContext& context) {
            // Contexts whose entities cannot be marked as destroyed are left out, here and for the
            // cleaners below.
            if constexpr (requires { TContext::Matcher::Destroyed(); }) {
                // `decltype` does not run `CreateEntity`; it only yields the entity class of this
                // context.
                add(std::make_unique<Reaction<std::remove_reference_t<decltype(context.CreateEntity())>>>(
                    context, TContext::Matcher::Destroyed()));
                spawn.push_back([&] { context.CreateEntity().isDestroyed(true); });
            }
        });
        EachEventSystems([&]<class TEvents>() { add(std::make_unique<TEvents>(contexts)); });
        EachContext(contexts, [&]<class TContext>(TContext& context) {
            if constexpr (requires { TContext::Matcher::Destroyed(); })
                add(std::make_unique<Cleaner<TContext>>(context));
        });
        // Reactions, event systems and cleaners, 33 of each. A new context with the destroyed flag
        // changes these numbers.
        EXPECT_EQ(systems.size(), 33 + 33 + 33);

        game.Initialize();
        for (int frame = 0; frame < 10; frame++) {
            for (auto& make : spawn) make();
            game.Execute();
            // The last cleanup comes after the last `Execute`, so the changes it causes are still
            // waiting when `TearDown` begins. The test covers that case too.
            game.Cleanup();
        }
        game.TearDown();
        contexts.Reset();
    };
    auto count = [&] {
        std::vector<AContext::Totals> totals;
        for (AContext* context : contexts.allContexts()) totals.push_back(context->CountAll());
        return totals;
    };
    play();
    auto after = count();
    for (auto& totals : after) {
        EXPECT_EQ(totals.entities, 0u);
        EXPECT_EQ(totals.subscribers, 0u);
    }
    play();
    play();
    // Three matches must leave the same totals as one. Anything that grew with each match would
    // make a difference here.
    EXPECT_EQ(count(), after);
}

// --- saves ---

TEST_F(ContextsTest, ComponentsAreCopiedToRecordsAndBack) {
    struct Record {
        std::optional<float> Health;
        std::optional<Uid> Owner;
        bool Locked = false;
    };
    // Each access object has a type of its own, so they cannot be in a plain list. The generic
    // `act` is called once for each.
    auto each = [](auto act) {
        act(HealthPropertyAccess());
        act(OwnerPropertyAccess());
        act(LockedPropertyAccess());
    };
    GameEntity &saved = game.CreateEntity(), &loaded = game.CreateEntity();
    saved.AddHealth(7);
    saved.isLocked(true);
    // Starts with a wrong health, so the 7 below proves that saving overwrites what was there.
    Record record{.Health = 1};
    each([&](auto access) { access.SetPropertyValue(saved, record); });
    EXPECT_EQ(record.Health, 7);
    EXPECT_FALSE(record.Owner);
    each([&](auto access) { access.SetObjectValue(loaded, record); });
    EXPECT_EQ(loaded.health(), 7);
    // An empty optional must not add the component when loading.
    EXPECT_FALSE(loaded.hasOwner());
    EXPECT_TRUE(loaded.isLocked());
    each([&](auto access) { access.Reset(record); });
    EXPECT_FALSE(record.Health || record.Owner || record.Locked);
}

TEST_F(ContextsTest, UnitsAreSavedWithTheirItems) {
    struct Record {
        int Id = -1;
        std::optional<Vector3> Position;
        std::optional<std::vector<ItemAccessState>> Items;
    } record;
    auto &unit = contexts.unit().CreateEntity(), &copy = contexts.unit().CreateEntity();
    unit.AddId(3);
    // `Items` has no value yet, so loading it must leave the unit without the component. An empty
    // list, as saved below, is a different state of the record.
    Ecs::Unit::ItemsPropertyAccess::SetObjectValue(unit, record);
    EXPECT_FALSE(unit.hasItems());
    Ecs::Unit::IdPropertyAccess::SetPropertyValue(unit, record);
    Ecs::Unit::ItemsPropertyAccess::SetPropertyValue(unit, record);
    EXPECT_EQ(record.Id, 3);
    EXPECT_EQ(record.Items, std::vector<ItemAccessState>()); // without the component, an empty list is saved
    record.Items = {{1, 5}, {2, 300}};
    Ecs::Unit::ItemsPropertyAccess::SetObjectValue(copy, record);
    EXPECT_THAT(copy.items(), testing::ElementsAre(Item{1, 5}, Item{2, 300}));
}

} // namespace
