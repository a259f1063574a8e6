/*
 * Checks that the match mode decides which of two bindings of one interface a container resolves,
 * and which marked systems take part in a match. The first test switches the mode between two
 * resolves, and the second compares each mark with both modes.
 */
#include "model/systems/match_mode_service.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

struct ITable {
    virtual ~ITable() = default;
    virtual char Kind() const = 0;
};
struct RegularTable final : Implements<ITable> {
    char Kind() const override { return 'r'; }
};
struct WavesTable final : Implements<ITable> {
    char Kind() const override { return 'w'; }
};

TEST(MatchModeTest, DecidesWhichServicesAreBound) {
    InMemoryPlayerPrefsManager prefs;
    auto container = std::make_shared<Container>("test");
    container->Bind<IPlayerPrefsManager>().FromInstance(prefs);
    container->BindInterfacesTo<MatchModeService>().AsSingle();
    WhenRegular(container->Bind<ITable, RegularTable>().AsSingle());
    WhenWaves(container->Bind<ITable, WavesTable>().AsSingle());

    auto& mode = container->Resolve<IMatchModeService>();
    EXPECT_EQ(mode.CurrentMode(), EMatchMode::Regular);
    EXPECT_EQ(container->Resolve<ITable>().Kind(), 'r');
    mode.SetMode(EMatchMode::Waves);
    EXPECT_EQ(prefs.GetValue<int>("MatchMode"), 2);
    // The same container now gives the other table, so the conditions are evaluated again after
    // the switch and not fixed when the tables are bound.
    EXPECT_EQ(container->Resolve<ITable>().Kind(), 'w');

    // This container has no mode service. The mode is handed in as an argument instead.
    auto match = std::make_shared<Container>("match");
    BindInterfacesMatchMode<RegularTable, WavesTable>(*match, EMatchMode::Waves).AsSingle();
    EXPECT_EQ(match->Resolve<ITable>().Kind(), 'w');
}

TEST(MatchModeTest, DecidesWhichSystemsRun) {
    auto takesPart = [](ESystemMark mark, EMatchMode mode) { return TakesPart({"", mark}, mode); };
    for (EMatchMode mode : {EMatchMode::Regular, EMatchMode::Waves}) {
        EXPECT_TRUE(takesPart(ESystemMark::All, mode));
        EXPECT_TRUE(takesPart(ESystemMark::Debug, mode));
        // Over the loop, this covers both outcomes: true in the mode of the mark and false in the
        // other.
        EXPECT_EQ(takesPart(ESystemMark::Regular, mode), mode == EMatchMode::Regular);
        EXPECT_EQ(takesPart(ESystemMark::Waves, mode), mode == EMatchMode::Waves);
    }
}

} // namespace
