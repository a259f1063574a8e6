/*
 * Times the entity system with Google Benchmark, in a context where each slot holds the same small
 * component. Each benchmark builds its own world and measures only its state loop. Where systems
 * watch, they are added before the world is filled, so that they see the new components; `Feature`
 * then runs them once per frame.
 */
#include "engine/ecs/feature.h"
#include "engine/ecs/reactive_system.h"

#include <benchmark/benchmark.h>

namespace {

/// As many slots as the largest context of the game.
constexpr int SlotCount = 328;
constexpr int EntityCount = 10'000;

struct Value {
    float x, y, z;
};

class WideEntity final : public Entity {
public:
    using Entity::Entity;
    const Value& Read(int slot) const { return *static_cast<const Value*>(Get(slot)); }
    void Write(int slot, float x) { Replace(slot, Value{x, x, x}); }
};
struct WideMatcher : Matchers<WideEntity> {
    static Matcher<WideEntity> Slot(int slot) { return One(slot); }
};
class WideContext final : public Context<WideEntity> {
public:
    WideContext() : Context("Wide", Types()) {}

private:
    static const std::vector<SlotType>& Types() {
        // Built once and shared by every `WideContext`. `Value` has a trivial destructor, so `end`
        // stays null.
        static const std::vector<SlotType> types(SlotCount, SlotType::Of<Value>("Value", "Value"));
        return types;
    }
};

class WatchingSystem final : public AReactiveSystemWithPool<WideEntity> {
public:
    WatchingSystem(WideContext& context, int slot) : AReactiveSystemWithPool(context), slot_(slot) {}
    float sum = 0;

protected:
    Trigger GetTrigger() const override { return WideMatcher::Slot(slot_).Added(); }
    // `Read` throws on an empty slot, so an entity that has lost the component must not get to
    // `Execute`.
    bool Filter(const WideEntity& entity) const override { return entity.Has(slot_); }
    void Execute(std::span<WideEntity* const> entities) override {
        for (WideEntity* entity : entities) sum += entity->Read(slot_).x;
    }

private:
    int slot_;
};

// Members end in reverse order, so the feature and the systems go before the context they refer
// to.
struct World {
    WideContext context;
    std::vector<std::unique_ptr<WatchingSystem>> systems;
    Feature feature;
    std::vector<WideEntity*> entities;

    /// Creates entities with 8 components each, spread over the slots.
    void Fill() {
        // Drops only the pointers. The context keeps the entities until they are destroyed.
        entities.clear();
        for (int i = 0; i < EntityCount; i++) {
            entities.push_back(&context.CreateEntity());
            // Fills slots 0, 40, ... 280, which lie in five different words: slot 280 is bit 24 of
            // word 4.
            for (int c = 0; c < 8; c++) entities.back()->Write(c * 40, 1);
        }
    }
    void Watch(int slot) {
        systems.push_back(CreateSystem<WatchingSystem>(context, slot));
        feature.Add(*systems.back());
    }
};

void IdleFrameOf800Systems(benchmark::State& state) {
    World world;
    // 800 is 2 * 328 + 144, so slots 0 to 143 get three systems and the others two.
    for (int i = 0; i < 800; i++) world.Watch(i % SlotCount);
    world.Fill();
    // Handles what `Fill` has triggered, so that the timed frames have no changes left.
    world.feature.Execute();
    for (auto _ : state) world.feature.Execute();
}
BENCHMARK(IdleFrameOf800Systems)->Unit(benchmark::kMicrosecond);

void ReplaceOn10000EntitiesThat3SystemsWatch(benchmark::State& state) {
    World world;
    for (int i = 0; i < 3; i++) world.Watch(160);
    world.Fill();
    for (auto _ : state) {
        // `Fill` has written slot 160 (c = 4), so this replaces components and adds none.
        for (WideEntity* entity : world.entities) entity->Write(160, 2);
        world.feature.Execute();
    }
}
BENCHMARK(ReplaceOn10000EntitiesThat3SystemsWatch)->Unit(benchmark::kMicrosecond);

void CreateAndDestroy10000EntitiesOf8Components(benchmark::State& state) {
    World world;
    for (int c = 0; c < 8; c++) world.context.GetGroup(WideMatcher::Slot(c * 40));
    for (auto _ : state) {
        world.Fill();
        // Without this, each round would leave 10,000 more entities in the context.
        for (WideEntity* entity : world.entities) entity->Destroy();
    }
}
BENCHMARK(CreateAndDestroy10000EntitiesOf8Components)->Unit(benchmark::kMicrosecond);

void IterateAGroupOf10000AndRead2Components(benchmark::State& state) {
    World world;
    world.Fill();
    auto group = world.context.GetGroup(WideMatcher::AllOf(WideMatcher::Slot(40), WideMatcher::Slot(280)));
    for (auto _ : state) {
        float sum = 0;
        // Each entity adds 1 + 1, so the sum is 20,000.
        for (WideEntity* entity : group) sum += entity->Read(40).x + entity->Read(280).y;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(IterateAGroupOf10000AndRead2Components)->Unit(benchmark::kMicrosecond);

} // namespace
