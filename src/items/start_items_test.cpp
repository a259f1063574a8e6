/*
 * Runs the systems that set up a player's containers and starting items, and checks which items
 * are given to whom. Each round builds a new game with fake equipment slots, a fake tutorial and a
 * small table of items, then runs the frames. The add commands are read back as text and compared,
 * in order, with the expected list.
 */
#include "items/container_actions.h"
#include "items/container_settings.h"
#include "items/object_settings.h"
#include "model/attribute_point.h"
#include "model/components/item_commands.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/game.h"
#include "model/screen/equipment_windows.h"
#include "model/screen/fake_equipment_view.h"
#include "model/system_harness.h"
#include "model/systems/uid_generator.h"
#include "model/tables/tables.h"
#include "world/fake_tutorial.h"

#include <gtest/gtest.h>

namespace {

TEST(StartItems, AreGivenOnlyToANewPlayer) {
    UidGenerator uids;
    // The three cases are a new player still in the lessons, a new player who has finished them,
    // and a player with a save.
    for (auto [isSaved, areLessonsOver] : {std::pair(false, false), {false, true}, {true, true}}) {
        // The system that carries out add commands is not in this list, so the commands can still
        // be read after the frames.
        SystemHarness game({"InventoryRegularInitializeSystem", "ConfigureEquipmentInitializeSystem",
                            "ConfigureInboxInitializeSystem", "DefaultItemsSystem"});
        FakeEquipmentView slots;
        game.container->Bind<IEquipmentView>().FromInstance(slots);
        FakeTutorial lessons;
        lessons.isCompleted = areLessonsOver;
        game.container->Bind<ITutorialService>().FromInstance(lessons);
        // Jeans appear twice to show that a type is worn once, even across entries.
        game.Table<IDefaultItemsBase>(R"({
            "table": "DefaultItemsBase", "items": [["Jeans", 2], ["Apple", 3], ["Jeans", 1]], "fromLessons": [["BaseballBat", 1]] })");
        Resources resources;
        game.container->Bind<Resources>().FromInstance(resources);
        Tables::Bind<IObjectsSettingBase>(*game.container);
        Tables::Bind<IInventorySettingsBase>(*game.container);
        GameEntity& player = game.contexts.game().CreateEntity();
        // The containers are created with this uid as their owner, so it has to be set before the
        // first frame.
        player.AddUid(Uid{7});
        player.isPlayer(true);
        auto& points = game.contexts.attributePoint().CreateEntity();
        points.isPlayer(true);
        points.isLoaded(isSaved);
        std::vector<std::string> given;
        game.Frames();
        ContainerContext& containers = game.contexts.container();
        for (auto* command : game.contexts.containerAction().GetGroup(ContainerActionMatcher::AddItemToContainer())) {
            auto& data = command->addItemToContainer().Data;
            bool isWorn = data.ContainerUid == containers.equipmentEntity()->uid();
            given.push_back(Format("{0} {1}{2}", data.Count, data.ObjectType, isWorn ? " worn" : ""));
        }
        std::vector<std::string> expected;
        // The 2 Jeans are split into one worn and one carried. The third finds its slot claimed
        // and is carried too. After a save, the list stays empty.
        if (!isSaved) expected = {"1 Jeans worn", "1 Jeans", "3 Apple", "1 Jeans"};
        if (!isSaved && areLessonsOver) expected.push_back("1 BaseballBat worn");
        EXPECT_EQ(given, expected);
        // Checked in each round, because the containers have to be set up for players with a save
        // as well.
        EXPECT_EQ(containers.equipmentEntity()->capacity(), 7);
        EXPECT_TRUE(containers.inboxEntity());
    }
}

} // namespace
