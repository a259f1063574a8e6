/*
 * Checks the life of buffs in a small player world: how they start, end, exclude each other and
 * undo what they changed. The tests send commands or call a service, let frames pass so that the
 * systems can carry them out, and then compare attributes or a log. The fixture's log is filled by
 * the actions of test buffs, which makes the order of starts and ends visible. Results show up
 * only after some frames, so a check made right after a command would see the old state.
 */
#include "model/components/burning_buff.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/systems/action_commands.h"
#include "player/player_harness.h"
#include "vitals/attribute_commands.h"
#include "vitals/buff_commands.h"
#include "vitals/buff_kinds.h"
#include "vitals/equipment_buff_handlers.h"

#include <gmock/gmock.h>

using testing::UnorderedElementsAre;

namespace {

struct BuffsTest : testing::Test {
    PlayerWorld world{{"buff_systems.cpp", "equipment_buffs.cpp", "change_systems.cpp", "scheduler.cpp",
                       "EngineTimeProvider", "ApplyBurningBuffSystem"}};
    Contexts& contexts = world.contexts;
    // Declared after `world`, whose loop and clock it uses: members are initialised in the order
    // of their declaration.
    Timers timers{world.loop, world.clock};
    std::string log;

    BuffsTest() {
        world.Table<IEquipmentBuffsSettingsBase>(R"({ "settings": [
            ["FootballHelmet", [{ "DamageProtectionEquipmentBuff": { "name": "Helmet", "armorDelta": 10 } }]],
            ["Sneakers", [{ "StealthEquipmentBuff": { "name": "Soft soles", "delta": 15 } }, { "StaminaRegEquipmentBuff": { "name": "Light", "delta": 0.5 } }]],
            ["TouristBackpack", [{ "IncreaseCapacityEquipmentBuff": { "name": "Roomy", "additionalSlots": 4 } }]] ] })");
        // The unary plus makes each lambda a function pointer, so that the list has a single
        // element type.
        for (auto bind : {+[](Container& c) { c.BindInterfacesTo<DamageProtectionBuffHandler>().AsSingle(); },
                          +[](Container& c) { c.BindInterfacesTo<StaminaRegenerationBuffHandler>().AsSingle(); },
                          +[](Container& c) { c.BindInterfacesTo<StealthBuffHandler>().AsSingle(); },
                          +[](Container& c) { c.BindInterfacesTo<IncreaseCapacityBuffHandler>().AsSingle(); }})
            bind(*world.container);
        world.Frames();
        world.Attributes();
    }
    AttributeEntity& Player() { return world.Attributes(); }

    // Makes a buff that writes "+name" to the log when it starts and "-name" when it ends.
    std::shared_ptr<BuffModel> Noted(std::string name, float duration = BuffModel::Endless) {
        auto model = std::make_shared<BuffModel>(name, duration);
        model->ApplyAction = [this, name](Uid) { log += "+" + name; };
        model->RemoveAction = [this, name](Uid) { log += "-" + name; };
        return model;
    }
    void Apply(std::shared_ptr<BuffModel> model) {
        BuffActionExtensions::ApplyBuff(contexts.buffAction(), world.player, std::move(model));
    }
    BuffEntity* Find(const std::string& name) {
        for (BuffEntity* buff : contexts.buff().GetEntitiesWithOwner(world.player))
            if (buff->buffModel()->Name == name) return buff;
        return nullptr;
    }
    // Returns the log and empties it, so each check sees only what happened since the last one.
    std::string Log() { return std::exchange(log, {}); }
    // A frame lasts a sixteenth of a second, which a float holds exactly, so no rounding error
    // builds up: 0.75 seconds are 12 frames and 1.25 are 20.
    void Seconds(float seconds) { world.Frames(static_cast<int>(seconds * 16), 0.0625f); }
    // Makes an item that is already equipped; the buff handlers find it in the following frames.
    ContainerItemEntity& Wear(EObjectType type) {
        ContainerItemEntity& item = contexts.containerItem().CreateEntity();
        item.AddUid(UidGenerator::Next());
        item.AddObjectType(type);
        item.isEquipped(true);
        return item;
    }
};

} // namespace

TEST_F(BuffsTest, ABuffEndsAfterItsTimeOrByCommand) {
    auto shown = Noted("A", 1);
    shown->Sprite = Sprite::Of("Flame");
    auto forLife = Noted("L");
    forLife->IsPersistent = true;
    for (auto& model : {shown, Noted("B"), forLife}) Apply(model);
    // No entity has this `Uid`, so the command must start nothing.
    BuffActionExtensions::ApplyBuff(contexts.buffAction(), UidGenerator::Next(), Noted("of nobody"));
    world.Frames(2);
    EXPECT_EQ(Log(), "+A+B+L");
    // Only "A" has an icon, so the HUD hears of one buff out of three.
    EXPECT_EQ(std::exchange(world.screen.told, {}), "+buff;");

    Seconds(0.75f);
    EXPECT_EQ(Log(), "");
    // Brings the total to 1.25 seconds, past the single second that "A" lasts.
    Seconds(0.5f);
    EXPECT_EQ(Log(), "-A");
    EXPECT_EQ(world.screen.told, "-buff;");
    for (std::string name : {"B", "L"}) BuffActionExtensions::RemoveBuff(contexts.buffAction(), Find(name)->uid());
    // A removal for an unknown buff must do no harm.
    BuffActionExtensions::RemoveBuff(contexts.buffAction(), UidGenerator::Next());
    world.Frames(2);
    EXPECT_EQ(Log(), "-B");
    // The command for "L" had no effect, because that buff is persistent.
    EXPECT_TRUE(Find("L"));
}

TEST_F(BuffsTest, OnlyOneBuffOfANameIsActive) {
    auto& buffs = world.container->Resolve<IApplyOrRemoveBuffService>();
    auto tryApply = [&] { buffs.TryApplyBuff(world.player, "A", [&] { return Noted("A"); }); };
    buffs.TryRemoveBuff(world.player, "A");
    // The second call of a pass meets the pending command of the first; the calls of the second
    // pass meet the active buff. Only one start may be logged.
    for (int i = 0; i < 2; i++) {
        tryApply();
        tryApply();
        world.Frames(2);
    }
    EXPECT_EQ(Log(), "+A");
    buffs.TryRemoveBuff(world.player, "A"); // as when the player swaps one helmet for another
    tryApply();
    world.Frames(2);
    // The new buff starts before the old one ends, so for a moment there are two with this name.
    // The one found below is the new one.
    EXPECT_EQ(Log(), "+A-A");
    EXPECT_TRUE(Find("A"));
}

TEST_F(BuffsTest, BurningHurtsEachSecondAndGoesOut) {
    // Sent twice on purpose: if both burned, health would drop by 10 a second and not by 5.
    for (int i = 0; i < 2; i++)
        BuffActionExtensions::ApplyBurningBuff(contexts.buffAction(), world.player, {"Fire", 5, 3});
    Seconds(1.25f);
    EXPECT_EQ(Player().health(), 95);
    Seconds(5);
    EXPECT_EQ(Player().health(), 85);
    EXPECT_FALSE(Find("Fire"));
    // The job that did the damage must go with the buff.
    EXPECT_EQ(contexts.scheduler().Count(), 0);
}

TEST_F(BuffsTest, WornItemsHelpWhileTheyAreWorn) {
    Player().AddArmor(5);
    ArmorVital::All(Player(), 5);
    ContainerEntity& inventory = contexts.container().CreateEntity();
    inventory.AddUid(UidGenerator::Next());
    inventory.isInventory(true);
    inventory.AddCapacity(10);
    auto recalculate = contexts.action().GetGroup(ActionMatcher::RecalculateStealth());

    ContainerItemEntity *helmet = &Wear(EObjectType::FootballHelmet), *shoes = &Wear(EObjectType::Sneakers),
                        *backpack = &Wear(EObjectType::TouristBackpack);
    // Jeans have no entry in the settings above, so they bring no buff.
    Wear(EObjectType::Jeans);
    world.Frames(2);
    // The helmet adds 10 to the 5 set above, to the armor and to its active maximum; the
    // backpack's 4 slots raise the capacity from 10 to 14.
    EXPECT_EQ(Player().armor(), 15);
    EXPECT_EQ(Player().activeMaxArmor(), 15);
    EXPECT_EQ(inventory.capacity(), 14);
    EXPECT_EQ(dynamic_cast<IncreaseCapacityBuffModel&>(*Find("Roomy")->buffModel()).AddedSlots, 4);
    EXPECT_EQ(dynamic_cast<StealthBuffModel&>(*Find("Soft soles")->buffModel()).ChangeDelta, 15);
    EXPECT_GT(recalculate.Count(), 0);
    Player().ReplaceStamina(10);
    Seconds(1.25f);
    EXPECT_EQ(Player().stamina(), 15) << "the shoes add half of the natural recovery, which is a tenth of the maximum";

    // Covers both ways to lose an item's help: it is taken off, or it is destroyed while worn.
    helmet->isEquipped(false);
    shoes->isDestroyed(true); // worn out
    backpack->isEquipped(false);
    world.Frames(3);
    EXPECT_EQ(Player().armor(), 5);
    EXPECT_EQ(Player().permanentMaxArmor(), 5);
    EXPECT_EQ(inventory.capacity(), 10);
    EXPECT_EQ(contexts.buff().Count(), 0);
}

TEST_F(BuffsTest, MultipliersChangeDamageAndHealing) {
    auto change = [&](float delta) {
        // Starts from 50 each time, which leaves room for a change of 20 in both directions.
        Player().ReplaceHealth(50);
        AttributeActionExtensions::ChangeHealth(contexts.attributeAction(), world.player, delta);
        world.Frames(2);
        return Player().health() - 50;
    };
    // Multiplier 2 for 1 second. The callback must get the subject and not the buff, or "?" is
    // logged.
    Apply(world.container->Resolve<IChangeHealthBuffFactory>().Create(
        world.player, "Weak", 2, 1, [this](Uid uid) { log += uid == world.player ? "weak" : "?"; }));
    world.Frames(2);
    EXPECT_EQ(Log(), "weak");
    EXPECT_EQ(change(-10), -20);
    // This kind of buff scales healing too, unlike the one-sided buff below.
    EXPECT_EQ(change(10), 20);
    float most = Player().activeMaxHealth();
    AttributeActionExtensions::ChangeActiveMaxHealth(contexts.attributeAction(), world.player, -5);
    world.Frames(2);
    EXPECT_EQ(Player().activeMaxHealth(), most - 10) << "the loss of the maximum is doubled too";
    // "Weak" has run out by now, so the change counts once again.
    Seconds(1.25f);
    EXPECT_EQ(change(-10), -10);

    HealthChangeProcessorBuffModel armour("Thick skin", 1);
    armour.changeType = EHealthChangeType::Damage;
    armour.multiplier = 0.5f;
    armour.Apply(world.body, contexts.attributeAction(), contexts.buffAction(),
                 world.container->Resolve<IGameFeature>());
    world.Frames(2);
    // Only the chosen direction is scaled: damage of 10 becomes 5, and healing of 10 stays as it
    // is.
    EXPECT_EQ(change(-10), -5);
    EXPECT_EQ(change(10), 10);
}

TEST_F(BuffsTest, BuffsUndoTheirChangesWhenTheyEnd) {
    world.body.AddSpeed(4);
    SpeedBuffModel slow("Slow", 1);
    slow.speedMultiplier = 0.5f;
    slow.Apply(world.body, contexts.buffAction());
    MaxHealthChangeBuffModel strong("Strong", 1);
    strong.maxHealthMultiplier = 1.5f;
    strong.Apply(contexts.attribute(), contexts.buffAction());
    InfectionBuffModel infection("Infection", 70);
    infection.Apply(contexts.attribute(), contexts.buffAction(), timers);
    world.Frames(2);
    // The speed of 4 is halved, and the maximum of 100 grows by half.
    EXPECT_EQ(world.body.speed(), 2);
    EXPECT_EQ(Player().activeMaxHealth(), 150);
    // "Slow" and "Strong" last 1 second and are over; the infection goes on.
    Seconds(1.5f);
    EXPECT_EQ(world.body.speed(), 4);
    EXPECT_EQ(Player().activeMaxHealth(), 100);
    // About 65 seconds in, the ticks at 30 and 60 seconds have each taken 0.5, which leaves 99.
    Seconds(64);
    EXPECT_EQ(Player().activeMaxThirst(), 99);
    // Passes the 70 seconds of the infection, and its end restores the maximum.
    Seconds(8);
    EXPECT_EQ(Player().activeMaxThirst(), 100);
    // Long enough for another tick, which would show if the timer had outlived the buff.
    Seconds(30);
    EXPECT_EQ(Player().activeMaxThirst(), 100);
}
