// How much a new player can carry.

#include "engine/math/random.h"
#include "items/container_service.h"
#include "items/container_settings.h"
#include "items/loot_views.h"
#include "items/object_settings.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/tables/tables.h"
#include "places/marked_places.h"
#include "scenarios/harness/match_play.h"

namespace {

class FirstBagScenario : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        Resources resources;
        ResourceSubstitute::ReplaceSubstitute(Tables::Load<IInventorySettingsBase>(resources));
    }
    bool Take(EObjectType type, int count) {
        const ContainerEntity& bag = *Contexts::sharedInstance().container().inventoryEntity();
        int stack = SceneServices().Resolve<IObjectsSettingBase>().GetObject(type).maxItemCountInSlot;
        return SceneServices().Resolve<IContainerService>().AddItem(type, count, stack, bag.uid(), {}).Success;
    }
    /// Takes everything from the furniture of a house and the ground around it.
    bool TakeAllOf(const HousePlace& house) {
        bool hasRoom = true;
        for (auto* piece : house.GetObject().GetAllInChildren<FurnitureDropContainerView>())
            for (const ContainerItemEntity* found :
                 Contexts::sharedInstance().containerItem().GetEntitiesWithInContainer(piece->LinkedEntity()->uid()))
                hasRoom &= Take(found->objectType(), found->count());
        for (const GameEntity* thing : GameWorld().GetGroup(GameMatcher::Loot()).GetEntities())
            if (Distance(thing->position(), house.GetTransform().Position()) < 4)
                hasRoom &= Take(thing->objectType(), 1);
        return hasRoom;
    }
};
/// The bag has room for the village's houses and some plants on the way, and then for a few more items.
TEST_F(FirstBagScenario, ThePlayerCanCarryAllLootOfTheFirstVillage) {
    constexpr int Matches = 6; // each has its items in other places
    int free = 0;
    for (int match = 1; match <= Matches; match++) {
        if (match > 1) Restart();
        SystemRandomProvider::FirstSeed = match;
        Load("FishermanVillage");
        for (EObjectType type : {EObjectType::Wood, EObjectType::Stone, EObjectType::PlantFiber})
            EXPECT_TRUE(Take(type, 5));
        auto houses = InScenes().FindAll<HousePlace>();
        ASSERT_GE(houses.size(), 5u);
        for (HousePlace* house : houses) EXPECT_TRUE(TakeAllOf(*house)) << "the bag is full in match " << match;
        while (Take(EObjectType::Jeans, 1)) free++; // each piece takes a cell
    }
    EXPECT_GE(free, 4 * Matches);
}

} // namespace
