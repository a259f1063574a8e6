/*
 * Checks when and how often listeners hear of a new position, by means of a listener that writes
 * down each call.
 */
#include "train/dolly_entity_extensions.h"

#include "engine/data/text.h"
#include "model/contexts.h"
#include "model/event_systems.h"
#include "model/events/game.h"
#include "model/game.h"
#include "model/records/position_units.h"

#include <gtest/gtest.h>

namespace {

struct Cart : IDollyPositionListener {
    std::string told;
    void OnDollyPosition(GameEntity&, float position, PositionUnits unit) override {
        told += Format("{0} {1}, ", position, unit);
    }
};

TEST(DollyEntityExtensions, NotifyListenersAtOnce) {
    using namespace DollyEntityExtensions;
    Contexts contexts;
    GameEventSystems events(contexts);
    GameEntity& train = contexts.game().CreateEntity();
    Cart a, b;
    SilentReplaceDollyPositionImmediate(train, 1, PositionUnits::Distance); // without listeners
    train.AddDollyPositionListener(a);
    train.AddDollyPositionListener(b);
    // The first position was not silent, as the entity had none yet. Its event is worked off here
    // and the record cleared, so that the counts below start from nothing.
    events.Execute();
    a.told.clear();

    ReplaceDollyPositionImmediate(train, 12.5f, PositionUnits::Distance);
    EXPECT_EQ(a.told, "12.5 Distance, ");
    // The event repeats the value that was told directly.
    events.Execute();
    EXPECT_EQ(a.told, "12.5 Distance, 12.5 Distance, ");

    SilentReplaceDollyPositionImmediate(train, 13, PositionUnits::PathUnits);
    // Adds nothing this time, because the silent change raised no event.
    events.Execute();
    EXPECT_EQ(a.told, "12.5 Distance, 12.5 Distance, 13 PathUnits, ");
    EXPECT_EQ(train.dollyPosition().Position, 13);
}

} // namespace
