// Records what the player does. Other systems turn this into experience, survival points, exhaustion and the effects of
// food in the same frame.
#pragma once

#include "model/player_action.h"
#include "model/records/keys.h"

namespace PlayerActionExtensions {

/// Adds the kind last, so that systems that react to it find the details.
inline PlayerActionEntity& Note(PlayerActionContext& context, EPlayerAction kind, auto addDetail) {
    PlayerActionEntity& action = context.CreateEntity();
    addDetail(action);
    action.AddPlayerAction(kind);
    return action;
}

inline PlayerActionEntity& CreateMove(PlayerActionContext& context) {
    return Note(context, EPlayerAction::Move, [](auto& action) { action.isMove(true); });
}
inline PlayerActionEntity& CreateSwim(PlayerActionContext& context) {
    return Note(context, EPlayerAction::Swimming, [](auto& action) { action.isSwim(true); });
}
/// `newItemUid` is the stack that was eaten or drunk from.
inline PlayerActionEntity& CreateConsumeFood(PlayerActionContext& context, Uid newItemUid) {
    return Note(context, EPlayerAction::FoodAndDrink, [&](auto& action) { action.AddConsumeFood(newItemUid); });
}
/// `newItemUid` is the stack that got the item.
inline PlayerActionEntity& CreateCollectItem(PlayerActionContext& context, Uid newItemUid) {
    return Note(context, EPlayerAction::CollectItem, [&](auto& action) { action.AddCollectItem(newItemUid); });
}
inline PlayerActionEntity& CreateCollectContainerItem(PlayerActionContext& context) {
    return Note(context, EPlayerAction::CollectContainerItem,
                [](auto& action) { action.isCollectContainerItem(true); });
}
inline PlayerActionEntity& CreateContainerSearch(PlayerActionContext& context) {
    return Note(context, EPlayerAction::ContainerSearch, [](auto& action) { action.isContainerSearch(true); });
}
inline PlayerActionEntity& CreateCraftItem(PlayerActionContext& context, EObjectType newItemType) {
    return Note(context, EPlayerAction::Craft, [&](auto& action) { action.AddCraftItem(newItemType); });
}
inline PlayerActionEntity& CreateHarvest(PlayerActionContext& context, EObjectType newType) {
    return Note(context, EPlayerAction::Harvest, [&](auto& action) { action.AddHarvest(newType); });
}
inline PlayerActionEntity& CreateEnemyKill(PlayerActionContext& context, EEnemyType newEnemyType,
                                           bool newHasSuddenKill) {
    return Note(context, EPlayerAction::EnemyKill,
                [&](auto& action) { action.AddEnemyKill(newEnemyType, newHasSuddenKill); });
}

} // namespace PlayerActionExtensions
