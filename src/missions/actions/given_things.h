#pragma once

#include "missions/steps/quest_nodes.h"
#include "model/records/items.h"

class ContainerActionContext;
class ContainerContext;

/// Gives the player items, which go into the inventory, or into the inbox if there is no room. For the reward of a
/// quest, use its `rewards` instead.
class GiveItemsPostSa final : public APostStepAction {
public:
    std::vector<ItemVo> items;
    DERIVED_FIELDS(GiveItemsPostSa, APostStepAction, items)

    void Run(QuestEntity&, ContainerContext& containers, ContainerActionContext& commands);
};
