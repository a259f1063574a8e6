/*
 * Runs two small systems under names from the real list and checks that order, selection and error
 * messages follow that list. `SkySystem` turns a jump into an action entity, and `TimerSystem`
 * reacts to that entity, marks it as destroyed and blows the horn. Because one feeds the other,
 * the number of blows shows which ran first. The last test looks only at which rows reach the gate
 * and binds nothing.
 */
#include "model/game_ecs_systems.h"

#include "engine/ecs/reactive_system.h"
#include "model/input.h"
#include "model/player_action.h"
#include "model/system_harness.h"

#include <gmock/gmock.h>

namespace {

struct IHorn {
    virtual ~IHorn() = default;
    virtual void Blow() = 0;
};

/// Two systems with the names of real ones, registered in the wrong order.
class TimerSystem final : public AReactiveSystemWithPool<PlayerActionEntity> {
public:
    TimerSystem(PlayerActionContext& context, IHorn& horn) : AReactiveSystemWithPool(context), horn_(horn) {}

protected:
    Trigger GetTrigger() const override { return PlayerActionMatcher::Move().Added(); }
    bool Filter(const PlayerActionEntity& entity) const override { return !entity.isDestroyed(); }
    // Blows once for a whole batch of entities, not once for each of them.
    void Execute(std::span<PlayerActionEntity* const> entities) override {
        for (auto* entity : entities) entity->isDestroyed(true);
        horn_.Blow();
    }

private:
    IHorn& horn_;
};
REGISTER_GAME_SYSTEM(TimerSystem)

class SkySystem final : public IExecuteSystem {
public:
    SkySystem(InputContext& input, PlayerActionContext& actions) : input_(input), playerAction_(actions) {}
    void Execute() override {
        if (input_.isJump()) playerAction_.CreateEntity().isMove(true);
        // Clears the flag in the same frame, so one jump makes one entity.
        input_.isJump(false);
    }

private:
    InputContext& input_;
    PlayerActionContext& playerAction_;
};
REGISTER_GAME_SYSTEM(SkySystem)

struct Horn : IHorn {
    int times = 0;
    void Blow() override { times++; }
};

// `TimerSystem` is registered first but must run second. If it ran first, the entity would appear
// after its turn and the horn would still be at 0 after the first `Frames`. The second set of
// names selects the same two systems by their file.
TEST(GameEcsSystems, RunInTheOrderOfTheList) {
    for (auto& names : {std::vector<std::string_view>{"TimerSystem", "SkySystem"}, {"game_ecs_systems_test.cpp"}}) {
        Horn horn;
        SystemHarness game(names);
        game.container->Bind<IHorn>().FromInstance(horn);
        game.contexts.input().isJump(true);
        game.Frames();
        EXPECT_EQ(horn.times, 1);
        // The entity that was marked as destroyed is gone by the end of the frame.
        EXPECT_EQ(game.contexts.playerAction().Count(), 0);
        EXPECT_EQ(game.container->ResolveAll<ISystem>().size(), 2u); // each system is bound once
        // Further frames bring no new jump, so the horn stays at 1.
        game.Frames(3);
        EXPECT_EQ(horn.times, 1);
    }
}

// The harnesses are built outside the expectations, as the errors come from `Frames` and not from
// the constructor. The three cases are a service that is not bound, a row without a class, and a
// name without a row.
TEST(GameEcsSystems, AHarnessReportsMissingServices) {
    SystemHarness noHorn({"TimerSystem"}), notBuilt({"RainInitializeSystem"}), misspelt({"HornSystem"});
    EXPECT_THAT([&] { noHorn.Frames(); }, testing::ThrowsMessage<std::logic_error>(
                                              "IHorn for TimerSystem: nothing bound in test. Path: TimerSystem"));
    EXPECT_THAT([&] { notBuilt.Frames(); }, testing::ThrowsMessage<std::logic_error>(
                                                "The system RainInitializeSystem in systems.list has no class"));
    EXPECT_THAT([&] { misspelt.Frames(); },
                testing::ThrowsMessage<std::logic_error>("The system HornSystem has no row in systems.list"));
}

TEST(GameEcsSystems, CannotBeRegisteredTwice) {
    // The macro above has already taken this name, so the second attempt throws and the first
    // registration stays.
    EXPECT_THAT([] { GameEcsSystems::Register("SkySystem", &ClassOf<SkySystem>, ""); },
                testing::ThrowsMessage<std::logic_error>("The system SkySystem is registered twice"));
}

TEST(GameEcsSystems, AMatchHasTheSystemsOfItsMode) {
    // Counts how many rows reach the gate and do not belong to the other mode. The gate refuses
    // them all, so nothing is bound and rows without a class do not throw.
    auto count = [](bool isDebug, ESystemMark otherMode) {
        auto container = std::make_shared<Container>("test");
        ptrdiff_t asked = 0;
        GameEcsSystems::Install(*container, isDebug, [&](auto& system) {
            asked += system.mark != otherMode;
            return false;
        });
        return asked;
    };
    auto listed = [](std::initializer_list<ESystemMark> without) {
        return std::ranges::count_if(GameEcsSystems::List(), [&](auto& system) {
            return std::ranges::find(without, system.mark) == without.end();
        });
    };
    for (ESystemMark other : {ESystemMark::Waves, ESystemMark::Regular}) {
        EXPECT_EQ(count(true, other), listed({other}));
        EXPECT_EQ(count(false, other), listed({other, ESystemMark::Debug}));
        // Strictly less, so the list must contain at least one debug system.
        EXPECT_LT(count(false, other), count(true, other));
    }
}

} // namespace
