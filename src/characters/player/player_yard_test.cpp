/*
 * Holds the stick fully forward for one second and expects the player within 0.2 of z = 4.
 */
#include "characters/player/player_yard.h"

#include <gtest/gtest.h>

namespace {

TEST(PlayerYard, Runs) {
    PlayerYard yard;
    YardHud& hud = yard.container->Resolve<YardHud>();
    yard.Picture("stand");
    hud.stick = {0, 1};
    yard.Seconds(1);
    yard.Picture("run");
    EXPECT_NEAR(yard.Position().z, 4, 0.2f);
}

} // namespace
