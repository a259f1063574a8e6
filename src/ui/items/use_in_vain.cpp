/*
 * Decides whether using a consumable would be a waste and gives the reason as text. It sets what
 * the item gives against how full each of the player's four vitals is, then lets the item through
 * if the running quest has a step that uses it. An empty string means that there is no objection,
 * which is also the answer when there is no player or the item is not a consumable.
 */
#include "ui/items/use_in_vain.h"

#include "items/object_settings.h"
#include "missions/mission_entities.h"
#include "missions/mission_localizer.h"
#include "missions/steps/quest_nodes.h"
#include "model/attribute.h"
#include "model/quest.h"

std::string UseInVain::Why(EObjectType type) const {
    const AttributeEntity* player = attribute_.playerEntity();
    const ConsumableObjectVo* gives = consumables_.GetConsumableNullable(type);
    // Both lookups can give null, and then there is nothing to compare.
    if (!player || !gives) return "";
    // A vital whose active maximum has fallen is not full, because the item raises that maximum too.
    auto isFull = [](float value, float reach, float whole) { return std::min(value, reach) > whole - 0.5f; };
    // For stamina, the active maximum stands in for the value too, so only a lowered maximum makes
    // the player tired, not stamina spent for the moment. With a permanent maximum of 100, an
    // active one of 99.6 counts as full and 99 does not.
    float energy = player->activeMaxStamina();
    struct {
        float gets;
        bool isFull;
        const char* why;
    } vitals[] = {
        {gives->health, isFull(player->health(), player->activeMaxHealth(), player->permanentMaxHealth()),
         "You are not hurt"},
        {gives->hunger, isFull(player->hunger(), player->activeMaxHunger(), player->permanentMaxHunger()),
         "You are not hungry"},
        {gives->thirst, isFull(player->thirst(), player->activeMaxThirst(), player->permanentMaxThirst()),
         "You are not thirsty"},
        {gives->stamina, isFull(energy, energy, player->permanentMaxStamina()), "You are not tired"},
    };
    // One vital that is not full and that the item changes at all is enough to allow the use.
    if (std::ranges::any_of(vitals, [](auto& vital) { return vital.gets != 0 && !vital.isFull; })) return "";
    // The reason names the vital that the item raises most. For hunger 20 and thirst 5, both full,
    // it is "You are not hungry". On a tie the earlier row wins.
    auto& most = *std::ranges::max_element(vitals, {}, [](auto& vital) { return vital.gets; });
    // If nothing is raised, there is no reason to give. The quest is looked up last, only when
    // there would be a reason.
    return most.gets > 0 && !IsTask(type) ? most.why : "";
}

bool UseInVain::IsTask(EObjectType type) const {
    // Only the first running quest counts. Without one, or without a node for its index, the item
    // is not a task.
    const QuestEntity* quest = QuestExtensions::GetFirstRunningQuest(quest_);
    const QuestInfoNode* node = quest ? MissionGraphExtensions::GetQuestInfoByIndex(
                                            graphs_.GetMissionById(quest->inMission().MissionId), quest->index())
                                      : nullptr;
    return node && std::ranges::any_of(resolver_.ResolveSteps(*node), [&](auto* step) { return step->IsToUse(type); });
}
