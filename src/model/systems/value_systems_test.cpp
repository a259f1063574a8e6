/*
 * Tests three helpers: a system that adds up commands for each target, one that reports how a
 * component changed over a frame, and a repository that finds entities by number. Small subclasses
 * record what the base classes pass to them. The tests run the systems by hand, and each run
 * stands for one frame.
 */
#include "engine/log/log.h"
#include "model/all_contexts.h"
#include "model/systems/change_parameter_system.h"
#include "model/systems/component_replaced_system.h"
#include "model/systems/linked_entity_repository.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

struct ChangeHealth final : AAttributeChangeParameterSystem<float> {
    std::vector<std::pair<uint32_t, float>> updates;
    explicit ChangeHealth(Contexts& contexts)
        : AChangeParameterSystem(contexts.attributeAction(), contexts.attribute()) {}

    Trigger GetTrigger() const override { return AttributeActionMatcher::ChangeHealth().Added(); }
    Uid GetTarget(const AttributeActionEntity& action) const override { return action.changeHealth().Target; }
    float GetDelta(const AttributeActionEntity& action) const override { return action.changeHealth().Delta; }
    // Only records the sum and leaves the entity as it is, so the test sees exactly what the base
    // class hands over.
    void UpdateParameter(AttributeEntity& entity, const float& delta) override {
        updates.emplace_back(entity.uid().value, delta);
    }
};

TEST(ChangeParameterSystemTest, CommandsForOneTargetAreAddedUp) {
    Contexts contexts;
    auto system = CreateSystem<ChangeHealth>(contexts);
    LogCapture log;
    for (uint32_t uid : {1, 2}) contexts.attribute().CreateEntity().AddUid(Uid{uid});
    auto command = [&](uint32_t target, float delta) -> AttributeActionEntity& {
        auto& action = contexts.attributeAction().CreateEntity();
        action.AddChangeHealth(Uid{target}, delta);
        return action;
    };
    auto& first = command(2, -10);
    command(1, 5);
    command(2, -5);
    command(7, 1);
    command(2, 3);
    command(1, -5);
    command(1, 100).isDestroyed(true);
    static_cast<IExecuteSystem&>(*system).Execute();
    // For uid 2, -10 - 5 + 3 = -12. For uid 1, 5 - 5 = 0, which is still passed on; the 100 is
    // left out because its command was already destroyed. The order is that of the first command
    // for each target.
    EXPECT_THAT(system->updates, ElementsAre(std::pair(2u, -12.f), std::pair(1u, 0.f)));
    EXPECT_TRUE(first.isDestroyed());
    // Uid 7 has no entity. Its command is logged and does not stop the others.
    EXPECT_TRUE(log.Has("[ChangeHealth] There is no Uid #7 to change"));
    // A second run must not add up the same commands again.
    static_cast<IExecuteSystem&>(*system).Execute();
    EXPECT_EQ(system->updates.size(), 2u);
}

struct HealthWatch final : AAttributeComponentReplacedReactiveSystem<HealthComponent, float> {
    std::vector<std::pair<float, float>> told;
    // Runs inside the report, so that a test can change entities while reports are still being
    // given out.
    std::function<void(AttributeEntity&)> act = [](auto&) {};
    explicit HealthWatch(Contexts& contexts) : AComponentReplacedReactiveSystem(contexts.attribute()) {}
    // The -1 tells a missing component from a health of 0.
    float GetValue(const HealthComponent* health) const override { return health ? health->Value : -1; }
    void OnReplaced(AttributeEntity& entity, const float& last, const float& next) override {
        told.emplace_back(last, next);
        act(entity);
    }
};

TEST(ComponentReplacedSystemTest, ReportsTheFirstAndTheLastValueOfAFrame) {
    Contexts contexts;
    auto& old = contexts.attribute().CreateEntity();
    auto system = CreateSystem<HealthWatch>(contexts);
    auto run = [&] {
        system->told.clear();
        system->Execute();
        return system->told;
    };
    old.AddHealth(1); // was created before the system

    auto& entity = contexts.attribute().CreateEntity();
    entity.AddHealth(100);
    entity.isPlayer(true);
    // `old` has health by now too, but is not reported, and neither is the change of `isPlayer`.
    EXPECT_THAT(run(), ElementsAre(std::pair(-1.f, 100.f)));
    entity.ReplaceHealth(80);
    entity.ReplaceHealth(60);
    // Two changes in one frame give one report from the first value to the last; the 80 in between
    // is not told.
    EXPECT_THAT(run(), ElementsAre(std::pair(100.f, 60.f)));
    EXPECT_THAT(run(), ElementsAre());
    entity.RemoveHealth();
    // After a removal, the next value is 0 and not the -1 that `GetValue` returns for a missing
    // component.
    EXPECT_THAT(run(), ElementsAre(std::pair(60.f, 0.f)));
    entity.AddHealth(5);
    entity.RemoveHealth();
    // Added and removed within one frame is still reported, with -1 as the value before.
    EXPECT_THAT(run(), ElementsAre(std::pair(-1.f, 0.f)));

    auto& second = contexts.attribute().CreateEntity();
    entity.AddHealth(1);
    second.AddHealth(2);
    system->act = [&](AttributeEntity& told) {
        if (&told == &entity) second.Destroy(); // so it is not reported
        system->act = [](auto&) {};
    };
    EXPECT_THAT(run(), ElementsAre(std::pair(-1.f, 1.f)));

    // Entities created from now on are not watched, but known ones still report: 1 to 4 arrives,
    // and the new 3 does not.
    system->Deactivate();
    contexts.attribute().CreateEntity().AddHealth(3);
    entity.ReplaceHealth(4);
    EXPECT_THAT(run(), ElementsAre(std::pair(1.f, 4.f)));
    entity.ReplaceHealth(5);
    // Drops the waiting change from 4 to 5.
    system->Clear();
    EXPECT_THAT(run(), ElementsAre());
}

TEST(LinkedEntityRepositoryTest, AnEntryIsRemovedWithItsEntity) {
    Contexts contexts;
    GameEntity &door = contexts.game().CreateEntity(), &wall = contexts.game().CreateEntity();
    LinkedEntityRepository links;
    links.Add(5, door);
    // The number is taken, so this changes nothing and the door stays.
    links.Add(5, wall);
    EXPECT_EQ(links.TryGet(5), &door);
    links.Update(5, wall);
    // `Update` replaces an entry but does not create one, so 6 stays unknown.
    links.Update(6, wall);
    // Entry 5 belongs to the wall by now, so the end of the door must not remove it.
    door.Destroy();
    EXPECT_EQ(&links.Get(5), &wall);
    EXPECT_FALSE(links.HasItem(6));
    wall.Destroy();
    EXPECT_FALSE(links.HasItem(5));
    EXPECT_THROW(links.Delete(5), std::out_of_range);
    EXPECT_THROW(links.Get(5), std::out_of_range);
}

} // namespace
