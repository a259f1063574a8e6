/*
 * Checks that a cleanup removes the commands that nobody listens to and keeps those that a
 * collector waits for.
 */
#include "model/systems/unheard_commands.h"

#include "model/system_harness.h"

#include <gtest/gtest.h>

namespace {

TEST(UnheardCommands, OnlyCommandsWithoutASystemAreRemoved) {
    SystemHarness game({});
    AttributeActionContext& changes = game.contexts.attributeAction();
    game.container->BindInterfacesAndSelfTo<UnheardCommandsCleaner>().AsSingle();
    // Takes the place of a system that handles `ChangeHealth`. Nothing listens to the other two
    // commands, so one of three stays.
    Collector healing(changes, AttributeActionMatcher::ChangeHealth().Added());

    changes.CreateEntity().AddChangeHealth(Uid{1}, 1);
    changes.CreateEntity().AddChangeStamina(Uid{1}, 1);
    game.contexts.signal().CreateEntity().isSignalDisplayOffers(true);
    game.container->Resolve<UnheardCommandsCleaner>().Cleanup();
    EXPECT_EQ(changes.Count(), 1);
    EXPECT_EQ(game.contexts.signal().Count(), 0);
}

} // namespace
