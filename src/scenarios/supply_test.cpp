// What each location supplies at a visit, if the player opens everything that is free. In 20 minutes of work and
// fights, a player needs 92 points of hunger and 120 of thirst, and half as much if some of that time is spent reading,
// crafting and sorting. To print the values, for tuning:
//
//     VISITS=20 build/release/scenarios_tests --gtest_filter='*Supply*'

#include "crafting/receipts.h"
#include "engine/math/random.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/container_id.h"
#include "model/records/drop_containers.h"
#include "model/records/object_type.h"
#include "model/records/weapon_vo.h"
#include "scenarios/harness/match_play.h"
#include "scenarios/harness/shipped_places.h"

namespace {

class SupplyScenario : public PlayTest, public testing::WithParamInterface<std::string> {
protected:
    void SubstituteResources() override { StartAfresh(); }

    struct Supply {
        float hunger = 0, thirst = 0, health = 0, shots = 0, fuel = 0;
    };
    void Add(const ContainerItemEntity& item, Supply& supply) {
        EObjectType type = item.objectType();
        auto count = static_cast<float>(item.count());
        if (auto* gives = SceneServices().Resolve<IConsumableObjectsBase>().GetConsumableNullable(type)) {
            supply.hunger += count * gives->hunger;
            supply.thirst += count * gives->thirst;
            supply.health += count * gives->health;
        }
        auto& row = SceneServices().Resolve<IObjectsSettingBase>().GetObject(type);
        if (row.equipmentType == EEquipmentType::Weapon &&
            SceneServices().Resolve<IWeaponBase>().Get(type).attackType != EWeaponAttackType::Melee)
            supply.shots += count * static_cast<float>(row.durability);
        if (type == EObjectType::Gasoline) supply.fuel += count;
    }
    /// Visits the contents of all containers that are free and filled again for each visit.
    static void ForEachItem(Call<void(const ContainerItemEntity&)> visit) {
        auto& containers = Contexts::sharedInstance().container();
        for (const GameEntity* box : GameWorld().GetGroup(GameMatcher::DropContainer()).GetEntities()) {
            const ContainerEntity* container = containers.GetEntityWithUid(box->uid());
            if (box->isLocked() || !container || !container->hasContainerID()) continue;
            if (container->containerID() == EContainerID::None) continue; // of a mission, and filled only once
            for (const ContainerItemEntity* item :
                 Contexts::sharedInstance().containerItem().GetEntitiesWithInContainer(box->uid()))
                visit(*item);
        }
    }
};

INSTANTIATE_TEST_SUITE_P(Places, SupplyScenario, testing::ValuesIn(ShippedPlaces({ELocationType::WaveModeLocation})),
                         [](auto& place) { return place.param; });

/// Otherwise, players who have lost their axe and spent everything would never get wood again.
TEST_P(SupplyScenario, EachVisitGivesTheMaterialForAnAxe) {
    Load(GetParam());
    std::map<EObjectType, int> found;
    ForEachItem([&](const ContainerItemEntity& item) { found[item.objectType()] += item.count(); });
    for (const ItemVo& item : SceneServices().Resolve<IBlueprintReceiptService>().GetReceipt(EObjectType::Axe)->income)
        EXPECT_GE(found[item.Type], item.Count) << NameOf(item.Type);
}

TEST_P(SupplyScenario, PrintsWhatALocationSupplies) {
    const char* text = std::getenv("VISITS");
    int visits = text ? std::atoi(text) : 0;
    if (!visits) GTEST_SKIP() << "set VISITS to the number of visits";
    Supply all;
    for (int visit = 1; visit <= visits; visit++) {
        SystemRandomProvider::FirstSeed = static_cast<uint32_t>(visit);
        Restart();
        Load(GetParam());
        ForEachItem([&](const ContainerItemEntity& item) { Add(item, all); });
    }
    auto mean = [&](float sum) { return RoundToInt(sum / static_cast<float>(visits)); };
    std::cout << Format("{0}: hunger {1}, thirst {2}, health {3}, {4} shots, {5} l of fuel\n", GetParam(),
                        mean(all.hunger), mean(all.thirst), mean(all.health), mean(all.shots), mean(all.fuel));
}

} // namespace
