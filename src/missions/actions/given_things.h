#pragma once

#include "missions/steps/quest_nodes.h"
#include "model/records/items.h"

class ContainerActionContext;
class ContainerContext;

/// Somebody hands it to the player, or leaves it to him: it goes into his bag. Without room there it waits in his
/// inbox. What a quest pays stands in its `rewards`.
class GiveItemsPostSa final : public APostStepAction {
public:
    std::vector<ItemVo> items;
    DERIVED_FIELDS(GiveItemsPostSa, APostStepAction, items)

    void Fill(TreeBuilder& tree, QuestEntity&, ContainerContext& containers, ContainerActionContext& commands);
};
