/*
 * Checks that one player action at a time leads to the expected changes. A case creates an action,
 * then Follows runs a frame and writes the survival points and the commands for the attributes as
 * one text, which is compared with the expected one. So the text shows what the systems ask for,
 * not what becomes of the player. The cases share one world and its time, so their order matters.
 */
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/systems/player_actions.h"

#include "items/object_settings.h"
#include "items/purse.h"
#include "model/container_item.h"
#include "player/player_harness.h"

#include <gtest/gtest.h>

namespace {

struct PlayerActionsTest : testing::Test {
    using Changes = AttributeActionMatcher;
    PlayerWorld world{{"action_effects.cpp", "EngineTimeProvider"}};
    PlayerActionContext& actions = world.contexts.playerAction();
    Purse purse;

    // Systems look up their tables and services while they are constructed, so everything is bound
    // before the first frame.
    PlayerActionsTest() {
        // After the name come health, hunger, thirst and stamina.
        world.Table<IConsumableObjectsBase>(
            R"({ "consumableSettings": [["Apple", 0, 15, 5, 0], ["Bandages", 10, 0, 0, 20]] })");
        // Walking has no row here or in the table for survival points, so it only costs stamina.
        world.Table<IExperienceByActionBase>(R"({ "experienceByActionVos": [["Harvest", 3], ["EnemyKill", 1]] })");
        world.Table<IExperienceByKillBase>(R"({ "experienceByEnemyKillVos": [["T1_Zombie_fast", 10, 20]] })");
        world.Table<ISurvivalPointsByActionBase>(R"({ "actionToSurvivalPointsVos": [["Craft", 4]] })");
        world.Table<ISurvivalPointsByKillBase>(R"({ "survivalPointsByEnemyKillVos": [["T1_Zombie_fast", 5, 7]] })");
        world.container->Bind<ITransactionService>().FromInstance(purse);
        world.Attributes();
        world.Frames();
    }
    // ConsumeItemSystem finds the item by this uid. A type without a row, such as Wood, can be
    // created too, to check that it is ignored.
    Uid Item(EObjectType type) {
        ContainerItemEntity& item = world.contexts.containerItem().CreateEntity();
        item.AddUid(UidGenerator::Next());
        item.AddObjectType(type);
        return item.uid();
    }
    /// Returns what follows from the actions. "max" is the active maximum of a vital.
    std::string Follows() {
        world.Frames();
        // The actions must be gone after one frame, or they could get into the next case.
        EXPECT_EQ(actions.Count(), 0);
        // Survival points come first in the text, whenever they were gained among the commands.
        std::string text = purse.Paid();
        for (AttributeActionEntity* change :
             world.contexts.attributeAction()
                 .GetGroup(Changes::AnyOf(Changes::ChangeHealth(), Changes::ChangeHunger(), Changes::ChangeThirst(),
                                          Changes::ChangeStamina(), Changes::ChangeActiveMaxHealth(),
                                          Changes::ChangeActiveMaxHunger(), Changes::ChangeActiveMaxThirst(),
                                          Changes::ChangeActiveMaxStamina(), Changes::ChangeExperience()))
                 .GetEntities()) {
            // A command changes one thing, so the order of the text is that of the commands in the
            // group and not of these lines. That is how the test sees that a maximum comes before
            // its value.
            if (change->hasChangeHealth()) text += Format("health {0};", change->changeHealth().Delta);
            if (change->hasChangeHunger()) text += Format("hunger {0};", change->changeHunger().Delta);
            if (change->hasChangeStamina()) text += Format("stamina {0};", change->changeStamina().Delta);
            if (change->hasChangeThirst()) text += Format("thirst {0};", change->changeThirst().Delta);
            if (change->hasChangeActiveMaxHealth())
                text += Format("max health {0};", change->changeActiveMaxHealth().Delta);
            if (change->hasChangeActiveMaxHunger())
                text += Format("max hunger {0};", change->changeActiveMaxHunger().Delta);
            if (change->hasChangeActiveMaxThirst())
                text += Format("max thirst {0};", change->changeActiveMaxThirst().Delta);
            if (change->hasChangeActiveMaxStamina())
                text += Format("max stamina {0};", change->changeActiveMaxStamina().Delta);
            if (change->hasChangeExperience()) text += Format("experience {0};", change->changeExperience().Delta);
            // Otherwise the command would show up again in the text of the next case.
            change->isDestroyed(true);
        }
        return text;
    }
};

} // namespace

TEST_F(PlayerActionsTest, EachActionHasItsEffects) {
    using namespace PlayerActionExtensions;
    struct Case {
        std::string name;
        std::function<void()> act;
        std::string follows;
    };
    // The cases build on each other: the second walk is free because the first one has paid for
    // this second. Harvesting is a kind of work of its own and costs at once.
    for (auto& [name, act, follows] : std::vector<Case>{
             {"walk", [&] { CreateMove(actions); }, "stamina -4;"},
             {"walk on in the same second", [&] { CreateMove(actions); }, ""},
             {"harvest", [&] { CreateHarvest(actions, EObjectType::Wood); },
              "experience 3;max stamina -10;stamina -6;"},
             {"kill", [&] { CreateEnemyKill(actions, EEnemyType::T1_Zombie_fast, false); },
              "+5 survival EnemyKill;experience 10;experience 1;"},
             {"sudden kill", [&] { CreateEnemyKill(actions, EEnemyType::T1_Zombie_fast, true); },
              "+7 survival EnemyKill;experience 20;experience 1;"},
             {"craft", [&] { CreateCraftItem(actions, EObjectType::Axe); },
              "+4 survival Craft;max hunger -2;max thirst -4;"},
             {"collect", [&] { CreateCollectItem(actions, Item(EObjectType::Wood)); },
              "max hunger -1;max thirst -3;max stamina -5;"},
             {"eat", [&] { CreateConsumeFood(actions, Item(EObjectType::Apple)); },
              "max hunger 15;hunger 15;max thirst 5;thirst 5;"},
             {"medicine", [&] { CreateConsumeFood(actions, Item(EObjectType::Bandages)); },
              "max health 10;health 10;max stamina 20;"},
             {"eat wood", [&] { CreateConsumeFood(actions, Item(EObjectType::Wood)); }, ""},
         }) {
        act();
        EXPECT_EQ(Follows(), follows) << name;
    }
}
