#include "model/systems/unheard_commands.h"

#include "model/contexts.h"

#include <gtest/gtest.h>

namespace {

TEST(UnheardCommands, OnlyThoseGoThatNoSystemOfTheMatchObeys) {
    for (auto [mode, left] : {std::pair(EMatchMode::Regular, 2u), {EMatchMode::Waves, 1u}}) {
        Contexts contexts;
        UnheardCommandsCleaner cleaner(contexts.action(), contexts.attributeAction(), contexts.signal(), mode);
        contexts.attributeAction().CreateEntity().AddChangeStaminaRegeneration(Uid{1}, 1);
        contexts.attributeAction().CreateEntity().AddChangeStamina(Uid{1}, 1);
        contexts.attributeAction().CreateEntity().AddChangeHealth(Uid{1}, 1);
        contexts.signal().CreateEntity().isSignalDisplayOffers(true);
        cleaner.Cleanup();
        EXPECT_EQ(contexts.attributeAction().Count(), left);
        EXPECT_EQ(contexts.signal().Count(), 0u);
    }
}

} // namespace
